#pragma once

#include "foundation/logging/log_file.h"

#include <QDateTime>

/// The log that the administration panel shows. May be written from any thread.
class ServerLog
{
public:
    explicit ServerLog(const QString &serverFolder) : file(serverFolder + "/log/VantelManLog.html") {}

    void Add(const QString &text)
    {
        const QString time = QDateTime::currentDateTime().toString("yyyy-MM-dd hh:mm:ss");
        file.Append(QString("%1 %2<br>\n").arg(time, text.simplified().toHtmlEscaped()));
    }
    /// Returns when the file has all lines.
    void Wait() { file.Wait(); }

private:
    LogFile file;
};
