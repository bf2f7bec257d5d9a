/*
 * Searches with A*: Find puts the start into a bucket chosen by the length of the whole way, then
 * takes out the shortest candidate, closes its node and adds the neighbours, until the end is
 * closed or nothing is left. The way is then read backwards along Node::from. Each search has its
 * own number, so what older ones left in m_nodes needs no clearing. The vector returned is
 * overwritten by the next call.
 */
#include "platform/paths/grid_search.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace engine {
namespace {

// Lengths of a step to the side and of one across.
constexpr uint32_t kStraight = 1000;
// Thousandths of a node's side, 1414 for the root of 2. Whole numbers add up without rounding and
// can name a bucket.
constexpr uint32_t kAcross = 1414;

}  // namespace

void GridSearch::Push(uint32_t total, int node, uint32_t cost) {
    const uint32_t bucket = total % kBuckets;
    uint64_t& filled = m_filled[bucket / 64];
    const uint64_t bit = uint64_t{1} << bucket % 64;
    // m_buckets is not cleared between searches: an entry counts only while its bit in m_filled is
    // set.
    m_candidates.push_back({node, cost, filled & bit ? m_buckets[bucket] : -1});
    m_buckets[bucket] = static_cast<int32_t>(m_candidates.size()) - 1;
    filled |= bit;
}

int GridSearch::Pop(uint32_t& total) {
    uint32_t bucket = total % kBuckets;
    uint64_t filled = m_filled[bucket / 64] >> bucket % 64;
    for (size_t looked = 0; filled == 0; ++looked) {
        // A full round comes back to the first word, this time with the bits that the shift had
        // hidden.
        if (looked > m_filled.size()) return -1;
        bucket = (bucket / 64 + 1) * 64 % kBuckets;
        filled = m_filled[bucket / 64];
    }
    bucket += static_cast<uint32_t>(std::countr_zero(filled));
    // The buckets form a ring: from a total of 4090, finding bucket 5 means 11 further, 4101.
    total += (bucket - total) % kBuckets;
    const int32_t first = m_buckets[bucket];
    m_buckets[bucket] = m_candidates[static_cast<size_t>(first)].next;
    if (m_buckets[bucket] < 0) m_filled[bucket / 64] &= ~(uint64_t{1} << bucket % 64);
    return first;
}

const std::vector<int>& GridSearch::Find(const GridGraph& graph, int start, int end, uint32_t mask) {
    m_way.clear();
    m_visited = 0;
    if (start < 0 || end < 0 || !graph.MayEnter(start, mask) || !graph.MayEnter(end, mask)) return m_way;

    const int width = graph.Width(), depth = graph.Depth();
    if (size_t count = static_cast<size_t>(width) * static_cast<size_t>(depth); m_nodes.size() < count)
        m_nodes.resize(count);
    if (++m_search == 0) {  // the numbers begin again: no old mark may pass for a new one
        std::fill(m_nodes.begin(), m_nodes.end(), Node());
        m_search = 1;
    }
    const int end_x = end % width, end_z = end / width;
    // The shortest way if nothing were blocked: 5 aside and 3 ahead make 5000 + 3 * 414 = 6242.
    // One step changes this by no more than its own length, so totals never fall and rise by 2828
    // at most, as the buckets need.
    auto rest = [&](int x, int z) {
        auto aside = static_cast<uint32_t>(std::abs(x - end_x));
        auto ahead = static_cast<uint32_t>(std::abs(z - end_z));
        return std::max(aside, ahead) * kStraight + std::min(aside, ahead) * (kAcross - kStraight);
    };

    m_candidates.clear();
    m_filled.fill(0);
    m_nodes[static_cast<size_t>(start)] = {m_search, 0, -1, false};
    uint32_t total = rest(start % width, start / width);
    Push(total, start, 0);
    for (int first = Pop(total); first >= 0; first = Pop(total)) {
        // A copy, because Push may move the contents of m_candidates while the neighbours are
        // visited.
        const Candidate at = m_candidates[static_cast<size_t>(first)];
        Node& node = m_nodes[static_cast<size_t>(at.node)];
        if (node.closed) continue;  // a shorter way led there since
        node.closed = true;
        ++m_visited;
        if (at.node == end) break;

        const int x = at.node % width, z = at.node / width;
        auto visit = [&](int to_x, int to_z, uint32_t length) {
            const int to = to_z * width + to_x;
            const uint32_t cost = at.cost + length;
            Node& next = m_nodes[static_cast<size_t>(to)];
            if (next.search == m_search && (next.closed || next.cost <= cost)) return;
            // An older candidate for this node stays in its bucket and is skipped once the node is
            // closed.
            next = {m_search, cost, at.node, false};
            Push(cost + rest(to_x, to_z), to, cost);
        };
        const bool left = x > 0 && graph.MayEnter(at.node - 1, mask);
        const bool right = x + 1 < width && graph.MayEnter(at.node + 1, mask);
        const bool back = z > 0 && graph.MayEnter(at.node - width, mask);
        const bool ahead = z + 1 < depth && graph.MayEnter(at.node + width, mask);
        // The order of these calls helps to decide which of equally long ways is found.
        if (back) visit(x, z - 1, kStraight);
        if (right) visit(x + 1, z, kStraight);
        if (ahead) visit(x, z + 1, kStraight);
        if (left) visit(x - 1, z, kStraight);
        if (back && right && graph.MayEnter(at.node - width + 1, mask)) visit(x + 1, z - 1, kAcross);
        if (ahead && right && graph.MayEnter(at.node + width + 1, mask)) visit(x + 1, z + 1, kAcross);
        if (ahead && left && graph.MayEnter(at.node + width - 1, mask)) visit(x - 1, z + 1, kAcross);
        if (back && left && graph.MayEnter(at.node - width - 1, mask)) visit(x - 1, z - 1, kAcross);
    }

    const Node& last = m_nodes[static_cast<size_t>(end)];
    if (last.search != m_search || !last.closed) return m_way;
    for (int node = end; node >= 0; node = m_nodes[static_cast<size_t>(node)].from)
        m_way.push_back(node);
    std::reverse(m_way.begin(), m_way.end());
    return m_way;
}

}  // namespace engine
