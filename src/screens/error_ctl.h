#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/engine/loop.h"
#include "ui/windows/window_base_ctl.h"

namespace game {

// The message box. Each of its buttons closes it and then sends the message key that the opening call gave
// for that button. A box that another one replaces is forgotten, unless it is about kBoot.
class ErrorCtl : public WindowBaseCtl {
  public:
    // The "about" of a question without whose answer nothing goes on: it comes back when the box that
    // replaced it has closed.
    static constexpr const char* kBoot = "boot";

    // From then on a full disk opens a box whose only way out is to quit.
    static void Init();

    engine::Step action_open(engine::Table map) override;
    engine::Step action_close(engine::Table map) override;
    engine::Step action_center_btn(engine::Table map);
    engine::Step action_left_btn(engine::Table map);
    engine::Step action_right_btn(engine::Table map);
    engine::Step action_close_btn(engine::Table map);
    engine::Step action_err_reload(engine::Table map);

    static void action_handle_disk_full();
    static void action_disk_full_call_back(const engine::Table& map);
    void SwitchedOff() override;
    // A box that appears is filled a frame later, and doesn't show the last message until then. Its buttons
    // come back even if nothing fills it, as its cover takes all other taps.
    void TreeSwitchedOn() override;

    static void CloseWindow(int32_t err_code);
    // Closes the box if it was opened with this "about", for a message that no longer applies.
    static void TakeBack(const std::string& about);

    struct FromAbove {
        void (*quit_game)() = [] { engine::Loop::Quit(); };
    };
    static FromAbove& HandedIn();

  private:
    using Key = std::optional<std::string>;
    void Press(const engine::Table& map, const Key& callback);
    void ShowContent(bool shown);

    Key m_ok_callback, m_left_call_back, m_right_call_back;
    int32_t m_err_code = 0;
    std::string m_about;
    bool m_is_open = false;                        // not while it fades out
    std::optional<engine::Table> m_boot_question;  // until its own box is closed
};

}  // namespace game
