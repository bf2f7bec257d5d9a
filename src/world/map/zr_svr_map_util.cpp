/*
 * Keeps one pooled model in each slot of a server map. A request sends the slot's present model
 * back to the pool, then shows the wanted one from the pool, or loads it first if the pool has
 * none of that name. InitPrefabRoot has to run before SetPrefab, which throws while the pool has
 * no parent.
 */
#include "world/map/zr_svr_map_util.h"

#include <limits>

#include "core/bus/session.h"
#include "core/scripts/script_mistake.h"
#include "platform/engine/last_asked.h"
#include "platform/system/error.h"
#include "resources/res_mgr.h"
#include "world/map/map_item_pool.h"

namespace game {
namespace {

SessionPart<MapItemPool> s_models;

}  // namespace

void ZRSvrMapUtil::InitPrefabRoot(engine::Transform* root) {
    s_models->Init(root, 0, std::numeric_limits<int>::max());
}

void ZRSvrMapUtil::SetPrefab(engine::Transform* root_trans, const std::string& path,
                             const std::string& name) {
    if (!root_trans) return LogScriptMistake("get trans null:" + name);
    auto show = [](engine::Transform* slot, const std::string& model) {
        engine::Transform* item = slot ? s_models->GetItem(model, true) : nullptr;
        if (!item) return;
        item->SetParent(slot);
        item->SetLocalPosition({});
    };
    engine::Transform* pool_parent = s_models->GetParent();
    if (!pool_parent)
        throw engine::ArgumentError("SetPrefab needs a place for its models: call InitPrefabRoot");
    // Taken before the early returns, so that asking for an empty name also outdates a load still
    // under way, which would otherwise fill the slot later.
    auto ticket = engine::LastAsked::For(root_trans, "model");
    engine::Transform* child = root_trans->GetChild(0);
    if (child && child->Name() == name) return;
    if (child) {
        s_models->AddItem(child, true, 0);
        child->SetParent(pool_parent);
        child->SetLocalPosition({});
    }
    if (name.empty()) return;
    if (s_models->HasItem(name)) {
        show(root_trans, name);
        return;
    }
    ResMgr::LoadPrefab(
        path + name,
        [show, name, ticket](const engine::Value& slot, engine::Transform* model) {
            // The first model of a name becomes the template of those that are shown.
            model->Owner().name = name;
            s_models->AddTempItem(model);
            s_models->AddItem(model, true, 0);
            // A model that comes too late has still gone into the pool above; only showing it is
            // dropped.
            if (ticket) show(slot.As<engine::Transform*>(), name);
        },
        root_trans, &pool_parent->Owner());
}

}  // namespace game
