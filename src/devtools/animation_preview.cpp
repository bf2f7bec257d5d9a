/*
 * Two preview tools for artists. AnimationPreview gathers the sprite animations, animators and
 * meshes below its object once at the start, puts a text label on the units, and then looks at its
 * two public switches in each Update to swap textures or hide names. Animations are changed from
 * outside through SwitchAnim and Switch3DAnim. EffectPlayHandle loads a folder of effects and
 * keeps one instance of them in the scene, which its buttons replace with the next or the previous
 * one.
 */
#include "devtools/animation_preview.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/logs/debuger.h"
#include "platform/engine/assets.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/rigid_body.h"
#include "platform/engine/scene.h"

namespace game {
namespace {

using engine::SceneObject;
using engine::TextMesh;
using engine::Transform;
using engine::Vector3;

// Every label object bears this name; LabelChildren and ShowNames tell labels from other objects
// by it.
constexpr const char* kLabel = "name";

// Kept as Ref and not as bare pointers, since objects may be destroyed while the preview runs; the
// loops that use the lists later test each entry.
template <class T>
std::vector<engine::Ref<T>> AllBelow(const SceneObject& object) {
    const std::vector<T*> all = object.GetAllBelow<T>(true);
    return {all.begin(), all.end()};
}

// The label becomes a child of the model and so moves with it. Its text is the model's object name
// at this moment; a later change of name is not followed.
TextMesh& AddLabel(Transform& model, Vector3 position, float character_size) {
    SceneObject* label = SceneObject::Create(kLabel, &model);
    label->GetTransform().SetLocalPosition(position);
    auto& text = *label->Add<TextMesh>();
    text.text = model.Name();
    text.anchor = TextMesh::Anchor::MiddleCenter;
    text.characterSize = character_size;
    return text;
}

}  // namespace

void AnimationPreview::Started() {
    listMat = AllBelow<engine::SkinnedMeshRenderer>(Owner());
    for (engine::RigidBody* body : Owner().GetAllBelow<engine::RigidBody>(true))
        body->isKinematic = true;  // nothing falls
    // The labels of the units come first, so LabelChildren may find one among the direct children
    // and has to pass over it.
    LabelModels();
    LabelChildren();
    list = AllBelow<ZRSpriteAnimation>(Owner());
    list3D = AllBelow<engine::Animator>(Owner());
}

void AnimationPreview::LabelModels() {
    for (Transform* model : Owner().GetAllBelow<Transform>(true)) {
        // The kind may stand anywhere in the name, so "red_soldier-2" is a unit too.
        const bool is_unit = std::ranges::any_of(
            std::initializer_list<const char*>{"commander-", "soldier-", "hero-"},
            [&](const char* kind) { return model->Name().find(kind) != std::string::npos; });
        if (!is_unit) continue;
        TextMesh& label = AddLabel(*model, {0, 0.2f, -0.8f}, 0.2f);
        label.GetTransform().SetAngles({45, 0, 0});
        label.fontStyle = TextMesh::Style::Bold;
    }
}

void AnimationPreview::LabelChildren() {
    // Only the direct children, whatever their names. One that is also a unit has two labels, this
    // one being higher up.
    const std::vector<Transform*> children = GetTransform().Children();
    for (Transform* child : children) {
        if (child->Name() == kLabel) continue;  // the label that LabelModels gave the object itself
        TextMesh& label = AddLabel(*child, {0, 2.5f, 0}, 0.1f);
        label.GetTransform().SetLocalAngles({0, 180, 0});
        label.fontSize = 30;
        listText.emplace_back(&label);
    }
}

// The switches are plain fields, so a change is found by comparing each with the copy last acted
// on. ChangeTextures and ShowNames update that copy first and so run once per change. The names
// are logged before ShowNames, so the frame of a change shows two different values.
void AnimationPreview::Update() {
    if (isChangeTex != _isChangeTex) ChangeTextures();
    LogNames();
    if (isname != _isname) ShowNames();
}

// Logs the wanted and the current visibility of the names.
void AnimationPreview::LogNames() {
    auto text = [](bool value) { return std::string(value ? "True" : "False"); };
    Debuger::Log(text(isname) + "||" + text(_isname));
}

void AnimationPreview::ChangeTextures() {
    _isChangeTex = isChangeTex;
    for (const auto& mesh : listMat) {
        const engine::Material* shared = mesh ? mesh->SharedMaterial() : nullptr;
        // Only materials with "blue" in their name have the switch applied; meshes that are gone
        // or have no material are skipped.
        if (!shared || shared->name.find("blue") == std::string::npos) continue;
        for (const char* property : {"_ChangeTex", "_Rim"})
            mesh->GetMaterial()->Set(property, isChangeTex ? 1 : 0);
    }
}

void AnimationPreview::ShowNames() {
    _isname = isname;
    // Gathered anew, because the list from the start has only the labels of LabelChildren and not
    // those of LabelModels. It also brings in texts that are no labels, hence the check of the
    // name.
    listText = AllBelow<TextMesh>(Owner());
    Debuger::Log(listText.size());
    for (const auto& text : listText)
        if (text->Name() == kLabel) text->SetEnabled(isname);
}

void AnimationPreview::SwitchAnim(const std::string& clip) {
    constexpr float kStart = -std::numeric_limits<float>::infinity();
    for (const auto& animation : list) {
        if (!animation) continue;
        const auto& clips = animation->clipNames;
        // Asked first because units differ in their clips; one without this clip goes to the idle
        // clip below instead of keeping its last one.
        if (std::find(clips.begin(), clips.end(), clip) != clips.end()) {
            animation->Play(clip, kStart);
            Debuger::Log(animation->Name() + "|" + clip);
            continue;
        }
        const Transform* parent = animation->GetTransform().Parent();
        // Takes the parent's name up to its first underscore: "commander_12" is a commander,
        // "commander-1_a" is not. Without an underscore the whole name is compared.
        const bool is_commander = parent && parent->Name().substr(0, parent->Name().find('_')) == "commander";
        animation->Play(is_commander ? "idle_flag_4" : "idle_4", kStart);
    }
}

// Unlike SwitchAnim, this has no check and no idle state to fall back on: the name goes to every
// animator as it is.
void AnimationPreview::Switch3DAnim(const std::string& state) {
    for (const auto& animator : list3D)
        if (animator) animator->Play(state);
}

void EffectPlayHandle::Started() {
    if (next_btn) next_btn->onClick.Add({this, &EffectPlayHandle::PlayNextEffect});
    if (pre_btn) pre_btn->onClick.Add({this, &EffectPlayHandle::PlayPreEffect});
    // The effects must be loaded before Show(0), which does nothing with an empty list.
    for (SceneObject* effect : engine::Assets::LoadAll<SceneObject>(SkillPath))
        objs.emplace_back(effect);
    Show(0);
}

void EffectPlayHandle::Show(int number) {
    if (objs.empty()) return;
    const auto count = static_cast<int>(objs.size());
    // The count is added because the remainder of a negative number is negative in C++. With three
    // effects, -1 gives 2 and 3 gives 0. The number may be at most one round below zero, which the
    // two buttons keep to.
    index = (number + count) % count;
    // The old effect goes before the new one is made, so two are never shown together. On the
    // first call there is none yet.
    engine::Scene::DestroyNow(CurSkill.Get());
    const SceneObject* effect = objs[static_cast<size_t>(index)].Get();
    // The index has already moved, so the buttons get past an effect that is gone.
    if (!effect) return;
    CurSkill = engine::Scene::Instantiate(*effect);
    // The instance starts at its origin, unturned and in full size, whatever placement the asset
    // was saved with.
    CurSkill->GetTransform().SetLocalPosition({});
    CurSkill->GetTransform().SetLocalRotation({});
    CurSkill->GetTransform().SetLocalScale({1, 1, 1});
    if (skill_name) skill_name->text = "技能名字:" + effect->name;
}

// These names are how the fields and methods are reached from outside C++, so renaming a member
// must leave its text as it is.
void Describe(engine::Class<AnimationPreview>& c) {
    c.Base<engine::Component>()
        .Field("isChangeTex", &AnimationPreview::isChangeTex)
        .Field("isname", &AnimationPreview::isname)
        .Method("SwitchAnim", &AnimationPreview::SwitchAnim)
        .Method("Switch3DAnim", &AnimationPreview::Switch3DAnim);
}

void Describe(engine::Class<EffectPlayHandle>& c) {
    c.Base<engine::Component>()
        .Field("skill_name", &EffectPlayHandle::skill_name)
        .Field("next_btn", &EffectPlayHandle::next_btn)
        .Field("pre_btn", &EffectPlayHandle::pre_btn)
        .Field("SkillPath", &EffectPlayHandle::SkillPath)
        .Method("PlayNextEffect", &EffectPlayHandle::PlayNextEffect)
        .Method("PlayPreEffect", &EffectPlayHandle::PlayPreEffect);
    engine::Class<engine::CanvasButton>().Base<engine::Component>().Method("OnClick",
                                                                           &engine::CanvasButton::OnClick);
}

void DescribePreviews() {
    engine::DescribeTextMesh();
    engine::DescribeAll<AnimationPreview, EffectPlayHandle>();
}

}  // namespace game
