#pragma once

#include <cstdlib>
#include <new>

// Counts what its thread allocates: others may be busy with files or the network. For one file of each
// program.
static thread_local long s_allocations = 0;

void* operator new(size_t size) {
    ++s_allocations;
    if (void* place = std::malloc(size)) return place;
    throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    ++s_allocations;
    return std::malloc(size);
}
void operator delete(void* place) noexcept {
    std::free(place);
}
void operator delete(void* place, size_t) noexcept {
    std::free(place);
}
