#pragma once

#include <string>

#include "core/settings/url_replace_model.h"
#include "platform/toolkit/ui_play_tween.h"
#include "ui/windows/window_base_view.h"

namespace game {

class AMeauView : public WindowBaseView {
  public:
    void view_init(const engine::Table& map) override;
    engine::Step view_open(engine::Table map) override;
    engine::Step view_close(engine::Table map) override;

    // Which back ends this build may enter, by the list of builds on the install server. Off as long as
    // is_editor is set.
    static inline bool is_editor = true;
    engine::Step view_check_version(engine::Table map);
    // A finger that rests on the button for the user id opens the menu whatever the check says.
    engine::Step view_check_force_enter(engine::Table map);

    void view_dev_platform_btn(const engine::Table& map);
    void ShowPlatform(const engine::Table& map);
    void ShowPlatformMenu(bool is_shown);
    void view_set_uid_btn(const engine::Table& map);
    void view_clear_uid_btn(const engine::Table& map);
    void view_new_account_btn(const engine::Table& map);
    void view_get_token_btn(const engine::Table& map) {}
    engine::Step GetAndSendNotiToken();

    void SetProfileInfo();
    static void SetShowFPS(bool shown);
    static void SetShowLuaMemory(bool shown);
    static void SetShowNetStatus(bool shown);
    bool IsTicked(const char* check_box) const;

    // Chosen last with a button of the menu, which then offers nothing else for the life of the process.
    static inline auto _select_type = BACKSTAGE_SELECT_TYPE::online;

  private:
    void Show(const char* name, bool shown) const;
    void Write(const char* name, const std::string& text) const;
    void Type(const char* input, const std::string& text) const;
    void Tick(const char* check_box, bool ticked) const;
    void ShowAccount() const;
    void EndCheck() const;

    engine::Ref<engine::UIPlayTween> m_play_tween;
};

void Describe(engine::Class<AMeauView>& c);

}  // namespace game
