// Materials, shaders and their values; lights, lines and the last touch on a camera's picture.
#include <algorithm>
#include <cmath>

#include "audio_fx/light/shader_global_color_ctl.h"
#include "core/json/json.h"
#include "platform/drawing/light.h"
#include "platform/drawing/line_renderer.h"
#include "platform/drawing/post_processing.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/last_asked.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/toolkit/ui_picture.h"
#include "resources/res_mgr.h"
#include "ui/api/families.h"
#include "ui/api/target_call.h"
#include "ui/api/tween_calls.h"
#include "ui/api/ui_util.h"

namespace game {
namespace {

using engine::Color;
using engine::Material;
using engine::MeshRenderer;
using engine::PostProcessing;
using engine::Ref;
using engine::Renderer;
using engine::Shader;
using engine::Transform;
using engine::UITexture;
using engine::Vector3;
using Path = ZRUI::Path;

// ---- Which material

template <class C>
std::vector<C*> Find(const Transform& trans, bool include_children, bool inactive = false) {
    // Inactive objects matter only together with the children. Without children the result holds
    // the object's own component or is empty, so callers can loop without a null check.
    if (include_children) return trans.Owner().GetAllBelow<C>(inactive);
    C* own = trans.Owner().Get<C>();
    return own ? std::vector<C*>{own} : std::vector<C*>();
}

// A missing shader matches no name, not even an empty one.
bool HasName(const Shader* shader, const std::string& name) {
    return shader && shader->name == name;
}

// Those that draw with a shader of that name already keep their material.
void GiveMaterial(Material& material, const Transform& trans, bool include_children) {
    const std::string shader = material.shader ? material.shader->name : std::string();
    // A texture draws with the shader of its material if it has one, otherwise with its own, so
    // that is the one compared. Because the comparison is by name, a texture that keeps its
    // material doesn't receive the values of the new one either.
    for (UITexture* texture : Find<UITexture>(trans, include_children))
        if (!HasName(texture->material ? texture->material->shader.Get() : texture->shader.Get(), shader))
            texture->material = &material;
    for (Renderer* renderer : Find<Renderer>(trans, include_children)) {
        // A renderer without any material stays without, whereas a texture without one can be
        // given it above.
        const Material* present = renderer->SharedMaterial();
        if (present && !HasName(present->shader.Get(), shader)) renderer->SetMaterial(&material);
    }
}

// A ticket that cancels earlier material loads for this target.
engine::LastAsked::Ticket AskForMaterial(const Transform* target) {
    // The ticket belongs to the object named as target. Loads asked for a parent and for its child
    // therefore don't cancel each other, even if the parent's covers its children.
    return engine::LastAsked::For(target, "material");
}

// Calls back once the material is loaded, unless the target is gone by then or has been given another.
template <class Use>
void LoadMaterial(const std::string& name, Transform* target, Use use) {
    // The ticket is taken when the load is asked for, not when it ends. If A is asked for and then
    // B, a late A finds its ticket outdated and is dropped, so B stays.
    ResMgr::LoadObject(
        name,
        [kept = Ref<Transform>(target), ticket = AskForMaterial(target), use](engine::Object* object) {
            // A failed load and an object of another type both end up null here, and the target
            // keeps what it has.
            auto* material = dynamic_cast<Material*>(object);
            if (material && kept && ticket) use(*material, *kept);
        },
        {});
}

// A missing target is reported at once. A material that can't be loaded is not reported by this
// function.
void SetMaterialByName(const std::string& mat_name, Transform* trans, const Path& path,
                       bool include_children) {
    Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) return ZRUI::ReportError("SetMaterial trans null");
    LoadMaterial(mat_name, target, [include_children](Material& material, const Transform& place) {
        GiveMaterial(material, place, include_children);
    });
}

void SetShader(const std::string& shader_name, Transform* trans, const Path& path, bool include_children) {
    const Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) return ZRUI::ReportError("SetShader trans null");
    Shader* shader = Shader::Find(shader_name);
    if (!shader) return ZRUI::ReportError("SetShader Shader null");
    // Holds the new material until GiveMaterial has handed it on. From then on it lasts as long as
    // its users, so nobody has to destroy it by hand.
    const engine::MaterialUse material(Material::Create(shader));
    material->endsWithUsers = true;
    // The ticket itself isn't needed; asking for it outdates a load still under way, which would
    // otherwise replace this material later. It comes after the shader check, so a failed call
    // leaves such a load in force.
    AskForMaterial(target);
    GiveMaterial(*material.Get(), *target, include_children);
}

