#pragma once

#include <QDir>
#include <QStandardPaths>

/// The path of a file in the program's data folder, which exists afterwards.
inline QString DataFile(const QString &name)
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
    QDir().mkpath(folder);
    return QString("%1/%2").arg(folder, name);
}
