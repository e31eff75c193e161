#pragma once

#include <QDirIterator>
#include <sys/fsuid.h>
#include <unistd.h>

/// While it lives, this thread can't write there, not even as root.
class ReadOnlyFolder
{
public:
    explicit ReadOnlyFolder(const QString &folder) : folder(folder)
    {
        Allow(QFile::Permissions(0x5555));
        setfsuid(nobody);
    }
    ~ReadOnlyFolder()
    {
        setfsuid(geteuid());
        Allow(QFile::Permissions(0x7755));
    }
    Q_DISABLE_COPY_MOVE(ReadOnlyFolder)

private:
    static constexpr uid_t nobody = 65534;

    void Allow(QFile::Permissions permissions) const
    {
        QFile::setPermissions(folder, permissions);
        for (QDirIterator inside(folder, QDir::AllEntries | QDir::NoDotAndDotDot,
                                 QDirIterator::Subdirectories);
             inside.hasNext();)
            QFile::setPermissions(inside.next(), permissions);
    }

    const QString folder;
};
