/*
 * Hands out and takes back the memory of pieces. Small ones share a block whose counter frees it
 * with the last piece; large ones stand alone. Pool counts what it takes without atomic steps and
 * settles that in Retire, while Disposal gathers returns.
 */
#include "platform/json/memory.h"

#include <cstdlib>
#include <new>

namespace engine::TinyJSON {

namespace {

constexpr uint32_t kBlockSize = 16 * 1024;
constexpr uint32_t kLargePiece = kBlockSize / 8;
constexpr uint32_t kHeldByPool = 1u << 31;  // more than there can ever be pieces

}  // namespace

struct alignas(std::max_align_t) Block {
    std::atomic<uint32_t> pieces{kHeldByPool};

    void Subtract(uint32_t count) noexcept {
        if (pieces.fetch_sub(count, std::memory_order_acq_rel) == count) std::free(this);
    }
};

void* Allocate(size_t size) {
    void* memory = std::malloc(size);
    if (!memory) throw std::bad_alloc();
    return memory;
}

Place Pool::Take(size_t size) {
    if (size > kLargePiece) return {Allocate(size), 0};
    // Rounds up to a multiple of 8, so 13 becomes 16.
    size = (size + alignof(uint64_t) - 1) & ~(alignof(uint64_t) - 1);
    if (!m_block || m_used + size > kBlockSize) {
        Retire();
        m_block = new (Allocate(kBlockSize)) Block;
        // Starting behind the block's head keeps every home above 0, the mark of separate memory.
        m_used = sizeof(Block);
    }
    const uint32_t home = m_used;
    m_used += static_cast<uint32_t>(size);
    ++m_taken;
    return {reinterpret_cast<char*>(m_block) + home, home};
}

// From here on the block counts only what lies in it.
void Pool::Retire() noexcept {
    // With three pieces taken and one freed already, this leaves 2.
    if (m_block) m_block->Subtract(kHeldByPool - m_taken);
    m_block = nullptr;
    m_taken = 0;
}

void Disposal::Free(Piece* piece) noexcept {
    if (!piece->home) return std::free(piece);
    auto* const block = reinterpret_cast<Block*>(reinterpret_cast<char*>(piece) - piece->home);
    if (block != m_block) {
        Flush();
        m_block = block;
    }
    ++m_count;
}

void Disposal::Flush() noexcept {
    if (m_count) m_block->Subtract(m_count);
    m_count = 0;
}

}  // namespace engine::TinyJSON
