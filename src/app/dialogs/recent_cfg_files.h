#pragma once

#include "foundation/settings/app_persistent_settings.h"

#include <QStringList>

/// The project files that were used last, the latest first. Make one where it is needed, as other settings.
class RecentCfgFiles
{
public:
    /// Those that still exist.
    QStringList GetFiles();
    /// Makes the file the latest.
    void AppendFile(const QString &path);
    void SetFiles(const QStringList &paths);

private:
    AppPersistentSettings settings;
};
