#include "commands.h"

#include "signaldb/vcd/vcd_reader.h"

#include <cstdio>

/// Makes a signal database of a value change dump.
int Import(const QStringList &arguments)
{
    VcdReader reader;
    reader.SetFileNames(arguments[0], arguments[1]);
    if (reader.Run() == 0)
        return 0;
    const QString message = reader.ErrorMessage();
    if (message.isEmpty()) {
        std::fprintf(stderr, "%s can't be opened.\n", qPrintable(arguments[0]));
        return 1;
    }
    std::fprintf(stderr, "%s\n", qPrintable(message));
    QFile::remove(arguments[1]);
    return 1;
}
