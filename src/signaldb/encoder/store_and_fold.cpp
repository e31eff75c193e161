#include "signaldb/encoder/store_and_fold.h"

#include "signaldb/encoder/encoded_block.h"
#include "signaldb/encoder/file_encoder.h"
#include "signaldb/encoder/signal_list.h"
#include "signaldb/format/append_signals_info.h"
#include "signaldb/format/signal_definition.h"

#include <algorithm>
#include <vector>

namespace
{
constexpr quint32 fullBlockCount = 65536;
constexpr quint32 summariesPerBlock = 2048;
constexpr quint32 maxLevel = 16;
// Summaries of very wide signals wait in memory at every level: their blocks end early, and the widest get
// none.
constexpr size_t longestSummaryBlock = 4 << 20;
constexpr size_t longestSummary = 32 << 10;

/// What the values of a signal did in a window of time.
template <class Value>
struct Summary {
    quint64 time; // of the first value
    Value first;
    Value last;
    Value smallest;
    Value largest;
};

/// The same without copies.
template <class Value>
struct SummaryRef {
    const Value &first;
    const Value &last;
    const Value &smallest;
    const Value &largest;
};

// The three kinds of signals: how a value is held, and how values and summaries are stored.

class Bus
{
public:
    using Value = quint64;

    explicit Bus(const SignalDefinition *signal) : length(size_t(signal->getWidthInBytes())) {}

    size_t ValueWords() const { return 1; }
    Value Zero() const { return 0; }
    quint64 *Words(Value &value) const { return &value; }
    bool IsSame(const quint64 *one, const quint64 *other) const { return *one == *other; }
    void CopyValue(const quint64 *from, quint64 *to) const { *to = *from; }
    void Assign(Value &value, const quint64 *words) const { value = *words; }

    size_t ValueLength() const { return length; }
    void Write(const quint64 *words, uchar *to) const { std::memcpy(to, words, sizeof *words); }

    size_t SummaryLength() const { return 4 * length; }
    void Write(const Summary<Value> &summary, uchar *to) const
    {
        Write(&summary.first, to);
        Write(&summary.last, to + length);
        Write(&summary.smallest, to + 2 * length);
        Write(&summary.largest, to + 3 * length);
    }
    void Read(Summary<Value> &summary, const uchar *from) const
    {
        Read(summary.first, from);
        Read(summary.last, from + length);
        Read(summary.smallest, from + 2 * length);
        Read(summary.largest, from + 3 * length);
    }

private:
    void Read(Value &value, const uchar *from) const
    {
        std::memcpy(&value, from, sizeof value);
        value &= ~0ULL >> (64 - 8 * length);
    }

    size_t length;
};

class Bit : public Bus
{
public:
    using Bus::Bus;
    using Bus::Write;

    size_t SummaryLength() const { return 1; }
    void Write(const Summary<Value> &summary, uchar *to) const
    {
        const bool changed = summary.smallest != summary.largest;
        *to = uchar(summary.first | summary.last << 1 | quint64(changed) << 2);
    }
    void Read(Summary<Value> &summary, const uchar *from) const
    {
        const bool changed = *from >> 2;
        summary.first = *from & 1;
        summary.last = *from >> 1 & 1;
        summary.smallest = changed ? 0 : summary.first;
        summary.largest = changed ? 1 : summary.first;
    }
};

/// A signal of more than 64 bits.
class WideBus
{
public:
    struct Value {
        std::vector<quint64> words; // the lowest first

        bool operator==(const Value &other) const = default;
        bool operator<(const Value &other) const
        {
            return std::lexicographical_compare(words.rbegin(), words.rend(), other.words.rbegin(),
                                                other.words.rend());
        }
    };

    explicit WideBus(const SignalDefinition *signal) : length(size_t(signal->getWidthInBytes())) {}

    size_t ValueWords() const { return (length + sizeof(quint64) - 1) / sizeof(quint64); }
    Value Zero() const { return {std::vector<quint64>(ValueWords())}; }
    quint64 *Words(Value &value) const { return value.words.data(); }
    bool IsSame(const quint64 *one, const quint64 *other) const
    {
        return std::equal(one, one + ValueWords(), other);
    }
    void CopyValue(const quint64 *from, quint64 *to) const { std::copy_n(from, ValueWords(), to); }
    void Assign(Value &value, const quint64 *words) const { value.words.assign(words, words + ValueWords()); }

