#pragma once

#include <csignal>
#include <sys/resource.h>

/** While it lives, no file may grow: every write fails as on a full disk. */
class FullDisk
{
public:
    FullDisk()
    {
        getrlimit (RLIMIT_FSIZE, &usual);
        const rlimit full{ 0, usual.rlim_max };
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
