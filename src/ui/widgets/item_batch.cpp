/*
 * Keeps the items of a small list and the objects that show them. Add queues items, and Show makes
 * the queue the shown batch, gives the old objects back to the pool and lets each item's callback
 * fill its object. The rest serves test lists, described by texts such as "1:2,3:4".
 */
#include "ui/widgets/item_batch.h"

#include <algorithm>
#include <map>

#include "core/bus/name_params.h"
#include "platform/engine/scene_object.h"
#include "platform/system/guard.h"
#include "platform/system/read_number.h"
#include "ui/lists/pressed_row.h"

namespace game {

// Starts with one part, so an empty text gives one empty part, and "a,,b" gives "a", "" and "b".
std::vector<std::string> SplitText(const std::string& text, char separator) {
    std::vector<std::string> parts(1);
    for (const char letter : text) {
        if (letter == separator)
            parts.emplace_back();
        else
            parts.back() += letter;
    }
    return parts;
}

std::vector<std::pair<int, int>> ReadPairs(const std::string& text) {
    std::vector<std::pair<int, int>> pairs;
    for (const std::string& entry : SplitText(text, ',')) {
        const std::vector<std::string> parts = SplitText(entry, ':');
        // Skips an empty entry, which has one part, and one like "1:2:3", which has three.
        if (parts.size() != 2) continue;
        const auto first = engine::ReadNumber<int>(parts[0]), second = engine::ReadNumber<int>(parts[1]);
        if (first && second) pairs.emplace_back(*first, *second);
    }
    return pairs;
}

// Places count on across calls: two items and then three get 0 to 4. Clear starts again at 0.
void ItemBatch::Add(const std::string& name, const engine::List& data_list, const SetValue& callback) {
    for (const engine::Value& data : data_list)
        m_pending.push_back({static_cast<int>(m_pending.size()), name, data, callback, {}});
}

void ItemBatch::Show(Transform* content, bool keeps_places) {
    if (!content) return;
    if (!m_pool) {
        m_pool = std::make_unique<ZRItemPool>();
        m_pool->Init(content);
    }
    const auto place = [&](size_t index, int otherwise) {
        return keeps_places ? static_cast<int>(index) : otherwise;
    };
    // Empties the queue before any callback runs, so what a callback adds belongs to the next
    // batch.
    std::vector<Item> old = std::exchange(m_shown, std::exchange(m_pending, {}));
    KeepPressedRows(old, m_shown, content);
    // All old objects go back before new ones are taken, so this batch can use them again.
    for (size_t i = 0; i < old.size(); ++i)
        m_pool->AddItemOf(old[i].m_name, old[i].m_trans.Get(), false, place(i, ZRItemPool::NO_INDEX));

    // A value callback may show the next batch; then this one stops.
    const int round = ++m_round;
    for (size_t i = 0; i < m_shown.size(); ++i) {
        Transform* object = m_shown[i].m_trans.Get();
        // An object is there already only if KeepPressedRows carried it over.
        if (!object) object = m_pool->GetItem(m_shown[i].m_name, place(i, 0), true);
        m_shown[i].m_trans = object;
        if (!object) continue;
        // Moving each to the end in turn leaves the objects in batch order.
        object->SetAsLastSibling();
        // A copy, because a callback that calls Show replaces m_shown while this item is still in
        // use.
        const Item item = m_shown[i];
        engine::Guarded("item callback", [&] { item.m_set_value_func(object, item.m_data, item.m_idx); });
        // If the callback called Show, m_shown is a newer batch and i no longer fits it.
        if (round != m_round) return;
    }
    m_pool->SetOtherDeactive();
}

void ItemBatch::HideOthers(const Transform* content) {
    if (m_pool) return m_pool->SetOtherDeactive();
    // Only the first child of each name is a template: in the copy of a filled list the others are its items.
    std::map<std::string, engine::Ref<Transform>> templates;
    // try_emplace ignores a name it already has, so the first child of each name stays.
    for (Transform* child : content ? content->Children() : std::vector<Transform*>())
        templates.try_emplace(Util::RemoveParamList(child->Name()), child);
    for (const auto& [name, original] : templates)
        if (original) original->Owner().SetActive(false);
}

// Three children give "1:1,2:1,3:1"; no content gives an empty text.
std::string ItemBatch::OneOfEach(const Transform* content) {
    std::string description;
    for (int i = 1; content && i <= content->ChildCount(); ++i)
        description += (i > 1 ? "," : "") + std::to_string(i) + ":1";
    return description;
}

void ItemBatch::AddTestItems(const Transform* content, const std::string& description,
                             const SetValue& callback) {
    // Numbers count from 1, children from 0. The count is held between 0 and 1000, so "2:5000"
    // adds 1000 items.
    for (const auto& [number, count] : ReadPairs(description)) {
        const Transform* original = content ? content->GetChild(number - 1) : nullptr;
        if (original)
            Add(original->Name(), engine::List(static_cast<size_t>(std::clamp(count, 0, 1000))), callback);
    }
}

}  // namespace game
