#include "signaldb/encoder/sample_rows.h"

#include "signaldb/format/signal_definition.h"

#include <bit>

namespace
{
constexpr quint32 bitsPerWord = 64;

/// The rows of one piece fit into a core's cache.
constexpr size_t pieceLength = 1 << 20;

quint64 LoadWord(const uchar *from)
{
    quint64 word;
    std::memcpy(&word, from, sizeof word);
    return word;
}
} // namespace

SampleLayout::SampleLayout(const SignalDefinitions &signalDefinitions, quint32 rowLength)
    : rowLength(rowLength), usedBits((rowLength + 7) / 8), changeBytes(usedBits.size()),
      signalsOfByte(8 * usedBits.size())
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
        const size_t changeLength = AllSignalsList::ChangeLength(width);
        for (quint32 word = first / bitsPerWord; word <= (first + width - 1) / bitsPerWord; ++word) {
            changeBytes[word].all += changeLength;
            changeBytes[word].heaviest = std::max(changeBytes[word].heaviest, changeLength);
        }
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

bool SampleLayout::AddChanges(AllSignalsList &changes, quint64 time, const uchar *row,
                              const uchar *previousRow, quint32 rowNumber,
                              std::vector<quint32> &lastRows) const
{
    bool hasChanged = false;
    for (size_t word = 0; word < usedBits.size(); ++word) {
        const size_t offset = word * sizeof(quint64);
        quint64 changed = (LoadWord(row + offset) ^ LoadWord(previousRow + offset)) & usedBits[word];
        hasChanged |= changed != 0;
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
    return hasChanged;
}

size_t SampleLayout::MostChangeBytes(const uchar *row, const uchar *previousRow) const
{
    size_t bytes = 0;
    for (size_t word = 0; word < usedBits.size(); ++word) {
        const size_t offset = word * sizeof(quint64);
        const quint64 changed = (LoadWord(row + offset) ^ LoadWord(previousRow + offset)) & usedBits[word];
        if (changed != 0)
            bytes +=
                std::min(size_t(std::popcount(changed)) * changeBytes[word].heaviest, changeBytes[word].all);
    }
    return bytes;
}

SampleRows::SampleRows(std::shared_ptr<const SampleLayout> layout, quint64 firstSample,
                       const uchar *previousRow)
    : layout(std::move(layout)), firstSample(firstSample), hasPreviousRow(previousRow)
{
    const size_t rowLength = std::max(this->layout->RowLength(), 1u);
    size_t room = std::max(pieceLength, 2 * rowLength + SampleLayout::padding);
    memory = NewEncoderBuffer<uchar>(room);
    capacity = quint32((room - SampleLayout::padding) / rowLength - 1);
    if (previousRow)
        std::memcpy(Row(-1), previousRow, rowLength);
    else
        std::memset(Row(-1), 0, rowLength);
}

quint32 SampleRows::Add(const uchar *newRows, const uchar *newTimes, quint32 newCount)
{
    const quint32 first = count;
    const quint32 end = first + std::min(newCount, capacity - first);
    const quint32 portion = quint32(pieceLength / 64 / std::max(layout->RowLength(), 1u) + 1);
    while (count < end && !isFull) {
        const quint32 copied = std::min(count + portion, end);
        std::memcpy(Row(count), newRows + size_t(count - first) * layout->RowLength(),
                    size_t(copied - count) * layout->RowLength());
        TakeRows(copied);
    }
    isFull |= count == capacity;
    if (newTimes) {
        times.resize(count);
        std::memcpy(times.data() + first, newTimes, (count - first) * sizeof(quint64));
    }
    return count - first;
}

/// Those up to the end whose changes still fit.
void SampleRows::TakeRows(quint32 end)
{
    for (; count < end; ++count) {
        const size_t more = layout->MostChangeBytes(Row(count), Row(qint64(count) - 1));
        if (count > 0 && changeBytes + more > mostChangeBytes) {
            isFull = true;
            return;
        }
        changeBytes += more;
        if (more == 0)
            count = SkipEqualRows(count, end);
    }
}

quint32 SampleRows::SkipEqualRows(quint32 row, quint32 end) const
{
    const size_t rowLength = layout->RowLength();
    const uchar *const from = Row(row);
    const uchar *at = from + rowLength;
    constexpr size_t step = 64; // bytes that are compared at once, whatever the length of a row
    const auto differs = [=](const uchar *bytes) {
        quint64 difference = 0;
        for (size_t i = 0; i < step; i += sizeof(quint64))
            difference |= LoadWord(bytes + i) ^ LoadWord(bytes + i - rowLength);
        return difference != 0;
    };
    while (Row(end) - at >= ptrdiff_t(step) && !differs(at))
        at += step;
    return row + quint32(size_t(at - from) / rowLength) - 1;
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
    for (; row < count; ++row) {
        if (!layout->AddChanges(changes, timeOf(row), Row(row), Row(qint64(row) - 1), row, lastRows))
            row = SkipEqualRows(row, count);
    }
}
