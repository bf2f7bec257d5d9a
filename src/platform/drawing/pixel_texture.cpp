/*
 * Keeps a texture's pixels in one block of bytes, row after row, with either one alpha byte or
 * four colour bytes for each pixel. Colours go in and out as fractions from 0 to 1 and are rounded
 * to bytes on the way in. Create fixes the size and format that the other methods use to find a
 * pixel.
 */
#include "platform/drawing/pixel_texture.h"

#include <algorithm>

#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
#include "platform/system/error.h"

namespace engine {

PixelTexture* PixelTexture::Create(int width, int height, Format format) {
    constexpr int kLargest = 8192;
    if (width < 1 || height < 1 || width > kLargest || height > kLargest)
        throw ArgumentError("a texture can't have that size");
    auto* texture = Scene::Make<PixelTexture>();
    // Pixel access counts with m_columns and m_rows, not with width and height, so these must
    // match the size of the block.
    texture->width = texture->m_columns = width;
    texture->height = texture->m_rows = height;
    texture->m_format = format;
    // The format's number is used as the bytes per pixel. Widening to size_t first keeps the
    // product out of int.
    texture->m_bytes.resize(static_cast<size_t>(width) * height * static_cast<size_t>(format));
    return texture;
}

uint8_t PixelTexture::ToByte(float part) {
    // Adding a half rounds to the nearest byte: 0.5 gives 127.5, which becomes 128 instead of 127.
    // Values outside 0 to 1 are clamped first.
    return static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f);
}

// The row must exist; unlike GetPixel and SetPixel, this does not check y.
std::span<uint8_t> PixelTexture::Row(int y) {
    size_t size = static_cast<size_t>(m_columns) * static_cast<size_t>(m_format);
    return std::span(m_bytes).subspan(static_cast<size_t>(y) * size, size);
}

Color PixelTexture::GetPixel(int x, int y) const {
    // Reading outside gives transparent black, and SetPixel ignores such a place, so shapes may
    // run over the edge.
    if (!Has(x, y)) return {0, 0, 0, 0};
    size_t pixel = static_cast<size_t>(y) * m_columns + x;
    auto part = [&](size_t at) { return static_cast<float>(m_bytes[at]) / 255; };
    // Only alpha is stored in this format, so any colour given to SetPixel comes back black.
    if (m_format == Format::Alpha) return {0, 0, 0, part(pixel)};
    return {part(pixel * 4), part(pixel * 4 + 1), part(pixel * 4 + 2), part(pixel * 4 + 3)};
}

void PixelTexture::SetPixel(int x, int y, engine::Color color) {
    if (!Has(x, y)) return;
    size_t pixel = static_cast<size_t>(y) * m_columns + x;
    if (m_format == Format::Alpha) {
        m_bytes[pixel] = ToByte(color.a);
        return;
    }
    int channel = 0;
    for (float part : {color.r, color.g, color.b, color.a})
        m_bytes[pixel * 4 + channel++] = ToByte(part);
}

void PixelTexture::Fill(engine::Color color) {
    if (m_format == Format::Alpha) {
        std::ranges::fill(m_bytes, ToByte(color.a));
        return;
    }
    // Converts the colour for the first row only and copies that row's bytes to the others.
    for (int x = 0; x < m_columns; ++x)
        SetPixel(x, 0, color);
    for (int y = 1; y < m_rows; ++y)
        std::ranges::copy(Row(0), Row(y).begin());
}

void Describe(Class<PixelTexture>& c) {
    c.Base<Texture>()
        .Field("smooth", &PixelTexture::smooth)
        .Method("GetPixel", &PixelTexture::GetPixel)
        .Method("SetPixel", &PixelTexture::SetPixel)
        .Method("Fill", &PixelTexture::Fill)
        .ForScripts();
}

}  // namespace engine
