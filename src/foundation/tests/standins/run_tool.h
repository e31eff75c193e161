#pragma once

#include "foundation/tests/standins/waiting.h"

#include <QProcess>

struct ToolRun {
    bool succeeded = false;
    QString output; // of both channels, and why it didn't start or end
};

/// Runs a compiler, a simulator or a script to its end.
inline ToolRun RunTool(const QString &program, const QStringList &arguments, const QString &folder = {})
{
    QProcess process;
    process.setWorkingDirectory(folder);
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(program, arguments);
    const bool ended = process.waitForFinished(patience) && process.exitStatus() == QProcess::NormalExit;
    const QString output = QString::fromUtf8(process.readAll());
    return {ended && process.exitCode() == 0, ended ? output : output + process.errorString()};
}
