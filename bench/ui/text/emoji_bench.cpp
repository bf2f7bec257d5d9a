/*
 * Times the printing of a text with pictures against a plain one of the same length. One label has
 * an emoji provider backed by a small atlas; the other has none, and a filter is installed for its
 * text. Each work sets two messages in turn on its label and reads the height after each.
 */
#include "platform/engine/asset.h"
#include "platform/engine/describe.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/utf16.h"
#include "platform/toolkit/describe.h"
#include "platform/toolkit/ui_label.h"
#include "ratio.h"
#include "ui/text/default_emoji_provider.h"

using namespace engine;

namespace {

// A chat as players write it: a picture after every fifth word.
void RunEmoji() {
    DescribeEngine();
    DescribeToolkit();
    ManualClock clock;
    auto* atlas = SceneObject::Create("atlas")->Add<UIAtlas>();
    atlas->texture = Scene::Make<Texture>();
    atlas->texture->width = atlas->texture->height = 1024;
    for (const char* name : {"default_emoji", "1f600", "1f601", "2764"})
        atlas->sprites.push_back({name, {0, 0, 32, 32}, {}, {}});

    std::string plain, pictures;
    for (int i = 0; i < 40; ++i) {
        // The picture takes four bytes in UTF-8 but two units in UTF-16, as many as the letters
        // ab. Both texts thus come to 40 × 27 = 1,080 units.
        plain += "and then the fleet came ab ";
        pictures += "and then the fleet came \xF0\x9F\x98\x80 ";
    }
    const auto make = [](std::shared_ptr<EmojiProvider> provider) {
        auto* label = SceneObject::Create("label")->Add<UILabel>();
        label->SetOverflow(UILabel::Overflow::ResizeHeight);
        label->SetSize(500, 100);
        // Asked before the next line moves the provider away, which leaves the pointer null.
        label->SetUsesEmojis(provider != nullptr);
        label->SetEmojiProvider(std::move(provider));
        return label;
    };
    // Without pictures every text is filtered, as the client does it.
    UILabel::HandedIn().filter_text = [](const std::string& text) {
        std::u16string units = ToUtf16(text);
        // Dropping both kinds of surrogate removes a character outside the basic plane whole,
        // never half of it.
        std::erase_if(units, [](char16_t unit) { return IsHighSurrogate(unit) || IsLowSurrogate(unit); });
        return ToUtf8(units);
    };
    UILabel* with = make(std::make_shared<game::DefaultEmojiProvider>(atlas));
    UILabel* without = make(nullptr);
    // Two messages in turn: no text is known from the last time.
    const auto print = [](UILabel* label, const std::string& text) {
        for (const char* end : {"a", "b"}) {
            label->SetText(text + end);
            if (label->Height() == 0) std::abort();
        }
    };
    bench::Time(
        "a text with pictures / without", 1.5, [&] { print(with, pictures); },
        [&] { print(without, plain); });
    // The filter is shared by the whole program, so it is taken out before other suites run.
    UILabel::HandedIn().filter_text = nullptr;
    Scene::Clear();
}

bench::Suite s_emoji(RunEmoji);

}  // namespace
