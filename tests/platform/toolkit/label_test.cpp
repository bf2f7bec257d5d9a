#include "platform/toolkit/ui_label.h"

#include "toolkit_test.h"

namespace engine {
namespace {

class LabelTest : public ToolkitTest {
  protected:
    LabelTest() {
        label = Make<UILabel>("label", root);
        label->SetFontSize(20);  // letters are 10 wide
        label->SetSize(100, 100);
        label->pivot = UIWidget::Pivot::TopLeft;
    }
    // The handed-in hooks are shared by all labels and outlive a test. Without this reset, the
    // filter set in the last test would go on adding "!" to texts set later.
    ~LabelTest() override { UILabel::HandedIn().filter_text = nullptr; }
    UILabel* label;
};

TEST_F(LabelTest, BreaksLinesAndMakesTextFit) {
    using Overflow = UILabel::Overflow;
    struct {
        Overflow overflow;
        int width, height;
        // The printed text keeps its markup, which takes no width, and holds the line breaks that
        // were put in. "one two" is 70 wide and " three" would make it 130, so a width of 100
        // breaks there and the blank gives way to the break.
        std::string text, printed;
        // The font size falls below 20 in the shrinking rows that can't fit otherwise. Thirteen
        // letters in 100 by 20 get size 15, since 13 * 7.5 = 97.5 fits and 13 * 8 = 104 at size 16
        // doesn't.
        int shown_width, shown_height, font_size;
    } cases[] = {
        {Overflow::ResizeHeight, 100, 0, "one two three", "one two\nthree", 100, 40, 20},
        {Overflow::ResizeHeight, 100, 0, "a [u]b cdef[/u] ghi", "a [u]b cdef[/u]\nghi", 100, 40, 20},
        {Overflow::ResizeHeight, 40, 0, "abcdef", "abcd\nef", 40, 40, 20},
        {Overflow::ResizeHeight, 50, 0, "a\xE4\xB8\xAD\xE6\x96\x87\xE5\xAD\x97",
         "a\xE4\xB8\xAD\xE6\x96\x87\n\xE5\xAD\x97", 50, 40, 20},
        {Overflow::ResizeHeight, 100, 0, "", "", 100, 0, 20},
        // Names stay whole, no line begins with a full stop, and Thai has no blanks between its words.
        {Overflow::ShrinkContent, 100, 40, "中文中文[b]Anna[/b]中文", "中文中文[b]\nAnna[/b]中文", 100, 40,
         20},
        {Overflow::ResizeHeight, 100, 0, "中 文中文1500", "中 文中文\n1500", 100, 40, 20},
        {Overflow::ResizeHeight, 100, 0, "中文中文中。", "中文中文\n中。", 100, 40, 20},
        {Overflow::ShrinkContent, 100, 40, "ชนะสงครามแล้ว", "ชนะสงคราม\nแล้ว", 100, 40, 20},
        {Overflow::ResizeFreely, 10, 10, "one two\nthree", "one two\nthree", 70, 40, 20},
        {Overflow::ShrinkContent, 100, 20, "one two three", "one two three", 100, 20, 15},
        {Overflow::ShrinkContent, 50, 100, "unbreakable", "unbreakable", 50, 100, 9},
        {Overflow::CustomEllipsis, 100, 40, "one two three fourth", "one two\nthree fou…", 100, 40, 20},
        {Overflow::CustomEllipsis, 100, 40, "one two", "one two", 100, 40, 20},
        // Whole words would leave nothing of the name in the last line.
        {Overflow::CustomEllipsis, 100, 40, "中文中文Anna中文Alexander", "中文中文\nAnna中文A…", 100, 40, 20},
        {Overflow::CustomEllipsis, 150, 20, "Lv.30 联盟Alexander", "Lv.30 联盟Alex…", 150, 20, 20},
        {Overflow::CustomEllipsis, 100, 20, "[ABC] Alexander", "[ABC] Ale…", 100, 20, 20},
        {Overflow::ShrinkContent, 80, 40, "【VIP12】", "【VIP12】", 80, 40, 17},
        // An upright caption, whose last sign may not begin a line elsewhere.
        {Overflow::ShrinkContent, 20, 80, "メンバー", "メ\nン\nバ\nー", 20, 80, 20},
    };
    for (const auto& item : cases) {
        // All rows share one label, so each sets mode, size and text anew and nothing is left over
        // from the row before.
        label->SetOverflow(item.overflow);
        label->SetSize(item.width, item.height);
        label->SetText(item.text);
        EXPECT_EQ(label->ProcessedText(), item.printed);
        EXPECT_EQ(label->Width(), item.shown_width) << item.text;
        EXPECT_EQ(label->Height(), item.shown_height) << item.text;
        EXPECT_EQ(label->PrintedFontSize(), item.font_size) << item.text;
    }
    label->SetOverflow(Overflow::ResizeHeight);
    label->SetSize(100, 0);
    // With one line allowed and no ellipsis, the rest is dropped: two signs of 20 and six letters
    // of 10 fill the 100 exactly.
    label->SetMaxLineCount(1);
    label->SetText("中文Alexander");
    EXPECT_EQ(label->ProcessedText(), "中文Alexan");
}

// Indices count UTF-16 units of the raw text, markup included. "[u]" takes 4 to 6, so the "h" at x
// 40 to 50 is 7; the emoji takes 16 and 17, so the "x" after it is 18. The line lies between y 0
// and -20, and a point off the text gives -1.
TEST_F(LabelTest, FindsTheCharacterAndTheUnderlinedPartUnderAPoint) {
    label->SetSize(500, 100);
    label->SetText("see [u]here[/u] \xF0\x9F\x98\x80x");
    struct {
        float x, y;
        int index;
        std::string underlined;
    } cases[] = {
        {5, -10, 0, ""},   {45, -10, 7, "here"}, {75, -10, 10, "here"}, {95, -10, 16, ""},
        {115, -1, 18, ""}, {125, -10, -1, ""},   {5, -21, -1, ""},      {5, 1, -1, ""},
    };
    for (const auto& item : cases) {
        EXPECT_EQ(label->CharacterIndex({item.x, item.y}), item.index) << item.x;
        // The underline lookup takes a world point, while the index lookup takes one in the
        // label's own space.
        Vector3 world = label->GetTransform().PointToWorld({item.x, item.y});
        EXPECT_EQ(label->GetUnderLineStringAtPosition(world), item.underlined) << item.x;
    }
    // Each of these letters has a line of its own: line breaks are added that the text doesn't have.
    label->SetSize(20, 500);
    label->SetOverflow(UILabel::Overflow::ResizeHeight);
    label->SetText("看[u]这里的[/u]人们都在");
    for (const auto& [line, underlined] : {std::pair(1, "这里的"), {3, "这里的"}, {4, ""}})
        EXPECT_EQ(label->GetUnderLineStringAtPosition(
                      label->GetTransform().PointToWorld({5, -10 - 20.0f * static_cast<float>(line)})),
                  underlined)
            << line;
    label->SetOverflow(UILabel::Overflow::ShrinkContent);
    label->SetSize(500, 100);
    label->SetText("ab\ncdef");
    // The text now lies around the origin, each line centred. "ab" spans -10 to 10 in the upper
    // line and "cdef" -20 to 20 in the lower, so x 15 hits the "f", index 6 with the line break
    // counted.
    label->pivot = UIWidget::Pivot::Center;
    EXPECT_EQ(label->CharacterIndex({-5, 10}), 0);
    EXPECT_EQ(label->CharacterIndex({15, -10}), 6);
}

TEST_F(LabelTest, AnySizeCanBeAskedFor) {
    label->SetText("one\ntwo");
    // Adding size and spacing overflows an int at either end. No exact result is asked for, just a
    // height that isn't negative and an index inside the seven characters, or -1.
    for (int size : {INT_MIN, INT_MAX}) {
        label->SetFontSize(size);
        label->SetSpacingY(size);
        label->alignment = static_cast<UILabel::Alignment>(size);
        EXPECT_GE(label->Height(), 0);
        EXPECT_LT(label->CharacterIndex({0, 0}), 7);
    }
}

TEST_F(LabelTest, OneLineDropsTheDesignedSpacing) {
    // The designed spacing counts once the text wraps: "one line" is 80 wide and fits in 100, "one
    // line more" is 130 and doesn't.
    label->mySpacingY = 10;
    label->SetText("one line");
    EXPECT_EQ(label->SpacingY(), 0);
    label->SetText("one line more");
    EXPECT_EQ(label->SpacingY(), 10);
    // A freely resizing label gets no spacing even with two lines.
    label->SetOverflow(UILabel::Overflow::ResizeFreely);
    label->SetText("a\nb");
    EXPECT_EQ(label->SpacingY(), 0);
    UILabel::HandedIn().filter_text = [](std::string text) { return text + "!"; };
    label->SetText("a");
    EXPECT_EQ(label->Text(), "a!");
}

}  // namespace
}  // namespace engine
