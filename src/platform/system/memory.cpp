#include "platform/system/memory.h"

#include <malloc.h>

#include <cstdlib>
#include <new>

namespace {

// What scripts and content say can make a text or list grow without end: it ends here, long before the
// machine's memory does. Nothing sound comes near; the longest file that is held has 256 MB.
constexpr size_t kLargestBlock = 600 << 20;

struct TooLarge : std::bad_alloc {
    const char* what() const noexcept override { return "a text or list grows too large"; }
};

}  // namespace

void* operator new(size_t size) {
    if (size > kLargestBlock) throw TooLarge();
    if (void* block = std::malloc(size ? size : 1)) return block;
    throw std::bad_alloc();
}
void operator delete(void* block) noexcept {
    std::free(block);
}
void operator delete(void* block, size_t) noexcept {
    std::free(block);
}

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
