#pragma once

#include <QString>

class AdminPage;
class VtCfgLink;

/// Who works with the appliance now, for a question before that ends. Asks the appliance.
QString SessionsInUse(AdminPage *page, VtCfgLink *link);
