/*
 * Stores the input as a dump, lets VcdReader turn it into a database and opens the result. A
 * broken promise ends in abort(), which the fuzzer sees as a crash.
 */
#include "signaldb/tests/database_text.h"
#include "signaldb/vcd/vcd_reader.h"

#include <QTemporaryDir>

/// Whatever a dump holds, it is refused with a message or becomes a database that opens.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size)
{
    static const QTemporaryDir folder;
    static const QString vcdFile = folder.filePath(QStringLiteral("dump.vcd"));
    static const QString sdfFile = folder.filePath(QStringLiteral("dump.sdf"));
    QFile file(vcdFile);
    if (!file.open(QIODevice::WriteOnly) ||
        file.write(reinterpret_cast<const char *>(data), qint64(size)) != qint64(size))
        abort();
    file.close();

    VcdReader reader;
    reader.SetFileNames(vcdFile, sdfFile);
    const bool isRead = reader.Run() == 0;
    // Success must come without a message and failure with one, so the two flags must be equal.
    if (isRead == reader.ErrorMessage().isEmpty() &&
        (!isRead || !DatabaseText(sdfFile).join().startsWith("open")))
        return 0;
    abort();
}
