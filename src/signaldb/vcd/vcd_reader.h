#pragma once

#include "signaldb/vcd/vcd_values.h"

#include <atomic>
#include <QObject>

class QFile;
class SignalDataBaseEncoderForSignals;
class SignalDefinitions;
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

    /// Why the last run failed. Empty when the dump couldn't be opened.
    QString ErrorMessage() const { return errorMessage; }

signals:
    void ProgressValue(quint8 percentage);
    void ProgressText(const QString &text);
    void ProgressBusy(bool busy);

private:
    void DefineSignals(const VcdHeader &header, SignalDefinitions &definitions);
    bool ReadValues(QFile &file, qint64 pieceLength);
    void ShowProgress(const QFile &file);
    QString DescribeError(VcdProgress::Error error, qint64 position) const;

    QString vcdFileName;
    QString sdfFileName;
    std::unique_ptr<SignalDataBaseEncoderForSignals> encoder;
    VcdCodes codes;
    VcdProgress progress;
    quint8 percentage = 0;
    QString errorMessage;
    std::atomic<bool> canceled = false;
};
