#include "foundation/files/replace_file.h"

#include <QSaveFile>
#include <QUuid>

bool ReplaceFile(const QString &fileName, const QByteArray &content, QString *reason)
{
    QSaveFile file(fileName);
    // commit() alone would put a file in place that was cut off while its last bytes were flushed.
    const bool isReplaced = file.open(QIODevice::WriteOnly) && file.write(content) == content.size() &&
                            file.flush() && file.commit();
    if (!isReplaced && reason)
        *reason = file.errorString();
    return isReplaced;
}

QString TemporaryName(const QString &fileName)
{
    return fileName + '.' + QUuid::createUuid().toString(QUuid::Id128).first(8) + ".tmp";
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

bool SetFileAside(const QString &fileName, QString *newName)
{
    const QString name = FreeOldName(fileName);
    const bool isMoved = QFile::rename(fileName, name);
    if (isMoved && newName)
        *newName = name;
    return isMoved;
}
