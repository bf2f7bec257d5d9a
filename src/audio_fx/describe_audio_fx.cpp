#include "audio_fx/describe_audio_fx.h"

#include "audio_fx/collider_trigger_listener.h"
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
#include "audio_fx/motion/animation_random.h"
#include "audio_fx/motion/animator_action_ignore_time_scale.h"
#include "audio_fx/motion/animator_trans_loop_active.h"
#include "audio_fx/motion/attach_prefab.h"
#include "audio_fx/motion/follow.h"
#include "audio_fx/motion/optimize_animator.h"
#include "audio_fx/motion/particle_ignore_time_scale.h"
#include "audio_fx/motion/particle_system_unscaled_time.h"
#include "audio_fx/motion/rotation_controller.h"
#include "audio_fx/motion/scale_particles.h"
#include "audio_fx/motion/texture_offset_animation.h"
#include "audio_fx/motion/water_plane.h"
#include "audio_fx/music_manager.h"
#include "audio_fx/sound_manager.h"
#include "audio_fx/video_player_help.h"
#include "platform/engine/class_builder.h"

namespace game {

using engine::Class;
using engine::Component;

// ---- Sounds

void Describe(Class<SoundManager>& c) {
    c.Static("Init", &SoundManager::Init)
        .Static("UnInit", &SoundManager::UnInit)
        .Static("SetSoundSwitch", &SoundManager::SetSoundSwitch)
        .Static("PlayBG", &SoundManager::PlayBG, engine::Defaults(0))
        .Static("Play", &SoundManager::Play)
        .Static("GetLastAudioSource", &SoundManager::GetLastAudioSource)
        .Static("StopAudioSource", &SoundManager::StopAudioSource)
        .Static("Stop", &SoundManager::Stop)
        .Static("IsPlaying", &SoundManager::IsPlaying)
        .Static("LoadMusic", &SoundManager::LoadMusic)
        .Static("SetCanRemove", &SoundManager::SetCanRemove)
        .ForScripts();
}

void Describe(Class<MusicManager>& c) {
    c.Base<Component>();
}

// ---- Light and shaders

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

void Describe(Class<GlobalPlanarShadowReceiver>& c) {
    c.Base<Component>()
        .Field("m_lightType", &GlobalPlanarShadowReceiver::m_lightType)
        .Field("m_shadowLight", &GlobalPlanarShadowReceiver::m_shadowLight)
        .Field("m_shadowColor", &GlobalPlanarShadowReceiver::m_shadowColor);
}

void Describe(Class<CustomPlanarShadowCaster>& c) {
    c.Base<Component>().Field("receiveShadowPlanar", &CustomPlanarShadowCaster::receiveShadowPlanar);
}

void Describe(Class<disactiveshadow>& c) {
    c.Base<Component>()
        .Field("a", &disactiveshadow::a)
        .Field("b", &disactiveshadow::b)
        .Field("S", &disactiveshadow::S)
        .Field("ScaleValue", &disactiveshadow::ScaleValue);
}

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

// ---- Motion

void Describe(Class<AttachPrefab>& c) {
    c.Base<Component>()
        .Field("prefab", &AttachPrefab::prefab)
        .Field("delaytime", &AttachPrefab::delaytime)
        .Field("lifetime", &AttachPrefab::lifetime)
        .Field("isStartKey", &AttachPrefab::isStartKey);
}

void Describe(Class<Follow>& c) {
    c.Base<Component>().Field("Target", &Follow::Target);
}

void Describe(Class<RotationController>& c) {
    c.Base<Component>()
        .Field("speedX", &RotationController::speedX)
        .Field("speedY", &RotationController::speedY)
        .Field("speedZ", &RotationController::speedZ);
}

void Describe(Class<TextureOffsetAnimation>& c) {
    c.Base<Component>()
        .Field("TilingXInit", &TextureOffsetAnimation::TilingXInit)
        .StoredAccessor("m_tiling_x_mul", &TextureOffsetAnimation::TilingXMultiplier,
                        &TextureOffsetAnimation::SetTilingXMultiplier);
}

void Describe(Class<WaterPlane>& c) {
    c.Base<Component>()
        .Field("scale", &WaterPlane::scale)
        .Field("sinSpeedX", &WaterPlane::sinSpeedX)
        .Field("sinSpeedZ", &WaterPlane::sinSpeedZ)
        .Field("perlinSpeedX", &WaterPlane::perlinSpeedX)
        .Field("perlinSpeedZ", &WaterPlane::perlinSpeedZ)
        .Field("isSin", &WaterPlane::isSin)
        .Field("isPerlin", &WaterPlane::isPerlin)
        .Field("recalculateNormals", &WaterPlane::recalculateNormals)
        .Field("baseVertices", &WaterPlane::baseVertices);
}

void Describe(Class<ParticleIgnoreTimeScale>& c) {
    c.Base<Component>();
}

void Describe(Class<ParticleSystemUnscaledTime>& c) {
    c.Base<Component>()
        .StoredAccessor("m_speed", &ParticleSystemUnscaledTime::Speed, &ParticleSystemUnscaledTime::SetSpeed)
        .StoredAccessor("m_use_unscaled_time", &ParticleSystemUnscaledTime::UseUnscaledTime,
                        &ParticleSystemUnscaledTime::SetUseUnscaledTime);
}

void Describe(Class<AnimatorActionIgnoreTimeScale>& c) {
    c.Base<Component>().Field("ApplyToAllAction", &AnimatorActionIgnoreTimeScale::ApplyToAllAction);
}

void Describe(Class<OptimizeAnimator>& c) {
    c.Base<Component>()
        .Field("UpdateIntervalFrame", &OptimizeAnimator::UpdateIntervalFrame)
        .Method("Init", &OptimizeAnimator::Init)
        .Method("Clear", &OptimizeAnimator::Clear)
        .Method("UpdateAnimator", &OptimizeAnimator::UpdateAnimator)
        .ForScripts();
}

void Describe(Class<AnimationRandom>& c) {
    c.Base<Component>();
}

void Describe(Class<AnimatorTransLoopActive>& c) {
    c.Base<Component>();
}

void Describe(Class<ScaleParticles>& c) {
    c.Base<Component>();
}

// ---- Triggers and videos

void Describe(Class<ColliderTriggerListener>& c) {
    c.Base<Component>()
        .State("onEnter", &ColliderTriggerListener::onEnter)
        .State("onExit", &ColliderTriggerListener::onExit)
        .ForScripts();
}

void Describe(Class<VideoPlayerHelp>& c) {
    c.Base<Component>()
        .Method("Init", &VideoPlayerHelp::Init, engine::Defaults(engine::Value()))
        .Method("Prepare", &VideoPlayerHelp::Prepare)
        .Method("Play", &VideoPlayerHelp::Play)
        .Method("Pause", &VideoPlayerHelp::Pause)
        .Method("GetVideoPlayer", &VideoPlayerHelp::GetVideoPlayer)
        .Method("SetOnPrepareCompletedCallback", &VideoPlayerHelp::SetOnPrepareCompletedCallback)
        .Method("SetOnPlayCompleteCallback", &VideoPlayerHelp::SetOnPlayCompleteCallback)
        .Method("SetOnPlayProgressCallback", &VideoPlayerHelp::SetOnPlayProgressCallback)
        .ForScripts();
}

void DescribeAudioFx() {
    engine::DescribeAll<SoundManager, MusicManager, globalcolor, ShaderGlobalColorCtl, ShaderSetGlobalVector,
                        MipmapBiasByDeviceLevel, Lightcullingmask, WarmShader, GlobalPlanarShadowReceiver,
                        CustomPlanarShadowCaster, disactiveshadow, PrefabLightmapData::RendererInfo,
                        PrefabLightmapData, PrefabSceneSettingsData>();
    engine::DescribeAll<AttachPrefab, Follow, RotationController, TextureOffsetAnimation, WaterPlane,
                        ParticleIgnoreTimeScale, ParticleSystemUnscaledTime, AnimatorActionIgnoreTimeScale,
                        OptimizeAnimator, AnimationRandom, AnimatorTransLoopActive, ScaleParticles>();
    engine::DescribeAll<ColliderTriggerListener, VideoPlayerHelp>();
}

}  // namespace game
