#include "foundation/files/zem_file_local.h"

bool ZemFileLocal::setFileName(const QString &name)
{
    QFile::setFileName(name);
    return true;
}

void ZemFileLocal::close()
{
    mapped = nullptr; // QFile releases what is mapped
    QFile::close();
}

uchar *ZemFileLocal::map(qint64 offset, qint64 size)
{
    // The system allows a process some 65,000 mappings, and a long capture is read in more windows than that.
    if (mapped)
        QFile::unmap(mapped);
    mapped = QFile::map(offset, size);
    return mapped;
}
