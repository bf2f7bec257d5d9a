// Slots: places in the scene that show one model each.
#include "platform/engine/last_asked.h"
#include "platform/engine/scene.h"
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
    if (!FindTarget(root_trans)) return;
    AskFor(*root_trans);
    Transform* child = root_trans->GetChild(0);
    if (child && child->Name() == name) {
        loaded_func(child);
        return;
    }
    Leave(child);
    if (name.empty()) return;
    for (const std::string& wanted : {name, default_name}) {
        if (wanted.empty()) return;
        std::string path = kActionPath + wanted;
        engine::Object* original = ResMgr::GetPrefab(path, nullptr, "");
        if (!original) continue;
        SceneObject* model = AddChild(&root_trans->Owner(), original, path);
        if (!model) return;
        model->name = wanted;
        loaded_func(&model->GetTransform());
        return;
    }
}

void ZRMapUtil::SetWildPrefab(Transform* root_trans, const std::string& name, const ModelHandler& loaded_func,
                              const Path& path) {
    SetPrefab(FindTarget(root_trans, path), kWildPath + name, name, loaded_func);
}

void ZRMapUtil::SetAnimPrefab(Transform* root_trans, const std::string& name, const ModelHandler& loaded_func,
                              const Path& path) {
    SetPrefab(FindTarget(root_trans, path), kAnimPath + name, name, loaded_func);
}

void ZRMapUtil::SetPrefab(Transform* slot, const std::string& path, const std::string& name,
                          const ModelHandler& loaded_func) {
    if (!slot) return;
    auto ticket = AskFor(*slot);
    Transform* child = slot->GetChild(0);
    if (child && child->Name() == name) {
        loaded_func(child);
        return;
    }
    Leave(child);
    if (name.empty()) return;
    ResMgr::LoadPrefab(
        path,
        [loaded_func, name, ticket](const engine::Value&, Transform* model) {
            if (!ticket) return Leave(model);
            // Templates may be called otherwise, and the slot would not know its model again.
            model->Owner().name = name;
            loaded_func(model);
        },
        slot, &slot->Owner());
}

void ZRMapUtil::GetPrefab(Transform* root_trans, const std::string& name,
                          const ResMgr::ObjectHandler& load_func, const std::string& assets_name,
                          const std::string& default_name) {
    if (!FindTarget(root_trans)) return;
    AskFor(*root_trans);
    Leave(root_trans->GetChild(0));
    if (ResMgr::GetPrefab(kWildPath + name, load_func, assets_name) || default_name.empty()) return;
    if (engine::Object* original = ResMgr::GetPrefab(kWildPath + default_name, nullptr, ""))
        AddWildChild(&root_trans->Owner(), original, default_name);
}

engine::SceneObject* ZRMapUtil::AddChild(SceneObject* parent, engine::Object* obj, const std::string& path) {
    return ResMgr::AddChild(kPool, path, parent, obj);
}

engine::SceneObject* ZRMapUtil::AddWildChild(SceneObject* parent, engine::Object* obj,
                                             const std::string& name) {
    return AddChild(parent, obj, kWildPath + name);
}

}  // namespace game
