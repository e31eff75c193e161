#include "rawcapture/encode_raw_samples.h"

#include "capturetypes/vs_cmd.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/files/replace_file.h"
#include "rawcapture/raw_signals.h"
#include "signaldb/format/capture_info.h"
#include "signaldb/format/file_info.h"
#include "signaldb/signal_data_base_encoder_for_samples.h"

#include <QDir>
#include <QMetaMethod>

namespace
{

ZemRes OpenRawFile(QFile &raw)
{
    if (!raw.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        return ZemErrCodes::PlainFailure(ZemErrCodes::RawSamplesOpen,
                                         QString("Failed to open raw sample file %1.").arg(raw.fileName()));
    if (raw.size() % 2 != 0)
        return ZemErrCodes::PlainFailure(
            ZemErrCodes::RawSamplesSize,
            QString("Raw samples file size %1 is not a multiple of 16 bits.").arg(raw.size()));
    return {};
}

ZemRes MakeOutputFolder(const QString &folder)
{
    ZemRes result;
    if (!QDir(folder).exists() && !QDir().mkdir(folder))
        result.AddErr(ZemErrCodes::OutputFolderCreate,
                      QString("Failed to create output folder %1.").arg(folder), ZemResErr::Critical, false,
                      false);
    return result;
}

ZemRes NotWritten(const QString &file, const QString &reason)
{
    return ZemErrCodes::PlainFailure(ZemErrCodes::OutputFolderCreate,
                                     QString("Failed to write file %1: %2.").arg(file, reason));
}

/// What a raw file holds.
struct RawContent {
    quint64 captures;
    quint64 samples;
    ZemRes warning;
};

/// Where a capture is cut off, the ones behind it would have their triggers in wrong places. A single one is
/// shown as far as it goes.
RawContent FindWholeCaptures(const CaptureConfigVantel &config, quint64 samples, const QString &fileName)
{
    const quint64 captures = config.getNrOfCaptures();
    const quint64 samplesPerCapture = config.getSamplesPerCapture();
    if (samplesPerCapture == 0 || samples / samplesPerCapture >= captures)
        return {captures, samples, {}};
    const quint64 whole = samples / samplesPerCapture;
    const QString found = whole > 0 ? QString("%1 of %2 captures").arg(whole).arg(captures)
                                    : QString("%1 of %2 samples").arg(samples).arg(samplesPerCapture);
    ZemRes warning;
    warning.AddErr(QString("Raw samples file %1 is cut off: it holds %2.").arg(fileName, found),
                   ZemResErr::Warning, true);
    return whole > 0 ? RawContent{whole, whole * samplesPerCapture, warning}
                     : RawContent{1, samples, warning};
}

} // namespace

ZemRes EncodeRawSamples::Encode(quint32 captureUnitUuid, const CaptureConfigVantel *config)
{
    ZemRes result;
    {
        const std::lock_guard lock(running);
        output = TemporaryName(config->getSamplesFile());
        try {
            if (!aborted)
                result = Convert(*config);
        } catch (const std::bad_alloc &) {
            QFile::remove(output);
            result = NotWritten(output, SignalDataBaseEncoder::OutOfMemory());
        }
        percent = 0;
    }
    if (isSignalConnected(QMetaMethod::fromSignal(&EncodeRawSamples::QueueCmdReq))) {
        auto done = std::make_unique<CcCmdEncodingStartStop>();
        done->setCaptureUnitUuid(captureUnitUuid);
        done->setDone(true);
        emit QueueCmdReq(done.release());
    }
    return result;
}

void EncodeRawSamples::Abort()
{
    RequestAbort();
    const std::lock_guard waitForEncode(running);
}

ZemRes EncodeRawSamples::Convert(const CaptureConfigVantel &config)
{
    QFile raw(config.getRawSamplesFile());
    if (const ZemRes opened = OpenRawFile(raw); opened.HasError())
        return opened;
    const std::optional<quint32> sampleWidth = RawSampleWidth(config);
    if (!sampleWidth)
        return ZemErrCodes::Failure(ZemErrCodes::RawInfoInvalid);
    if (const ZemRes made = MakeOutputFolder(QFileInfo(output).path()); made.HasError())
        return made;

    const ZemRes result = WriteDatabase(raw, config, *sampleWidth);
    if (result.HasError() || aborted)
        QFile::remove(output);
    return aborted ? ZemRes() : result;
}

ZemRes EncodeRawSamples::WriteDatabase(QFile &raw, const CaptureConfigVantel &config, quint32 sampleWidth)
{
    const SignalDefinitions definitions = DefineRawSignals(config);
    FileInfo fileInfo;
    RuvirCaptureInfo captureInfo;

    SignalDataBaseEncoderForSamples encoder;
    encoder.SetFileInfo(&fileInfo);
    encoder.SetCaptureInfo(&captureInfo);
    encoder.OpenOutputFile(output);
    encoder.SetSignalDefinition(&definitions);
    encoder.SetSampleWidth(std::max(sampleWidth, 2U));
    if (encoder.Init(false) != 0)
        return NotWritten(output, encoder.FailureReason());

    const quint64 samplesInFile = sampleWidth > 0 ? quint64(raw.size()) / sampleWidth : 0;
    const RawContent content = FindWholeCaptures(config, samplesInFile, raw.fileName());
    const ZemRes read = sampleWidth > 0
                            ? EncodeSamples(raw, qint64(content.samples * sampleWidth), encoder, sampleWidth)
                            : ZemRes();
    if (read.HasError() || aborted)
        encoder.Cancel();
    encoder.WaitDone();
    fileInfo.setNrOfSamples(encoder.getSampleCounter());
    fileInfo.setNrOfCaptures(content.captures);
    fileInfo.setTriggerPosition(quint64(config.getTriggerPosition()));
    fileInfo.setSamplingFrequency(config.getSamplingFrequency());
    SignalDataBaseCloseActions actions;
    actions.SetDefault();
    const bool written = encoder.CloseOutputFile(actions) == 0; // tells of every write that failed before
    if (read.HasError())
        return read;
    return written ? content.warning : NotWritten(output, encoder.FailureReason());
}

ZemRes EncodeRawSamples::EncodeSamples(QFile &raw, qint64 size, SignalDataBaseEncoderForSamples &encoder,
                                       quint32 sampleWidth)
{
    std::vector<uchar> block(65536 / sampleWidth * sampleWidth);
    for (qint64 position = 0; position < size && !aborted;) {
        const qint64 wanted = std::min(qint64(block.size()), size - position);
        const qint64 received = raw.read(reinterpret_cast<char *>(block.data()), wanted);
        if (received != wanted)
            return ZemErrCodes::PlainFailure(
                ZemErrCodes::RawSamplesRead,
                QString("Failed to read from raw sample file.\nfile name : %1\nexpected size : %2\n"
                        "received size : %3")
                    .arg(raw.fileName(), QString::number(wanted), QString::number(received)));
        if (encoder.AddSamples(block.data(), quint32(wanted / sampleWidth)) != 0)
            break;
        position += wanted;
        if (const auto now = quint8(position * 100 / size); percent.exchange(now) != now)
            emit ProgressChanged(now);
    }
    return {};
}
