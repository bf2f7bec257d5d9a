#include "app/terminal_keys.h"

#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <utility>

#include "platform/drawing/immediate_gui.h"
#include "platform/engine/input.h"
#include "platform/engine/keyboard.h"
#include "platform/services/edit_plugin.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_camera.h"
#include "platform/toolkit/ui_input.h"
#include "ui/text/native_edit_box.h"

namespace game {
namespace {

constexpr const char* kControl = "left ctrl";

}  // namespace

bool TerminalKeys::IsTyping() {
    const engine::SceneObject* selected = engine::UICamera::SelectedObject();
    const auto* input = selected ? selected->Get<engine::UIInput>() : nullptr;
    return engine::EditPlugin::Get().IsTyping() || engine::Gui::IsTyping() || (input && !input->edit_box);
}

std::string TerminalKeys::Read() {
    std::string pressed;
    pollfd input{STDIN_FILENO, POLLIN, 0};
    // From the background it would be stopped.
    while (m_listens && tcgetpgrp(STDIN_FILENO) == getpgrp() && poll(&input, 1, 0) > 0) {
        char key = 0;
        if (read(STDIN_FILENO, &key, 1) != 1)
            m_listens = false;  // the terminal is gone
        else
            pressed += key;
    }
    return pressed;
}

void TerminalKeys::Use(std::string_view pressed, const std::vector<Touchable>& touchables) {
    m_keys += pressed;
    if (IsDragging()) return;
    // Pasted text comes at once, but what a key does is only there in the next frame.
    // So they wait for a touch to arrive and for a text field to open.
    if (m_keys.empty() || engine::Time::FrameCount() < m_next_key_frame || NativeEditBox::IsHandling())
        return;
    if (IsTyping()) return Type();
    const char key = m_keys.front();
    m_keys.erase(0, 1);
    Press(key, touchables);
}

void TerminalKeys::Type() {
    const size_t end = m_keys.find_first_of("\t\n");
    if (end > 0) {
        std::string text = m_keys.substr(0, end);
        std::ranges::replace(text, '\177', '\b');
        engine::Input::Type(text);
        m_keys.erase(0, end);
        return;
    }
    const bool submits = m_keys.front() == '\n';
    m_keys.erase(0, 1);
    if (submits || engine::EditPlugin::Get().IsTyping() || engine::Gui::IsTyping())
        engine::Input::Type("\n");
    else
        engine::UICamera::Select(nullptr);
}

void TerminalKeys::Press(char key, const std::vector<Touchable>& touchables) {
    if (key == 'c') {  // no terminal tells of this key alone
        if (engine::Keyboard::IsDown(kControl))
            engine::Keyboard::Release(kControl);
        else
            engine::Keyboard::Press(kControl);
    }
    const bool is_digit = key >= '0' && key <= '9';
    if (is_digit) m_number = m_number * 10 + static_cast<size_t>(key - '0');
    if (is_digit && m_number > 0 && m_number * 10 <= touchables.size()) return;
    const size_t number = std::exchange(m_number, 0);
    if ((!is_digit && key != '\n') || number == 0 || number > touchables.size()) return;
    // A terminal that hands over whole lines brings an Enter with each number. Later it would leave the field
    // that the touch opens.
    if (is_digit && m_keys.starts_with('\n')) m_keys.erase(0, 1);
    Touch(touchables[number - 1]);
}

// The simulated finger stops before it lifts, so that the list gets no momentum.
bool TerminalKeys::IsDragging() {
    constexpr int kMoving = 8, kResting = 16;
    if (m_drag.frame == 0) return false;
    const int frame = m_drag.frame++;
    if (frame <= kMoving)
        engine::Input::Move(m_drag.finger, m_drag.start + m_drag.way * (static_cast<float>(frame) /
                                                                        static_cast<float>(kMoving)));
    if (frame < kMoving + kResting) return true;
    engine::Input::Release(m_drag.finger);
    m_drag = {};
    return false;
}

void TerminalKeys::Touch(const Touchable& target) {
    if (!target.IsThere()) return;
    if (target.drag.Length() > 0) {
        m_drag = {engine::Input::Press(target.place), target.place, target.drag, 1};
        return;
    }
    engine::Input::Release(engine::Input::Press(target.place));
    constexpr int kTouchFrames = 4;
    m_next_key_frame = engine::Time::FrameCount() + kTouchFrames;
}

}  // namespace game
