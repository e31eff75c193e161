/*
 * Runs the fuzz target once on each file of the corpus that the macro CORPUS names, without a
 * fuzzer. An empty corpus or an unreadable file gives 1.
 */
#include "foundation/tests/standins/test_files.h"

#include <cstdio>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size);

int main()
{
    const QDir corpus(InProject("src/signaldb/tests/fuzz/corpus/" CORPUS));
    const QStringList names = corpus.entryList(QDir::Files);
    for (const QString &name : names) {
        QFile file(corpus.filePath(name));
        if (!file.open(QIODevice::ReadOnly))
            return 1;
        std::printf("%s\n", qPrintable(name)); // the last one is to blame for a crash
        // Buffered output would be lost in a crash.
        std::fflush(stdout);
        const QByteArray bytes = file.readAll();
        LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t *>(bytes.constData()), size_t(bytes.size()));
    }
    return names.isEmpty() ? 1 : 0;
}
