#include "signaldb/encoder/sample_rows.h"

#include "signaldb/format/signal_definition.h"

#include <bit>

namespace
{
constexpr quint32 bitsPerWord = 64;

/// The rows of one piece fit into a core's cache, and so do, roughly, their changes even when all signals
/// change all the time.
constexpr quint32 maxPieceLength = 1 << 20;
constexpr quint32 maxChangesPerPiece = 4 << 20;

quint64 LoadWord(const uchar *from)
{
    quint64 word;
    std::memcpy(&word, from, sizeof word);
    return word;
}
} // namespace

SampleLayout::SampleLayout(const SignalDefinitions &signalDefinitions, quint32 rowLength)
    : rowLength(rowLength), usedBits((rowLength + 7) / 8), signalsOfByte(8 * usedBits.size())
{
    for (const auto &[id, definition] : signalDefinitions.getAllSignals()) {
        const auto first = quint32(definition.getBitOffset());
        const auto width = quint32(definition.getWidthInBits());
        if (definition.getBitOffset() < 0 || definition.getWidthInBits() < 1 ||
            quint64(first) + width > 8ULL * rowLength) {
            isValid = false;
            return;
        }
        const auto signal = quint32(places.size());
        const quint32 words = (width + bitsPerWord - 1) / bitsPerWord;
        places.push_back({first / 8, first % 8, words, ~0ULL >> (words * bitsPerWord - width),
                          first % 8 + width <= bitsPerWord});
        for (quint32 bit = first; bit < first + width; ++bit) {
            usedBits[bit / bitsPerWord] |= 1ULL << bit % bitsPerWord;
            std::vector<BitsInByte> &inByte = signalsOfByte[bit / 8];
            if (inByte.empty() || inByte.back().signal != signal)
                inByte.push_back({signal, 0});
            inByte.back().mask |= uchar(1 << bit % 8);
        }
    }
}

void SampleLayout::AddValue(AllSignalsList &changes, quint64 time, quint32 signal, const uchar *row) const
{
    const Place &place = places[signal];
    quint64 *value = changes.Add(signal, place.words, time);
    const uchar *from = row + place.byteOffset;
    if (place.isInOneWord) {
        *value = LoadWord(from) >> place.shift & place.highestWordMask;
        return;
    }
    for (quint32 i = 0; i < place.words; ++i, from += sizeof(quint64)) {
        value[i] = LoadWord(from) >> place.shift;
        if (place.shift > 0)
            value[i] |= quint64(from[sizeof(quint64)]) << (bitsPerWord - place.shift);
    }
    value[place.words - 1] &= place.highestWordMask;
}

void SampleLayout::AddChanges(AllSignalsList &changes, quint64 time, const uchar *row,
                              const uchar *previousRow, quint32 rowNumber,
                              std::vector<quint32> &lastRows) const
{
    for (size_t word = 0; word < usedBits.size(); ++word) {
        const size_t offset = word * sizeof(quint64);
        quint64 changed = (LoadWord(row + offset) ^ LoadWord(previousRow + offset)) & usedBits[word];
        while (changed != 0) {
            const int byte = std::countr_zero(changed) / 8;
            const auto changedInByte = uchar(changed >> 8 * byte);
            changed &= ~(0xFFULL << 8 * byte);
            for (const BitsInByte &bits : signalsOfByte[offset + size_t(byte)]) {
                if ((bits.mask & changedInByte) && lastRows[bits.signal] != rowNumber) {
                    lastRows[bits.signal] = rowNumber;
                    AddValue(changes, time, bits.signal, row);
                }
            }
        }
    }
}

SampleRows::SampleRows(std::shared_ptr<const SampleLayout> layout, quint64 firstSample,
                       const uchar *previousRow)
    : layout(std::move(layout)), firstSample(firstSample), hasPreviousRow(previousRow)
{
    const quint32 rowLength = std::max(this->layout->RowLength(), 1u);
    const quint32 signalCount = std::max(this->layout->SignalCount(), 1u);
    capacity = std::max(std::min(maxPieceLength / rowLength, maxChangesPerPiece / signalCount), 1u);
    memory =
        std::make_unique_for_overwrite<uchar[]>((size_t(capacity) + 1) * rowLength + SampleLayout::padding);
    if (previousRow)
        std::memcpy(Row(-1), previousRow, rowLength);
}

quint32 SampleRows::Add(const uchar *newRows, const uchar *newTimes, quint32 newCount)
{
    const quint32 taken = std::min(newCount, capacity - count);
    std::memcpy(Row(count), newRows, size_t(taken) * layout->RowLength());
    if (newTimes) {
        times.resize(count + taken);
        std::memcpy(times.data() + count, newTimes, taken * sizeof(quint64));
    }
    count += taken;
    return taken;
}

void SampleRows::FindChanges(AllSignalsList &changes)
{
    const auto timeOf = [this](quint32 row) { return times.empty() ? firstSample + row : times[row]; };

    quint32 row = 0;
    if (!hasPreviousRow && count > 0) {
        for (quint32 signal = 0; signal < layout->SignalCount(); ++signal)
            layout->AddValue(changes, timeOf(0), signal, Row(0));
        row = 1;
    }
    std::vector<quint32> lastRows(layout->SignalCount(), ~0u);
    for (; row < count; ++row)
        layout->AddChanges(changes, timeOf(row), Row(row), Row(qint64(row) - 1), row, lastRows);
}
