#pragma once

#include <cstddef>

namespace engine {

// What the process has taken from the system, in bytes.
struct MemoryUse {
    size_t allocated;  // in use
    size_t reserved;   // with what was given back and is kept
    size_t reserved_unused;
    size_t heap;  // of small things
    size_t heap_used;

    static MemoryUse Now();
};

}  // namespace engine
