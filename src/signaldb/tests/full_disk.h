#pragma once

#include <csignal>
#include <QtGlobal>
#include <sys/resource.h>

/// Files can't grow beyond this while it lives, as if the disk were full.
class FullDisk
{
public:
    explicit FullDisk(qint64 maxFileSize)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit limit{rlim_t(maxFileSize), before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }

private:
    rlimit before;
};
