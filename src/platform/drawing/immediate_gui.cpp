#include "platform/drawing/immediate_gui.h"

#include <algorithm>
#include <utility>

#include "platform/engine/input.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene_object.h"
#include "platform/engine/screen.h"
#include "platform/system/guard.h"

namespace engine {
namespace {

struct Surface {
    std::vector<Ref<GuiComponent>> drawers;
    std::vector<Gui::Element> drawn;
    float next_line = 0;
    int finger = -1;
    Vector2 pressed;             // where the finger came down
    std::optional<Vector2> tap;  // it left in this frame
    Rectangle edited{};          // the field that is typed into
};

Surface& S() {
    static Surface s_surface;
    return s_surface;
}

Vector2 FromTop(Vector2 point) {
    return {point.x, static_cast<float>(Screen::Height()) - point.y};
}

void FollowFinger() {
    S().tap.reset();
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase == Touch::Phase::Began) {
            S().finger = touch.id;
            S().pressed = FromTop(touch.position);
        } else if (touch.phase == Touch::Phase::Ended && touch.id == S().finger) {
            S().tap = FromTop(touch.position);
            S().finger = -1;
        }
    }
}

bool IsTapped(Rectangle place) {
    if (!S().tap || !place.Contains(S().pressed) || !place.Contains(*S().tap)) return false;
    S().tap.reset();
    return true;
}

void DropLastCharacter(std::string& text) {
    while (!text.empty() && (text.back() & 0xC0) == 0x80)
        text.pop_back();
    if (!text.empty()) text.pop_back();
}

}  // namespace

void Gui::Label(Rectangle place, std::string_view text, GuiStyle style) {
    S().drawn.push_back({Kind::Label, place, std::string(text), style});
}

void Gui::Label(std::string_view text) {
    constexpr float kLine = 20;
    const auto lines = static_cast<float>(1 + std::count(text.begin(), text.end(), '\n'));
    Label({0, S().next_line, static_cast<float>(Screen::Width()), lines * kLine}, text);
    S().next_line += lines * kLine;
}

bool Gui::Button(Rectangle place, std::string_view text) {
    S().drawn.push_back({Kind::Button, place, std::string(text), {}});
    return IsTapped(place);
}

std::string Gui::TextField(Rectangle place, const std::string& text) {
    std::string edited = text;
    if (IsTapped(place)) S().edited = place;
    if (S().edited == place) {
        for (const char typed : Input::TypedText()) {
            if (typed == '\b')
                DropLastCharacter(edited);
            else if (typed == '\n')
                S().edited = {};
            else
                edited += typed;
        }
    }
    S().drawn.push_back({Kind::TextField, place, edited, {}});
    return edited;
}

bool Gui::IsTyping() {
    return S().edited != Rectangle{};
}

void Gui::Mark(Vector2 screen_point, std::string_view text) {
    const Vector2 point = FromTop(screen_point);
    S().drawn.push_back({Kind::Mark, {point.x, point.y, 0, 0}, std::string(text), {}});
}

const std::vector<Gui::Element>& Gui::Drawn() {
    return S().drawn;
}

bool Gui::Shows(std::string_view text) {
    return std::any_of(Drawn().begin(), Drawn().end(), [&](const Element& e) { return e.text == text; });
}

bool Gui::Covers(Vector2 screen_point) {
    const Vector2 point = FromTop(screen_point);
    return std::any_of(Drawn().begin(), Drawn().end(), [&](const Element& element) {
        return (element.kind == Kind::Button || element.kind == Kind::TextField) &&
               element.place.Contains(point);
    });
}

void Gui::Draw() {
    S().drawn.clear();
    S().next_line = 0;
    FollowFinger();
    const std::vector<Ref<GuiComponent>> drawers = S().drawers;
    for (const auto& drawer : drawers)
        if (drawer) Guarded(drawer->Name(), [&] { drawer->DrawGui(); });
    if (std::ranges::none_of(S().drawn, [](const Element& element) {
            return element.kind == Kind::TextField && element.place == S().edited;
        }))
        S().edited = {};
}

void GuiComponent::SwitchedOn() {
    static const bool s_has_turn = (Loop::At(Loop::Stage::Draw, Gui::Draw), true);
    (void)s_has_turn;
    S().drawers.emplace_back(this);
}

void GuiComponent::SwitchedOff() {
    std::erase_if(S().drawers, [this](const auto& drawer) { return !drawer || drawer == this; });
}

}  // namespace engine
