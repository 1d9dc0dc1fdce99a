#pragma once

namespace core
{

/** Sends a block through a section: `step (section, x)` makes each sample. `dst` may be `src`. */
template <typename Section, typename Sample, typename Step>
void eachSample (Section& section, Sample dst[], const Sample src[], int n, Step step)
{
    auto local = section; // `dst` can't overlap it, so that it stays in registers
    for (int i = 0; i < n; ++i)
        dst[i] = step (local, src[i]);
    section = local;
}

template <typename Section, typename Sample>
void eachSample (Section& section, Sample dst[], const Sample src[], int n)
{
    eachSample (section, dst, src, n, [] (Section& s, Sample x) { return s.process_sample (x); });
}

} // namespace core
