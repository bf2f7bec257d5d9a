#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/transform.h"

namespace game {

// The states of an object, each an object of its own. At most one is shown.
class ZRTabGroup : public engine::Component {
  public:
    using Transform = engine::Transform;

    std::vector<engine::Ref<Transform>> m_trans_list;
    engine::Event<Transform*> clickAction;  // runs before the click is sent to the controller
    bool m_under_controller = false;        // a controller switches it, so test fills leave it alone
    std::string m_editor_active_name;

    // Shows the state of that name with all that is below it, and hides the others.
    void Active(std::string_view name);
    // Shows that state alone by switching the state objects themselves, not what is below them.
    void ActiveSelf(std::string_view name);
    // The name of the state that is shown, or empty.
    const std::string& ActiveTabName() const { return m_active_tab_name; }

    void OnClicked();
    void Started() override;
    void TreeSwitchedOn() override;  // shows only that state again
    void SwitchedOn() override;
    void LateUpdate() override;

    // Sets the state that the test window shows: "bag" stands for "bag_tab_status", no name for the first
    // state.
    void SetEditorActiveName(const std::string& active_name);
    void UseEditorActiveName() { Active(m_editor_active_name); }
    // Shows and lays out every state once; ends with the one of the test window.
    void UpdateTabGroup();

  private:
    void Switch(std::string_view name, void (*set_active)(Transform*, bool));
    void LayOut(Transform* page);  // if the last layout has left it out

    std::string m_active_tab_name;
    engine::Ref<Transform> m_page_at_end;  // to be laid out at the end of the frame
};

// Buttons of which one is selected. Each shows it with a tab group of its own; the linked groups show the
// page that belongs to the button: "shop_tab_status" for "shop_group_btn".
class ZRButtonGroup : public engine::Component {
  public:
    enum ButtonSoundType { Top, Side };

    std::vector<engine::Ref<engine::Transform>> m_trans_list;
    std::vector<engine::Ref<ZRTabGroup>> m_tab_group_list;
    int sound_type = Top;  // for the scripts, which play the sounds

    void Click(engine::Transform* trans);
    void Click(const std::string& name);
    // Listens to the buttons and selects the first one, once.
    void Init();
    void SwitchedOn() override { Init(); }

  private:
    std::map<std::string, engine::Ref<ZRTabGroup>, std::less<>> m_btn_dict;
};

}  // namespace game
