/*
 * Finds shaders by name, and creates, copies and ends materials. MaterialUse counts who draws with
 * a material; when the last use goes, a material marked endsWithUsers is checked once more through
 * the dispatcher and then destroyed. Materials without that mark are never ended here, whatever
 * their count.
 */
#include "platform/drawing/material.h"

#include "platform/engine/assets.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene.h"
#include "platform/system/dispatcher.h"

namespace engine {

Table Shader::s_globals;

Shader* Shader::Find(std::string_view shader_name) {
    static std::vector<Ref<Shader>> s_known;
    for (const Ref<Shader>& shader : s_known)
        if (shader && shader->name == shader_name) return shader.Get();
    // A miss, whether the name is new or its shader is gone, loads the whole list again. An
    // unknown name does so on every call and gives null.
    s_known.clear();
    Shader* found = nullptr;
    for (Shader* shader : Assets::LoadAll<Shader>("Shader")) {
        s_known.emplace_back(shader);
        // The first match wins, but the loop goes on so that the later shaders are remembered too.
        if (!found && shader->name == shader_name) found = shader;
    }
    return found;
}

Material* Material::Create(Shader* shader) {
    auto* material = Scene::Make<Material>();
    material->shader = shader;
    if (shader) material->name = shader->name;
    return material;
}

// The copy starts with no users and without endsWithUsers, which ForCopy sets itself.
Material* Material::Copy() const {
    Material* copy = Create(shader.Get());
    copy->name = name;
    copy->renderQueue = renderQueue;
    copy->values = values;
    return copy;
}

Material* Material::ForCopy() {
    if (!endsWithUsers) return this;
    Material* copy = Copy();
    copy->endsWithUsers = true;
    return copy;
}

void Material::EndIfUnused() {
    if (m_users > 0 || !endsWithUsers) return;
    // Not at once: who takes a material off may put it back in the same breath.
    Dispatcher::Post([unused = Ref<Material>(this)] {
        if (unused && unused->m_users == 0 && !(IsHeldByScripts && IsHeldByScripts(*unused)))
            Scene::DestroyNow(unused.Get());
    });
}

bool Material::HasProperty(std::string_view property) const {
    return values.Has(property) || (shader && shader->properties.Has(property));
}

MaterialUse::~MaterialUse() {
    Material* material = Get();
    // The material may have been destroyed while this use still referred to it.
    if (!material) return;
    // The count must drop first, as EndIfUnused does nothing while it is above zero.
    --material->m_users;
    material->EndIfUnused();
}

void Describe(Class<Shader>& c) {
    c.Base<Asset>()
        .Field("properties", &Shader::properties)
        .Static("Find", &Shader::Find)
        .Static("SetGlobal", &Shader::SetGlobal)
        .Static("GetGlobalFloat", &Shader::GetGlobal<float>)
        .Static("GetGlobalColor", &Shader::GetGlobal<Color>)
        .Static("GetGlobalVector", &Shader::GetGlobal<Vector4>)
        .ForScripts();
}

void Describe(Class<Material>& c) {
    c.Base<Asset>()
        .Field("shader", &Material::shader)
        .Field("renderQueue", &Material::renderQueue)
        .Field("values", &Material::values)
        .Static("Create", &Material::Create)
        .Method("Copy", &Material::Copy)
        .Method("HasProperty", &Material::HasProperty)
        .Method("GetFloat", &Material::Get<float>)
        .Method("GetColor", &Material::Get<Color>)
        .Method("GetVector", &Material::Get<Vector4>)
        .Method("GetTexture", &Material::Get<Ref<Texture>>)
        .Method("Set", &Material::Set)
        .ForScripts();
}

}  // namespace engine
