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

// Shows the battle's effects by name. Models that may serve again wait here, switched off.
class RTSEffectMgr : public engine::Component {
  public:
    using Ready = engine::Function<void(engine::Transform*)>;

    static RTSEffectMgr* Instance() { return s_instance.Get(); }

    // Effects of skills, bullets, carriers and shields are there when the call returns, others some frames
    // later, unless the parent is gone by then. Asked for a timed release, it ends by itself.
    void GetEffect(std::string_view name, engine::SceneObject* parent, bool need_destory = false,
                   Ready ready = {}, std::string_view id = {});
    void DestoryEffect(engine::SceneObject* effect);
    // After some game time, the callback first.
    void DestoryEffect(engine::SceneObject* effect, float delay, engine::Function<void()> before = {});

    // Of an effect that the configuration doesn't know: 0.
    float GetEffectDuration(std::string_view name) const;
    float GetEffectDelay(std::string_view name) const;

    // Ends what waits here and what would be released later.
    void ClearEffects();

    void Init();
    void Started() override;

  private:
    const RTSEffectConfigInfo* Find(std::string_view name) const;
    void Release(engine::SceneObject& effect);
    void StartRelease(engine::SceneObject& effect, float delay, engine::Function<void()> before);
    engine::Step ReleaseLater(engine::Ref<engine::SceneObject> effect, float delay,
                              engine::Function<void()> before);

    static inline engine::Ref<RTSEffectMgr> s_instance;
    RTSEffectConfig m_effect_config;
    std::map<std::string, const RTSEffectConfigInfo*, std::less<>> m_effects;
    std::map<std::string, std::list<engine::Ref<engine::SceneObject>>, std::less<>> m_effectpools;
    std::map<engine::Handle, engine::StepHandle, bool (*)(engine::Handle, engine::Handle)> m_releases{
        [](engine::Handle a, engine::Handle b) {
            return std::pair(a.slot, a.generation) < std::pair(b.slot, b.generation);
        }};
};

}  // namespace game
