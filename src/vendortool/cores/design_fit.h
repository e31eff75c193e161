#pragma once

#include <QString>

class CfgDBLinkSettings;
class OpenDesign;

/// Why the insertion can't put the project's debug core into the open design, in words that name what
/// differs; or nothing. Only what is certain counts: neither a part that the catalogue lacks nor what the
/// tool didn't tell.
QString WhyCoreDoesntFit(const CfgDBLinkSettings &link, const OpenDesign &design);
