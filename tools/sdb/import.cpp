#include "commands.h"

#include "foundation/files/replace_file.h"
#include "signaldb/vcd/vcd_reader.h"

#include <cstdio>
#include <QFile>

/// Makes a signal database of a value change dump. The one that is there stays until the new one is whole.
int Import(const QStringList &arguments)
{
    const QString unfinished = TemporaryName(arguments[1]);
    VcdReader reader;
    reader.SetFileNames(arguments[0], unfinished);
    const bool isRead = reader.Run() == 0;
    if (isRead && std::rename(QFile::encodeName(unfinished), QFile::encodeName(arguments[1])) == 0)
        return 0;
    const QString problem = isRead ? arguments[1] + ": " + qt_error_string() : reader.ErrorMessage();
    std::fprintf(stderr, "%s\n", qPrintable(problem));
    QFile::remove(unfinished);
    return 1;
}
