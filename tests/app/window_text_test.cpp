/*
 * Lays out a small window and checks the lines of text that stand for it. Widgets go to rows and
 * columns by their position, and those that can be touched get a number in brackets. The same
 * lines are then put in a frame.
 */
#include "app/window_text.h"

#include "platform/toolkit/ui_button.h"
#include "platform/toolkit/ui_input.h"
#include "platform/toolkit/ui_label.h"
#include "toolkit_test.h"
#include "ui/input/on_click_handle.h"

namespace game {
namespace {

class WindowTextTest : public ToolkitTest {
  protected:
    engine::UILabel* Label(engine::Transform* parent, engine::Vector3 place, const std::string& text) {
        auto* label = Make<engine::UILabel>("text_lb", parent, place);
        label->SetText(text);
        return label;
    }
    engine::Transform* window = MakeTransform("Shop_uiwindow", root);
};

TEST_F(WindowTextTest, ShowsWhatStandsWhere) {
    Label(window, {-200, 300, 0}, "left");
    // Ten units higher than its neighbour, it still shares the row, and its colour marks take no
    // columns.
    Label(window, {200, 310, 0}, "[FF0000]right[-]");
    // The escape character is dropped while the rest of its sequence stays as text, and the line
    // is broken to fit 30 columns.
    Label(window, {0, 100, 0}, "a text of \033[2Jtwelve words that \nsurely needs more than 30 columns");
    auto* field = Make<engine::UIInput>("name_input", window, {0, 0, 0});
    field->label = Label(&field->GetTransform(), {}, "");
    // The six letters of the value appear as six stars.
    field->inputType = engine::UIInput::InputType::Password;
    field->SetValue("secret");
    auto* button = Make<OnClickHandle>("buy_btn", window, {-150, -100, 0});
    Label(&button->GetTransform(), {}, "金貨");
    Make<engine::UIToggle>("home_btn", window, {150, -100, 0})->SetValue(true);
    // Being inactive, it gets neither a place nor a key, which leaves three touchables.
    Make<OnClickHandle>("hidden_btn", window)->Owner().SetActive(false);

    const WindowText text(window->Owner(), {.columns = 30, .first_key = 1});
    const std::vector<std::string> expected{
        "     left            right",  "", "a text of [2Jtwelve words that", "   surely needs more than 30",
        "            columns",         "", " [1: ******__________________]", "",
        "    [2: 金貨 ]  [3: ✓ home ]"};
    EXPECT_EQ(text.lines, expected);
    EXPECT_EQ(text.touchables.size(), 3u);

    // Each of the two characters is two columns wide, so with the blank they make five; the escape
    // sequences count for none, and the closing one is kept.
    EXPECT_EQ(FirstColumns("\033[7m金貨 coins\033[0m", 5), "\033[7m金貨 \033[0m");
    EXPECT_EQ(text.touchables[1].widget, &button->Owner());
    // The frame adds four columns to the 30.
    for (const std::string& line : Framed(text.lines, {.columns = 30, .is_coloured = true}))
        EXPECT_EQ(ColumnsOf(line), 34) << line;
}

}  // namespace
}  // namespace game
