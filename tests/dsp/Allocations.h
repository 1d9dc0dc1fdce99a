#pragma once

namespace testing_dsp
{

/** How often this thread has taken memory from the heap or given some back so far. */
long allocations();

} // namespace testing_dsp
