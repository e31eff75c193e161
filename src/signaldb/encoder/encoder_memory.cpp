#include "signaldb/encoder/encoder_memory.h"

#include <algorithm>
#include <bit>
#include <mutex>
#include <sys/mman.h>
#include <utility>
#include <vector>

namespace
{
#ifdef __SANITIZE_ADDRESS__
constexpr size_t smallestPooled = ~size_t(0); // it watches the ordinary heap only
#else
constexpr size_t smallestPooled = 1 << 8;
#endif
constexpr size_t hugePage = 2 << 20;
constexpr size_t chunkLength = 4 * hugePage;

/// The length is a multiple of a huge page.
char *MapHugePages(size_t length)
{
    void *mapped =
        mmap(nullptr, length + hugePage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapped == MAP_FAILED)
        throw std::bad_alloc();
    const size_t before = -reinterpret_cast<size_t>(mapped) % hugePage;
    char *start = static_cast<char *>(mapped) + before;
    if (before > 0)
        munmap(mapped, before);
    munmap(start + length, hugePage - before);
#ifdef MADV_HUGEPAGE
    madvise(start, length, MADV_HUGEPAGE);
#endif
    return start;
}

/// Buffers whose lengths are powers of two, up to a chunk.
class Pool
{
public:
    void *Take(size_t length)
    {
        const std::lock_guard lock(mutex);
        void *&first = unused[std::bit_width(length)];
        void *buffer = first ? std::exchange(first, *static_cast<void **>(first)) : Cut(length);
        ++inUse;
        return buffer;
    }

    void Give(void *buffer, size_t length)
    {
        const std::lock_guard lock(mutex);
        *static_cast<void **>(buffer) = std::exchange(unused[std::bit_width(length)], buffer);
        if (--inUse > 0)
            return;
        for (char *chunk : std::exchange(chunks, {}))
            munmap(chunk, chunkLength);
        std::ranges::fill(unused, nullptr);
        left = 0;
    }

private:
    void *Cut(size_t length)
    {
        if (left < length) {
            chunks.push_back(MapHugePages(chunkLength));
            left = chunkLength;
        }
        left -= length;
        return chunks.back() + left;
    }

    std::mutex mutex;
    std::vector<char *> chunks;
    size_t left = 0;       // of the last chunk
    void *unused[64] = {}; // by length; each begins with the address of the next
    size_t inUse = 0;
};

Pool pool;
} // namespace

void *AllocateEncoderMemory(size_t &bytes)
{
    if (bytes < smallestPooled)
        return operator new(bytes);
    if (bytes > chunkLength) {
        bytes += -bytes % hugePage;
        return MapHugePages(bytes);
    }
    bytes = std::bit_ceil(bytes);
    return pool.Take(bytes);
}

void EncoderMemoryDeleter::operator()(void *buffer) const
{
    if (bytes < smallestPooled)
        operator delete(buffer);
    else if (bytes > chunkLength)
        munmap(buffer, bytes);
    else
        pool.Give(buffer, bytes);
}
