#pragma once

#include <algorithm>
#include <vector>

#include "platform/engine/scene_object.h"
#include "platform/engine/value.h"
#include "platform/toolkit/ui_camera.h"

namespace game {

// Whether two entries hold the same. Scripts often make their tables anew for each refresh.
bool IsSameData(const engine::Value& a, const engine::Value& b, int most_inside = 8);

// The rows of a small list that are held by a finger while it is refreshed. Who presses "buy" there means the
// entry that was shown, and no other one that has the row when the finger leaves.
template <class Item>
class HeldRows {
  public:
    explicit HeldRows(const std::vector<Item>& shown) {
        for (const Item& item : shown)
            if (item.m_trans && engine::UICamera::IsPressed(item.m_trans->Owner())) m_held.push_back(item);
    }
    void ForgetClicksOfOthers(const std::vector<Item>& shown) const {
        for (const Item& before : m_held) {
            const auto now = std::ranges::find(shown, before.m_trans, &Item::m_trans);
            if (before.m_trans && (now == shown.end() || !IsSameData(before.m_data, now->m_data)))
                engine::UICamera::ForgetClicks(before.m_trans->Owner());
        }
    }

  private:
    std::vector<Item> m_held;
};

}  // namespace game
