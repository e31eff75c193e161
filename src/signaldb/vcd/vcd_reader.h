#pragma once

#include "signaldb/format/file_info.h"
#include "signaldb/format/signal_definition.h"
#include "signaldb/vcd/vcd_values.h"

#include <atomic>
#include <QObject>

class QFile;
class SignalDataBaseEncoderForSignals;
class VcdHeader;

/// Turns a value change dump into a signal database. One reader serves one file.
class VcdReader : public QObject
{
    Q_OBJECT

public:
    explicit VcdReader(QObject *parent = nullptr);
    ~VcdReader() override;

    void SetFileNames(const QString &vcdFile, const QString &sdfFile);

    /// 0 when the database was written or the work was cancelled, else -1. What a cancelled or failed run
    /// leaves behind is no database; the caller deletes it.
    int Run();

    /// May be called from any thread.
    void Cancel();
    bool getCanceled() const { return canceled; }

    /// Why the last run failed.
    QString ErrorMessage() const { return errorMessage; }
    /// Whether the dump is to blame, and no file or disk.
    bool IsDumpWrong() const { return progress.error != VcdProgress::Error::None; }

signals:
    void ProgressValue(quint8 percentage);
    void ProgressText(const QString &text);
    void ProgressBusy(bool busy);

private:
    int Convert();
    void DefineSignals(const VcdHeader &header);
    bool ReadValues(QFile &file, qint64 pieceLength);
    void ShowProgress(const QFile &file);
    QString FailedToWrite(const QString &reason) const;
    QString DescribeError(QFile &file) const;

    QString vcdFileName;
    QString sdfFileName;
    SignalDefinitions definitions;
    FileInfo info;
    VcdCodes codes;
    VcdProgress progress;
    std::unique_ptr<SignalDataBaseEncoderForSignals> encoder; // uses what stands before it
    quint8 percentage = 0;
    QString errorMessage;
    std::atomic<bool> canceled = false;
};
