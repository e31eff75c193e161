#pragma once

#include "foundation/tests/standins/test_files.h"

#include <functional>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

/// Does the work in a process of its own, which may take so many bytes beyond what this one has. Gives what
/// the work returns, from 0 to 255, or -1 when the process ended in another way.
inline int RunWithMemory(qint64 bytes, const std::function<int()> &work)
{
    const qint64 taken = Content("/proc/self/statm").split(' ').first().toLongLong() * getpagesize();
    const pid_t process = fork();
    if (process == 0) {
        const rlimit limit{rlim_t(taken + bytes), rlim_t(taken + bytes)};
        _exit(setrlimit(RLIMIT_AS, &limit) == 0 ? work() : 255);
    }
    int status = -1;
    return waitpid(process, &status, 0) == process && WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

/// A sanitizer needs all the address space.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr bool canLimitMemory = false;
#else
constexpr bool canLimitMemory = true;
#endif
