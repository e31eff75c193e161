#include "capturetypes/remote_capture.h"

#include "capturetypes/vantel_intf.h"
#include "foundation/files/zem_dir_info.h"
#include "foundation/files/zem_file_remote.h"

#include <QCryptographicHash>
#include <QFileInfo>

/// Empty when they can't be read.
static QString Digest(const QString &samples, qint64 size, VantelIntf &vantelIntf)
{
    ZemFileRemote file(&vantelIntf);
    file.setFileName(samples);
    QByteArray first(std::min<qint64>(size, 256 * 1024), '\0'); // two captures of one second are short
    const bool isRead =
        file.open(QIODevice::ReadOnly) && file.read(first.data(), first.size()) == first.size();
    return isRead ? QCryptographicHash::hash(first, QCryptographicHash::Sha1).toHex() : QString();
}

/// By the raw samples: the database changes with its buses.
std::optional<RemoteCapture> RemoteCapture::Find(const RemotePath &database, VantelIntf &vantelIntf)
{
    const QFileInfo file(database.Name());
    const QString samples = file.completeBaseName() + ".rawd";
    ZemDirInfo listing;
    if (vantelIntf.DirInfo(file.path(), listing).HasError())
        return {};
    const ZemDirInfoItem *const folder = listing.getDirInfoItem();
    for (int i = 0; folder && i < folder->DirInfoItemCount(); ++i) {
        const ZemDirInfoItem &item = *folder->DirInfoItemAt(i);
        if (item.getName() != samples)
            continue;
        const QString digest = Digest(file.path() + '/' + samples, item.getSize(), vantelIntf);
        if (!digest.isEmpty())
            return RemoteCapture{database.appliance, item.getDateTime(), item.getSize(), digest};
    }
    return {};
}
