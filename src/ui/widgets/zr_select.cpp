/*
 * Places the shown items by a table chosen by their number. SetOffsetListData fills the tables,
 * and Arrange reads the one for the present count, so three items use offset_lists[2].
 */
#include "ui/widgets/zr_select.h"

#include "platform/system/read_number.h"

namespace game {

using engine::Vector3;

void ZRSelect::SetOffsetListData(int num, const std::string& offset) {
    if (num < 1 || num > kMostItems) return;
    auto& places = offset_lists[static_cast<size_t>(num - 1)];
    places.clear();
    for (const std::string& entry : SplitText(offset, ',')) {
        const std::vector<std::string> parts = SplitText(entry, ':');
        // A malformed entry is dropped without leaving a hole, so the places after it move up by
        // one item.
        if (parts.size() != 3) continue;
        const auto x = engine::ReadNumber<int>(parts[0]), y = engine::ReadNumber<int>(parts[1]),
                   z = engine::ReadNumber<int>(parts[2]);
        if (x && y && z)
            places.push_back({static_cast<float>(*x), static_cast<float>(*y), static_cast<float>(*z)});
    }
}

void ZRSelect::Arrange(RenderContainer*, engine::Vector2) {
    const auto& items = m_items.Shown();
    static const std::vector<Vector3> s_nowhere;
    const auto& places =
        items.empty() || items.size() > offset_lists.size() ? s_nowhere : offset_lists[items.size() - 1];
    // An item for which the table has no place goes to the origin.
    for (size_t i = 0; i < items.size(); ++i)
        if (items[i].m_trans) items[i].m_trans->SetLocalPosition(i < places.size() ? places[i] : Vector3());
}

}  // namespace game
