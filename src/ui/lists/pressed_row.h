#pragma once

#include <utility>
#include <vector>

#include "platform/engine/scene_object.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "ui/lists/zr_item_pool.h"
#include "ui/text/native_edit_box.h"

namespace game {

// The rule of all lists for a press during a refresh: a pressed row stays with its entry and stays switched
// on, and the click is dropped only when the entry is gone. An entry is the same when its hash is; where a
// list has no hashes, when its index is. So does a row that the player types into, or the keyboard would
// close.

// Whether the player presses the row or types into it.
inline bool IsHeld(const engine::SceneObject& row) {
    return engine::UICamera::IsPressed(row) || engine::UIInput::IsTypedInto(row) ||
           NativeEditBox::IsEditing(row);
}

// To be called before the row shows another entry.
inline void LetGo(engine::SceneObject& row) {
    engine::UICamera::ForgetClicks(row);
    if (!IsHeld(row)) return;
    row.SetActive(false);  // ends the typing
    row.SetActive(true);
}

// To be called before the old entry's row goes back to the pool. `same` is its successor, or none. True when
// that one has got the row, which then lies below `parent`: a script may have lifted it out to drag it.
template <class Item>
bool KeepPressedRow(Item& before, Item* same, engine::Transform* parent) {
    engine::Transform* row = before.m_trans.Get();
    if (!row || !IsHeld(row->Owner())) return false;
    if (!same || same->m_name != before.m_name || same->m_trans) {
        LetGo(row->Owner());
        return false;
    }
    engine::UICamera::KeepClicks(row->Owner());
    same->m_trans = std::exchange(before.m_trans, nullptr);
    if (parent) row->SetParent(parent);
    ZRItemPool::Renew(*row, before.m_name);
    return true;
}

// For lists without hashes.
template <class Item>
void KeepPressedRows(std::vector<Item>& before, std::vector<Item>& after, engine::Transform* parent) {
    for (size_t i = 0; i < before.size(); ++i)
        KeepPressedRow(before[i], i < after.size() ? &after[i] : nullptr, parent);
}

}  // namespace game
