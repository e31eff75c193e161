#include "foundation/files/replace_file.h"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <QFileInfo>
#include <QSaveFile>
#include <QTemporaryFile>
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

bool TakesFiles(const QString &folder, QString &reason)
{
    QTemporaryFile file(folder + "/XXXXXX");
    if (file.open())
        return true;
    reason = file.errorString();
    return false;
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

/// With its permissions, or nothing at all.
static bool CopyWholeFile(const QString &source, const QString &destination, QString &reason)
{
    const bool isCopied = CopyFile(source, destination, reason);
    if (isCopied)
        QFile::setPermissions(destination, QFile::permissions(source));
    else
        QFile::remove(destination);
    return isCopied;
}

void GiveFreeName(QString &fileName, const QString &start, const QString &end)
{
    QString name;
    int handle = -1;
    int number = 1;
    do { // Who creates a file has its name alone, even when others look for one at this moment.
        name = start + (number == 1 ? QString() : QString::number(number)) + end;
        ++number;
        handle = open(QFile::encodeName(name), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    } while (handle < 0 && errno == EEXIST);
    if (handle < 0)
        return;
    close(handle);
    bool isMoved = rename(QFile::encodeName(fileName), QFile::encodeName(name)) == 0;
    if (!isMoved && errno == EXDEV) { // a link has led to another disk
        QString reason;
        isMoved = CopyWholeFile(fileName, name, reason) && QFile::remove(fileName);
    }
    if (isMoved)
        fileName = name;
    else
        QFile::remove(name);
}

bool ExchangeFile(const QString &fileName, const QByteArray &content, QString &former, QString &reason)
{
    QFileInfo place(fileName);
    for (int links = 0; place.isSymLink() && links < 40; ++links)
        place.setFile(place.symLinkTarget());
    former = TemporaryName(place.filePath());
    if (!ReplaceFile(former, content, &reason))
        return false;
    if (place.exists())
        QFile::setPermissions(former, place.permissions());
    const QByteArray from = QFile::encodeName(former), to = QFile::encodeName(place.filePath());
    if (link(from, to) == 0 || renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_EXCHANGE) == 0)
        return true;
    // Disks of other machines can't exchange names: what somebody else writes between these steps is lost.
    const QString copy = TemporaryName(place.filePath());
    const bool isKept = !place.exists() || CopyWholeFile(place.filePath(), copy, reason);
    if (isKept && rename(from, to) == 0) {
        former = copy;
        return true;
    }
    if (isKept)
        reason = qt_error_string();
    QFile::remove(former);
    QFile::remove(copy);
    return false;
}

QString KeepReplacedFile(const QString &fileName)
{
    const QString second = TemporaryName(fileName);
    const bool isLinked = link(QFile::encodeName(fileName), QFile::encodeName(second)) == 0;
    QString name = isLinked ? second : fileName;
    GiveFreeName(name, fileName + ".old");
    return name == fileName ? QString() : name;
}

bool SetFileAside(const QString &fileName, QString *newName)
{
    QString name = fileName;
    GiveFreeName(name, fileName + ".old");
    const bool isMoved = name != fileName;
    if (isMoved && newName)
        *newName = name;
    return isMoved;
}
