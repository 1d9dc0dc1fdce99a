#include "tests/dsp/Allocations.h"

#include <cstddef>
#include <cstdlib>
#include <new>

namespace
{

thread_local long count = 0;

void* allocate (std::size_t size, std::size_t alignment)
{
    ++count;
    if (void* memory = std::aligned_alloc (alignment, (size + alignment - 1) / alignment * alignment))
        return memory;
    throw std::bad_alloc();
}

} // namespace

long testing_dsp::allocations() { return count; }

void* operator new (std::size_t size) { return allocate (size, alignof (std::max_align_t)); }
void* operator new (std::size_t size, const std::nothrow_t&) noexcept
{
    try
    {
        return allocate (size, alignof (std::max_align_t));
    }
    catch (const std::bad_alloc&)
    {
        return nullptr;
    }
}
void* operator new (std::size_t size, std::align_val_t alignment)
{
    return allocate (size, static_cast<std::size_t> (alignment));
}
void operator delete (void* memory) noexcept { std::free (memory); }
void operator delete (void* memory, std::size_t) noexcept { std::free (memory); }
void operator delete (void* memory, std::align_val_t) noexcept { std::free (memory); }
void operator delete (void* memory, std::size_t, std::align_val_t) noexcept { std::free (memory); }
