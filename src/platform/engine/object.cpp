#include "platform/engine/object.h"

#include <algorithm>
#include <cassert>
#include <typeindex>
#include <vector>

#include "platform/engine/class.h"
#include "platform/system/dispatcher.h"

namespace engine {
namespace {

// Slot 0 stands for none: its target is never set, and no handle has its generation but the empty one.
struct SlotTable {
    std::vector<uint32_t> free;
    uint32_t used = 1;
};

SlotTable& TheSlots() {
    static SlotTable* table = new SlotTable;
    return *table;
}

}  // namespace

constinit Object::Slot Object::s_slots[kMostObjects]{};

Object::Object() {
    assert(Dispatcher::OnMainThread());
    SlotTable& table = TheSlots();
    uint32_t slot;
    if (!table.free.empty()) {
        slot = table.free.back();
        table.free.pop_back();
    } else {
        if (table.used == kMostObjects) throw Error(ErrorKind::General, "too many objects");
        slot = table.used++;
    }
    // Generations start at 1: an empty handle never matches a used slot.
    if (s_slots[slot].generation == 0) s_slots[slot].generation = 1;
    s_slots[slot].target = this;
    m_handle = {slot, s_slots[slot].generation};
}

Object::~Object() {
    Forget();
    TheSlots().free.push_back(m_handle.slot);
}

void Object::Forget() {
    Slot& slot = s_slots[m_handle.slot];
    if (slot.target != this || slot.generation != m_handle.generation) return;
    slot.target = nullptr;
    if (++slot.generation == 0) slot.generation = 1;
}

const ClassInfo& Object::Class() const {
    if (!m_class) m_class = &ClassInfo::OfType(typeid(*this));
    return *m_class;
}

}  // namespace engine
