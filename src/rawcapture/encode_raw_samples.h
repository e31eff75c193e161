#pragma once

#include "foundation/results/zem_res.h"

#include <atomic>
#include <mutex>
#include <QObject>

class CaptureConfigVantel;
class QFile;
class SignalDataBaseEncoderForSamples;
class VsCmd;

/// Turns the raw samples of one capture into a signal database.
class EncodeRawSamples : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Where the last Encode has written the database; the caller puts it in the place of the samples file.
    QString TemporaryFile() const { return output; }

    /// Returns when the temporary file is whole. After an error or an abort there is none; an abort is no
    /// error. Of raw samples that were cut off, the whole captures are taken, and the result warns.
    ZemRes Encode(quint32 captureUnitUuid, const CaptureConfigVantel *config);

    // These may be called from any thread, at any time.

    /// How much of the raw samples has been read, in percent.
    quint8 Progress() const { return percent; }
    /// Returns when Encode doesn't run any more. One that starts later ends at once.
    void Abort();
    /// The same without waiting.
    void RequestAbort() { aborted = true; }
    bool getAborted() const { return aborted; }

signals:
    /// At the end of Encode: a CcCmdEncodingStartStop that is done. The receiver deletes it.
    void QueueCmdReq(VsCmd *command);
    /// From the thread that encodes.
    void ProgressChanged(int percent);

private:
    ZemRes Convert(const CaptureConfigVantel &config);
    ZemRes WriteDatabase(QFile &raw, const CaptureConfigVantel &config, quint32 sampleWidth);
    ZemRes EncodeSamples(QFile &raw, qint64 size, SignalDataBaseEncoderForSamples &encoder,
                         quint32 sampleWidth);

    QString output;
    std::mutex running;
    std::atomic<bool> aborted = false;
    std::atomic<quint8> percent = 0;
};
