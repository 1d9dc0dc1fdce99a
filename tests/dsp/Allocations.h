#pragma once

namespace testing_dsp
{

/** How often this thread has taken memory from the heap so far. */
long allocations();

} // namespace testing_dsp
