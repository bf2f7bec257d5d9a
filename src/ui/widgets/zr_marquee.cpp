/*
 * Shows its items one at a time, each moving across the area from just outside one edge to just
 * outside the other. UpdateView resets the state and starts the first run; after that Arrived and
 * BeginDisplay call each other through the tween's completion until the loops are used up.
 * m_current_index ties them together, and m_original_position is where the current item rests, to
 * which it returns after its run.
 */
#include "ui/widgets/zr_marquee.h"

#include <algorithm>

#include "core/json/json_line.h"
#include "core/logs/debuger.h"
#include "platform/engine/scene_object.h"
#include "platform/system/read_number.h"
#include "platform/toolkit/ui_label.h"
#include "ui/api/ui_tween.h"
#include "ui/layout/render_util.h"

namespace game {
namespace {

using engine::Transform;
using engine::Vector2;
using engine::Vector3;

constexpr float kLongTextSeconds = 10;  // for each width of the item

// A layout container's size goes before the widget's; with neither, the size is zero.
Vector2 SizeOf(const engine::SceneObject& object) {
    if (const auto* node = object.Get<RenderContainer>()) return node->m_size;
    const auto* widget = object.Get<engine::UIWidget>();
    return widget ? Vector2{static_cast<float>(widget->Width()), static_cast<float>(widget->Height())}
                  : Vector2();
}

}  // namespace

void ZRMarquee::AddItems(const std::string& name, const engine::List& data_list,
                         const ItemBatch::SetValue& callback, bool need_clear) {
    // This relies on the order of the templates, which showing items changes.
    if (m_item_param_dict.empty()) ReadParameters();
    if (need_clear) m_items.Clear();
    m_items.Add(name, data_list, callback);
}

// Entries belong to the panel's children by position: "h:8,v:5" makes the first template run
// horizontally for 8 seconds and the second vertically for 5. A malformed entry is skipped without
// shifting those after it. Seconds are read as whole numbers.
void ZRMarquee::ReadParameters() {
    const std::vector<std::string> entries = SplitText(m_editor_item_param, ',');
    for (size_t i = 0; m_objects_panel_trans && i < entries.size(); ++i) {
        const Transform* original = m_objects_panel_trans->GetChild(static_cast<int>(i));
        const std::vector<std::string> parts = SplitText(entries[i], ':');
        if (!original || parts.size() != 2) continue;
        if (const auto seconds = engine::ReadNumber<int>(parts[1]))
            m_item_param_dict[original->Name()] = {parts[0] == "h", static_cast<float>(*seconds)};
    }
}

void ZRMarquee::UpdateView(float interval, int loop) {
    m_interval = interval;
    m_loop = loop;
    if (m_move.IsPlaying()) {
        // The item stopped halfway, so it is put back to where it rested before its run.
        m_move.Kill();
        // The pool may hand out the stopped item again.
        const auto& items = m_items.Shown();
        if (m_current_index < items.size() && items[m_current_index].m_trans)
            items[m_current_index].m_trans->SetLocalPosition(m_original_position);
    }
    m_items.Show(m_objects_panel_trans.Get(), false);
    for (const ItemBatch::Item& item : m_items.Shown()) {
        const auto tree = item.m_trans ? RenderUtil::GenerateRenderTree(item.m_trans.Get()) : nullptr;
        if (!tree) continue;
        RenderUtil::SetRenderTreeDirty(*tree);
        RenderUtil::UpdateUI(*tree, false);
    }
    // The old selection would otherwise be applied to the new items when the tree is switched on.
    m_active_index.reset();
    m_current_loop = 0;
    m_current_index = 0;
    // -1 repeats without end, a positive number counts the passes, and 0 starts no run.
    if (m_loop == -1 || m_loop > 0) BeginDisplay();
}

void ZRMarquee::SetActiveIndex(int index) {
    const auto& items = m_items.Shown();
    if (index < 0 || index >= static_cast<int>(items.size())) return Debuger::LogError("select index error");
    m_active_index = index;
    std::vector<engine::Ref<Transform>> objects;
    // The references are copied first, so the loop below doesn't depend on the item list while
    // objects are switched.
    for (const ItemBatch::Item& item : items)
        objects.push_back(item.m_trans);
    for (size_t i = 0; i < objects.size(); ++i)
        if (objects[i]) objects[i]->Owner().SetActive(static_cast<int>(i) == index);
}

void ZRMarquee::TreeSwitchedOn() {
    m_items.HideOthers(m_objects_panel_trans.Get());
    if (m_active_index) SetActiveIndex(*m_active_index);
}

void ZRMarquee::BeginDisplay() {
    if (m_items.Shown().empty()) return;
    SetActiveIndex(static_cast<int>(m_current_index));
    if (m_current_index >= m_items.Shown().size()) return;
    Transform* item = m_items.Shown()[m_current_index].m_trans.Get();
    if (!item) return;
    // RunOf measures both ends from this position, so it must be stored before the item is moved
    // to its start.
    m_original_position = item->LocalPosition();
    const Run run = RunOf(*item);
    item->SetLocalPosition(run.start);
    m_move = UiTween::To(item, engine::kLocalPosition, run.end, run.seconds)
                 .SetEase(engine::Ease::Linear)
                 .SetDelay(m_interval)
                 .OnComplete({this, &ZRMarquee::Arrived});
}

// In an area 400 wide, an item of 200 with a text of 600 starts at 200 + 300 = 500 to the right of
// its rest position and ends 500 to the left. Its text is wider than the item, so it takes 600 /
// 200 * 10 = 30 seconds, whatever the parameters say.
ZRMarquee::Run ZRMarquee::RunOf(const Transform& item) const {
    const Vector2 area = SizeOf(Owner()), size = SizeOf(item.Owner());
    const auto* label = item.Owner().GetBelow<engine::UILabel>(true);
    const float text = label ? std::max(SizeOf(label->Owner()).x, 0.0f) : 0;

    const auto given = m_item_param_dict.find(m_items.Shown()[m_current_index].m_name);
    Parameters run = given == m_item_param_dict.end() ? Parameters() : given->second;
    if (text > size.x && size.x > 0) run.seconds = text / size.x * kLongTextSeconds;
    const Vector3 way = run.is_horizontal ? Vector3(area.x * 0.5f + std::max(text, size.x) * 0.5f, 0)
                                          : Vector3(0, area.y * 0.5f + size.y * 0.5f);
    return {m_original_position + way, m_original_position - way, run.seconds};
}

void ZRMarquee::Arrived() {
    const size_t count = m_items.Shown().size();
    if (m_current_index >= count) return;
    if (Transform* item = m_items.Shown()[m_current_index].m_trans.Get())
        item->SetLocalPosition(m_original_position);
    // With three items and two loops there are six runs; the last item then stays visible at its
    // rest position. For -1 the passes aren't counted.
    if (++m_current_index == count) {
        if (m_loop != -1 && ++m_current_loop >= m_loop) return;
        m_current_index = 0;
    }
    BeginDisplay();
}

void ZRMarquee::SetEditorItems(float interval, int loop, const std::string& items,
                               const std::string& item_param) {
    m_editor_data = Util::FloatText(interval) + "," + std::to_string(loop);
    m_editor_item_str_list = items.empty() ? ItemBatch::OneOfEach(m_objects_panel_trans.Get()) : items;
    m_editor_item_param = item_param;
}

void ZRMarquee::UseEditorItems() {
    // AddItems reads the parameters only while the dictionary is empty, so a new text needs it
    // cleared. Reading comes before the test items are added, while the templates are still in
    // order.
    m_item_param_dict.clear();
    ReadParameters();
    m_items.AddTestItems(m_objects_panel_trans.Get(), m_editor_item_str_list, {});
}

}  // namespace game
