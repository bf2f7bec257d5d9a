#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>

namespace engine::TinyJSON {

// Parsers and printers keep their buffers up to this size, enough for the largest file lists.
inline constexpr size_t kKeptBuffer = 4 << 20;

// What nodes share: the start of every long text and every container.
struct Piece {
    std::atomic<uint32_t> references{1};
    uint32_t home = 0;  // how far into its block it lies; 0 when its memory is its own

    void Retain() noexcept { references.fetch_add(1, std::memory_order_relaxed); }
    // True when that was the last one. With a single reference the atomic step is saved.
    bool Drop() noexcept {
        return references.load(std::memory_order_acquire) == 1 ||
               references.fetch_sub(1, std::memory_order_acq_rel) == 1;
    }
};

struct LongText : Piece {
    char* Characters() { return reinterpret_cast<char*>(this + 1); }
};

struct Block;

// Memory for a piece, whose home is to be set to the given value.
struct Place {
    void* memory;
    uint32_t home;
};

// Where a parse puts the many small pieces that it makes: side by side in blocks, each freed when the last
// piece in it goes. A piece that outlives its document keeps one block, never the document.
class Pool {
  public:
    Pool() = default;
    ~Pool() { Retire(); }
    Pool(const Pool&) = delete;
    Pool& operator=(const Pool&) = delete;

    Place Take(size_t size);

  private:
    void Retire() noexcept;

    Block* m_block = nullptr;
    uint32_t m_used = 0;
    uint32_t m_taken = 0;
};

// Memory for a piece on its own.
void* Allocate(size_t size);

// Frees pieces, wherever they lie. Neighbours are counted off their block together.
class Disposal {
  public:
    Disposal() = default;
    ~Disposal() { Flush(); }
    Disposal(const Disposal&) = delete;
    Disposal& operator=(const Disposal&) = delete;

    void Free(Piece* piece) noexcept;

  private:
    void Flush() noexcept;

    Block* m_block = nullptr;
    uint32_t m_count = 0;
};

}  // namespace engine::TinyJSON
