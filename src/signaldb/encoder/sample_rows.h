#pragma once

#include "signaldb/encoder/encoder_pipeline.h"

#include <vector>

/// Where the signals lie in a sample row.
class SampleLayout
{
public:
    SampleLayout(const SignalDefinitions &signalDefinitions, quint32 rowLength);

    /// False when a signal reaches beyond the row.
    bool IsValid() const { return isValid; }
    quint32 RowLength() const { return rowLength; }
    quint32 SignalCount() const { return quint32(places.size()); }
    /// The most that the changes between two rows can take in a list of changes.
    size_t MostChangeBytes(const uchar *row, const uchar *previousRow) const;

    /// Words are read whole, so this many bytes behind a row must be there.
    static constexpr size_t padding = 2 * sizeof(quint64);

    /// Adds the value that the signal has in the row.
    void AddValue(AllSignalsList &changes, quint64 time, quint32 signal, const uchar *row) const;

    /// Adds the signals whose value differs between two rows; false when there are none. What lastRows holds
    /// for a signal is the number of the row for which it was last added.
    bool AddChanges(AllSignalsList &changes, quint64 time, const uchar *row, const uchar *previousRow,
                    quint32 rowNumber, std::vector<quint32> &lastRows) const;

private:
    struct Place {
        quint32 byteOffset;
        quint32 shift; // of the lowest bit within that byte
        quint32 words; // of the value
        quint64 highestWordMask;
        bool isInOneWord; // from byteOffset on
    };
    /// A signal that has bits in a certain byte of the row.
    struct BitsInByte {
        quint32 signal;
        uchar mask;
    };

    bool isValid = true;
    quint32 rowLength;
    std::vector<Place> places;
    std::vector<quint64> usedBits; // of each word of the row: bits that belong to a signal
    /// What the signals of a word of the row take in a list of changes.
    struct ChangeBytes {
        size_t all = 0;
        size_t heaviest = 0;
    };
    std::vector<ChangeBytes> changeBytes;
    std::vector<std::vector<BitsInByte>> signalsOfByte;
};

/// Consecutive sample rows on their way into the encoder.
class SampleRows : public EncoderInput
{
public:
    /// The rows are numbered from this one on, unless each is added with its time. They follow previousRow;
    /// null for the first rows of all.
    SampleRows(std::shared_ptr<const SampleLayout> layout, quint64 firstSample, const uchar *previousRow);

    /// Takes as many rows as there is room for and returns their number.
    quint32 Add(const uchar *newRows, const uchar *newTimes, quint32 newCount);
    bool IsFull() const { return isFull; }
    const uchar *LastRow() const { return Row(count - 1); }

    void FindChanges(AllSignalsList &changes) override;

private:
    void TakeRows(quint32 end);
    /// The last row before the end that equals this one, if none between differs.
    quint32 SkipEqualRows(quint32 row, quint32 end) const;
    /// Row -1 is the one before.
    uchar *Row(qint64 number) const { return memory.get() + size_t(number + 1) * layout->RowLength(); }

    std::shared_ptr<const SampleLayout> layout;
    quint64 firstSample;
    bool hasPreviousRow;
    quint32 capacity;
    quint32 count = 0;
    bool isFull = false;
    size_t changeBytes = 0; // that these rows can take in a list of changes
    EncoderBuffer<uchar> memory;
    std::vector<quint64> times; // empty for numbered rows
};
