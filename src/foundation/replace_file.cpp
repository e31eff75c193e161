#include "replace_file.h"

#include <QSaveFile>

bool ReplaceFile(const QString &fileName, const QByteArray &content)
{
    QSaveFile file(fileName);
    // commit() alone would put a file in place that was cut off while its last bytes were flushed.
    return file.open(QIODevice::WriteOnly) && file.write(content) == content.size() && file.flush() &&
           file.commit();
}
