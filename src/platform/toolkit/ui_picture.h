#pragma once

#include <string>

#include "platform/drawing/material.h"
#include "platform/engine/asset.h"
#include "platform/engine/function.h"
#include "platform/toolkit/ui_widget.h"

namespace engine {

// What pictures from atlases and whole textures have in common.
class UIPicture : public UIWidget {
  public:
    enum class Type { Simple, Sliced, Tiled, Filled, Advanced, Focus = 6 };
    enum class FillDirection { Horizontal, Vertical, Radial90, Radial180, Radial360 };

    Type type = Type::Simple;
    FillDirection fillDirection = FillDirection::Radial360;
    float fillAmount = 1;
    bool invertFill = false;

    // The texture that the picture comes from, and how much of it is drawn.
    virtual Texture* GetTexture() const = 0;
    virtual Vector2 PictureSize() const = 0;
    virtual Vector4 Border() const = 0;  // left, bottom, right, top
    void MakePixelPerfect() override;
};

// A named piece of an atlas.
struct UIAtlasSprite {
    std::string name;
    Rectangle rect;   // pixels
    Vector4 border;   // left, bottom, right, top
    Vector4 padding;  // empty space that was cut off around the picture
};

// Many pictures in one texture, known by the name of its object.
class UIAtlas : public Component {
  public:
    Ref<Texture> texture;
    std::vector<UIAtlasSprite> sprites;
    Event<> onChange;  // call it after changing the two

    const UIAtlasSprite* GetSprite(std::string_view sprite_name) const;
};

class UISprite : public UIPicture {
  public:
    Ref<UIAtlas> atlas;
    std::string spriteName;

    // None when the atlas has no such sprite.
    const UIAtlasSprite* GetSprite() const { return atlas ? atlas->GetSprite(spriteName) : nullptr; }
    Texture* GetTexture() const override { return atlas ? atlas->texture.Get() : nullptr; }
    Vector2 PictureSize() const override;
    Vector4 Border() const override;
};

class UITexture : public UIPicture {
  public:
    Ref<Texture> mainTexture;
    MaterialUse material;
    Ref<Shader> shader;  // without a material
    Vector4 border;

    Texture* GetTexture() const override { return mainTexture.Get(); }
    Vector2 PictureSize() const override;
    Vector4 Border() const override { return border; }
};

}  // namespace engine
