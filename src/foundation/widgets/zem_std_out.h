#pragma once

#include <QString>

/// Messages on the console, for the few places that report there instead of in the log.
class ZemStdOut
{
public:
    enum Type : qint32 { Info = 0, Warning = 1, Error = 2 };

    static ZemStdOut *GetInstance();

    /// With msgBox set, a message box shows the text as well.
    void Message(const QString &text, const Type &type, const bool &msgBox);
};
