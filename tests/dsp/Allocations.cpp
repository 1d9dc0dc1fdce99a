/*
 * Counts how often the current thread takes or returns heap memory, so that a test can compare the
 * count before and after a piece of code. With glibc and no address or thread sanitizer, it
 * replaces the C functions and hands their calls on to the library's internal ones. Elsewhere it
 * replaces operator new and delete, and direct calls of malloc go uncounted.
 */
#include "tests/dsp/Allocations.h"

#include <cerrno>
#include <cstddef>
#include <cstdlib>
#include <new>

namespace
{

// Being thread-local, it needs no lock and other threads don't disturb it.
thread_local long count = 0;

} // namespace

long testing_dsp::allocations() { return count; }

#if defined(__GLIBC__) && ! defined(__SANITIZE_ADDRESS__) && ! defined(__SANITIZE_THREAD__)

// The C library's own functions end here, and with them everything that takes memory in any way.
extern "C"
{
    // The library's headers don't declare these. Calling malloc from the replacement below would
    // call itself without end.
    void* __libc_malloc (std::size_t);
    void* __libc_calloc (std::size_t, std::size_t);
    void* __libc_realloc (void*, std::size_t);
    void* __libc_memalign (std::size_t, std::size_t);
    void __libc_free (void*);

    void* malloc (std::size_t size) noexcept
    {
        ++count;
        return __libc_malloc (size);
    }
    void* calloc (std::size_t number, std::size_t size) noexcept
    {
        ++count;
        return __libc_calloc (number, size);
    }
    void* realloc (void* memory, std::size_t size) noexcept
    {
        // Counts as one, even where the block moves and the old one is freed.
        ++count;
        return __libc_realloc (memory, size);
    }
    void* aligned_alloc (std::size_t alignment, std::size_t size) noexcept
    {
        ++count;
        return __libc_memalign (alignment, size);
    }
    int posix_memalign (void** memory, std::size_t alignment, std::size_t size) noexcept
    {
        ++count;
        *memory = __libc_memalign (alignment, size);
        return *memory != nullptr ? 0 : ENOMEM;
    }
    void free (void* memory) noexcept
    {
        // Freeing null returns nothing to the heap, so it adds 0.
        count += memory != nullptr;
        __libc_free (memory);
    }
}

#else

namespace
{

// Rounds the size up, since aligned_alloc may demand a multiple of the alignment: 20 bytes at 16
// become (20 + 15) / 16 * 16 = 32.
void* take (std::size_t size, std::size_t alignment)
{
    ++count;
    if (void* memory = std::aligned_alloc (alignment, (size + alignment - 1) / alignment * alignment))
        return memory;
    throw std::bad_alloc();
}

void give (void* memory) noexcept
{
    count += memory != nullptr;
    std::free (memory);
}

} // namespace

// The standard array forms call these operators, so they are counted too.
void* operator new (std::size_t size) { return take (size, alignof (std::max_align_t)); }
void* operator new (std::size_t size, const std::nothrow_t&) noexcept
{
    // The exception has to be caught here, as leaving a noexcept function with one ends the
    // program.
    try
    {
        return take (size, alignof (std::max_align_t));
    }
    catch (const std::bad_alloc&)
    {
        return nullptr;
    }
}
void* operator new (std::size_t size, std::align_val_t alignment)
{
    return take (size, static_cast<std::size_t> (alignment));
}
void operator delete (void* memory) noexcept { give (memory); }
void operator delete (void* memory, std::size_t) noexcept { give (memory); }
void operator delete (void* memory, std::align_val_t) noexcept { give (memory); }
void operator delete (void* memory, std::size_t, std::align_val_t) noexcept { give (memory); }

#endif
