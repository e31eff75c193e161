#pragma once

#include "foundation/tests/standins/test_files.h"
#include "signaldb/vcd/vcd_reader.h"
#include "waveviewer/model/sdf_intf.h"

#include <QFile>
#include <sys/stat.h>

/// A value change dump of ten samples. The last signal has no value before sample 3.
inline const QByteArray smallDump = "$timescale 1ns $end\n$scope module top $end\n$var wire 1 a bit $end\n"
                                    "$var wire 12 b bus $end\n$var wire 4 c late $end\n$upscope $end\n"
                                    "$enddefinitions $end\n#0\n0a\nb10100101 b\n#2\n1a\n#3\n0a\nb1001 c\n"
                                    "#6\nb111111111110 b\n#9\n1a\n";

/// Holds its import until it comes: a pipe, which nobody can open for reading until somebody writes. Nothing
/// is in it, so an import that isn't cancelled by then fails.
struct LateDump {
    explicit LateDump(const QString &path) : path(path) { mkfifo(qPrintable(path), S_IRUSR | S_IWUSR); }
    /// Once an import is under way. The pipe goes then.
    void Come() const
    {
        QFile pipe(path);
        pipe.open(QIODevice::WriteOnly);
        QFile::remove(path);
    }

    const QString path;
};

/// Makes a signal database of the dump and opens it.
inline bool OpenDump(SdfIntf &sdfIntf, const QByteArray &dump, const QString &database)
{
    const QString dumpFile = database + ".vcd";
    WriteFile(dumpFile, dump);
    VcdReader reader;
    reader.SetFileNames(dumpFile, database);
    auto source = std::make_unique<SdfFileLocal>();
    source->setFileName(database);
    return reader.Run() == 0 && sdfIntf.SetSource(std::move(source)) == 0;
}
