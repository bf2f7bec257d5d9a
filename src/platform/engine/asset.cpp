/*
 * Works out facts about assets from their own bytes, and lists what scripts see of each class.
 * Texture and AudioClip read just enough of a PNG or WAV file to get its size or length, and on
 * false leave their fields as they were. A sprite takes its picture from an atlas through the
 * event SpriteAtlas::requested. Font holds no pixels here, just the area its glyphs need, and
 * doubles the texture size to fit.
 */
#include "platform/engine/asset.h"

#include <algorithm>

#include "platform/drawing/material.h"
#include "platform/engine/animation.h"
#include "platform/engine/assets.h"
#include "platform/engine/bundle.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/curve.h"

namespace engine {
namespace {

// The caller makes sure that four bytes lie there. The cast keeps bytes from 0x80 up from turning
// negative where char is signed.
uint32_t BigEndian(std::string_view bytes, size_t at) {
    uint32_t value = 0;
    for (size_t i = 0; i < 4; ++i)
        value = value << 8 | static_cast<unsigned char>(bytes[at + i]);
    return value;
}

// Counts down from the last byte, which is the highest: 44 AC 00 00 gives 0xAC44, or 44100.
uint32_t LittleEndian(std::string_view bytes, size_t at) {
    uint32_t value = 0;
    for (size_t i = 4; i-- > 0;)
        value = value << 8 | static_cast<unsigned char>(bytes[at + i]);
    return value;
}

// The next character of a UTF-8 text; a damaged byte counts as one character.
uint32_t TakeCharacter(std::string_view& text) {
    auto first = static_cast<unsigned char>(text[0]);
    // Bytes below 0xC0 stand alone, stray continuation bytes among them. The mask drops the length
    // bits of the first byte: C3 A9 gives 3, then 3 << 6 | 0x29, or 0xE9.
    size_t length = first < 0xC0 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    uint32_t character = length == 1 ? first : first & (0x7F >> length);
    for (size_t i = 1; i < length; ++i) {
        // Only the first byte is used up then, and the bytes after it are read afresh.
        if (i >= text.size() || (text[i] & 0xC0) != 0x80) {
            length = 1;
            character = first;
            break;
        }
        character = character << 6 | (text[i] & 0x3F);
    }
    text.remove_prefix(length);
    return character;
}

}  // namespace

std::string TextAsset::Text() const {
    return bytes.starts_with("\xEF\xBB\xBF") ? bytes.substr(3) : bytes;
}

bool Texture::Read(std::string_view bytes) {
    constexpr std::string_view kStart = "\x89PNG\r\n\x1A\n";
    if (bytes.size() < 24 || !bytes.starts_with(kStart) || bytes.substr(12, 4) != "IHDR") return false;
    uint32_t size[] = {BigEndian(bytes, 16), BigEndian(bytes, 20)};
    // Zero wraps to the largest number when 1 is taken off, so one comparison lets through just 1
    // to 65536.
    if (size[0] - 1 >= 1U << 16 || size[1] - 1 >= 1U << 16) return false;
    width = static_cast<int>(size[0]);
    height = static_cast<int>(size[1]);
    return true;
}

void Sprite::Loaded() {
    if (atlas.empty()) return;
    // The answer may come after this sprite is released; the Ref then reads as none. Without the
    // atlas, or a piece of this name in it, the fields stay as they are.
    SpriteAtlas::requested(atlas, [self = Ref<Sprite>(this)](SpriteAtlas* found) {
        Sprite* piece = self && found ? found->GetSprite(self->name) : nullptr;
        if (!piece) return;
        self->texture = piece->texture;
        self->rect = piece->rect;
        self->border = piece->border;
    });
}

Sprite* SpriteAtlas::GetSprite(std::string_view sprite_name) const {
    for (const Ref<Sprite>& sprite : sprites)
        if (sprite && sprite->name == sprite_name) return sprite.Get();
    return nullptr;
}

bool AudioClip::Read(std::string_view bytes) {
    if (bytes.size() < 12 || !bytes.starts_with("RIFF") || bytes.substr(8, 4) != "WAVE") return false;
    uint32_t bytes_per_second = 0;
    for (size_t at = 12; at + 8 <= bytes.size();) {
        std::string_view kind = bytes.substr(at, 4);
        size_t size = LittleEndian(bytes, at + 4);
        at += 8;
        if (kind == "fmt " && at + 12 <= bytes.size()) bytes_per_second = LittleEndian(bytes, at + 8);
        if (kind == "data") {
            if (bytes_per_second == 0) return false;
            // A size beyond the end of the file counts only the bytes present. 176400 bytes at
            // 88200 a second last 2 seconds.
            length =
                static_cast<float>(std::min(size, bytes.size() - at)) / static_cast<float>(bytes_per_second);
            return true;
        }
        // Chunks start at even places: one of 5 bytes takes up 6.
        at += size + size % 2;
    }
    return false;
}

void Font::RequestCharacters(std::string_view text, int size) {
    constexpr int kLargest = 8192;
    size = std::clamp(size, 0, kLargest);
    // Scripts and damaged files may say anything.
    textureWidth = std::max(textureWidth, 1);
    // Zero would stay zero when doubled, and the loop at the end wouldn't stop.
    textureHeight = std::max(textureHeight, 1);
    while (!text.empty()) {
        std::pair<int, uint32_t> glyph(size, TakeCharacter(text));
        // The list stays sorted and without duplicates, so a glyph takes up area once for each
        // size.
        auto place = std::lower_bound(m_glyphs.begin(), m_glyphs.end(), glyph);
        if (place != m_glyphs.end() && *place == glyph) continue;
        m_glyphs.insert(place, glyph);
        m_used_pixels += int64_t{size} * size;
    }
    // The shorter side doubles, the width if both are equal. Five glyphs of size 128 need 81920
    // pixels: 256 x 256 holds 65536, so it becomes 512 x 256. Growth ends once the height reaches
    // 8192, even if more is needed.
    while (m_used_pixels > int64_t{textureWidth} * textureHeight && textureHeight < kLargest)
        (textureWidth <= textureHeight ? textureWidth : textureHeight) *= 2;
}

void Describe(Class<Asset>& c) {
    c.Base<Object>().Field("name", &Asset::name).ForScripts();
}

void Describe(Class<TextAsset>& c) {
    c.Base<Asset>().ReadOnly("bytes", &TextAsset::bytes).ReadOnly("text", &TextAsset::Text).ForScripts();
}

void Describe(Class<Texture>& c) {
    c.Base<Asset>()
        .Field("width", &Texture::width)
        .Field("height", &Texture::height)
        .Field("mipMapBias", &Texture::mipMapBias)
        .ForScripts();
}

void Describe(Class<Sprite>& c) {
    c.Base<Asset>()
        .Field("atlas", &Sprite::atlas)
        .Field("texture", &Sprite::texture)
        .Field("rect", &Sprite::rect)
        .Field("border", &Sprite::border)
        .ForScripts();
}

void Describe(Class<SpriteAtlas>& c) {
    c.Base<Asset>()
        .Field("sprites", &SpriteAtlas::sprites)
        .Method("GetSprite", &SpriteAtlas::GetSprite)
        .ForScripts();
}

void Describe(Class<AudioClip>& c) {
    c.Base<Asset>().Field("length", &AudioClip::length).ForScripts();
}

void Describe(Class<VideoClip>& c) {
    c.Base<Asset>()
        .Field("width", &VideoClip::width)
        .Field("height", &VideoClip::height)
        .Field("frameRate", &VideoClip::frameRate)
        .Field("frameCount", &VideoClip::frameCount)
        .ReadOnly("length", &VideoClip::Length)
        .ForScripts();
}

// Scripts can set the texture size but not the count of used pixels, so RequestCharacters has to
// cope with any size.
void Describe(Class<Font>& c) {
    c.Base<Asset>()
        .Field("bold", &Font::bold)
        .Field("textureWidth", &Font::textureWidth)
        .Field("textureHeight", &Font::textureHeight)
        .Method("RequestCharacters", &Font::RequestCharacters)
        .ForScripts();
}

void DescribeAssets() {
    DescribeAll<Asset, TextAsset, Texture, Sprite, SpriteAtlas, AudioClip, VideoClip, Font, Shader, Material,
                AnimationEvent, AnimationTrack, AnimationClip, AnimatorState, AnimatorTransition,
                AnimatorParameter, AnimatorController, CurveKey, AnimationCurve, AssetRequest, Bundle>();
}

}  // namespace engine
