#include "signaldb/format/file_info.h"

#include "signaldb/format/dyn_int.h"
#include "signaldb/format/file_map_to_memory.h"

#include <QIODevice>

namespace
{
enum Tag : quint8 {
    EndOfInfo = 0x00,
    NrOfSamples = 0x01,
    NrOfCaptures = 0x02,
    TriggerPosition = 0x03,
    SamplingFrequency = 0x04,
    TimeUnit = 0x05,
};

void AppendEntry(QByteArray &record, Tag tag, quint64 value)
{
    record.append(char(tag));
    DynInt::Append(record, value);
}
} // namespace

int FileInfoEncoder::WriteToFile(QIODevice *file) const
{
    QByteArray record;
    AppendEntry(record, NrOfSamples, fileInfo->getNrOfSamples());
    AppendEntry(record, NrOfCaptures, fileInfo->getNrOfCaptures());
    AppendEntry(record, TriggerPosition, fileInfo->getTriggerPosition());
    AppendEntry(record, SamplingFrequency, fileInfo->getSamplingFrequency());

    // The text is stored as a number whose lowest byte is the first character.
    const QByteArray unit = fileInfo->getTimeUnit().toUtf8();
    if (unit.size() > 7)
        return -1;
    if (!unit.isEmpty()) {
        quint64 number = 0;
        std::memcpy(&number, unit.constData(), size_t(unit.size()));
        AppendEntry(record, TimeUnit, qFromLittleEndian(number));
    }
    record.append(char(EndOfInfo));
    return file->write(record) == record.size() ? 0 : -1;
}

int FileInfoDecoder::Decode(quint64 offset)
{
    constexpr int windowSize = 1024; // many times what the known entries take
    int result = getFileMap()->Map(qint64(offset), windowSize);
    while (result == 0) {
        quint8 tag = EndOfInfo;
        result = DecodeCommand(tag);
        if (result != 0)
            break;
        if (tag == EndOfInfo)
            return 0;
        if (tag > TimeUnit)
            continue; // a byte of something newer

        quint64 value = 0;
        result = DecodeDynInt(value);
        if (result != 0)
            break;
        switch (tag) {
        case NrOfSamples:
            fileInfo->setNrOfSamples(value);
            break;
        case NrOfCaptures:
            fileInfo->setNrOfCaptures(value);
            break;
        case TriggerPosition:
            fileInfo->setTriggerPosition(value);
            break;
        case SamplingFrequency:
            fileInfo->setSamplingFrequency(value);
            break;
        case TimeUnit: {
            value = qToLittleEndian(value);
            const char *text = reinterpret_cast<const char *>(&value);
            fileInfo->setTimeUnit(QString::fromUtf8(text, qsizetype(qstrnlen(text, sizeof value))));
            break;
        }
        }
    }
    return result;
}
