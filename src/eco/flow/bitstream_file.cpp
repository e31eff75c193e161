#include "eco/flow/bitstream_file.h"

#include "eco/state/eco_error.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/message_code.h"
#include "foundation/settings/app_volatile_settings.h"

#include <QDir>

static ZemRes Rename(const QString &from, const QString &to)
{
    if (QFile::rename(from, to))
        return {};
    return EcoError(MessageCode::BitstreamNotRenamed, Shown::InBox,
                    QObject::tr("Failed to rename bitstream file '%1' to '%2'.").arg(from, to));
}

BitstreamFile::BitstreamFile(const QString &name)
{
    const QDir project(AppVolatileSettings::GetInstance()->Value(VolatileKeys::ProjectFolder));
    path = name.isEmpty() ? name : project.absoluteFilePath(name);
    if (const QFileInfo file(path); !file.isDir() && !file.fileName().isEmpty() && file.suffix().isEmpty())
        path += ".bit"; // as the tool would
    old = path + ".old";
}

ZemRes BitstreamFile::Check() const
{
    const QFileInfo file(path);
    if (file.fileName().isEmpty() || file.isDir())
        return EcoError(MessageCode::NoBitstreamFile, Shown::InBox,
                        QObject::tr("No bitstream file defined.\n"
                                    "Please select a bitstream file before running the ECO flow."));
    if (!QDir().mkpath(file.absolutePath()))
        return EcoError(MessageCode::BitstreamFolderNotCreated, Shown::InBox,
                        QObject::tr("Failed to create output folder '%1'.").arg(file.absolutePath()));
    if (QString reason; !TakesFiles(file.absolutePath(), reason)) // else it fails after the rerouting
        return EcoError(
            MessageCode::BitstreamNotGenerated, Shown::InBox,
            QObject::tr("The bitstream can't be written to the folder '%1'.").arg(file.absolutePath()),
            reason);
    return {};
}

ZemRes BitstreamFile::SetAside()
{
    if (QFile::exists(path)) {
        if (QFile::exists(old) && !QFile::remove(old))
            return EcoError(MessageCode::OldBitstreamNotDeleted, Shown::InBox,
                            QObject::tr("Failed to delete old bitstream file '%1'.").arg(old));
        if (ZemRes result = Rename(path, old); result.HasError())
            return result;
        renamed = true;
    }
    freed = true;
    return {};
}

ZemRes BitstreamFile::PutBack()
{
    if (std::exchange(freed, false))
        QFile::remove(path);
    return std::exchange(renamed, false) ? Rename(old, path) : ZemRes();
}
