#pragma once

#include <csignal>
#include <sys/resource.h>

/** While it lives, no file may grow beyond what is left: every further write fails as on a full disk. */
class FullDisk
{
public:
    explicit FullDisk (rlim_t bytesLeft = 0)
    {
        getrlimit (RLIMIT_FSIZE, &usual);
        const rlimit full{ bytesLeft, usual.rlim_max };
        setrlimit (RLIMIT_FSIZE, &full);
    }

    ~FullDisk()
    {
        setrlimit (RLIMIT_FSIZE, &usual);
        std::signal (SIGXFSZ, handler);
    }

    FullDisk (const FullDisk&) = delete;
    FullDisk& operator= (const FullDisk&) = delete;

private:
    rlimit usual{};
    void (*handler) (int) = std::signal (SIGXFSZ, SIG_IGN);
};
