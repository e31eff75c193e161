#pragma once

#include <QString>

/// "1  to  1,048,576", with the separator that the user's settings name.
QString RangeText(quint64 first, quint64 last);
