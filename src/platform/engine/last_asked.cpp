/*
 * Hands out numbered tickets that share a counter with their source; raising the counter makes
 * earlier tickets false.
 */
#include "platform/engine/last_asked.h"

#include <map>
#include <tuple>

namespace engine {

LastAsked::Ticket LastAsked::Ask() {
    if (!m_last) m_last = std::make_shared<uint64_t>(0);
    Ticket ticket;
    ticket.m_number = ++*m_last;
    ticket.m_last = m_last;
    return ticket;
}

LastAsked::Ticket LastAsked::For(const Object* object, const std::string& purpose) {
    // An entry is needed only while a ticket for it exists.
    using Place = std::tuple<uint32_t, uint32_t, std::string>;
    static auto* places = new std::map<Place, std::weak_ptr<uint64_t>>;
    static size_t sweep_at = 64;
    // Sweeping at a growing threshold keeps the cost per call low: if 10 of 64 entries survive,
    // the next sweep comes at 84.
    if (places->size() >= sweep_at) {
        std::erase_if(*places, [](const auto& place) { return place.second.expired(); });
        sweep_at = places->size() * 2 + 64;
    }
    const Handle handle = object ? object->GetHandle() : Handle{};
    std::weak_ptr<uint64_t>& place = (*places)[{handle.slot, handle.generation, purpose}];
    std::shared_ptr<uint64_t> last = place.lock();
    // Numbering may restart at 0, since an expired counter means that no ticket for this place is
    // left.
    if (!last) place = last = std::make_shared<uint64_t>(0);
    Ticket ticket;
    ticket.m_number = ++*last;
    ticket.m_last = last;
    return ticket;
}

}  // namespace engine
