#include "world/map/zr_svr_map_util.h"

#include <limits>

#include "platform/system/error.h"
#include "resources/res_mgr.h"
#include "world/map/map_item_pool.h"

namespace game {
namespace {

MapItemPool& ServerModels() {
    static MapItemPool* pool = new MapItemPool;
    return *pool;
}

}  // namespace

void ZRSvrMapUtil::InitPrefabRoot(engine::Transform* root) {
    ServerModels().Init(root, 0, std::numeric_limits<int>::max());
}

void ZRSvrMapUtil::SetPrefab(engine::Transform* root_trans, const std::string& path,
                             const std::string& name) {
    if (!root_trans) return;
    auto show = [](engine::Transform* slot, const std::string& model) {
        engine::Transform* item = slot ? ServerModels().GetItem(model, true) : nullptr;
        if (!item) return;
        item->SetParent(slot);
        item->SetLocalPosition({});
    };
    engine::Transform* pool_parent = ServerModels().GetParent();
    if (!pool_parent)
        throw engine::ArgumentError("SetPrefab needs a place for its models: call InitPrefabRoot");
    engine::Transform* child = root_trans->GetChild(0);
    if (child && child->Name() == name) return;
    if (child) {
        ServerModels().AddItem(child, true, 0);
        child->SetParent(pool_parent);
        child->SetLocalPosition({});
    }
    if (name.empty()) return;
    if (ServerModels().HasItem(name)) {
        show(root_trans, name);
        return;
    }
    ResMgr::LoadPrefab(
        path + name,
        [show, name](const engine::Value& slot, engine::Transform* model) {
            // The first model of a name becomes the template of those that are shown.
            model->Owner().name = name;
            ServerModels().AddTempItem(model);
            ServerModels().AddItem(model, true, 0);
            show(slot.As<engine::Transform*>(), name);
        },
        root_trans, &pool_parent->Owner());
}

}  // namespace game
