#pragma once

#include <csignal>
#include <QtGlobal>
#include <sys/resource.h>

/// While it lives, no file can grow beyond so many bytes: writing fails as on a full disk.
class SmallDisk
{
public:
    explicit SmallDisk(qint64 largestFile = 16)
    {
        getrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit small{rlim_t(largestFile), before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~SmallDisk() { setrlimit(RLIMIT_FSIZE, &before); }
    Q_DISABLE_COPY_MOVE(SmallDisk)

private:
    rlimit before;
};
