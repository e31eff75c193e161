#pragma once

#include "foundation/logging/zem_log.h"
#include "waveviewer/exchange/ex_im_file_intf.h"
#include "waveviewer/exchange/ex_range.h"
#include "waveviewer/exchange/exchange_job.h"

class WavesCfg;

/// What the user wants to have of the open signal database, and where.
struct ExportCfg {
    bool allSamples = true;
    QList<ExRange> ranges; // of samples, also when they are all
    ExportSignals signalChoice = ExportSignals::All;
    std::optional<QList<quint32>> signalIds; // when set, these in place of the choice
    QString outputFolder;
    QString fileName;
    ExportFileFormat fileFormat = ExportFileFormat::Csv;
    ExportRadix radix = ExportRadix::Hexadecimal;
    bool asksFirst = false; // before a file is replaced: somebody has clicked
};

/// One export of waves.
class ExportSdf : public ExchangeJob
{
    Q_OBJECT

public:
    /// A result: the file has another name than asked for. In ZemErrCodes the number means something else.
    static constexpr int targetRenamed = int(0x90090004);
    /// A result: not all values can be read, and Problem() says which or why.
    static constexpr int unreadable = -2;

    ExportSdf(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, const ExportCfg &cfg);
    /// For a database on this computer or on the appliance, whichever is open.
    static std::unique_ptr<ExportSdf> New(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, const ExportCfg &cfg);

    /// Whether the database has all the samples; tells the user if not.
    bool CheckRanges();
    bool HasSignals() const { return !signalList.empty(); }

    /// Returns when the export is over: 0, also for an aborted one, or an error code.
    int Exec(bool &aborted);

signals:
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false);

protected:
    /// The work, in a thread of the pool.
    virtual int Work(bool &aborted) = 0;

    SdfIntf *const sdfIntf;
    const ExportCfg cfg;
    std::vector<ExImSignal> signalList; // each signal once, in the order of the view
};
