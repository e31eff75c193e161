#pragma once

#include <QString>

class TimeConversions
{
public:
    /// Hours, minutes and seconds, such as 1:02:05.
    static QString SecToHms(qint64 seconds);
};
