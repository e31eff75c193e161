#pragma once

#include "signaldb/encoder/encoder_memory.h"
#include "signaldb/format/dyn_int.h"

#include <algorithm>
#include <vector>

/// The bytes of a block while it is built: for each value its time as the distance from the first one, then
/// the value in a fixed number of bytes.
///
/// They lie in pieces, so that a growing block is never copied. No value lies in two of them.
class EncodedBlock
{
public:
    /// Appends so many values of so many bytes. For each number from 0 on, timeOf gives its time, and write
    /// puts the value at a place in the block, where it may touch a whole word more than the value takes.
    template <class TimeOf, class Write>
    void Append(size_t valueCount, size_t valueLength, TimeOf timeOf, Write write)
    {
        if (count == 0 && valueCount > 0)
            firstTime = timeOf(0);
        count += quint32(valueCount);
        // In variables of their own: for all the compiler knows, writing a byte could change any member.
        const quint64 start = firstTime;
        const size_t mostBytes = DynInt::maxLength + valueLength;
        for (size_t i = 0; i < valueCount;) {
            Piece &piece = PieceWithRoom(mostBytes);
            const size_t end = std::min(valueCount, i + (piece.capacity - piece.length) / mostBytes);
            uchar *const from = piece.bytes.get() + piece.length;
            uchar *to = from;
            for (; i < end; ++i) {
                to += DynInt::Encode(timeOf(i) - start, to);
                write(i, to);
                to += valueLength;
            }
            piece.length += size_t(to - from);
            length += size_t(to - from);
        }
    }

    /// Calls the visitor with the time and the bytes of each value; it may read a word more than the value
    /// takes.
    template <class Visitor>
    void ForEach(size_t valueLength, Visitor visit) const
    {
        for (const Piece &piece : pieces) {
            const uchar *from = piece.bytes.get();
            const uchar *const end = from + piece.length;
            while (from < end) {
                visit(firstTime + DynInt::DecodeUnchecked(from), from + DynInt::Length(from));
                from += DynInt::Length(from) + valueLength;
            }
        }
    }

    /// Calls the visitor with the start and the length of each piece.
    template <class Visitor>
    void ForEachPiece(Visitor visit) const
    {
        for (const Piece &piece : pieces)
            visit(piece.bytes.get(), piece.length);
    }

    /// Makes it a block that was encoded before. The caller fills in its bytes.
    uchar *Refill(size_t newLength, quint32 newCount, quint64 newFirstTime)
    {
        Clear(capacity);
        length = newLength;
        count = newCount;
        firstTime = newFirstTime;
        Piece &piece = PieceWithRoom(newLength);
        piece.length = newLength;
        return piece.bytes.get();
    }

    /// Keeps at most so many bytes of memory.
    void Clear(size_t bytesToKeep)
    {
        while (capacity > bytesToKeep) {
            capacity -= pieces.back().capacity;
            pieces.pop_back();
        }
        for (Piece &piece : pieces)
            piece.length = 0;
        current = 0;
        length = 0;
        count = 0;
    }

    size_t Length() const { return length; }
    size_t Capacity() const { return capacity; }
    quint32 Count() const { return count; }
    quint64 FirstTime() const { return firstTime; }

private:
    struct Piece {
        EncoderBuffer<uchar> bytes;
        size_t capacity;
        size_t length = 0;
    };

    Piece &PieceWithRoom(size_t bytes)
    {
        while (current < pieces.size() && pieces[current].capacity - pieces[current].length < bytes)
            ++current;
        if (current == pieces.size())
            AddPiece(bytes);
        return pieces[current];
    }

    void AddPiece(size_t bytes)
    {
        constexpr size_t slack =
            2 * sizeof(quint64); // behind the last value, for reading and writing whole words
        constexpr size_t shortestPiece = 256;
        constexpr size_t longestPiece = 64 << 10;
        size_t room = std::max(std::clamp(capacity, shortestPiece, longestPiece), bytes + slack);
        auto memory = NewEncoderBuffer<uchar>(room);
        pieces.push_back({std::move(memory), room - slack});
        capacity += room - slack;
    }

    std::vector<Piece> pieces;
    size_t current = 0;  // the piece that is being filled
    size_t capacity = 0; // of all pieces
    size_t length = 0;
    quint32 count = 0;
    quint64 firstTime = 0;
};
