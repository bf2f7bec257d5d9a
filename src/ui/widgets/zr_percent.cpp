/*
 * Shares the width of a strip among its buttons, partly in equal measure and partly by their
 * chances, and sets them side by side around its centre. SetData stores the figures without
 * touching the screen, so UpdateView has to follow it. UpdateView gets whole-number widths from
 * Widths, then fits the buttons found under "grid_root" and picks their selected or unselected
 * state. The test window takes the same path, since its text is split and handed to SetData.
 */
#include "ui/widgets/zr_percent.h"

#include <algorithm>
#include <cmath>

#include "core/bus/name_params.h"
#include "core/json/json_line.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "platform/engine/scene_object.h"
#include "platform/system/read_number.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"
#include "ui/layout/render_container.h"
#include "ui/widgets/item_batch.h"
#include "ui/widgets/zr_tab_group.h"

namespace game {
namespace {

// How much of the strip the buttons share equally, and how much by their chances.
constexpr float kEqualPart = 0.6f;
constexpr float kChancePart = 0.4f;
constexpr int kSelectedRise = 6;

// Text without a number counts as 0, and so does an infinite or undefined one, which would
// otherwise spoil the widths computed from it.
float ReadChance(const engine::Value& value) {
    const float chance = engine::ReadLeadingNumber<float>(value.Describe()).value_or(0);
    return std::isfinite(chance) ? chance : 0;
}

template <class Widget>
Widget* WidgetAt(const engine::Transform& button, const char* path) {
    const engine::Transform* place = button.Find(path);
    return place ? place->Owner().Get<Widget>() : nullptr;
}

}  // namespace

void ZRPercent::SetData(int count, const engine::List& chance_list, int selecct_index) {
    m_count = count;
    m_select_index = selecct_index;
    m_chance_list.clear();
    for (const engine::Value& chance : chance_list)
        m_chance_list.push_back(ReadChance(chance));
}

void ZRPercent::SetEditorData(int count, const std::string& chance_list, int select_index) {
    m_editor_count = count;
    m_editor_chance_list = chance_list;
    m_editor_select_index = select_index;
}

void ZRPercent::UseEditorData() {
    engine::List chances;
    if (!m_editor_chance_list.empty())
        for (const std::string& chance : SplitText(m_editor_chance_list, ','))
            chances.emplace_back(chance);
    SetData(m_editor_count, chances, m_editor_select_index);
}

// Gives a width for as many buttons as have both a place in m_count and a chance. The equal part
// is still divided by m_count, so missing chances leave room at the right. With a width of 400 and
// chances of 75 and 25, both buttons get 120 from the equal part, plus 120 and 40 by chance: 240
// and 160.
std::vector<int> ZRPercent::Widths(float width) const {
    const size_t count = std::min(static_cast<size_t>(std::max(m_count, 0)), m_chance_list.size());
    const auto parts = static_cast<float>(std::max(m_count, 1));
    // When no chance is above 0 the buttons share the whole width equally. The weighted formula
    // would then fill just the equal part of the strip.
    const bool is_weighted = std::ranges::any_of(m_chance_list, [](float chance) { return chance > 0; });
    std::vector<int> widths(count, static_cast<int>(width / parts));
    for (size_t i = 0; is_weighted && i < count; ++i)
        widths[i] = static_cast<int>(std::nearbyint(std::nearbyint(width * kEqualPart / parts) +
                                                    width * kChancePart * m_chance_list[i] * 0.01f));
    return widths;
}

void ZRPercent::UpdateView() {
    if (m_chance_list.empty()) return Debuger::LogError("param error");
    const auto* node = Owner().Get<RenderContainer>();
    const engine::Transform* buttons = GetTransform().Find("grid_root");
    if (!node || !buttons) return;
    const std::vector<int> widths = Widths(node->m_size.x);
    float place = 0;
    for (size_t i = 0; i < widths.size(); ++i) {
        engine::Transform* button = buttons->Find(Util::AddParam(i) + "equip_quality_btn");
        // Positions are centres, so a step is half of this width plus half of the one before.
        // Widths 240 and 160 in a strip of 400 give 120 - 200 = -80, then -80 + 80 + 120 = 120.
        place += i == 0 ? static_cast<float>(widths[0] / 2) - node->m_size.x * 0.5f
                        : static_cast<float>(widths[i] / 2 + widths[i - 1] / 2);
        // The place has already moved on, so a missing button leaves a gap and the later ones keep
        // their positions.
        if (!button) continue;
        Util::SetActive(button, true);
        button->SetLocalPosition({place, 0, 0});
        if (auto* sprite = button->Owner().Get<engine::UISprite>()) sprite->SetWidth(widths[i]);
        if (auto* sprite = WidgetAt<engine::UISprite>(*button, "selected_tab_status"))
            sprite->SetWidth(widths[i] + kSelectedRise);
        if (auto* label = WidgetAt<engine::UILabel>(*button, "desc")) {
            label->SetText(Util::FloatText(m_chance_list[i]) + "%");
            label->SetWidth(widths[i]);
        }
        if (auto* group = button->Owner().Get<ZRTabGroup>())
            group->Active(static_cast<int>(i) == m_select_index ? "selected_tab_status"
                                                                : "unselect_tab_status");
    }
}

}  // namespace game
