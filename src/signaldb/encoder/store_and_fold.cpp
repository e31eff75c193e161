#include "signaldb/encoder/store_and_fold.h"

#include "signaldb/encoder/encoded_block.h"
#include "signaldb/encoder/file_encoder.h"
#include "signaldb/encoder/signal_list.h"
#include "signaldb/format/append_signals_info.h"
#include "signaldb/format/file_index_item.h"
#include "signaldb/format/signal_definition.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

namespace
{
constexpr quint32 fullBlockCount = 65536;
constexpr size_t fullBlockLength = 1 << 20;
constexpr quint32 summariesPerBlock = 2048;
constexpr quint32 maxLevel = 16;
// Summaries of very wide signals wait in memory at every level: their blocks end early, and the widest get
// none.
constexpr size_t longestSummaryBlock = 1 << 20;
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

    size_t ValueLength() const { return length; }
    void Write(const quint64 *words, uchar *to) const { std::memcpy(to, words, sizeof *words); }
    void Read(Value &value, const uchar *from) const
    {
        std::memcpy(&value, from, sizeof value);
        value &= ~0ULL >> (64 - 8 * length);
    }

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
    size_t length;
};

class Bit : public Bus
{
public:
    using Bus::Bus;
    using Bus::Read;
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

    size_t ValueLength() const { return length; }
    void Write(const quint64 *words, uchar *to) const { std::memcpy(to, words, length); }
    void Read(Value &value, const uchar *from) const
    {
        value.words.assign(ValueWords(), 0);
        std::memcpy(value.words.data(), from, length);
    }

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
            Read(*part, from);
            from += length;
        }
    }

private:
    size_t length;
};

/// Where the blocks of one signal at one level go.
struct BlockTarget {
    /// Returns what the index says of the block.
    AppendSignalsInfo Write(const EncodedBlock &block) const
    {
        AppendSignalsInfo info;
        info.length = qint32(block.Length());
        info.signal = signal;
        info.timestamp = block.FirstTime();
        info.nrOfSamples = block.Count();
        info.foldingLevel = level;
        fileEncoder->AppendSignals(info, block); // which remembers a failure
        return info;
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

    /// A block of stored values.
    void FoldValues(const EncodedBlock &values)
    {
        Value value;
        values.ForEach(kind.ValueLength(), [&](quint64 time, const uchar *bytes) {
            kind.Read(value, bytes);
            Fold(time, {value, value, value, value});
        });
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
    /// A block of summaries, and how near its windows come to each other and to the one before.
    struct Written {
        const EncodedBlock &summaries;
        quint64 smallestDistance;
        quint64 lastTime;
        AppendSignalsInfo info;
    };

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

    void CloseWindow()
    {
        isOpen = false;
        if (lastTime)
            smallestDistance = std::min(smallestDistance, window.time - *lastTime);
        lastTime = window.time;
        block.Append(
            1, kind.SummaryLength(), [this](size_t) { return window.time; },
            [this](size_t, uchar *to) { kind.Write(window, to); });
        if (IsFull(block))
            WriteBlock();
    }

    static bool IsFull(const EncodedBlock &block)
    {
        return block.Count() == summariesPerBlock || block.Length() >= longestSummaryBlock;
    }

    void WriteBlock()
    {
        hasWritten = true;
        FoldFurther({block, std::exchange(smallestDistance, ~0ULL), *lastTime, target.Write(block)});
        block.Clear(block.Capacity());
    }

    void FoldFurther(const Written &written)
    {
        if (target.level == maxLevel)
            return;
        if (!next)
            next = std::make_unique<FoldLevel>(
                kind, BlockTarget{target.fileEncoder, target.signal, target.level + 1});
        next->FoldSummaries(written);
    }

    /// A block of the level below. Where none of its windows falls into another one of this level, it is a
    /// block of this level, too, and isn't written again.
    void FoldSummaries(Written below)
    {
        if (below.smallestDistance < windowLength || !(hasWritten || IsFull(below.summaries))) {
            Summary<Value> summary;
            below.summaries.ForEach(kind.SummaryLength(), [&](quint64 time, const uchar *bytes) {
                kind.Read(summary, bytes);
                Fold(time, {summary.first, summary.last, summary.smallest, summary.largest});
            });
            return;
        }
        if (isOpen)
            CloseWindow();
        if (block.Count() > 0)
            WriteBlock();
        lastTime = below.lastTime;
        hasWritten = true;
        below.info.foldingLevel = target.level;
        target.fileEncoder->NameBlock(below.info);
        FoldFurther(below);
    }

    const Kind kind;
    const BlockTarget target;
    const quint64 windowLength;
    Summary<Value> window{};
    bool isOpen = false;
    bool hasWritten = false;
    EncodedBlock block;
    std::optional<quint64> lastTime;  // of a closed window
    quint64 smallestDistance = ~0ULL; // between the block's windows, and to the one before them
    std::unique_ptr<FoldLevel> next;
};

template <class Kind>
class StoreAndFoldKind : public StoreAndFold
{
public:
    StoreAndFoldKind(const SignalDefinition *signal, FileEncoder *fileEncoder, BlockMemory *memory)
        : kind(signal), target{fileEncoder, signal, 0}, memory(memory), latest(kind.Zero()),
          stored(kind.Zero())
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
            Append(entry.data(), 1, entry.size()); // however full the block is
        }
        if (block.Count() > 0)
            target.Write(block);
        if (MayHaveSummaries())
            FoldBlocks();
        memory->left += qint64(block.Capacity());
        block = {};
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

        while (count > 0) {
            const size_t portion = std::min(count, size_t(fullBlockCount - block.Count()));
            Append(entries, portion, entryWords);
            if (block.Count() == fullBlockCount || block.Length() >= fullBlockLength ||
                (block.Length() >= memory->fairLength && memory->left < 0))
                WriteBlock();
            entries += portion * entryWords;
            count -= portion;
        }
    }

