#include "foundation/widgets/session_log.h"

#include "foundation/app_version.h"

QString MakeLogFileName(const QString &projectFile)
{
    const qsizetype nameStart = projectFile.lastIndexOf('/') + 1;
    const qsizetype dot = projectFile.lastIndexOf('.');
    QString logFile = projectFile;
    return logFile.insert(dot >= nameStart ? dot : projectFile.size(), "_CC");
}

QString SessionLogGreeting()
{
    return QString("Welcome to %1-%2 v%3 (%4)").arg(appName, "A", AppVersion(), AppBuild());
}
