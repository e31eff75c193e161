#include "foundation/files/lab_file.h"

#include "foundation/app_version.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QStandardPaths>

QString LabFile(const QString &path)
{
    const QString own =
        QStandardPaths::locate(QStandardPaths::GenericConfigLocation,
                               QString("%1/%2").arg(appOrganisation, QFileInfo(path).fileName()));
    return own.isEmpty() ? QCoreApplication::applicationDirPath() + '/' + path : own;
}
