#pragma once

#include "signaldb/encoder/encoder_memory.h"
#include "signaldb/format/dyn_int.h"

#include <algorithm>
#include <memory>

/// The bytes of a block while it is built: for each value its time as the distance from the first one, then
/// the value in a fixed number of bytes.
class EncodedBlock
{
public:
    /// Appends so many values of so many bytes. For each number from 0 on, timeOf gives its time, and write
    /// puts the value at a place in the block, where it may touch a whole word more than the value takes.
    template <class TimeOf, class Write>
    void Append(size_t valueCount, size_t valueLength, TimeOf timeOf, Write write)
    {
        Reserve(valueCount * (DynInt::maxLength + valueLength));
        if (count == 0 && valueCount > 0)
            firstTime = timeOf(0);
        // In variables of their own: for all the compiler knows, writing a byte could change any member.
        const quint64 start = firstTime;
        uchar *to = bytes.get() + length;
        for (size_t i = 0; i < valueCount; ++i) {
            to += DynInt::Encode(timeOf(i) - start, to);
            write(i, to);
            to += valueLength;
        }
        length = size_t(to - bytes.get());
        count += quint32(valueCount);
    }

    /// Calls the visitor with the time and the bytes of each value; it may read a word more than the value
    /// takes.
    template <class Visitor>
    void ForEach(size_t valueLength, Visitor visit) const
    {
        const uchar *from = bytes.get();
        for (quint32 i = 0; i < count; ++i) {
            quint64 time;
            from += DynInt::Decode(from, slack, sizeof time, time);
            visit(firstTime + time, from);
            from += valueLength;
        }
    }

    /// Keeps the memory, unless very wide values made it grow out of measure.
    void Clear()
    {
        constexpr size_t bytesToKeep = 4 << 20;
        if (capacity > bytesToKeep)
            *this = {};
        length = 0;
        count = 0;
    }

    const uchar *Bytes() const { return bytes.get(); }
    size_t Length() const { return length; }
    quint32 Count() const { return count; }
    quint64 FirstTime() const { return firstTime; }

private:
    static constexpr size_t slack =
        2 * sizeof(quint64); // behind the last entry, for reading and writing whole words

    void Reserve(size_t more)
    {
        if (length + more + slack <= capacity)
            return;
        size_t wanted = std::max(length + more + slack, 2 * capacity);
        auto larger = NewEncoderBuffer<uchar>(wanted);
        capacity = wanted;
        if (length > 0)
            std::memcpy(larger.get(), bytes.get(), length);
        bytes = std::move(larger);
    }

    EncoderBuffer<uchar> bytes;
    size_t capacity = 0;
    size_t length = 0;
    quint32 count = 0;
    quint64 firstTime = 0;
};
