#pragma once

#include "foundation/results/zem_res.h"
#include "waveviewer/exchange/exchange_job.h"

class QSaveFile;
class VantelIntf;

/// Downloads files from the appliance, all of them or none. Files that are there already stay until then.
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

    CopyVantelFiles(VantelIntf *vantelIntf, const QList<File> &files) : vantelIntf(vantelIntf), files(files)
    {
    }

    /// Returns when the copying is over: 0, also when it was aborted, or -1 after a message box.
    int Exec();
    void Abort() override;

private:
    ZemRes CopyAll();
    ZemRes Copy(const File &file, QSaveFile &copy, int filesBefore);

    VantelIntf *const vantelIntf;
    const QList<File> files;
};
