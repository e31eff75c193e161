#pragma once

#include "signaldb/signal_data_base_encoder_for_samples.h"

#include "capturetypes/capture_config_vantel.h"
#include "signaldb/format/file_info.h"

#include <QFile>
#include <QRandomGenerator>

/// A capture of 100 signals in rows of 256 bits: one bit toggles in every row, 9 signals change every 10 rows
/// and 90 every 1,000.
class CaptureRows
{
public:
    static constexpr quint32 rowLength = 32;
    static constexpr quint64 wholeLength = 1 << 30; // 1 GiB

    CaptureRows()
    {
        int bit = 0;
        for (int id = 1; id <= 100; ++id) {
            SignalDefinition signal;
            signal.setId(id);
            signal.setName(QStringLiteral("signal%1").arg(id));
            signal.setWidthInBits(id == 1 ? 1 : id <= 58 ? 3 : 2);
            signal.setType(id == 1 ? SignalDefinition::Bit : SignalDefinition::Bus);
            signal.setBitOffset(bit);
            bit += signal.getWidthInBits();
            definitions.AddSignal(signal);
        }

        QRandomGenerator random(1);
        std::vector<int> values(101);
        uchar row[rowLength] = {};
        for (quint32 i = 0; i < periodRows; ++i) {
            for (const auto &[id, signal] : definitions.getAllSignals()) {
                if (i % (id == 1 ? 1 : id <= 10 ? 10 : 1000) != 0)
                    continue;
                const int differentValues = 1 << signal.getWidthInBits();
                values[id] = (values[id] + 1 + int(random.bounded(differentValues - 1))) % differentValues;
                for (int bit = 0; bit < signal.getWidthInBits(); ++bit) {
                    const int place = signal.getBitOffset() + bit;
                    row[place / 8] =
                        uchar((row[place / 8] & ~(1 << place % 8)) | (values[id] >> bit & 1) << place % 8);
                }
            }
            rows.insert(rows.end(), row, row + rowLength);
        }
    }

    /// Makes a signal database of so many bytes of rows. False when it couldn't be written.
    bool Encode(const QString &path, quint64 length = wholeLength) const
    {
        FileInfo info;
        SignalDataBaseEncoderForSamples encoder;
        encoder.OpenOutputFile(path);
        encoder.SetSignalDefinition(&definitions);
        encoder.SetSampleWidth(rowLength);
        encoder.SetFileInfo(&info);
        if (encoder.Init(false) != 0)
            return false;
        for (quint64 left = length / rowLength; left > 0;) {
            const auto count = quint32(std::min(left, quint64(periodRows)));
            encoder.AddSamples(rows.data(), count);
            left -= count;
        }
        encoder.WaitDone();
        info.setNrOfSamples(encoder.getSampleCounter());
        info.setNrOfCaptures(1);
        SignalDataBaseCloseActions actions;
        actions.SetDefault();
        return encoder.CloseOutputFile(actions) == 0;
    }

    /// The same rows as a raw capture beside this signal database. False when they couldn't be written.
    bool WriteRaw(const QString &path, CaptureConfigVantel &config) const
    {
        config.setSamplesFile(path);
        config.setNrOfCaptures(1);
        for (const auto &[id, signal] : definitions.getAllSignals())
            config.AddSignal({signal.getName(), quint32(signal.getWidthInBits())});
        QFile file(config.getRawSamplesFile());
        if (!file.open(QIODevice::WriteOnly))
            return false;
        while (quint64(file.pos()) < wholeLength)
            if (file.write(reinterpret_cast<const char *>(rows.data()),
                           qint64(std::min<quint64>(rows.size(), wholeLength - file.pos()))) <= 0)
                return false;
        return file.flush();
    }

private:
    static constexpr quint32 periodRows = 1000000; // then the rows start again

    SignalDefinitions definitions;
    std::vector<uchar> rows;
};
