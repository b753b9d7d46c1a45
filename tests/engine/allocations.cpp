/*
 * Counts memory allocations per thread, through the sanitizer's hook or by replacing operator new.
 * A caller reads Allocations() before and after some work on the same thread and compares.
 */
#include "allocations.h"

#include <cstdlib>
#include <new>

static thread_local int count = 0;
int Allocations() { return count; }

#if defined(__SANITIZE_ADDRESS__) || __has_feature(thread_sanitizer)
// The sanitizer keeps its own books and lets others look on.
extern "C" void __sanitizer_malloc_hook(const volatile void*, size_t) { count++; }
extern "C" void __sanitizer_free_hook(const volatile void*) {}
#else
void* operator new(size_t size) {
    count++;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    count++;
    return std::malloc(size);
}
// What new took from malloc has to go back through free.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
#endif
