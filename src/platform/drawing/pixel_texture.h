#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/engine/asset.h"

namespace engine {

// A texture that the client paints itself. What is written shows in the next picture. Rows count from the
// bottom.
class PixelTexture : public Texture {
  public:
    enum class Format {
        Alpha = 1,
        Color = 4
    };  // bytes of a pixel: opacity alone, or red, green, blue, opacity

    bool smooth = true;  // or each pixel a plain square

    // All bytes 0. Lives until it is destroyed.
    static PixelTexture* Create(int width, int height, Format format);

    bool Has(int x, int y) const { return x >= 0 && x < m_columns && y >= 0 && y < m_rows; }
    engine::Color GetPixel(int x, int y) const;        // black where there is none
    void SetPixel(int x, int y, engine::Color color);  // nothing where there is none
    void Fill(engine::Color color);

    // The bytes as they lie, for painting much.
    std::span<uint8_t> Row(int y);

    static uint8_t ToByte(float part);

  private:
    int m_columns = 0;
    int m_rows = 0;
    Format m_format = Format::Color;
    std::vector<uint8_t> m_bytes;
};

void Describe(Class<PixelTexture>& c);

}  // namespace engine
