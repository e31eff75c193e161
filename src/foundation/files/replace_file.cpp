#include "foundation/files/replace_file.h"

#include <QSaveFile>

bool ReplaceFile(const QString &fileName, const QByteArray &content)
{
    QSaveFile file(fileName);
    // commit() alone would put a file in place that was cut off while its last bytes were flushed.
    return file.open(QIODevice::WriteOnly) && file.write(content) == content.size() && file.flush() &&
           file.commit();
}

bool SetFileAside(const QString &fileName, QString *newName)
{
    const QString old = fileName + ".old";
    QString name = old;
    for (int i = 2; QFile::exists(name); ++i)
        name = old + QString::number(i);
    const bool isMoved = QFile::rename(fileName, name);
    if (isMoved && newName)
        *newName = name;
    return isMoved;
}
