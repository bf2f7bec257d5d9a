/*
 * Hands out battle effects by name, reusing a parked model where there is one and loading it
 * otherwise. A request goes through the table built from the configuration to a model; both ways
 * end in Show, which names the object, sets up a timed release if asked and then calls the
 * requester back. A release works backwards from the object's name to the same table entry, which
 * decides between parking and destroying. ClearEffects raises the battle number, by which late
 * loads notice that their battle is gone.
 */
#include "battle/show/rts_effect_mgr.h"

#include <algorithm>

#include "audio_fx/motion/scale_particles.h"
#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "platform/engine/asset.h"
#include "platform/engine/motion.h"
#include "platform/engine/record.h"
#include "platform/engine/scene.h"
#include "resources/res_mgr.h"
#include "ui/api/zrui.h"

namespace game {

using engine::SceneObject;
using engine::Transform;

namespace {

constexpr std::string_view kNamePrefix = "effect_";

// Loaded synchronously: their callers use the effect right after asking for it.
bool IsNeededAtOnce(std::string_view name) {
    // Compares only the beginning, so "skill_2" matches, while "signal_drop_building" doesn't and
    // is loaded asynchronously.
    constexpr std::string_view kStarts[] = {"skill", "bullet", "lay_troop_effect", "onshield"};
    return std::any_of(std::begin(kStarts), std::end(kStarts),
                       [&](std::string_view start) { return name.starts_with(start); });
}

// "effect_name[id]" → "name"
std::string_view EffectName(std::string_view object_name) {
    // For "effect_skill_2[7]" the first underscore is at 6, so the name starts at 7 and the cut at
    // the bracket leaves "skill_2". Without an underscore the start is the string's end and the
    // result is empty; for an empty string the sums wrap round to 0, which is still in range.
    std::string_view name = object_name.substr(std::min(object_name.find('_'), object_name.size() - 1) + 1);
    return name.substr(0, name.find('['));
}

}  // namespace

void RTSEffectMgr::Started() {
    Init();
    s_instance = this;
}

void RTSEffectMgr::Init() {
    ResMgr::LoadObject("ui/scene/rtsbattle/RTSBattle_effect_config", {this, &RTSEffectMgr::ReadConfig}, "");
}

// The table points into m_effect_config, so it must be rebuilt whenever that changes, and the list
// of effects must not grow or move in between. If the asset is no text, the table is built again
// from the configuration already held.
void RTSEffectMgr::ReadConfig(engine::Object* asset) {
    const auto* text = dynamic_cast<engine::TextAsset*>(asset);
    engine::Guarded("the battle's effect configuration", [&] {
        if (text) m_effect_config = engine::FromJson<RTSEffectConfig>(text->Text());
    });
    m_effects.clear();
    for (const RTSEffectConfigInfo& info : m_effect_config.effect)
        for (const std::string& name : info.mapping)
            m_effects.emplace(name, &info);
}

// Null both without a manager in the scene and for an unknown name; a result therefore also proves
// that s_instance is set.
const RTSEffectConfigInfo* RTSEffectMgr::Find(std::string_view name) {
    if (!s_instance) return nullptr;
    const auto found = s_instance->m_effects.find(name);
    return found == s_instance->m_effects.end() ? nullptr : found->second;
}

float RTSEffectMgr::GetEffectDuration(std::string_view name) {
    const RTSEffectConfigInfo* info = Find(name);
    return info ? info->duration : 0;
}

float RTSEffectMgr::GetEffectDelay(std::string_view name) {
    const RTSEffectConfigInfo* info = Find(name);
    return info ? info->delay : 0;
}

void RTSEffectMgr::GetEffect(std::string_view name, SceneObject* parent, bool need_destory, Ready ready,
                             std::string_view id) {
    RTSEffectMgr* mgr = Instance();
    if (!mgr || !parent) return;
    const RTSEffectConfigInfo* info = Find(name);
    if (!info) {
        Debuger::LogError("effect not exist!!!your name is " + std::string(name));
        return;
    }
    // Carries the effect's name, not the model's, because a release and a search below the parent
    // go by it. The id in brackets only tells apart effects of the same name.
    std::string object_name = std::string(kNamePrefix).append(name);
    if (!id.empty()) object_name.append("[").append(id).append("]");

    // The pool goes by model, so effects mapped to the same model can reuse each other's objects.
    Waiting& waiting = mgr->m_effectpools[info->name];
    while (!waiting.empty()) {
        const engine::Ref<SceneObject> reused = waiting.front();
        waiting.pop_front();
        // The asset pool may have destroyed it in this frame; it then still exists, but is tagged as null.
        if (!reused || Util::IsTransNull(&reused->GetTransform())) continue;
        engine::Motion::Settle(*reused);
        Transform& transform = reused->GetTransform();
        transform.SetParent(&parent->GetTransform());
        // A parked model still stands where it was last used, so it takes the parent's place and
        // rotation before it is switched on.
        transform.SetPosition(parent->GetTransform().Position());
        transform.SetRotation(parent->GetTransform().Rotation());
        ScaleParticles::Scale(reused.Get(), 1);
        reused->SetActive(true);
        mgr->Show(*info, object_name, transform, need_destory, ready);
        return;
    }
    // May run frames later, so it keeps its own copy of the name and looks the entry up again
    // instead of holding a pointer into the configuration. A load begun in battle 3 finds number 4
    // after ClearEffects, and the model is destroyed instead of shown.
    const auto show = [mgr = engine::Ref<RTSEffectMgr>(mgr), name = std::string(name), object_name,
                       need_destory, ready,
                       battle = mgr->m_battle_number](const engine::Value&, Transform* loaded) {
        const RTSEffectConfigInfo* known = Find(name);
        if (mgr && known && battle == mgr->m_battle_number)
            mgr->Show(*known, object_name, *loaded, need_destory, ready);
        else
            engine::Scene::Destroy(&loaded->Owner());
    };
    const auto load = IsNeededAtOnce(name) ? &ResMgr::LoadEffect : &ResMgr::LoadEffectAsyn;
    load("RTSBattle/" + info->name, show, {}, parent);
}

// The name must be set first, since releasing goes by it. The timed release is set up before the
// callback, so a callback can still replace or cancel it.
void RTSEffectMgr::Show(const RTSEffectConfigInfo& info, const std::string& object_name, Transform& shown,
                        bool need_destory, const Ready& ready) {
    shown.Owner().name = object_name;
    if (need_destory) DestoryEffect(&shown.Owner(), info.duration);
    ready(&shown);
}

// The key contains the instance id, so each effect has a timer of its own: an effect with id 42
// uses "release 42".
std::string RTSEffectMgr::ReleaseCall(const SceneObject& effect) {
    return "release " + std::to_string(effect.InstanceId());
}

void RTSEffectMgr::DestoryEffect(SceneObject* effect, float delay, engine::Function<void()> before) {
    if (!s_instance || !effect) return;
    const std::string call = ReleaseCall(*effect);
    // At most one timed release is pending for an effect; the latest request replaces an earlier
    // one.
    s_instance->CancelCalls(call);
    s_instance->CallLater(call, delay, [effect = engine::Ref<SceneObject>(effect), before] {
        // If the effect was destroyed in the meantime, the callback is not run either.
        if (!effect) return;
        before();
        DestoryEffect(effect.Get());
    });
}

// An object whose name is not in the configuration is left as it is.
void RTSEffectMgr::DestoryEffect(SceneObject* effect) {
    const RTSEffectConfigInfo* info = effect ? Find(EffectName(effect->name)) : nullptr;
    if (!info || effect->IsDying()) return;
    s_instance->CancelCalls(ReleaseCall(*effect));
    if (!info->reusability) {
        engine::Scene::Destroy(effect);
        return;
    }
    Waiting& waiting = s_instance->m_effectpools[info->name];
    // A second release must not park the object twice, or two later requests would get the same
    // model.
    if (std::find(waiting.begin(), waiting.end(), effect) != waiting.end()) return;
    effect->SetActive(false);
    // Taken away from its user, so that it doesn't vanish with that object and ClearEffects finds
    // it among the manager's children.
    effect->GetTransform().SetParent(&s_instance->GetTransform());
    waiting.emplace_back(effect);
}

// Reaches only what hangs below the manager. Effects still attached to other objects stay there,
// though their timed releases are cancelled.
void RTSEffectMgr::ClearEffects() {
    ++m_battle_number;
    CancelCalls();
    const std::vector<Transform*> children = GetTransform().Children();
    // Destruction waits for the end of the frame, so the models are switched off now.
    for (Transform* child : children)
        child->Owner().SetActive(false);
    ZRUI::DestroyChildrenWhenFrameEnd(&GetTransform());
    // Emptied at once, so that no request in the rest of the frame is given a model about to be
    // destroyed.
    m_effectpools.clear();
}

}  // namespace game
