#pragma once

#include <string>
#include <vector>

#include "platform/drawing/material.h"
#include "platform/engine/component.h"

namespace engine {

// Values that override those of a renderer's materials. What isn't in here reads as 0, also where the
// material has a value. Works only once it is given to a renderer.
class MaterialPropertyBlock {
  public:
    template <class T>
    T Get(std::string_view property) const {
        if constexpr (std::is_same_v<T, Color>)
            return m_values[property].Or<Color>({0, 0, 0, 0});
        else
            return m_values[property].Or<T>(T());
    }
    void Set(std::string_view property, Value value) { m_values.Set(property, std::move(value)); }
    void Clear() { m_values.Clear(); }
    bool IsEmpty() const { return m_values.Empty(); }

  private:
    Table m_values;
};

// Draws its object with materials. Renderers share them until one asks for its own: then it gets a copy.
class Renderer : public Component {
  public:
    int sortingOrder = 0;
    std::string sortingLayerName;  // a number in decimal
    int lightmapIndex = -1;        // in the scene's list
    Vector4 lightmapScaleOffset{1, 1, 0, 0};

    // The copy that only this renderer uses, made when first asked for; none without a material.
    Material* GetMaterial(size_t index = 0);
    std::vector<Material*> GetMaterials();
    Material* SharedMaterial(size_t index = 0) const;
    void SetMaterial(Material* material);  // the first one, shared with its other users

    std::vector<Ref<Material>> SharedMaterials() const;
    void SetMaterials(const std::vector<Ref<Material>>& materials);

    const MaterialPropertyBlock& GetPropertyBlock() const { return m_block; }
    void SetPropertyBlock(const MaterialPropertyBlock& block) { m_block = block; }
    // One value of it, the others as they are.
    void SetOverride(std::string_view property, Value value) { m_block.Set(property, std::move(value)); }

    // Whether some camera has it in view.
    bool IsVisible() const;

  protected:
    // The room that it takes in its object's space. Without any it is a point.
    virtual Bounds LocalBounds() const;

  private:
    struct Slot {
        MaterialUse material;
        bool own = false;
    };

    std::vector<Slot> m_slots;
    MaterialPropertyBlock m_block;
};

class MeshRenderer : public Renderer {
  protected:
    Bounds LocalBounds() const override;
};

// Draws a body that bends with its bones.
class SkinnedMeshRenderer : public Renderer {};

class SpriteRenderer : public Renderer {
  public:
    enum class DrawMode { Simple, Sliced, Tiled };

    Ref<Sprite> sprite;
    Color color = Color::White();
    DrawMode drawMode = DrawMode::Simple;
    Vector2 size{1, 1};  // where the picture isn't drawn as it is

  protected:
    Bounds LocalBounds() const override;
};

// How well the picture is drawn.
struct Quality {
    static inline int level = 0;  // 0 is the best
    static inline int anisotropicFiltering = 1;
};

}  // namespace engine