    size_t ValueLength() const { return length; }
    void Write(const quint64 *words, uchar *to) const { std::memcpy(to, words, length); }

    size_t SummaryLength() const { return 4 * length; }
    void Write(const Summary<Value> &summary, uchar *to) const
    {
        for (const Value *part : {&summary.first, &summary.last, &summary.smallest, &summary.largest}) {
            Write(part->words.data(), to);
            to += length;
        }
    }
    void Read(Summary<Value> &summary, const uchar *from) const
    {
        for (Value *part : {&summary.first, &summary.last, &summary.smallest, &summary.largest}) {
            part->words.assign(ValueWords(), 0);
            std::memcpy(part->words.data(), from, length);
            from += length;
        }
    }

private:
    size_t length;
};

/// Where the blocks of one signal at one level go.
struct BlockTarget {
    void Write(const EncodedBlock &block) const
    {
        AppendSignalsInfo info;
        info.bytes = block.Bytes();
        info.length = qint32(block.Length());
        info.signal = signal;
        info.timestamp = block.FirstTime();
        info.nrOfSamples = block.Count();
        info.foldingLevel = level;
        fileEncoder->AppendSignals(info); // which remembers a failure
    }

    FileEncoder *fileEncoder;
    const SignalDefinition *signal;
    quint32 level;
};

/// One folding level: a summary for each window of 16^level time units.
///
/// A window starts with the first value behind the window before it. Only a level that fills a block is
/// written, and only such a level is folded further.
template <class Kind>
class FoldLevel
{
public:
    using Value = typename Kind::Value;

    FoldLevel(const Kind &kind, const BlockTarget &target)
        : kind(kind), target(target), windowLength(target.level < maxLevel ? 1ULL << 4 * target.level : ~0ULL)
    {
    }

    void Fold(quint64 time, const SummaryRef<Value> &values)
    {
        if (isOpen && time - window.time < windowLength) {
            window.last = values.last;
            if (values.smallest < window.smallest)
                window.smallest = values.smallest;
            if (window.largest < values.largest)
                window.largest = values.largest;
            return;
        }
        if (isOpen)
            CloseWindow();
        isOpen = true;
        window.time = time;
        window.first = values.first;
        window.last = values.last;
        window.smallest = values.smallest;
        window.largest = values.largest;
    }

    void Flush()
    {
        if (!hasWritten)
            return;
        if (isOpen)
            CloseWindow();
        if (block.Count() > 0)
            WriteBlock();
        if (next)
            next->Flush();
    }

private:
    void CloseWindow()
    {
        isOpen = false;
        block.Append(
            1, kind.SummaryLength(), [this](size_t) { return window.time; },
            [this](size_t, uchar *to) { kind.Write(window, to); });
        if (block.Count() == summariesPerBlock || block.Length() >= longestSummaryBlock)
            WriteBlock();
    }

    void WriteBlock()
    {
        target.Write(block);
        hasWritten = true;
        if (target.level < maxLevel) {
            if (!next)
                next = std::make_unique<FoldLevel>(
                    kind, BlockTarget{target.fileEncoder, target.signal, target.level + 1});
            Summary<Value> summary;
            block.ForEach(kind.SummaryLength(), [&](quint64 time, const uchar *bytes) {
                kind.Read(summary, bytes);
                next->Fold(time, {summary.first, summary.last, summary.smallest, summary.largest});
            });
        }
        block.Clear();
    }

    const Kind kind;
    const BlockTarget target;
    const quint64 windowLength;
    Summary<Value> window{};
    bool isOpen = false;
    bool hasWritten = false;
    EncodedBlock block;
    std::unique_ptr<FoldLevel> next;
};

template <class Kind>
class StoreAndFoldKind : public StoreAndFold
{
public:
    StoreAndFoldKind(const SignalDefinition *signal, FileEncoder *fileEncoder, size_t fullBlockLength)
        : kind(signal), target{fileEncoder, signal, 0}, fullBlockLength(fullBlockLength),
          folded(kind, {fileEncoder, signal, 1}), latest(kind.Zero()), stored(kind.Zero())
    {
    }