void SetTextureMaterial(const std::string& mat_name, Transform* trans, const Path& path) {
    Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) return ZRUI::ReportError("SetTextureMaterial trans null");
    // Saves the load when there is no texture to receive it.
    if (!target->Owner().Get<UITexture>()) return;
    LoadMaterial(mat_name, target, [](Material& material, const Transform& place) {
        // Looked up anew, since the component may have gone while the material was loading. The
        // shaders are not compared here, so the material is replaced even if both use the same
        // one.
        if (auto* texture = place.Owner().Get<UITexture>()) texture->material = &material;
    });
}

// Part of a shader's name is enough to match: "Fade" finds "Unlit/Fade" as well as "Fade Add". The
// material stays and only its shader is exchanged.
void ReplaceShader(const Transform& trans, const std::string& name, const std::string& replacement,
                   bool include_children) {
    for (Renderer* renderer : Find<Renderer>(trans, include_children, true)) {
        Material* material = renderer->GetMaterial();
        if (!material || !material->shader || material->shader->name.find(name) == std::string::npos)
            continue;
        // An unknown replacement leaves the shader as it is, without a report.
        if (Shader* shader = Shader::Find(replacement)) material->shader = shader;
    }
}

void PlayLightSweep(Transform* trans, float delay, float interval, float loop, float direction,
                    float cover_time) {
    if (!trans) return ZRUI::ReportError("PlayLightSweep trans null");
    auto* texture = trans->Owner().Get<UITexture>();
    if (!texture) return ZRUI::ReportError("PlayLightSweep UITexture null");
    // A texture that already draws with this shader keeps its material, so a repeated call only
    // renews the values below.
    SetShader("Unlit/Light Sweep", trans, std::nullopt, false);
    // SetShader reports and returns early when it can't find the shader, which can leave the
    // texture without a material.
    if (!texture->material) return;
    // The direction is given in degrees: 0 becomes (1, 0) and 90 becomes (0, 1). The start time is
    // the moment of this call, so calling again starts the sweep afresh.
    const std::pair<const char*, float> values[] = {
        {"_FlashDelayTime", delay},
        {"_IntervalTime", interval},
        {"_FlashLoop", loop},
        {"_StartTime", static_cast<float>(engine::Time::Now())},
        {"_FlashDirX", std::cos(direction / engine::kDegrees)},
        {"_FlashDirY", std::sin(direction / engine::kDegrees)},
        {"_LightCoverTime", cover_time},
    };
    for (const auto& [property, value] : values)
        texture->material->Set(property, value);
    // A texture that isn't running must stay that way; the off and on below would switch it on.
    if (!texture->IsRunning()) return;
    // Off and on again makes the texture start over with the changed material.
    texture->SetEnabled(false);
    texture->SetEnabled(true);
}

// ---- Values

void ApplyShaderValues(Material& material, const JSONObject& document) {
    // Either list may be missing, and then its part is simply skipped.
    if (const JSONObject floats = document["floatValues"]; floats.IsArray())
        for (const JSONObject item : floats.AsArray()) {
            const std::string key = item.GetString("key");
            const double value = item.GetNumber("value");
            // The render queue is no shader value but a shift of the material's own queue. It adds
            // up: a value of 5 turns 3000 into 3005, and applying the same document again gives
            // 3010. The limits keep the cast to int in range.
            if (key == "renderQueue")
                material.renderQueue += static_cast<int>(std::clamp(value, -1e6, 1e6));
            else
                material.Set(key, static_cast<float>(value));
        }
    // Here "renderQueue" has no special meaning; it would be set like any other key.
    if (const JSONObject integers = document["intValues"]; integers.IsArray())
        for (const JSONObject item : integers.AsArray())
            material.Set(item.GetString("key"), static_cast<int>(item.GetLong("value")));
}

void SetShaderValues(const Transform& trans, const std::string& json, bool include_children) {
    const JSONObject document(json);
    // Text that doesn't hold a table changes nothing and is not reported.
    if (!document.IsTable()) return;
    // The document is parsed once and applied to each renderer found, inactive ones included when
    // the children are.
    for (Renderer* renderer : Find<Renderer>(trans, include_children, true))
        if (Material* material = renderer->GetMaterial()) ApplyShaderValues(*material, document);
}

void SetMaterialColor(Transform* trans, const std::string& property_name, const std::string& color) {
    if (!trans) return ZRUI::ReportError("SetMaterialColor trans null");
    // Parsed once, before the loop, as the same colour goes to all the renderers.
    const Color parsed = UiUtil::IntToColor(color);
    // The search below doesn't ask for inactive objects, so the object's own renderer is handled
    // separately. If the search finds it too, it merely gets the same colour again.
    if (auto* own = trans->Owner().Get<Renderer>()) SetOverrideAtOnce(*own, property_name, parsed);
    for (Renderer* renderer : trans->Owner().GetAllBelow<Renderer>())
        SetOverrideAtOnce(*renderer, property_name, parsed);
}

