// Replaces the global allocator, to limit memory. The file holds nothing else, so that a program can link an
// "operator new" of its own instead.

#include <malloc.h>

#include <atomic>
#include <cstdlib>
#include <new>

namespace {

// Scripts and content can make strings and lists grow without bound; these limits stop them well before the
// machine's memory does. The largest legitimate block is a file of 256 MB. Small blocks aren't counted, since
// the number of objects is limited elsewhere.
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
