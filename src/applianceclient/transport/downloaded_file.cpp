#include "applianceclient/transport/downloaded_file.h"

#include "capturetypes/zem_err_codes.h"
#include "foundation/files/replace_file.h"
#include "wavefiles/inflate_buffer.h"

#include <QDir>

namespace
{

ZemRes Failure(const QString &text) { return ZemErrCodes::Failure(ZemErrCodes::Network, text); }

ZemRes NotBegun() { return Failure(QObject::tr("The Vantel sent data without the name of a file.")); }

/// Where it belongs below the target folder.
ZemResV<QString> LocalPath(const QString &remoteName, const QString &targetFolder, bool keepPath)
{
    QStringList parts = remoteName.split('/');
    const QString name = parts.takeLast();
    parts.removeOne("HOME"); // a folder of that name further down stays, or two files would become one
    const QString below = keepPath ? (parts << name).join('/') : name;

    QString folder = QDir::cleanPath(QDir(targetFolder).absolutePath());
    if (!folder.endsWith('/'))
        folder += '/';
    const QString path = QDir::cleanPath(folder + below);
    ZemResV<QString> result;
    if (!path.startsWith(folder) || path == folder || path.contains(QChar::Null))
        result += Failure(QObject::tr("The Vantel sent the file %1, which would lie outside the folder %2.")
                              .arg(remoteName, targetFolder));
    result.setValue(path);
    return result;
}

} // namespace

ZemRes DownloadedFile::MakeFolder(const QString &remoteName, const QString &targetFolder)
{
    const ZemResV<QString> path = LocalPath(remoteName, targetFolder, true);
    if (path.HasError() || QDir().mkpath(path.getValue()))
        return path;
    return ZemErrCodes::Failure(ZemErrCodes::OutputFolderCreate,
                                QObject::tr("Failed to create folder %1.").arg(path.getValue()));
}

QStringList DownloadedFile::Present(const QString &remoteName, const QString &targetFolder)
{
    const ZemResV<QString> path = LocalPath(remoteName, targetFolder, true);
    return !path.HasError() && QFileInfo::exists(path.getValue()) ? QStringList(path.getValue())
                                                                  : QStringList();
}

ZemRes DownloadedFile::Open(const QString &remoteName, const QString &targetFolder, bool keepPath)
{
    const ZemResV<QString> path = LocalPath(remoteName, targetFolder, keepPath);
    if (path.HasError())
        return path;
    QDir().mkpath(QFileInfo(path.getValue()).path());
    file = std::make_unique<QSaveFile>(path.getValue());
    return file->open(QIODevice::WriteOnly) ? ZemRes() : WriteFailure();
}

ZemRes DownloadedFile::Append(QByteArrayView piece)
{
    if (!file)
        return NotBegun();
    QByteArray content;
    if (ZemRes inflated = InflateBuffer(piece, content); inflated.HasError())
        return Failure(QObject::tr("The Vantel sent damaged data for the file %1: %2.")
                           .arg(file->fileName(), inflated.getErrMsgs(false)));
    return file->write(content) == content.size() ? ZemRes() : WriteFailure();
}

ZemRes DownloadedFile::Commit()
{
    if (!file)
        return NotBegun();
    // Committing overlooks a failure to write what is still buffered.
    return file->flush() && file->commit() ? ZemRes() : WriteFailure();
}

ZemRes DownloadedFile::WriteFailure() const
{
    return ZemErrCodes::Failure(
        ZemErrCodes::OutputFolderCreate,
        QObject::tr("Failed to write file %1: %2.").arg(file->fileName(), WriteError(*file)));
}
