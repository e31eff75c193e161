#pragma once

#include <QDateTime>
#include <QString>

/// When a cached file was made and last used, and for which project. It stands in a hidden file beside it,
/// which all files of one name share, whatever their extension.
struct IPCacheFileInfo {
    QDateTime created;
    QDateTime lastUsed;
    QString project;

    static IPCacheFileInfo Of(const QString &path);
    // Both note the present time and the open project.
    static void AddFile(const QString &path);
    static void UseFile(const QString &path);
};
