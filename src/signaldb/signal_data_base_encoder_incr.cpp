#include "signaldb/signal_data_base_encoder_incr.h"

#include "signaldb/decoder/stored_values.h"
#include "signaldb/format/dyn_int.h"
#include "signaldb/format/file_header.h"
#include "signaldb/signal_data_base_decoder.h"

#include <algorithm>
#include <limits>
#include <queue>

namespace
{
constexpr quint32 allValues = std::numeric_limits<quint32>::max();

/// What the header may grow by: a tag and an offset.
constexpr quint32 headerEntryLength = 1 + DynInt::maxLength;

/// Values that the members of a new bus hold in memory together, and each at most.
constexpr quint32 valuesReadAhead = 8 << 20;
constexpr quint32 maxValuesReadAhead = 65536;

bool GetBit(const uchar *value, int bit) { return value[bit / 8] >> bit % 8 & 1; }
void SetBit(uchar *value, int bit, bool on)
{
    value[bit / 8] = uchar((value[bit / 8] & ~(1 << bit % 8)) | on << bit % 8);
}

/// One member of a new bus, at one of its values.
class Member
{
public:
    Member(SignalDataBaseDecoder *decoder, int signalId, int bit, quint32 readAhead)
        : bit(bit), values(decoder, quint32(signalId)), readAhead(readAhead)
    {
    }

    const int bit; // of the bus
    quint64 Time() const { return entries[current].time; }
    bool Value() const { return entries[current].value; }

    bool AtEnd() const { return current + 1 >= entries.size() && values.AtEnd(); }

    /// Goes to the next value, at first to the first. False when it can't be read.
    bool Advance()
    {
        if (++current < entries.size())
            return true;
        current = 0;
        entries.clear();
        return values.Read(readAhead, [this](quint64 time, const uchar *value) {
            entries.push_back({time, *value != 0});
            return true;
        });
    }

private:
    struct Entry {
        quint64 time : 56;
        quint64 value : 8;
    };

    StoredValues values;
    quint32 readAhead;
    std::vector<Entry> entries;
    size_t current = 0;
};
} // namespace

int SignalDataBaseEncoderIncr::RunCreateBus(const QList<int> &memberIds, int &busId, const QString &name,
                                            Progress *progress)
{
    if (memberIds.isEmpty() || !decoder->ValidSignalIds(memberIds))
        return -1;
    if (busId == 0)
        busId = NewId();
    SignalDefinition bus;
    bus.setType(SignalDefinition::CreatedBus);
    bus.setName(name);
    bus.setId(busId);
    bus.setWidthInBits(int(memberIds.size()));
    for (const int id : memberIds)
        bus.addChildId(id);
    SignalDefinitions newSignals;
    newSignals.AddSignal(bus);

    return Append(newSignals, bus.getWidthInBits(), progress, [&](const AddRow &addRow) {
        const quint32 readAhead = std::min(valuesReadAhead / quint32(memberIds.size()), maxValuesReadAhead);
        std::vector<Member> members;
        for (int bit = 0; bit < memberIds.size(); ++bit) {
            if (memberIds.indexOf(memberIds[bit]) == bit)
                members.emplace_back(decoder, memberIds[bit], bit, std::max(readAhead, 1u));
        }
        // The members that have values left, the one with the earliest on top.
        const auto isLater = [](const Member *one, const Member *other) {
            return one->Time() > other->Time();
        };
        std::priority_queue<Member *, std::vector<Member *>, decltype(isLater)> waiting(isLater);
        const auto advance = [&](Member *member) {
            if (member->AtEnd())
                return true;
            if (!member->Advance())
                return false;
            waiting.push(member);
            return true;
        };
        for (Member &member : members) {
            if (!advance(&member))
                return false;
        }

        std::vector<uchar> value(size_t(bus.getWidthInBytes()));
        while (!waiting.empty()) {
            const quint64 time = waiting.top()->Time();
            while (!waiting.empty() && waiting.top()->Time() == time) {
                Member *member = waiting.top();
                waiting.pop();
                SetBit(value.data(), member->bit, member->Value());
                if (!advance(member))
                    return false;
            }
            if (!addRow(time, value.data()))
                return false;
        }
        return true;
    });
}

