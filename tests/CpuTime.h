#pragma once

#include <ctime>

/** How long this program has worked since the object was made, whatever else the machine was doing. Sanitizers make
    everything several times slower; that is taken out. */
class CpuTime
{
public:
    double milliseconds() const
    {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
        constexpr double slower = 5.0;
#else
        constexpr double slower = 1.0;
#endif
        return 1000.0 * static_cast<double> (std::clock() - start) / (slower * CLOCKS_PER_SEC);
    }

private:
    const std::clock_t start = std::clock();
};
