#pragma once

#include "foundation/settings/app_volatile_settings.h"

#include <QDir>

/// What lies in the project's folder is named from there, so that it goes along when that is copied. Other
/// paths stay as they are.
inline QString PathInProject(const QString &path)
{
    const QString folder = AppVolatileSettings::GetInstance()->Value(VolatileKeys::ProjectFolder);
    const QString clean = QDir::cleanPath(path);
    const bool isInside = !folder.isEmpty() && (clean + '/').startsWith(folder + '/');
    return isInside ? QDir(folder).relativeFilePath(clean) : path;
}