    void Append(const quint64 *entries, size_t count, size_t entryWords)
    {
        const size_t capacity = block.Capacity();
        block.Append(
            count, kind.ValueLength(), [=](size_t i) { return entries[i * entryWords]; },
            [=, this](size_t i, uchar *to) { kind.Write(entries + i * entryWords + 1, to); });
        if (block.Capacity() != capacity)
            memory->left -= qint64(block.Capacity() - capacity);
    }

    void WriteBlock()
    {
        const AppendSignalsInfo info = target.Write(block);
        written.emplace_back(info.offset, quint32(info.length), info.timestamp, info.nrOfSamples);
        const size_t capacity = block.Capacity();
        block.Clear(memory->left < 0 ? 2 * memory->fairLength : 4 * fullBlockLength);
        memory->left += qint64(capacity - block.Capacity());
    }

    bool MayHaveSummaries() const
    {
        size_t count = block.Count();
        for (const FileIndexItem &item : written)
            count += item.getNrOfSamples();
        const size_t length = kind.SummaryLength();
        return length <= longestSummary &&
               (count >= summariesPerBlock || count * (DynInt::maxLength + length) >= longestSummaryBlock);
    }

    /// Only now, from the blocks in the file: the summaries of a signal take far more memory while they grow
    /// than its values, so few signals at a time may have any.
    void FoldBlocks()
    {
        FoldLevel<Kind> folded(kind, {target.fileEncoder, target.signal, 1});
        EncodedBlock earlier;
        for (const FileIndexItem &item : written) {
            uchar *bytes = earlier.Refill(item.getSize(), item.getNrOfSamples(), item.getTimestamp());
            if (!target.fileEncoder->Read(item.getOffset(), bytes, item.getSize()))
                return;
            folded.FoldValues(earlier);
        }
        folded.FoldValues(block);
        folded.Flush();
    }

    const Kind kind;
    const BlockTarget target;
    BlockMemory *const memory;
    EncodedBlock block;
    std::vector<FileIndexItem> written; // the blocks before it

    typename Kind::Value latest; // waits, since another value may follow at its time
    quint64 latestTime = 0;
    typename Kind::Value stored; // the last one
    bool hasLatest = false;
    bool hasStored = false;
};
} // namespace

std::unique_ptr<StoreAndFold> StoreAndFold::New(const SignalDefinition *signal, FileEncoder *fileEncoder,
                                                BlockMemory *memory)
{
    if (signal->getWidthInBits() == 1)
        return std::make_unique<StoreAndFoldKind<Bit>>(signal, fileEncoder, memory);
    if (signal->getWidthInBits() <= 64)
        return std::make_unique<StoreAndFoldKind<Bus>>(signal, fileEncoder, memory);
    return std::make_unique<StoreAndFoldKind<WideBus>>(signal, fileEncoder, memory);
}
