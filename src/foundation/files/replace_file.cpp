#include "foundation/files/replace_file.h"

#include <fcntl.h>
#include <QSaveFile>
#include <QUuid>
#include <unistd.h>

QString WriteError(QFileDevice &file)
{
    // A full disk takes a part of the bytes without an error; the next attempt says what is wrong.
    if (file.isOpen()) {
        file.write("\n");
        file.flush();
    }
    return file.errorString();
}

bool ReplaceFile(const QString &fileName, const QByteArray &content, QString *reason)
{
    QSaveFile file(fileName);
    // commit() alone would put a file in place that was cut off while its last bytes were flushed.
    const bool isReplaced = file.open(QIODevice::WriteOnly) && file.write(content) == content.size() &&
                            file.flush() && file.commit();
    if (!isReplaced && reason)
        *reason = WriteError(file);
    return isReplaced;
}

bool CopyFile(const QString &source, const QString &destination, QString &reason,
              const std::function<bool(qint64)> &mayGoOn)
{
    QFile from(source);
    QFile to(destination);
    if (!from.open(QIODevice::ReadOnly)) {
        reason = from.errorString();
        return false;
    }
    // QFile::copy() has no reason for a full disk.
    QByteArray block;
    bool isWritten = to.open(QIODevice::WriteOnly);
    while (isWritten && !(block = from.read(1 << 20)).isEmpty()) {
        isWritten = to.write(block) == block.size();
        if (mayGoOn && !mayGoOn(block.size()))
            return false;
    }
    isWritten = isWritten && to.flush();
    fsync(to.handle()); // somebody may remove the source now
    if (!isWritten)
        reason = WriteError(to);
    else if (from.error() != QFile::NoError)
        reason = from.errorString();
    return isWritten && from.error() == QFile::NoError;
}

QString TemporaryName(const QString &fileName)
{
    return fileName + '.' + QUuid::createUuid().toString(QUuid::Id128).first(8) + ".tmp";
}

bool OpenWithoutName(QFile &file, const QString &folder)
{
    const int handle = open(QFile::encodeName(folder).constData(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0666);
    return handle >= 0 &&
           file.open(handle, QIODevice::ReadWrite | QIODevice::Unbuffered, QFile::AutoCloseHandle);
}

bool GiveName(const QFile &file, const QString &fileName, QString &reason)
{
    const QByteArray unnamed = "/proc/self/fd/" + QByteArray::number(file.handle());
    if (linkat(AT_FDCWD, unnamed, AT_FDCWD, QFile::encodeName(fileName), AT_SYMLINK_FOLLOW) == 0 ||
        CopyFile(unnamed, fileName, reason))
        return true;
    QFile::remove(fileName); // a part of it would look like the whole
    return false;
}

static QString FreeOldName(const QString &fileName)
{
    const QString old = fileName + ".old";
    QString name = old;
    for (int i = 2; QFile::exists(name); ++i)
        name = old + QString::number(i);
    return name;
}

QString KeepCopyOfFile(const QString &fileName)
{
    const QString name = FreeOldName(fileName);
    return QFile::copy(fileName, name) ? name : QString();
}

QString KeepReplacedFile(const QString &fileName)
{
    const QString name = FreeOldName(fileName);
    const bool isLinked = link(QFile::encodeName(fileName), QFile::encodeName(name)) == 0;
    return isLinked || QFile::rename(fileName, name) ? name : QString();
}

bool KeepOtherContent(const QString &fileName, const QByteArray &content, QString *reason)
{
    QFile former(fileName);
    if (!QFileInfo(former).isFile() || (former.open(QIODevice::ReadOnly) && former.readAll() == content))
        return true;
    const bool isKept = former.copy(FreeOldName(fileName));
    if (!isKept && reason)
        *reason = former.errorString();
    return isKept;
}

bool RenewFile(const QString &fileName, const QByteArray &content, QString *reason)
{
    return KeepOtherContent(fileName, content, reason) && ReplaceFile(fileName, content, reason);
}

bool SetFileAside(const QString &fileName, QString *newName)
{
    const QString name = FreeOldName(fileName);
    const bool isMoved = QFile::rename(fileName, name);
    if (isMoved && newName)
        *newName = name;
    return isMoved;
}
