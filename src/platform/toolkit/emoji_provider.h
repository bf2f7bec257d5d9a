#pragma once

#include <span>
#include <string>
#include <string_view>

#include "platform/engine/asset.h"
#include "platform/engine/math.h"

namespace engine {

// The picture that a character has in an atlas. Sizes are pixels of the atlas.
struct EmojiSymbol {
    std::string spriteName;
    Vector2 offset;  // empty space at its left and above
    Vector2 size;
    float advance = 0;  // with the empty space at both sides
    Rectangle uv;       // the sprite's part of the texture, from 0 to 1
};

// One character of a text that is drawn as a picture. Places count UTF-16 units.
struct EmojiMatch {
    size_t index = 0;
    size_t length = 1;
    const EmojiSymbol* symbol = nullptr;
};

// Knows which characters are pictures.
class EmojiProvider {
  public:
    virtual ~EmojiProvider() = default;

    virtual Texture* mainTexture() const = 0;
    // Whether it has any pictures at all.
    virtual bool HasEmojis() const = 0;
    // The pictures in a text, in order. They are good until the next call.
    virtual std::span<const EmojiMatch> MatchEmojis(std::u16string_view text) = 0;
    // The text with a picture that exists in place of each that doesn't, and without the marks that join
    // pictures.
    virtual std::u16string ConvertNotExistEmoji2Default(std::u16string_view text) = 0;
};

}  // namespace engine
