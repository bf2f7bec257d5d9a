/*
 * Takes its figures from glibc's mallinfo2. Separately mapped blocks, hblkhd, count as both
 * allocated and reserved.
 */
#include "platform/system/memory.h"

#include <malloc.h>

namespace engine {

MemoryUse MemoryUse::Now() {
    const struct mallinfo2 info = mallinfo2();
    return {.allocated = info.uordblks + info.hblkhd,
            .reserved = info.arena + info.hblkhd,
            .reserved_unused = info.fordblks,
            .heap = info.arena,
            .heap_used = info.uordblks};
}

}  // namespace engine
