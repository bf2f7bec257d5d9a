/*
 * Describes the components for light, fog, shadow and shaders, so that templates can fill in their
 * fields. Each overload lists what a template stores under the name that it is stored by. None of
 * them calls ForScripts, unlike most classes in the audio folder's own list. DescribeLight passes
 * all of them to DescribeAll and is itself called from DescribeAudioFx.
 */
#include "audio_fx/describe_audio_fx.h"
#include "audio_fx/light/ae_bloom_mask.h"
#include "audio_fx/light/custom_planar_shadow_caster.h"
#include "audio_fx/light/disactiveshadow.h"
#include "audio_fx/light/global_planar_shadow_receiver.h"
#include "audio_fx/light/globalcolor.h"
#include "audio_fx/light/lightcullingmask.h"
#include "audio_fx/light/mipmap_bias_by_device_level.h"
#include "audio_fx/light/prefab_lightmap_data.h"
#include "audio_fx/light/prefab_scene_settings_data.h"
#include "audio_fx/light/shader_global_color_ctl.h"
#include "audio_fx/light/shader_set_global_vector.h"
#include "audio_fx/light/warm_shader.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"

namespace game {

using engine::Class;
using engine::Component;

void Describe(Class<globalcolor>& c) {
    c.Base<Component>().Field("currentColor", &globalcolor::currentColor);
}

void Describe(Class<ShaderGlobalColorCtl>& c) {
    c.Base<Component>().Field("m_camera", &ShaderGlobalColorCtl::m_camera);
}

void Describe(Class<ShaderSetGlobalVector>& c) {
    c.Base<Component>().Field("use_real_time", &ShaderSetGlobalVector::use_real_time);
}

void Describe(Class<MipmapBiasByDeviceLevel>& c) {
    c.Base<Component>()
        .Field("high_mipmapbias", &MipmapBiasByDeviceLevel::high_mipmapbias)
        .Field("medium_mipmapbias", &MipmapBiasByDeviceLevel::medium_mipmapbias)
        .Field("low_mipmapbias", &MipmapBiasByDeviceLevel::low_mipmapbias);
}

void Describe(Class<Lightcullingmask>& c) {
    c.Base<Component>();
}

void Describe(Class<WarmShader>& c) {
    c.Base<Component>().Field("shader_variants", &WarmShader::shader_variants);
}

// An empty m_shadowLight is allowed: the receiver then leaves the light in the shader globals as
// it was.
void Describe(Class<GlobalPlanarShadowReceiver>& c) {
    c.Base<Component>()
        .Field("m_lightType", &GlobalPlanarShadowReceiver::m_lightType)
        .Field("m_shadowLight", &GlobalPlanarShadowReceiver::m_shadowLight)
        .Field("m_shadowColor", &GlobalPlanarShadowReceiver::m_shadowColor);
}

// Only the plane is described. The renderer isn't, as the caster finds it on its own object at run
// time.
void Describe(Class<CustomPlanarShadowCaster>& c) {
    c.Base<Component>().Field("receiveShadowPlanar", &CustomPlanarShadowCaster::receiveShadowPlanar);
}

// A stored "a" replaces the default of 135. The test is a strict one: at 135 a model scaled to 134
// loses its shadow, and one at exactly 135 keeps it. The fields "b" and "ScaleValue" have no
// effect on this and are listed because templates contain them.
void Describe(Class<disactiveshadow>& c) {
    c.Base<Component>()
        .Field("a", &disactiveshadow::a)
        .Field("b", &disactiveshadow::b)
        .Field("S", &disactiveshadow::S)
        .Field("ScaleValue", &disactiveshadow::ScaleValue);
}

// A plain record and not a component, so it has no Base. It needs a description of its own because
// m_RendererInfo below is made of these.
void Describe(Class<PrefabLightmapData::RendererInfo>& c) {
    c.Field("renderer", &PrefabLightmapData::RendererInfo::renderer)
        .Field("lightmapIndex", &PrefabLightmapData::RendererInfo::lightmapIndex)
        .Field("lightmapOffsetScale", &PrefabLightmapData::RendererInfo::lightmapOffsetScale);
}

void Describe(Class<PrefabLightmapData>& c) {
    c.Base<Component>()
        .Field("m_RendererInfo", &PrefabLightmapData::m_RendererInfo)
        .Field("m_Lightmaps", &PrefabLightmapData::m_Lightmaps);
}

void Describe(Class<PrefabSceneSettingsData>& c) {
    c.Base<Component>()
        .Field("fog", &PrefabSceneSettingsData::fog)
        .Field("fogColor", &PrefabSceneSettingsData::fogColor)
        .Field("fogDensity", &PrefabSceneSettingsData::fogDensity)
        .Field("fogMode", &PrefabSceneSettingsData::fogMode)
        .Field("fogStartDistance", &PrefabSceneSettingsData::fogStartDistance)
        .Field("fogEndDistance", &PrefabSceneSettingsData::fogEndDistance);
}

void Describe(Class<AE_Bloom_mask>& c) {
    c.Base<Component>().Field("m_bloom_mask", &AE_Bloom_mask::m_bloom_mask);
}

// Every class described above has to be named here too, the nested RendererInfo included, or its
// description is never used.
void DescribeLight() {
    engine::DescribeAll<AE_Bloom_mask, globalcolor, ShaderGlobalColorCtl, ShaderSetGlobalVector,
                        MipmapBiasByDeviceLevel, Lightcullingmask, WarmShader, GlobalPlanarShadowReceiver,
                        CustomPlanarShadowCaster, disactiveshadow, PrefabLightmapData::RendererInfo,
                        PrefabLightmapData, PrefabSceneSettingsData>();
}

}  // namespace game
