#pragma once

#include "scripting/console/q_console.h"

/// Gives the console a line as if it were typed. The answer to a line that failed begins with "error: ".
inline QString Tcl(QConsole &console, const QString &line)
{
    QString result;
    const bool succeeded = console.execCommand(line, true, true, &result);
    return succeeded ? result : QString("error: " + result);
}
