#pragma once

#include <csignal>
#include <QtGlobal>
#include <sys/resource.h>

/// While it lives, no file can grow beyond a few bytes: writing fails as on a full disk.
class SmallDisk
{
public:
    SmallDisk()
    {
        getrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit small{16, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~SmallDisk() { setrlimit(RLIMIT_FSIZE, &before); }
    Q_DISABLE_COPY_MOVE(SmallDisk)

private:
    rlimit before;
};
