#pragma once

#include <algorithm>
#include <cstring>
#include <memory>
#include <QtGlobal>
#include <vector>

/// The value changes of one signal on their way into the file. The memory serves again and again.
///
/// An entry is a word of 64 bits with the time, then the value, the lowest word first. In place of a whole
/// value an entry may hold a single bit that changed; StoreAndFold puts the value together.
class SignalList
{
public:
    /// Times stay below this.
    static constexpr quint64 timeLimit = 1ULL << 56;
    static constexpr quint64 singleBit = 1ULL << 63; // set in the time of an entry that holds one bit

    explicit SignalList(quint32 valueWords) : entryWords(1 + valueWords), length(entryWords) {}

    /// The caller fills in all words of the value. Times must not descend.
    quint64 *Add(quint64 time)
    {
        if (length + entryWords > capacity)
            Grow();
        quint64 *entry = words.get() + length;
        length += entryWords;
        *entry = time;
        return entry + 1;
    }
    void AddBit(quint64 time, quint32 bit, bool value)
    {
        *Add(time | singleBit) = quint64(bit) << 1 | quint64(value);
        hasSingleBits = true;
    }

    bool IsEmpty() const { return length == entryWords; }
    bool HasSingleBits() const { return hasSingleBits; }
    void Clear()
    {
        length = entryWords;
        hasSingleBits = false;
    }

    /// Entry 0 is free for StoreAndFold; the changes begin with entry 1.
    quint64 *Entries() const { return words.get(); }
    size_t EntryCount() const { return length / entryWords; }
    quint32 EntryWords() const { return entryWords; }

private:
    void Grow()
    {
        capacity = std::max(2 * capacity, 4 * entryWords);
        auto larger = std::make_unique_for_overwrite<quint64[]>(capacity);
        if (words)
            std::memcpy(larger.get(), words.get(), length * sizeof(quint64));
        words = std::move(larger);
    }

    std::unique_ptr<quint64[]> words;
    quint32 entryWords;
    quint32 length; // in words, like the capacity
    quint32 capacity = 0;
    bool hasSingleBits = false;
};

/// One list for each signal, in the order of the definitions.
using AllSignalsList = std::vector<SignalList>;
