#pragma once

#include <list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"

namespace game {

// One model and the effects it serves, as the configuration lists them.
struct RTSEffectConfigInfo {
    std::string name;
    float duration = 0;  // seconds until a timed release
    bool reusability = false;
    std::vector<std::string> mapping;  // names of effects
    float delay = 0;                   // seconds until the effect does what it shows
};

struct RTSEffectConfig {
    std::vector<RTSEffectConfigInfo> effect;
};

// Shows the battle's effects by name. Models that may serve again wait below its object, switched off. The
// calls go to the one in the scene; while there is none they do nothing.
class RTSEffectMgr : public engine::Component {
  public:
    using Ready = engine::Function<void(engine::Transform*)>;

    static RTSEffectMgr* Instance() { return s_instance.Get(); }

    // Effects of skills, bullets, carriers and shields are there when the call returns, others some frames
    // later, unless the parent is gone by then. Asked for a timed release, they end by themselves.
    static void GetEffect(std::string_view name, engine::SceneObject* parent, bool need_destory = false,
                          Ready ready = {}, std::string_view id = {});
    // Cancels a timed release of the same effect.
    static void DestoryEffect(engine::SceneObject* effect);
    // After some game time, the callback first.
    static void DestoryEffect(engine::SceneObject* effect, float delay, engine::Function<void()> before = {});

    // 0 for an effect that the configuration doesn't know.
    static float GetEffectDuration(std::string_view name);
    static float GetEffectDelay(std::string_view name);

    // The battle is over: destroys the parked models, cancels all timed releases, and whatever is still
    // loading is not shown any more.
    void ClearEffects();

    void Init();
    void Started() override;

  private:
    using Waiting = std::list<engine::Ref<engine::SceneObject>>;

    void ReadConfig(engine::Object* asset);
    static const RTSEffectConfigInfo* Find(std::string_view name);
    static std::string ReleaseCall(const engine::SceneObject& effect);
    void Show(const RTSEffectConfigInfo& info, const std::string& object_name, engine::Transform& shown,
              bool need_destory, const Ready& ready);

    static inline engine::Ref<RTSEffectMgr> s_instance;
    RTSEffectConfig m_effect_config;
    std::map<std::string, const RTSEffectConfigInfo*, std::less<>> m_effects;  // by name, in the config
    std::map<std::string, Waiting, std::less<>> m_effectpools;                 // by model
    int m_battle_number = 0;
};

}  // namespace game