void SetMaterialInt(Transform* trans, const std::string& property_name, int value) {
    if (!trans) return ZRUI::ReportError("SetMaterialInt trans null");
    // Takes the first renderer found and no other, unlike SetAllMaterialFloat.
    auto* renderer = trans->Owner().GetBelow<Renderer>();
    if (!renderer) return ZRUI::ReportError("SetMaterialInt renderer null");
    // The value is stored as a float, which is exact for whole numbers up to 16777216; 16777217
    // would already become 16777216.
    SetOverrideAtOnce(*renderer, property_name, static_cast<float>(value));
}

// Having no renderers below is not an error here, whereas SetMaterialInt reports it.
void SetAllMaterialFloat(Transform* trans, const std::string& property_name, float value) {
    if (!trans) return ZRUI::ReportError("SetAllMaterialFloat trans null");
    for (Renderer* renderer : trans->Owner().GetAllBelow<Renderer>())
        SetOverrideAtOnce(*renderer, property_name, value);
}

}  // namespace

// SetMaterial exists twice, told apart by its first argument: a material at hand is given at once,
// a name is loaded first.
void DescribeMaterialCalls(engine::Class<ZRUI>& c) {
    c.Static("SetMaterial",
             [](Material& material, const Transform& trans, bool include_children) {
                 // Outdates a load by name that is still under way for this object, so that it
                 // can't replace the material given now.
                 AskForMaterial(&trans);
                 GiveMaterial(material, trans, include_children);
             })
        .Static("SetMaterial", SetMaterialByName)
        .Static("SetShader", SetShader)
        .Static("SetTextureMaterial", SetTextureMaterial, NoPath())
        .Static("SetMeshRenderMaterial",
                OnComponent<MeshRenderer, "SetMeshRenderMaterial trans null">(
                    [](MeshRenderer& renderer, Material* material) {
                        // The same precaution, with the renderer's own object as the key.
                        AskForMaterial(&renderer.GetTransform());
                        // Given without comparing shaders, so a renderer already using the same
                        // shader gets the new material too.
                        renderer.SetMaterial(material);
                    }),
                NoPath())
        .Static("ReplaceShader", ReplaceShader)
        .Static("PlayLightSweep", PlayLightSweep)
        .Static("SetShaderValues", SetShaderValues)
        .Static("SetMaterialColor", SetMaterialColor)
        .Static("SetMaterialInt", SetMaterialInt)
        .Static("SetAllMaterialFloat", SetAllMaterialFloat);

    // These act on shader globals and so take no target.
    c.Static("SetGlobalColor",
             [](const std::string& color) { Shader::SetGlobal(kGlobalColor, UiUtil::IntToColor(color)); })
        .Static("SetGlobalFloat",
                [](const std::string& value_name, float value) { Shader::SetGlobal(value_name, value); })
        .Static("InitGlobalColorConfig", ShaderGlobalColorCtl::InitGlobalColorConfig);

    c.Static("GetPostProcessingProfile",
             OnComponent<PostProcessing, "">([](PostProcessing& effects) { return effects.profile; }),
             NoPath())
        .Static(
            "SetPostProcessingProfile",
            [](engine::PostProcessingProfile* profile, Transform* trans, const Path& path) {
                // A null profile is passed on as it is, which has the same effect as
                // SetPostProcessingProfileNone.
                if (auto* effects = FindOnTarget<PostProcessing>(trans, path, "", ""))
                    effects->profile = profile;
            },
            NoPath())
        .Static("SetPostProcessingProfileNone",
                OnComponent<PostProcessing, "">([](PostProcessing& effects) { effects.profile = nullptr; }),
                NoPath())
        .Static("SetLightCullingMask",
                OnTarget<"SetLightCullingMask trans null">([](Transform& target, int layer) {
                    // Reaches the lights below the target too, but doesn't ask for inactive ones.
                    for (auto* light : target.Owner().GetAllBelow<engine::Light>())
                        light->LightOnly(layer);
                }),
                NoPath())
        .Static("SetLineRendererPositionList",
                OnComponent<engine::LineRenderer, "SetLineRendererPositionList trans null",
                            "SetLineRendererPositionList component null">(
                    [](engine::LineRenderer& line, std::vector<Vector3> positions) {
                        // Replaces the whole line; points from an earlier call don't remain.
                        line.positions = std::move(positions);
                    }),
                NoPath())
        .Static("SetLineRendererColor",
                OnComponent<engine::LineRenderer, "SetLineRendererColor trans null",
                            "SetLineRendererColor component null">(
                    [](engine::LineRenderer& line, const std::string& start, const std::string& end) {
                        line.startColor = UiUtil::IntToColor(start);
                        line.endColor = UiUtil::IntToColor(end);
                    }),
                NoPath());
}

}  // namespace game
