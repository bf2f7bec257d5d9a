// Animations, and models that stand in a frame of a screen.
#include <algorithm>
#include <cmath>

#include "core/scene/scene_effects.h"
#include "core/text/trim.h"
#include "platform/drawing/particle_system.h"
#include "platform/drawing/skeleton_animation.h"
#include "platform/engine/animator.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/collider.h"
#include "platform/engine/motion.h"
#include "platform/toolkit/ui_tweener.h"
#include "resources/res_mgr.h"
#include "ui/api/families.h"
#include "ui/api/particle_calls.h"
#include "ui/api/target_call.h"
#include "ui/models/model_controller.h"

namespace game {
namespace {

using engine::Animator;
using engine::Renderer;
using engine::SceneObject;
using engine::Transform;
using engine::Vector3;
using Path = ZRUI::Path;

// ---- Animators

// The target's animator, if it has a controller.
Animator* FindPlayer(Transform* trans, const Path& path) {
    // A null from here means no target or no Animator on it, and it goes back to the caller as it
    // is.
    auto* animator = FindOnTarget<Animator>(trans, path, "GetTrans trans null", "GetComponent Animator null");
    // An animator that has no controller counts as missing and is reported in the same words.
    // Callers can therefore use Controller() without a check once they hold a result, as
    // SetAnimatorTrigger does.
    if (!animator || animator->Controller()) return animator;
    ZRUI::ReportError("GetComponent Animator null");
    return nullptr;
}

// Searches the whole subtree, where FindPlayer looks at the target alone, and accepts an animator
// without a controller. A caller that needs Controller() must check it first. The report tells a
// missing target from a missing animator.
Animator* FindBelow(Transform* trans, const Path& path) {
    const Transform* target = ZRUI::GetTrans(trans, path);
    auto* animator = target ? target->Owner().GetBelow<Animator>() : nullptr;
    if (!animator) ZRUI::ReportError(target ? "Get Animator Component Null" : "Get Trans Null");
    return animator;
}

void SetAnimator(const std::string& ctl_path, Transform* trans, const Path& path) {
    // Held in a Ref because the controller is fetched between the lookup and the use; the second
    // check below covers a target that is gone by then.
    const engine::Ref<Transform> target = ZRUI::GetTrans(trans, path);
    if (!target) return ZRUI::ReportError("GetTrans trans null");
    // The cast gives null for a failed load as well as for a resource of another type, and that
    // null is still handed to SetController.
    auto* controller = dynamic_cast<engine::AnimatorController*>(ResMgr::GetController(ctl_path, {}, {}));
    if (target) target->Owner().GetOrAdd<Animator>()->SetController(controller);
}

// Sets the trigger of that name or, without one, plays the state of that name and returns its length.
float SetAnimatorTrigger(const std::string& param_name, Transform* trans, const Path& path) {
    Animator* animator = FindPlayer(trans, path);
    // A result of 0 has several meanings: no usable animator, a trigger that was set, or a state
    // played for which no clip of that name was found.
    if (!animator) return 0;
    // Names are compared with both sides trimmed, so "open " in the controller still matches
    // "open".
    const std::string_view name = Trim(param_name);
    for (const engine::AnimatorParameter& parameter : animator->Controller()->parameters) {
        if (Trim(parameter.name) != name) continue;
        // Passes the controller's own spelling, not the trimmed one, since the animator knows the
        // parameter by that name.
        animator->SetTrigger(parameter.name);
        return 0;
    }
    animator->Play(name);
    // The length comes from the clip that bears the state's name. A state whose clip is named
    // differently is played all the same but yields 0.
    for (const engine::AnimationClip* clip : animator->Controller()->Clips()) {
        if (Trim(clip->name) != name) continue;
        const float speed = Util::GetAnimatorStateSpeed(*animator, name);
        // A clip of 2 seconds at speed 2 lasts 1 second. Speed 0 would divide by zero, so the
        // plain clip length is returned then.
        return speed != 0 ? clip->length / speed : clip->length;
    }
    return 0;
}

void SetAnimationProgress(float progress, bool include_children, Transform* trans, const Path& path) {
    const Transform* target = ZRUI::GetTrans(trans, path);
    if (!target) return ZRUI::ReportError("setProgress trans null");
    // With children, a subtree without animators is passed over with no report; for the target
    // alone, a missing animator is reported.
    if (include_children) {
        for (Animator* animator : target->Owner().GetAllBelow<Animator>())
            animator->Replay(progress);
    } else if (auto* animator = target->Owner().Get<Animator>()) {
        animator->Replay(progress);
    } else {
        ZRUI::ReportError("SetAnimationProgress Animator null");
    }
}

// The mode is clamped before the cast, so 7 becomes 2 and -1 becomes 0 and the enum gets no number
// outside 0 to 2.
void SetAnimatorUpdateMode(int update_mode, Transform* trans, const Path& path) {
    if (auto* animator = dynamic_cast<Animator*>(ZRUI::GetComponent("Animator", trans, path)))
        animator->updateMode = static_cast<Animator::UpdateMode>(std::clamp(update_mode, 0, 2));
    else
        ZRUI::ReportError("Get Animator Component Null");
}

// ---- Models

void SetCanRotate(Transform* collider_trans, Transform* target) {
    if (!collider_trans) return ZRUI::ReportError("GetTrans Trans null");
    SceneObject& object = collider_trans->Owner();
    // Checked before anything is added, so an object without a collider doesn't end up with a
    // controller.
    if (!object.Get<engine::Collider>()) return ZRUI::ReportError("GetComponent Collider null");
    auto* controller = object.GetOrAdd<ModelController>();
    // GetOrAdd may hand back the controller of an earlier call, so it is reset before it gets the
    // new model.
    controller->Reset();
    controller->SetModel(target, false);
}

// The absolute value makes the order of the corners irrelevant: x of -100 and 156 gives 256 either
// way. Both positions are local, so the corners must share a parent's space for the result to be a
// width.
float FrameWidth(const Transform& top_left, const Transform& bottom_right) {
    return std::fabs(bottom_right.LocalPosition().x - top_left.LocalPosition().x);
}

void AdjustSketch(Transform& trans, const Transform& top_left, const Transform& bottom_right) {
    constexpr float kSketchWidth = 256;
    // A frame 512 wide doubles the scale. The factor applies to the current scale, so a second
    // call with the same frame doubles it again.
    trans.SetLocalScale(trans.LocalScale() * (FrameWidth(top_left, bottom_right) / kSketchWidth));
}

// The width scale in the world once all windows around the object have finished opening.
float WorldScaleAtRest(Transform& place) {
    // Multiplies the x scales from the object itself up to the topmost parent. An object at 100 in
    // a window now at 0.3 but opening to 1, under a root at 0.01, gives 100 * 1 * 0.01 = 1.
    float scale = 1;
    for (Transform* at = &place; at; at = at->Parent()) {
        const auto* tweener = at->Owner().Get<engine::UITweenScale>();
        // Only a tween that runs forward and comes to an end will reach its goal. In other cases
        // the scale is taken from AtRest.
        const bool opens = tweener && tweener->WillEnd() && tweener->IsForward();
        scale *= (opens ? tweener->Goal() : engine::AtRest(*at, engine::kLocalScale)).x;
    }
    return scale;
}

// Large models stand further in front, so that they don't reach through the screen.
void AdjustModel(Transform& model, const Transform& top_left, const Transform& bottom_right,
                 const std::vector<Transform*>& move_trans_list) {
    constexpr float kModelWidth = 1.47f, kStep = 500;
    constexpr int kOrder = 1000;
    // Comes before the first change, so a model that is refused keeps its scale, place and
    // sorting.
    if (!model.Owner().Get<engine::Collider>()) return ZRUI::ReportError("GetComponent Collider null");
    // A frame 294 wide gives 294 / 1.47 = 200 times the current scale. Repeated calls multiply
    // again, so the model should arrive with its own scale.
    model.SetLocalScale(model.LocalScale() * (FrameWidth(top_left, bottom_right) / kModelWidth));
    // Every 500 of scale adds one step: 200 gives 1 step and z -500, 1200 gives trunc(2.4) + 1 = 3
    // steps and z -1500.
    const float steps = std::trunc(model.LocalScale().x / kStep) + 1;
    model.SetLocalPosition({0, 0, -kStep * steps});

    // Particles and the plane below get the same fixed order; other renderers of the model keep
    // theirs.
    for (const auto* system : model.Owner().GetAllBelow<engine::ParticleSystem>())
        if (Renderer* renderer = system->GetRenderer()) renderer->sortingOrder = kOrder;
    if (const Transform* plane = ZRUI::FindTrans(&model, "Plane_model"))
        if (auto* renderer = plane->Owner().Get<Renderer>()) renderer->sortingOrder = kOrder;
    // Must follow the new local scale above, because the walk starts at the model and includes it.
    ScaleEffects(WorldScaleAtRest(model), model);

    // These go twice as far forward as the model, to -1000 for one step, so they stay in front of
    // it however large it is. Only z changes, and null entries are skipped.
    for (Transform* moved : move_trans_list)
        if (moved) moved->SetLocalZ(-2 * kStep * steps);
}

// Sets all three values outright, so unlike AdjustModel it can be repeated with the same result.
void AdjustModelProperty(Transform& t, Vector3 position, Vector3 rotation, Vector3 scale) {
    t.SetLocalPosition(position);
    t.SetLocalAngles(rotation);
    t.SetLocalScale(scale);
}

}  // namespace

void DescribeModelCalls(engine::Class<ZRUI>& c) {
    c.Static("SetAnimator", SetAnimator, NoPath())
        .Static("SetAnimatorTrigger", SetAnimatorTrigger, NoPath())
        .Static("GetAnimatorStateSpeed",
                [](const Animator& anim, const std::string& state_name) {
                    return Util::GetAnimatorStateSpeed(anim, state_name);
                })
        .Static("SetAnimationProgress", SetAnimationProgress, NoPath())
        .Static("GetAnimatorStateInfo",
                [](Transform* trans, const Path& path, const std::string& state) {
                    // The answer is false both for another state and for a missing animator; only
                    // the latter is reported.
                    const Animator* animator = FindPlayer(trans, path);
                    return animator && animator->IsInState(state);
                })
        .Static("SetAnimatorUpdateMode", SetAnimatorUpdateMode, NoPath())
        .Static(
            "SetAnimatorNormalizedTime",
            [](float normalized_time, Transform* trans, const Path& path) {
                if (Animator* animator = FindBelow(trans, path)) animator->Replay(normalized_time);
            },
            NoPath())
        .Static(
            "SetAnimatorUpdate",
            [](float delta_time, Transform* trans, const Path& path) {
                if (Animator* animator = FindBelow(trans, path)) animator->Advance(delta_time);
            },
            NoPath())
        .Static("SetSkeletonAnimationByAnimationName",
                OnComponent<engine::SkeletonAnimation, "trans null", "SkeletonAnimation null">(
                    [](engine::SkeletonAnimation& skeleton, const std::string& name, bool is_loop) {
                        // Set before the name, so that the loop flag is already in place when the
                        // animation is chosen.
                        skeleton.loop = is_loop;
                        skeleton.SetAnimationName(name);
                    }),
                NoPath());

    c.Static("SetCanRotate", SetCanRotate)
        .Static("AdjustSketch", AdjustSketch)
        .Static("AdjustModel", AdjustModel, engine::Defaults(engine::Value()))
        .Static("AdjustModelProperty", AdjustModelProperty);
}

}  // namespace game
