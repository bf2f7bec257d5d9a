#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/reference.h"

namespace engine {

// Content that many share: loaded by path, or made with Scene::Make. It lives until it is released; from
// then on every reference to it reads as none.
class Asset : public Object {
  public:
    std::string name;

    virtual void Loaded() {}  // from a file, with all its fields set
};

class TextAsset : public Asset {
  public:
    std::string bytes;

    std::string Text() const;  // UTF-8, without a byte-order mark
};

class Texture : public Asset {
  public:
    int width = 0;
    int height = 0;
    float mipMapBias = 0;

    // Takes the size from the bytes of a PNG file. False for anything else.
    bool Read(std::string_view bytes);
};

// A piece of a texture. One that lies in an atlas has the piece of the same name once the atlas is there.
class Sprite : public Asset {
  public:
    std::string atlas;
    Ref<Texture> texture;
    Rectangle rect;  // pixels of the texture, from its lower left
    Vector4 border;  // left, bottom, right, top

    void Loaded() override;
};

class SpriteAtlas : public Asset {
  public:
    // A loaded sprite needs an atlas: who can get it calls back with it, now or later.
    static inline Event<std::string, Function<void(SpriteAtlas*)>> requested;

    std::vector<Ref<Sprite>> sprites;

    Sprite* GetSprite(std::string_view sprite_name) const;
};

class AudioClip : public Asset {
  public:
    float length = 0;  // seconds

    // Takes the length from the bytes of a WAV file. False for anything else.
    bool Read(std::string_view bytes);
};

class VideoClip : public Asset {
  public:
    int width = 0;
    int height = 0;
    double frameRate = 30;
    int64_t frameCount = 0;

    double Length() const { return frameRate > 0 ? static_cast<double>(frameCount) / frameRate : 0; }
};

class Font : public Asset {
  public:
    bool bold = false;
    int textureWidth = 256;  // of the texture that holds the glyphs
    int textureHeight = 256;

    // Puts the glyphs of a UTF-8 text into the texture, which grows when it is full.
    void RequestCharacters(std::string_view text, int size);

  private:
    std::vector<std::pair<int, uint32_t>> m_glyphs;  // size and character, sorted
    int64_t m_used_pixels = 0;
};

void DescribeAssets();

}  // namespace engine
