#pragma once

#include "foundation/files/lab_file.h"

/// The switches for developers, in a text file that a person puts beside the settings or the program:
/// "KeepTempDir = true".
///
/// Every question reads the file anew, so that an edit counts without a restart. Ask once for each operation,
/// not in a loop. Without the file everything is off.
class DbgCfgIni
{
public:
    enum Key {
        IgnorePlatformLimits, // no limit for the line rate
        DisableKeepAlive,     // of the connection to the local probe server
        IgnoreEcoCompatible,  // an engineering change goes on with an incompatible debug core
        KeepTempDir,          // the insertion leaves a copy of its temporary folder
        InsertVioErrGen,      // adds a generator of link errors to the debug core
        ZipFileName,          // a text: the debug core's HDL comes from this archive
        StartGui,             // see StartGuiWaits()
        DiagnosticMode,       // of the script that generates the debug core
        KeepMarkDebug,        // another switch of that script
        LinkWidth,            // a number: 64 widens the data path of some transceivers
        KeepVivadoLog,        // the vendor tool writes its journal and log ...
        VivadoLogPath,        // ... into this folder
    };

    explicit DbgCfgIni(const QString &path = LabFile("DbgCfg.ini")) : path(path) {}

    bool IsOn(Key key) const;
    QString Text(Key key) const;
    int Number(Key key) const;
    /// For each line that wants the vendor tool's window: how many seconds to wait for it.
    QList<int> StartGuiWaits() const;

private:
    /// Calls the function with the parts of every line that gives the key a value.
    void ForEachEntry(Key key, auto function) const;

    QString path;
};
