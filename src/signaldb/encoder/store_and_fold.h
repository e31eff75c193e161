#pragma once

#include <atomic>
#include <memory>
#include <QtGlobal>

class FileEncoder;
class SignalDefinition;
struct SignalList;

/// The memory in which the signals of an encoder gather their values. Once it is used up, each block is
/// written as soon as it has its fair share.
struct BlockMemory {
    explicit BlockMemory(size_t signalCount) : fairLength(size_t(total) / 2 / signalCount) {}

    static constexpr qint64 total = 256 << 20;
    const size_t fairLength; // half of the share, since the buffers of blocks grow by doubling
    std::atomic<qint64> left = total;
};

/// Turns the value changes of one signal into the blocks of the file: the values themselves, and level by
/// level the summaries of ever longer windows of time, from which a viewer that is zoomed out draws.
///
/// One thread at a time uses it.
class StoreAndFold
{
public:
    static std::unique_ptr<StoreAndFold> New(const SignalDefinition *signal, FileEncoder *fileEncoder,
                                             BlockMemory *memory);
    virtual ~StoreAndFold() = default;

    /// Takes the changes that follow those of the list before. Of several values at one time the last one
    /// counts, and a value that repeats the one before is left out. The list has changes, and is used up.
    virtual void Store(const SignalList &list) = 0;

    /// Writes what is left, and all summaries, after the last list of all signals. A signal without any value
    /// gets a 0 at time 0, since no reader opens a file with such a signal.
    virtual void Flush() = 0;
};