int SignalDataBaseEncoderIncr::RunExpandBus(int busId, QList<int> &bitIds, Progress *progress)
{
    const SignalInfo *bus = decoder->GetSignalInfo(quint32(busId));
    if (!bus)
        return -1;
    const auto width = int(bus->getWidthInBits());
    if (bitIds.size() != width) {
        bitIds.clear();
        for (int bit = 0; bit < width; ++bit)
            bitIds.append(NewId() + bit);
    }
    SignalDefinitions newSignals;
    for (int bit = 0; bit < width; ++bit) {
        SignalDefinition signal;
        signal.setType(SignalDefinition::BusBit);
        signal.setName(QStringLiteral("%1[%2]").arg(bus->getName(), QString::number(bit)));
        signal.setId(bitIds[bit]);
        signal.setParentId(busId);
        signal.setBitOffset(bit);
        newSignals.AddSignal(signal);
    }

    return Append(newSignals, width, progress, [&](const AddRow &addRow) {
        StoredValues values(decoder, quint32(busId));
        while (!values.AtEnd()) {
            if (!values.Read(allValues, addRow))
                return false;
        }
        return true;
    });
}

int SignalDataBaseEncoderIncr::RunSwapBus(int busId, int &newBusId, Progress *progress)
{
    const SignalInfo *source = decoder->GetSignalInfo(quint32(busId));
    if (!source)
        return -1;
    if (newBusId == 0)
        newBusId = NewId();
    const auto width = int(source->getWidthInBits());
    SignalDefinition bus;
    bus.setType(SignalDefinition::SignalType((source->getType() & SignalDefinition::SwapParity) ^
                                             (SignalDefinition::SwappedBus | SignalDefinition::SwapParity)));
    bus.setName(source->getName());
    bus.setId(newBusId);
    bus.setParentId(busId);
    bus.setWidthInBits(width);
    SignalDefinitions newSignals;
    newSignals.AddSignal(bus);

    return Append(newSignals, width, progress, [&](const AddRow &addRow) {
        std::vector<uchar> swapped(size_t(bus.getWidthInBytes()));
        const auto addSwapped = [&](quint64 time, const uchar *value) {
            for (int bit = 0; bit < width; ++bit)
                SetBit(swapped.data(), bit, GetBit(value, width - 1 - bit));
            return addRow(time, swapped.data());
        };
        StoredValues values(decoder, quint32(busId));
        while (!values.AtEnd()) {
            if (!values.Read(allValues, addSwapped))
                return false;
        }
        return true;
    });
}

int SignalDataBaseEncoderIncr::NewId() const { return int(decoder->GetLastSignalId()) + 1; }

int SignalDataBaseEncoderIncr::Append(const SignalDefinitions &newSignals, int rowWidthInBits,
                                      Progress *progress, const std::function<bool(const AddRow &)> &addRows)
try {
    // Readers look for the header in its area alone, and know one signal by each id.
    if (decoder->FileHeaderLength() + headerEntryLength > SdfHeader::areaSize)
        return -1;
    for (const auto &[id, signal] : newSignals.getAllSignals()) {
        if (id <= 0 || decoder->GetSignalInfo(quint32(id)))
            return -1;
    }

    // What was read may not be what the encoder writes to. It isn't asked later, since the encoder marks the
    // file; an edit that comes between moves the end of the header, which the encoder notices.
    if (decoder->IsOutdated())
        return -1;
    SignalDataBaseEncoderForSamples encoder;
    encoder.OpenOutputFile(decoder->FileName());
    encoder.SetSignalDefinition(&newSignals);
    encoder.SetSampleWidth(quint32(rowWidthInBits + 7) / 8);
    encoder.SetTimePerSample(true);
    if (encoder.Init(true) != 0)
        return -1;

    const quint64 sampleCount = std::max(decoder->GetFileInfo()->getNrOfSamples(), quint64(1));
    quint64 rowCount = 0;
    const AddRow addRow = [&](quint64 time, const uchar *row) {
        ++rowCount;
        if (progress)
            *progress = qint8(std::min(100 * time / sampleCount, quint64(100)));
        return encoder.AddSamples(row, reinterpret_cast<const uchar *>(&time), 1) == 0;
    };
    if (!addRows(addRow) || rowCount == 0)
        encoder.Cancel();
    encoder.WaitDone();

    SignalDataBaseCloseActions actions;
    actions.setWriteFileIndex(true);
    actions.setAppendFileHeader(true);
    actions.setFileHeaderOffset(int(decoder->FileHeaderLength()));
    return encoder.CloseOutputFile(actions);
} catch (const std::bad_alloc &) {
    return -1; // the encoder has left the file as it was
}
