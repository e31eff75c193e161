#include "foundation/files/zem_file_local.h"

#include <algorithm>
#include <cerrno>
#include <unistd.h>

bool ZemFileLocal::setFileName(const QString &name)
{
    QFile::setFileName(name);
    return true;
}

/// The bytes are read: were they mapped, a file that somebody else shortens would end the program.
uchar *ZemFileLocal::map(qint64 offset, qint64 size)
{
    constexpr qint64 mostKept = 16 << 20;
    if (size > mapCapacity || mapCapacity > mostKept) {
        mapBuffer.reset();
        mapBuffer.reset(new uchar[size_t(size)]);
        mapCapacity = size;
    }
    for (qint64 done = 0; done < size;) {
        const ssize_t count = pread(handle(), mapBuffer.get() + done, size_t(size - done), offset + done);
        if (count == 0 || (count < 0 && errno != EINTR))
            return nullptr;
        done += std::max(count, ssize_t(0));
    }
    return mapBuffer.get();
}
