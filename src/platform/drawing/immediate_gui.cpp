/*
 * Runs the immediate-mode interface on one shared surface. Once a frame Draw empties the list of
 * elements, works out whether the followed finger made a tap, and lets each registered component
 * draw. The drawing calls append elements to the list, and buttons and fields also answer from the
 * tap at once. The list then stays until the next Draw, so that Shows and Covers can ask about it
 * in between.
 */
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
    // The id of the followed touch, or -1 while there is none.
    int finger = -1;
    Vector2 pressed;             // where the finger came down
    std::optional<Vector2> tap;  // it left in this frame
    Rectangle edited{};          // the field that is typed into
};

Surface& TheSurface() {
    static Surface s_surface;
    return s_surface;
}

// Turns a point counted from the lower edge into one counted from the upper: on a screen 600 high,
// y 100 becomes 500.
Vector2 FromTop(Vector2 point) {
    return {point.x, static_cast<float>(Screen::Height()) - point.y};
}

// Must run before the drawers, which ask for the tap. The finger that came down last is the one
// followed; when an earlier one lifts, its id no longer matches and it makes no tap.
void FollowFinger() {
    TheSurface().tap.reset();
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase == Touch::Phase::Began) {
            TheSurface().finger = touch.id;
            TheSurface().pressed = FromTop(touch.position);
        } else if (touch.phase == Touch::Phase::Ended && touch.id == TheSurface().finger) {
            TheSurface().tap = FromTop(touch.position);
            TheSurface().finger = -1;
        }
    }
}

// Press and release must both lie inside, so sliding off a button before letting go cancels it.
bool IsTapped(Rectangle place) {
    if (!TheSurface().tap || !place.Contains(TheSurface().pressed) || !place.Contains(*TheSurface().tap))
        return false;
    // The tap is used up, so where two controls overlap only the one drawn first answers.
    TheSurface().tap.reset();
    return true;
}

// Removes a whole UTF-8 character. Bytes of the form 10xxxxxx continue one: for "é", C3 A9, the
// loop takes A9 and the last line takes C3.
void DropLastCharacter(std::string& text) {
    while (!text.empty() && (text.back() & 0xC0) == 0x80)
        text.pop_back();
    if (!text.empty()) text.pop_back();
}

}  // namespace

void Gui::Label(Rectangle place, std::string_view text, GuiStyle style) {
    TheSurface().drawn.push_back({Kind::Label, place, std::string(text), style});
}

void Gui::Label(std::string_view text) {
    constexpr float kLine = 20;
    // A text without a line break counts as one line; "a\nb" counts as two and moves the next
    // label down by 40.
    const auto lines = static_cast<float>(1 + std::count(text.begin(), text.end(), '\n'));
    Label({0, TheSurface().next_line, static_cast<float>(Screen::Width()), lines * kLine}, text);
    TheSurface().next_line += lines * kLine;
}

bool Gui::Button(Rectangle place, std::string_view text) {
    TheSurface().drawn.push_back({Kind::Button, place, std::string(text), {}});
    return IsTapped(place);
}

std::string Gui::TextField(Rectangle place, const std::string& text) {
    std::string edited = text;
    if (IsTapped(place)) TheSurface().edited = place;
    // A field has no identity but its rectangle: one that is drawn elsewhere in the next frame no
    // longer takes the typing.
    if (TheSurface().edited == place) {
        for (const char typed : Input::TypedText()) {
            if (typed == '\b')
                DropLastCharacter(edited);
            else if (typed == '\n')
                TheSurface().edited = {};
            else
                edited += typed;
        }
    }
    TheSurface().drawn.push_back({Kind::TextField, place, edited, {}});
    return edited;
}

bool Gui::IsTyping() {
    return TheSurface().edited != Rectangle{};
}

void Gui::Mark(Vector2 screen_point, std::string_view text) {
    const Vector2 point = FromTop(screen_point);
    TheSurface().drawn.push_back({Kind::Mark, {point.x, point.y, 0, 0}, std::string(text), {}});
}

const std::vector<Gui::Element>& Gui::Drawn() {
    return TheSurface().drawn;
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
    TheSurface().drawn.clear();
    TheSurface().next_line = 0;
    FollowFinger();
    // A copy, because DrawGui may switch components on or off, which changes the list and would
    // break the loop over it.
    const std::vector<Ref<GuiComponent>> drawers = TheSurface().drawers;
    for (const auto& drawer : drawers)
        if (drawer) Guarded(drawer->Name(), [&] { drawer->DrawGui(); });
    // When the field being typed into was not drawn in this frame, typing ends; otherwise IsTyping
    // would stay true for a field that is gone.
    if (std::ranges::none_of(TheSurface().drawn, [](const Element& element) {
            return element.kind == Kind::TextField && element.place == TheSurface().edited;
        }))
        TheSurface().edited = {};
}

void GuiComponent::SwitchedOn() {
    // The static's initializer runs once, so Draw is hooked into the loop a single time however
    // many components switch on.
    static const bool s_has_turn = (Loop::At(Loop::Stage::Draw, Gui::Draw), true);
    (void)s_has_turn;
    TheSurface().drawers.emplace_back(this);
}

void GuiComponent::SwitchedOff() {
    // Also sweeps out references whose component no longer exists.
    std::erase_if(TheSurface().drawers, [this](const auto& drawer) { return !drawer || drawer == this; });
}

}  // namespace engine
