/*
 * Shows one of several state objects and hides the others, and lets a row of buttons choose among
 * them. Active and ActiveSelf both go through Switch, which records the shown name and lays out a
 * page that the last layout left out. Such a page is laid out once more in LateUpdate. A click
 * reaches a button group through clickAction; it marks the chosen button by the tab group on that
 * button, then switches the linked groups to the matching page.
 */
#include "ui/widgets/zr_tab_group.h"

#include <algorithm>
#include <utility>

#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "ui/input/on_click_handle.h"
#include "ui/layout/render_util.h"

namespace game {
namespace {

constexpr std::string_view kSelected = "selected_tab_status";
constexpr std::string_view kUnselected = "unselect_tab_status";
constexpr std::string_view kTabEnd = "_tab_status";
constexpr std::string_view kButtonEnd = "_group_btn";

}  // namespace

void ZRTabGroup::Switch(std::string_view name, void (*set_active)(Transform*, bool)) {
    m_active_tab_name.clear();
    const std::string shown(name);  // copies: callbacks of the states may change both
    const std::vector<engine::Ref<Transform>> states = m_trans_list;
    for (const auto& state : states) {
        if (!state) continue;
        const bool is_shown = state->Name() == shown;
        // Recorded when a state really bears the name. An unknown name therefore hides all states
        // and leaves the active name empty.
        if (is_shown) m_active_tab_name = shown;
        set_active(state.Get(), is_shown);
        // Must follow the switching, because LayOut passes over a page that is not active.
        if (is_shown) LayOut(state.Get());
    }
}

void ZRTabGroup::Active(std::string_view name) {
    Switch(name, Util::SetActive);
}

void ZRTabGroup::ActiveSelf(std::string_view name) {
    Switch(name, Util::SetActiveSelf);
}

void ZRTabGroup::TreeSwitchedOn() {
    // A copy is needed, because Switch empties m_active_tab_name before it reads the name it was
    // given.
    const std::string shown = m_active_tab_name;
    const auto is_shown = [&](const auto& state) { return state && state->Name() == shown; };
    // Without a match nothing is switched, as an unknown name would hide every state.
    if (!shown.empty() && std::ranges::any_of(m_trans_list, is_shown)) ActiveSelf(shown);
}

void ZRTabGroup::LayOut(Transform* page) {
    const auto* node = page && page->Owner().IsActive() ? page->Owner().Get<RenderContainer>() : nullptr;
    if (!node || !node->IsLeftOut()) return;
    m_page_at_end = page;  // whoever shows it may hide parts of it again
    RenderUtil::UpdateAlone(*page);
}

void ZRTabGroup::SwitchedOn() {
    // A page may have been chosen while the group was hidden. Its parts are switched on after this.
    for (const auto& state : m_trans_list) {
        const auto* node =
            state && state->Name() == m_active_tab_name ? state->Owner().Get<RenderContainer>() : nullptr;
        if (node && node->IsLeftOut()) m_page_at_end = state;
    }
}

void ZRTabGroup::LateUpdate() {
    // Emptied before the layout, so that the page is handled once and a request made meanwhile is
    // kept for the next frame.
    const engine::Ref<Transform> page = std::exchange(m_page_at_end, nullptr);
    // What slides goes to the place that it has now.
    if (page && page->Owner().IsActive() && !RenderUtil::HasSliding(*page)) RenderUtil::UpdateAlone(*page);
}

void ZRTabGroup::OnClicked() {
    clickAction.Guarded("clickAction", &GetTransform());
}

void ZRTabGroup::Started() {
    if (auto* handle = Owner().Get<OnClickHandle>())
        handle->SetClickPreAction({this, &ZRTabGroup::OnClicked});
}

void ZRTabGroup::SetEditorActiveName(const std::string& active_name) {
    if (!active_name.empty())
        m_editor_active_name = active_name + std::string(kTabEnd);
    else if (!m_trans_list.empty() && m_trans_list.front())
        m_editor_active_name = m_trans_list.front()->Name();
}

void ZRTabGroup::UpdateTabGroup() {
    // Callbacks during switching or layout may destroy this group, so it is checked before both
    // steps. The names are copied beforehand for the same reason.
    const engine::Ref<ZRTabGroup> kept(this);
    std::vector<std::string> names;
    for (const auto& state : m_trans_list)
        if (state) names.push_back(state->Name());
    names.push_back(m_editor_active_name);
    for (const std::string& name : names) {
        if (kept) Active(name);
        if (kept) RenderUtil::UpdateView(&GetTransform());
    }
}

void ZRButtonGroup::Init() {
    // A filled map means that the listeners are in place; adding them again would handle a click
    // twice. While no button has a tab group the map stays empty, and a later call tries again.
    if (!m_btn_dict.empty()) return;
    std::string first;
    for (const auto& button : m_trans_list) {
        auto* group = button ? button->Owner().Get<ZRTabGroup>() : nullptr;
        if (!group) continue;
        if (m_btn_dict.empty()) first = button->Name();
        m_btn_dict[button->Name()] = group;
        group->clickAction.Add([self = engine::Ref<ZRButtonGroup>(this)](engine::Transform* clicked) {
            if (self) self->Click(clicked);
        });
    }
    // The map has to be filled by now, because Click calls Init again and would otherwise never
    // stop.
    if (!m_btn_dict.empty()) Click(first);
}

void ZRButtonGroup::Click(engine::Transform* trans) {
    Click(trans ? trans->Name() : std::string());
}

void ZRButtonGroup::Click(const std::string& name) {
    Init();
    if (!m_btn_dict.contains(name))
        return Debuger::LogError("[Error! not exist button group]" + Name() + ">" + name);
    // Switching can run callbacks that change the map or the linked list, so both loops work on
    // copies.
    const auto buttons = m_btn_dict;
    for (const auto& [button, group] : buttons)
        if (group) group->Active(button == name ? kSelected : kUnselected);
    std::string page = name;
    // The replacement does not contain the searched ending, so the loop comes to an end. A name
    // without that ending is passed on unchanged.
    for (size_t at = page.find(kButtonEnd); at != std::string::npos; at = page.find(kButtonEnd, at))
        page.replace(at, kButtonEnd.size(), kTabEnd);
    const auto linked = m_tab_group_list;
    for (const auto& group : linked)
        if (group) group->Active(page);
}

}  // namespace game
