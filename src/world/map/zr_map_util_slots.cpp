// Slots: places in the scene that show one model each.
#include <memory>

#include "platform/engine/last_asked.h"
#include "platform/engine/scene.h"
#include "resources/asset_names.h"
#include "world/map/zr_map_util.h"

namespace game {
namespace {

using engine::Transform;

constexpr const char* kPool = "Prefab";
constexpr const char* kActionPath = "UI/Scene/WorldMap/PrefabAction/";
constexpr const char* kWildPath = "UI/Scene/WorldMap/PrefabWild/";
constexpr const char* kAnimPath = "UI/Scene/WorldMap/PrefabAnim/";

// A slot shows what it was asked for last, however late an earlier model comes.
engine::LastAsked::Ticket AskFor(const Transform& slot) {
    return engine::LastAsked::For(&slot, "model");
}

// Puts the default model into the slot, for good: a model that is still being fetched is no longer wanted.
Transform* ShowDefault(Transform& slot, const std::string& folder, const std::string& name) {
    engine::Object* original = name.empty() ? nullptr : ResMgr::GetPrefab(folder + name, nullptr, "");
    engine::SceneObject* model =
        original ? ZRMapUtil::AddChild(&slot.Owner(), original, folder + name) : nullptr;
    if (!model) return nullptr;
    AskFor(slot);
    model->name = name;
    return &model->GetTransform();
}

}  // namespace

// Takes a model out of its slot at once; the object itself lasts until the end of the frame.
void ZRMapUtil::Leave(Transform* child) {
    if (!child) return;
    child->SetParent(s_state->prefab_root.Get());
    child->SetLocalPosition({});
    engine::Scene::Destroy(&child->Owner());
}

void ZRMapUtil::SetActionPrefab(Transform* root_trans, const std::string& name,
                                const ModelHandler& loaded_func, const std::string& default_name) {
    SetPrefab(FindTarget(root_trans), kActionPath, name, loaded_func, default_name);
}

void ZRMapUtil::SetWildPrefab(Transform* root_trans, const std::string& name, const ModelHandler& loaded_func,
                              const Path& path) {
    SetPrefab(FindTarget(root_trans, path), kWildPath, name, loaded_func, "");
}

void ZRMapUtil::SetAnimPrefab(Transform* root_trans, const std::string& name, const ModelHandler& loaded_func,
                              const Path& path) {
    SetPrefab(FindTarget(root_trans, path), kAnimPath, name, loaded_func, "");
}

void ZRMapUtil::SetPrefab(Transform* slot, const std::string& folder, const std::string& name,
                          const ModelHandler& loaded_func, const std::string& default_name) {
    if (!slot) return;
    auto ticket = AskFor(*slot);
    Transform* child = slot->GetChild(0);
    if (child && child->Name() == name) {
        loaded_func(child);
        return;
    }
    Leave(child);
    if (name.empty()) return;
    const auto has_come = std::make_shared<bool>(false);
    ResMgr::LoadPrefab(
        folder + name,
        [loaded_func, name, ticket, has_come](const engine::Value&, Transform* model) {
            if (!ticket) return Leave(model);
            *has_come = true;
            // Templates may be called otherwise, and the slot would not know its model again.
            model->Owner().name = name;
            loaded_func(model);
        },
        slot, &slot->Owner());
    if (*has_come) return;
    if (Transform* model = ShowDefault(*slot, folder, default_name)) loaded_func(model);
}

void ZRMapUtil::GetPrefab(Transform* root_trans, const std::string& name,
                          const ResMgr::ObjectHandler& load_func, const std::string& assets_name,
                          const std::string& default_name) {
    if (!FindTarget(root_trans)) return;
    auto ticket = AskFor(*root_trans);
    Leave(root_trans->GetChild(0));
    const auto has_come = std::make_shared<bool>(false);
    ObjectPoolPro* pool = ResMgr::Pool(POOL_TYPE::Prefab);
    if (!pool) return;
    ResMgr::Load(
        POOL_TYPE::Prefab, pool->PackageName(), LowerCase(kWildPath + name),
        [load_func, ticket, has_come](engine::Object* original) {
            if (!ticket) return;
            *has_come = true;
            load_func(original);
        },
        true, assets_name);
    if (!*has_come) ShowDefault(*root_trans, kWildPath, default_name);
}

engine::SceneObject* ZRMapUtil::AddChild(SceneObject* parent, engine::Object* obj, const std::string& path) {
    return ResMgr::AddChild(kPool, path, parent, obj);
}

engine::SceneObject* ZRMapUtil::AddWildChild(SceneObject* parent, engine::Object* obj,
                                             const std::string& name) {
    return AddChild(parent, obj, kWildPath + name);
}

}  // namespace game
