#include "platform/paths/grid_search.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace engine {
namespace {

// Lengths of a step to the side and of one across.
constexpr uint32_t kStraight = 1000;
constexpr uint32_t kAcross = 1414;

}  // namespace

void GridSearch::Push(Candidate candidate) {
    m_open.push_back(candidate);
    size_t at = m_open.size() - 1;
    while (at > 0) {
        size_t parent = (at - 1) / 4;
        if (!candidate.Before(m_open[parent])) break;
        m_open[at] = m_open[parent];
        at = parent;
    }
    m_open[at] = candidate;
}

GridSearch::Candidate GridSearch::Pop() {
    const Candidate best = m_open.front();
    const Candidate last = m_open.back();
    m_open.pop_back();
    const size_t count = m_open.size();
    for (size_t at = 0; count > 0;) {
        size_t child = at * 4 + 1;
        const size_t end = std::min(child + 4, count);
        size_t least = child;
        for (++child; child < end; ++child)
            if (m_open[child].Before(m_open[least])) least = child;
        if (least >= count || !m_open[least].Before(last)) {
            m_open[at] = last;
            break;
        }
        m_open[at] = m_open[least];
        at = least;
    }
    return best;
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
    auto rest = [&](int x, int z) {
        auto aside = static_cast<uint32_t>(std::abs(x - end_x));
        auto ahead = static_cast<uint32_t>(std::abs(z - end_z));
        return std::max(aside, ahead) * kStraight + std::min(aside, ahead) * (kAcross - kStraight);
    };

    m_open.clear();
    m_nodes[static_cast<size_t>(start)] = {m_search, 0, -1, false};
    Push({rest(start % width, start / width), 0, start});
    while (!m_open.empty()) {
        const Candidate at = Pop();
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
            next = {m_search, cost, at.node, false};
            Push({cost + rest(to_x, to_z), cost, to});
        };
        const bool left = x > 0 && graph.MayEnter(at.node - 1, mask);
        const bool right = x + 1 < width && graph.MayEnter(at.node + 1, mask);
        const bool back = z > 0 && graph.MayEnter(at.node - width, mask);
        const bool ahead = z + 1 < depth && graph.MayEnter(at.node + width, mask);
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
