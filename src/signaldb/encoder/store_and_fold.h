#pragma once

#include <memory>
#include <QtGlobal>

class FileEncoder;
class SignalDefinition;
struct SignalList;

/// Turns the value changes of one signal into the blocks of the file: the values themselves, and level by
/// level the summaries of ever longer windows of time, from which a viewer that is zoomed out draws.
///
/// One thread at a time uses it.
class StoreAndFold
{
public:
    /// A block of stored values is written as soon as it has so many bytes.
    static std::unique_ptr<StoreAndFold> New(const SignalDefinition *signal, FileEncoder *fileEncoder,
                                             size_t fullBlockLength);
    virtual ~StoreAndFold() = default;

    /// Takes the changes that follow those of the list before. Of several values at one time the last one
    /// counts, and a value that repeats the one before is left out. The list has changes, and is used up.
    virtual void Store(const SignalList &list) = 0;

    /// Writes what is left, after the last list. A signal without any value gets a 0 at time 0, since no
    /// reader opens a file with such a signal.
    virtual void Flush() = 0;
};
