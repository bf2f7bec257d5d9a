#pragma once

#include "platform/engine/asset.h"

namespace engine {

class Shader : public Asset {
  public:
    Table properties;  // with their first values

    // Among the built-in shaders and those that something has loaded.
    static Shader* Find(std::string_view shader_name);

    // Values that every shader can read.
    template <class T>
    static T GetGlobal(std::string_view property) {
        return s_globals[property].template Or<T>(T());
    }
    static void SetGlobal(std::string_view property, Value value) {
        s_globals.Set(property, std::move(value));
    }

  private:
    static Table s_globals;
};

// A shader with values of its own. Renderers that change values do so on a copy.
class Material : public Asset {
  public:
    Ref<Shader> shader;
    int renderQueue = 2000;
    Table values;
    // A renderer's own instance: destroyed when no renderer uses it and no script holds it.
    bool endsWithUsers = false;
    static inline bool (*IsHeldByScripts)(const Object& object) = nullptr;  // set where there are scripts

    static Material* Create(Shader* shader);
    Material* Copy() const;
    // The material for a copy of a renderer: a new instance if endsWithUsers, else this one.
    Material* ForCopy();
    // Called after a user has released it.
    void EndIfUnused();

    bool HasProperty(std::string_view property) const;
    // The own value, else the shader's first one, else nothing (0, black, none).
    template <class T>
    T Get(std::string_view property) const {
        const Value& own = values[property];
        return (own || !shader ? own : shader->properties[property]).template Or<T>(T());
    }
    void Set(std::string_view property, Value value) { values.Set(property, std::move(value)); }

    // What tints and covers the whole; white without a tint.
    Color MainColor() const { return HasProperty("_Color") ? Get<Color>("_Color") : Color::White(); }
    void SetMainColor(Color color) { Set("_Color", color); }
    Texture* MainTexture() const { return Get<Ref<Texture>>("_MainTex").Get(); }

  private:
    friend class MaterialUse;
    int m_users = 0;
};

// How one who draws holds a material.
class MaterialUse {
  public:
    MaterialUse(Material* material = nullptr) : m_material(material) {
        if (material) ++material->m_users;
    }
    MaterialUse(const MaterialUse& other) : MaterialUse(other.Get()) {}
    MaterialUse& operator=(MaterialUse other) {
        std::swap(m_material, other.m_material);
        return *this;
    }
    ~MaterialUse();

    Material* Get() const { return m_material.Get(); }
    Material* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }

  private:
    Ref<Material> m_material;
};

void Describe(Class<Shader>& c);
void Describe(Class<Material>& c);

}  // namespace engine
