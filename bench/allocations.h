#pragma once

#include <atomic>
#include <cstdlib>
#include <new>

// Counts what a program allocates. For one file of each program.
static std::atomic<long> s_allocations{0};

void* operator new(size_t size) {
    ++s_allocations;
    if (void* place = std::malloc(size)) return place;
    throw std::bad_alloc();
}
void operator delete(void* place) noexcept {
    std::free(place);
}
void operator delete(void* place, size_t) noexcept {
    std::free(place);
}
