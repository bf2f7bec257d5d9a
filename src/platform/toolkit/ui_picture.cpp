/*
 * Works out the natural size of pictures, whether a named piece of an atlas or a whole texture,
 * and resizes their widgets to it on request. With no source a picture measures zero.
 */
#include "platform/toolkit/ui_picture.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/scene_object.h"

namespace engine {

void UIPicture::MakePixelPerfect() {
    Vector2 size = PictureSize();
    // A picture of no size leaves the widget as large as it was.
    if (size.x > 0 && size.y > 0)
        SetSize(static_cast<int>(std::lround(size.x)), static_cast<int>(std::lround(size.y)));
}

const UIAtlasSprite* UIAtlas::GetSprite(std::string_view sprite_name) const {
    auto found = std::ranges::find(sprites, sprite_name, &UIAtlasSprite::name);
    return found == sprites.end() ? nullptr : &*found;
}

Vector2 UISprite::PictureSize() const {
    const UIAtlasSprite* sprite = GetSprite();
    if (!sprite) return {};
    // The cut-off space counts: 20 pixels with padding of 3 and 5 make 28.
    return {sprite->rect.width + sprite->padding.x + sprite->padding.z,
            sprite->rect.height + sprite->padding.y + sprite->padding.w};
}

Vector4 UISprite::Border() const {
    const UIAtlasSprite* sprite = GetSprite();
    return sprite ? sprite->border : Vector4();
}

Vector2 UITexture::PictureSize() const {
    return mainTexture
               ? Vector2{static_cast<float>(mainTexture->width), static_cast<float>(mainTexture->height)}
               : Vector2();
}

}  // namespace engine
