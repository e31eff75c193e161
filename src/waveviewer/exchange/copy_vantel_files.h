#pragma once

#include "signaldb/sdf_file.h"
#include "waveviewer/exchange/exchange_job.h"

class QSaveFile;

/// Downloads files of a capture from the appliance, all of them or none. Files that are there already stay
/// until then.
class CopyVantelFiles : public ExchangeJob
{
    Q_OBJECT

public:
    struct File {
        QString source; // on the appliance
        QString destination;
    };

    /// The files from which the signal database was made, under their own names in the folder.
    static QList<File> RawFiles(const QString &database, const QString &folder);

    CopyVantelFiles(const SdfFileRemote &database, const QList<File> &files)
        : database(database), vantelIntf(database.getVantelIntf()), files(files)
    {
    }

    /// Returns when the copying is over: 0, also when it was aborted, or -1 after a message box.
    int Exec();
    void Abort() override;

private:
    ZemRes CopyAll();
    ZemRes Copy(const File &file, QSaveFile &copy, int filesBefore);

    const SdfFileRemote database;
    VantelIntf *const vantelIntf;
    const QList<File> files;
};
