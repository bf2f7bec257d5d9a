/*
 * Checks how emojis in a text become pictures from an atlas. The provider knows the pictures by
 * their sprite names, which are hexadecimal code points. It finds them in UTF-16 text and replaces
 * the emojis that have none. The label uses the provider when its text is set and leaves room for
 * the pictures among its letters. A change of the atlas has to reach both through onChange.
 */
#include "platform/engine/asset.h"
#include "platform/system/utf16.h"
#include "platform/toolkit/ui_label.h"
#include "toolkit_test.h"
#include "ui/text/default_emoji_provider.h"

namespace game {
namespace {

using engine::UILabel;

// An atlas of squares, 32 pixels wide with 4 empty ones above.
class EmojiTest : public ToolkitTest {
  protected:
    EmojiTest() {
        atlas = Make<engine::UIAtlas>("atlas", root);
        atlas->texture = engine::Scene::Make<engine::Texture>();
        atlas->texture->width = atlas->texture->height = 256;
        // The sprites have to be there before the provider is made from the atlas.
        SetSprites({"default_emoji", "1f600", "2764", "1F601"});
        provider = std::make_shared<DefaultEmojiProvider>(atlas);
        label = Make<UILabel>("label", root);
        label->pivot = engine::UIWidget::Pivot::TopLeft;
        label->SetOverflow(UILabel::Overflow::ResizeHeight);
        label->SetFontSize(16);
        label->SetSize(160, 16);
        label->SetEmojiProvider(provider);
        label->SetUsesEmojis(true);
    }
    void SetSprites(std::initializer_list<const char*> names) {
        atlas->sprites.clear();
        // The size is read before the new sprite is added, so the squares stand side by side at 0,
        // 32, 64 and so on.
        for (const char* name : names)
            atlas->sprites.push_back(
                {name, {static_cast<float>(atlas->sprites.size() * 32), 0, 32, 32}, {}, {0, 0, 0, 4}});
        atlas->onChange();
    }
    engine::UIAtlas* atlas;
    std::shared_ptr<DefaultEmojiProvider> provider;
    UILabel* label;
};

TEST_F(EmojiTest, TextsKeepOnlyWhatHasAPicture) {
    // Places count UTF-16 units: in the family case the first person takes units 0 and 1 and the
    // joiner unit 2, so the second person is at 3. Joiners, variation selectors and keycap marks
    // vanish from the text, and each half of a flag counts as an emoji of its own. Arrows such as
    // U+2B51 stay letters although their neighbours are emojis.
    const struct {
        std::u16string text, shown;
        std::vector<size_t> places;  // of pictures in the text as given
    } cases[] = {
        {u"A\u2764\uFE0FB", u"A\u2764B", {1}},
        {u"x\U0001F9E9y", u"x\U0001F600y", {1}},
        {u"1\u20E3", u"1", {}},
        {u"\U0001F468\u200D\U0001F469", u"\U0001F600\U0001F600", {0, 3}},
        {u"\U0001F1FA\U0001F1F8", u"\U0001F600\U0001F600", {0, 2}},
        {u"\u2B50\u2B51\u2B55", u"\U0001F600\u2B51\U0001F600", {0, 2}},
        {u"\U0001FA70 plain", u"\U0001FA70 plain", {}},
        {u"", u"", {}},
    };
    for (const auto& item : cases) {
        std::vector<size_t> places;
        for (const engine::EmojiMatch& match : provider->MatchEmojis(item.text))
            places.push_back(match.index);
        EXPECT_EQ(places, item.places) << engine::ToUtf8(item.text);
        EXPECT_EQ(provider->ConvertNotExistEmoji2Default(item.text), item.shown);
        // The label must come to the same text by itself when it is set.
        label->SetText(engine::ToUtf8(item.text));
        EXPECT_EQ(engine::ToUtf16(label->Text()), item.shown);
    }
    // The first half of a surrogate pair at the very end must not make the search read on past the
    // text.
    const std::u16string half{u'a', 0xD83D};
    EXPECT_TRUE(provider->MatchEmojis(half).empty());
    EXPECT_EQ(DefaultEmojiProvider::FilterEmoji(u"a\u2764\uFE0F\U0001F600b"), u"ab");
}

TEST_F(EmojiTest, PicturesTakeTheirPlaceAmongTheLetters) {
    // Letters are 8 wide, so the picture after two of them starts at 16. A line is 16 + 4 = 20
    // high, which puts the second picture's bottom at -40.
    label->SetText("ab\U0001F600cd\n\u2764");
    // The picture is 16 wide and reaches 4 below the letters, and so does the first line.
    const auto quads = label->EmojiQuads();
    ASSERT_EQ(quads.size(), 2u);
    EXPECT_EQ(quads[0].symbol->spriteName, "1f600");
    EXPECT_EQ(quads[0].rect, (engine::Rectangle{16, -20, 16, 16}));
    EXPECT_EQ(quads[1].symbol->spriteName, "2764");
    EXPECT_EQ(quads[1].rect, (engine::Rectangle{0, -40, 16, 16}));
    EXPECT_EQ(label->Height(), 40);
    // Indices count UTF-16 units, too: the picture fills 2 and 3, so "c" is 4 and the heart after
    // the line break is 7. The last point is right of the heart, where there is nothing.
    const struct {
        float x, y;
        int index;
    } points[] = {{12, -10, 1}, {20, -10, 2}, {31, -18, 2}, {33, -10, 4}, {8, -22, 7}, {20, -22, -1}};
    for (const auto& point : points)
        EXPECT_EQ(label->CharacterIndex({point.x, point.y}), point.index) << point.x << " " << point.y;

    // The pictures are drawn by one child that shows the atlas texture and is as high as the
    // label. Switching emojis off disables it but doesn't remove it.
    const engine::Transform* place = label->GetTransform().Find("Emoji Texture");
    ASSERT_TRUE(place);
    const auto* texture = place->Owner().Get<engine::UITexture>();
    EXPECT_EQ(texture->mainTexture.Get(), atlas->texture.Get());
    EXPECT_EQ(texture->Height(), 40);
    label->SetUsesEmojis(false);
    EXPECT_FALSE(texture->IsEnabled());
    EXPECT_TRUE(label->EmojiQuads().empty());
}

TEST_F(EmojiTest, AnotherAtlasTakesEffectAtOnce) {
    label->SetText("\u2764");
    // The new atlas has neither the heart nor default_emoji. The heart then stays in the text as
    // it is, and the label drops its picture without a new SetText.
    SetSprites({"1f600"});
    EXPECT_TRUE(provider->MatchEmojis(u"\u2764").empty());
    EXPECT_EQ(provider->ConvertNotExistEmoji2Default(u"\u2764"), u"\u2764");
    EXPECT_TRUE(label->EmojiQuads().empty());
}

}  // namespace
}  // namespace game