    void Store(const SignalList &list) override
    {
        const quint32 entryWords = list.entryWords;
        quint64 *const entries = list.entries;
        quint64 *const last = entries + (list.entryCount - 1) * entryWords;
        entries[0] = latestTime;
        kind.CopyValue(kind.Words(latest), entries + 1);
        if (last[0] & SignalList::singleBit)
            CompleteBits(entries, last, entryWords);

        // What remains is gathered at the front.
        quint64 *end = entries;
        const quint64 *before = hasStored ? kind.Words(stored) : nullptr;
        for (const quint64 *entry = hasLatest ? entries : entries + entryWords; entry != last;
             entry += entryWords) {
            const bool isFinal = entry[0] != entry[entryWords];
            if (!isFinal || (before && kind.IsSame(entry + 1, before)))
                continue;
            end[0] = entry[0];
            kind.CopyValue(entry + 1, end + 1);
            before = end + 1;
            end += entryWords;
        }
        latestTime = last[0];
        kind.CopyValue(last + 1, kind.Words(latest));
        hasLatest = true;
        StoreChanges(entries, size_t(end - entries) / entryWords, entryWords);
    }

    void Flush() override
    {
        if (!hasStored || !(latest == stored)) {
            std::vector<quint64> entry(1 + kind.ValueWords(), latestTime);
            kind.CopyValue(kind.Words(latest), entry.data() + 1);
            StoreChanges(entry.data(), 1, entry.size());
        }
        if (block.Count() > 0)
            WriteBlock();
        folded.Flush();
    }

private:
    void CompleteBits(quint64 *entries, const quint64 *last, quint32 entryWords)
    {
        for (quint64 *before = entries; before != last; before += entryWords) {
            quint64 *entry = before + entryWords;
            const quint64 bit = entry[1] >> 1;
            const quint64 value = entry[1] & 1;
            std::copy_n(before + 1, entryWords - 1, entry + 1);
            quint64 &word = entry[1 + bit / 64];
            word = (word & ~(1ULL << bit % 64)) | value << bit % 64;
            entry[0] &= ~SignalList::singleBit;
        }
    }

    void StoreChanges(const quint64 *entries, size_t count, size_t entryWords)
    {
        if (count == 0)
            return;
        kind.CopyValue(entries + (count - 1) * entryWords + 1, kind.Words(stored));
        hasStored = true;

        block.Append(
            count, kind.ValueLength(), [=](size_t i) { return entries[i * entryWords]; },
            [=, this](size_t i, uchar *to) { kind.Write(entries + i * entryWords + 1, to); });
        if (block.Count() >= fullBlockCount || block.Length() >= fullBlockLength)
            WriteBlock();

        if (kind.SummaryLength() > longestSummary)
            return;
        typename Kind::Value value;
        for (size_t i = 0; i < count; ++i, entries += entryWords) {
            kind.Assign(value, entries + 1);
            folded.Fold(entries[0], {value, value, value, value});
        }
    }

    void WriteBlock()
    {
        target.Write(block);
        block.Clear();
    }

    const Kind kind;
    const BlockTarget target;
    const size_t fullBlockLength;
    EncodedBlock block;
    FoldLevel<Kind> folded;

    typename Kind::Value latest; // waits, since another value may follow at its time
    quint64 latestTime = 0;
    typename Kind::Value stored; // the last one
    bool hasLatest = false;
    bool hasStored = false;
};
} // namespace

std::unique_ptr<StoreAndFold> StoreAndFold::New(const SignalDefinition *signal, FileEncoder *fileEncoder,
                                                size_t fullBlockLength)
{
    if (signal->getWidthInBits() == 1)
        return std::make_unique<StoreAndFoldKind<Bit>>(signal, fileEncoder, fullBlockLength);
    if (signal->getWidthInBits() <= 64)
        return std::make_unique<StoreAndFoldKind<Bus>>(signal, fileEncoder, fullBlockLength);
    return std::make_unique<StoreAndFoldKind<WideBus>>(signal, fileEncoder, fullBlockLength);
}
