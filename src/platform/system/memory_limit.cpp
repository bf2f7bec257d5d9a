// Every program that stands on the platform gets its memory here. The file holds nothing else, so that one
// with an "operator new" of its own can do without it.

#include <malloc.h>

#include <atomic>
#include <cstdlib>
#include <new>

namespace {

// What scripts and content say can make texts and lists grow without end, each by itself or in great number:
// they end here, long before the machine's memory does. Nothing sound comes near; the longest file that is
// held has 256 MB. Small blocks aren't counted, as there is an end to how many things scripts can make.
constexpr size_t kLargestBlock = 600 << 20;
constexpr size_t kMostInLargeBlocks = size_t{2} << 30;
constexpr size_t kLarge = 4 << 10;

std::atomic<size_t> s_in_large_blocks{0};

struct TooLarge : std::bad_alloc {
    const char* what() const noexcept override { return "texts or lists grow too large"; }
};

}  // namespace

void* operator new(size_t size) {
    if (size > kLargestBlock || (size >= kLarge && s_in_large_blocks + size > kMostInLargeBlocks))
        throw TooLarge();
    void* block = std::malloc(size ? size : 1);
    if (!block) throw std::bad_alloc();
    if (const size_t room = malloc_usable_size(block); room >= kLarge) s_in_large_blocks += room;
    return block;
}
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    try {
        return operator new(size);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}
void operator delete(void* block) noexcept {
    if (const size_t room = malloc_usable_size(block); room >= kLarge) s_in_large_blocks -= room;
    std::free(block);
}
void operator delete(void* block, size_t) noexcept {
    operator delete(block);
}
