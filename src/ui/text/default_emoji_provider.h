#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "platform/toolkit/emoji_provider.h"
#include "platform/toolkit/ui_picture.h"

namespace game {

// The emoji of an atlas: a sprite for each code point, named by its number ("1f600"), and "default_emoji" for
// those without one.
class DefaultEmojiProvider : public engine::EmojiProvider {
  public:
    explicit DefaultEmojiProvider(engine::UIAtlas* atlas);
    ~DefaultEmojiProvider() override;
    DefaultEmojiProvider(const DefaultEmojiProvider&) = delete;
    DefaultEmojiProvider& operator=(const DefaultEmojiProvider&) = delete;

    // The one for all labels, with the client's own atlas.
    static engine::EmojiProvider* instance();

    engine::Texture* mainTexture() const override { return mAtlas ? mAtlas->texture.Get() : nullptr; }
    bool HasEmojis() const override { return !mEmojisDict.empty(); }
    std::span<const engine::EmojiMatch> MatchEmojis(std::u16string_view text) override;
    std::u16string ConvertNotExistEmoji2Default(std::u16string_view text) override;

    // Whether the character at a place is an emoji, with or without a picture.
    static bool IsEmoji(std::u16string_view text, size_t index);
    // The text without emoji, joiners and variation selectors.
    static std::u16string FilterEmoji(std::u16string_view text);

  private:
    void LoadEmojis();

    engine::Ref<engine::UIAtlas> mAtlas;
    engine::Function<void()> m_reload;
    std::unordered_map<char32_t, engine::EmojiSymbol> mEmojisDict;
    const engine::EmojiSymbol* defaultEmoji = nullptr;
    // Labels ask for the same text several times while they print it.
    std::u16string mLastMatchText;
    std::vector<engine::EmojiMatch> mEmojiMatchCache;
};

}  // namespace game
