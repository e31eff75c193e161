#include "foundation/app_version.h"

QString AppVersion()
{
    return QString("%1.%2.%3").arg(appRelease >> 16).arg(appRelease >> 8 & 0xff).arg(appRelease & 0xff);
}

QString AppBuild() { return QString("Build %1").arg(appBuildNumber); }
