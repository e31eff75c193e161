#pragma once

#include "signaldb/encoder/encoder_memory.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <memory>
#include <QtGlobal>
#include <span>
#include <vector>

/// Words of 64 bits that are written one after the other. The memory serves again and again.
class WordBuffer
{
public:
    /// Room for so many more words, which the caller fills in.
    quint64 *Append(size_t count)
    {
        if (length + count > capacity)
            Grow(count);
        quint64 *added = words.get() + length;
        length += count;
        return added;
    }
    void Clear() { length = 0; }
    /// Frees the memory, too, if it is more than so many words.
    void Clear(size_t wordsToKeep)
    {
        if (capacity > wordsToKeep)
            *this = {};
        length = 0;
    }

    bool IsEmpty() const { return length == 0; }
    size_t Length() const { return length; }
    size_t Capacity() const { return capacity; }
    quint64 *Words() const { return words.get(); }

private:
    void Grow(size_t count)
    {
        size_t wanted = std::max(2 * capacity, length + count);
        auto larger = NewEncoderBuffer<quint64>(wanted);
        capacity = wanted;
        if (length > 0)
            std::memcpy(larger.get(), words.get(), length * sizeof(quint64));
        words = std::move(larger);
    }

    EncoderBuffer<quint64> words;
    size_t length = 0;
    size_t capacity = 0;
};

/// The value changes of one signal in a piece of input, in the order of time.
///
/// An entry is a word of 64 bits with the time, then the value, the lowest word first. In place of whole
/// values the entries may hold single bits that changed; StoreAndFold puts the values together.
struct SignalList {
    /// Times stay below this.
    static constexpr quint64 timeLimit = 1ULL << 56;
    static constexpr quint64 singleBit = 1ULL << 63; // set in the time of an entry that holds one bit

    quint64 *entries = nullptr; // entry 0 is free for StoreAndFold; the changes begin with entry 1
    size_t entryCount = 0;      // with entry 0
    quint32 entryWords = 0;
};

/// The value changes of all signals in a piece of input.
///
/// They are gathered as they are found, by groups of neighbouring signals. The changes of a group are only
/// put in the order of its signals when they are stored: of 100,000 signals with a few changes each, those of
/// a group fit into a core's cache, and those of all signals don't.
class AllSignalsList
{
public:
    /// There is at least one signal.
    explicit AllSignalsList(size_t signalCount)
        : groupShift(std::bit_width((signalCount - 1) / maxGroups)),
          groups(((signalCount - 1) >> groupShift) + 1)
    {
    }

    /// The bytes that one change of a signal takes.
    static constexpr size_t ChangeLength(quint32 widthInBits)
    {
        return sizeof(quint64) * (2 + (size_t(widthInBits) + 63) / 64);
    }

    size_t GroupCount() const { return groups.size(); }
    /// The first signal of the group.
    size_t GroupStart(size_t group) const { return group << groupShift; }

    /// The caller fills in all words of the value. The times of a signal must not descend.
    quint64 *Add(quint32 signal, quint32 valueWords, quint64 time)
    {
        WordBuffer &group = groups[signal >> groupShift];
        const quint32 entryWords = 1 + valueWords;
        quint64 *entry;
        if (groupShift > 0) {
            entry = group.Append(1 + entryWords);
            *entry++ = quint64(entryWords) << 32 | signal;
        } else { // already the list of the group's only signal
            if (group.IsEmpty())
                *group.Append(entryWords) = entryWords;
            entry = group.Append(entryWords);
        }
        *entry = time;
        return entry + 1;
    }
    void AddBit(quint32 signal, quint32 valueWords, quint64 time, quint32 bit, bool value)
    {
        *Add(signal, valueWords, time | SignalList::singleBit) = quint64(bit) << 1 | quint64(value);
    }

    void Clear()
    {
        // Very wide signals that change in turn must not each keep the room for a whole piece.
        size_t kept = 0;
        for (WordBuffer &group : groups) {
            group.Clear();
            kept += group.Capacity();
            if (kept > wordsToKeep)
                group = {};
        }
    }

    /// What putting a group in order takes; it may serve for any of them again.
    struct SortMemory {
        std::vector<SignalList> lists; // of the signals of the group
        WordBuffer entries;
    };

    /// Calls the visitor with the number and the list of each signal of the group that has changes in these
    /// pieces of input, which follow each other. It may use the lists up.
    template <class Visitor>
    static void ForEachSignal(std::span<AllSignalsList *const> pieces, size_t group, SortMemory &memory,
                              Visitor visit)
    {
        const size_t first = pieces.front()->GroupStart(group);
        if (pieces.front()->groupShift == 0) {
            for (const AllSignalsList *piece : pieces) {
                const WordBuffer &found = piece->groups[group];
                if (found.IsEmpty())
                    continue;
                const auto entryWords = quint32(*found.Words());
                visit(first, SignalList{found.Words(), found.Length() / entryWords, entryWords});
            }
            return;
        }
        Sort(pieces, group, memory);
        for (size_t i = 0; i < memory.lists.size(); ++i) {
            if (memory.lists[i].entryCount > 0)
                visit(first + i, memory.lists[i]);
        }
    }

private:
    static constexpr size_t maxGroups = 128;
    static constexpr size_t wordsToKeep = 1 << 20; // in memory that isn't used for the moment

    static void Sort(std::span<AllSignalsList *const> pieces, size_t group, SortMemory &memory)
    {
        const size_t first = pieces.front()->GroupStart(group);
        std::vector<SignalList> &lists = memory.lists;
        lists.assign(size_t(1) << pieces.front()->groupShift, {});
        ForEachEntry(pieces, group, [&](quint32 signal, quint32 entryWords, const quint64 *) {
            lists[signal - first].entryWords = entryWords;
            ++lists[signal - first].entryCount;
        });

        size_t words = 0;
        for (const SignalList &list : lists)
            words += (1 + list.entryCount) * list.entryWords;
        memory.entries.Clear(wordsToKeep);
        quint64 *start = memory.entries.Append(words);
        for (SignalList &list : lists) {
            list.entries = start;
            start += (1 + list.entryCount) * list.entryWords;
            list.entryCount = list.entryCount > 0 ? 1 : 0;
        }
        ForEachEntry(pieces, group, [&](quint32 signal, quint32 entryWords, const quint64 *entry) {
            SignalList &list = lists[signal - first];
            std::copy_n(entry, entryWords, list.entries + list.entryCount++ * entryWords);
        });
    }

    template <class Visitor>
    static void ForEachEntry(std::span<AllSignalsList *const> pieces, size_t group, Visitor visit)
    {
        for (const AllSignalsList *piece : pieces) {
            const WordBuffer &found = piece->groups[group];
            const quint64 *const end = found.Words() + found.Length();
            for (const quint64 *entry = found.Words(); entry != end;) {
                const auto entryWords = quint32(*entry >> 32);
                visit(quint32(*entry), entryWords, entry + 1);
                entry += 1 + entryWords;
            }
        }
    }

    int groupShift; // signals with the same higher bits form a group
    std::vector<WordBuffer> groups;
};
