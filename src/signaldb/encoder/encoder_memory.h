#pragma once

#include <cstddef>
#include <memory>

/// Gives a buffer back.
struct EncoderMemoryDeleter {
    size_t bytes = 0;
    void operator()(void *buffer) const;
};

/// Memory for an encoder's buffers, not cleared. An encoder touches hundreds of megabytes within a moment,
/// and with the ordinary heap spends most of that time in page faults. So large buffers lie in huge pages and
/// serve again and again; the system gets these back with the last of them.
template <class T>
using EncoderBuffer = std::unique_ptr<T[], EncoderMemoryDeleter>;

/// The bytes are rounded up to what the buffer really holds. Throws std::bad_alloc.
void *AllocateEncoderMemory(size_t &bytes);

/// The count is rounded up in the same way.
template <class T>
EncoderBuffer<T> NewEncoderBuffer(size_t &count)
{
    size_t bytes = count * sizeof(T);
    T *buffer = static_cast<T *>(AllocateEncoderMemory(bytes));
    count = bytes / sizeof(T);
    return {buffer, {bytes}};
}
