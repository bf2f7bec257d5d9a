/*
 * Lends out copies of scene objects by name and takes them back for reuse. Init turns the first
 * child of each name into a hidden template and further ones into spares; GetItem prefers a spare
 * and otherwise clones the template, and AddItem settles a returned copy and keeps or destroys it.
 * The spare lists and m_waiting hold the same copies, so removals go through TakeLast to keep them
 * in step. Init must come before PoolDeleteCallbackRegister, which does nothing until the callback
 * exists.
 */
#include "world/map/map_item_pool.h"

#include <algorithm>

#include "core/bus/name_params.h"
#include "core/scene/scene_graph.h"
#include "core/scripts/script_mistake.h"
#include "platform/engine/motion.h"
#include "platform/engine/scene.h"
#include "platform/tween/tween.h"
#include "resources/asset_names.h"
#include "resources/res_mgr.h"
#include "ui/api/zrui.h"
#include "ui/widgets/restore_gray_color.h"

namespace game {

MapItemPool::~MapItemPool() {
    // The callbacks are withdrawn only while ResMgr is initialised. One that is left behind finds
    // its weak pointer expired and does nothing.
    if (!ResMgr::m_has_init) return;
    for (const std::string& pool_type : m_registered)
        ResMgr::RemoveDeleteCallback(pool_type, delete_obj_call_back);
}

void MapItemPool::Init(Transform* parent, int, int item_count) {
    // A negative count becomes 0 instead of a huge unsigned number; with 0, each returned copy
    // that is not a template is destroyed.
    m_item_count = static_cast<size_t>(std::max(item_count, 0));
    m_kinds.clear();
    m_waiting.clear();
    m_parent_trans = parent;
    if (parent) {
        // The loop needs a list of its own, since AddItem may destroy surplus children on the way.
        const std::vector<Transform*> children = parent->Children();
        for (Transform* child : children) {
            // The template has to be named first, so that AddItem recognises it and hides it. Of
            // the children "Tree", "tree" and "TREE", the first becomes the template and the other
            // two become spares.
            AddTempItem(child);
            AddItem(child, false, 0);
        }
    }
    // A second Init keeps the first callback, as it may already be registered with ResMgr and is
    // needed again to withdraw it.
    if (delete_obj_call_back) return;
    m_self = std::make_shared<MapItemPool*>(this);
    delete_obj_call_back = [self = std::weak_ptr(m_self)](const std::string& path) {
        if (auto pool = self.lock()) (*pool)->TransHasDestroyed(path);
    };
}

void MapItemPool::AddTempItem(Transform* tran) {
    if (!tran) return;
    Kind& kind = m_kinds[LowerCase(tran->Name())];
    if (!kind.original) kind.original = tran;
}

void MapItemPool::AddItem(Transform* tran, bool, int) {
    if (!tran) return;
    // The name is the key to the kind, so its parameters must go before the lookup, or the copy
    // would land under another kind.
    tran->Owner().name = Util::RemoveParamList(tran->Name());
    Kind& kind = m_kinds[LowerCase(tran->Name())];
    // Ends a march, other effects and greying before the item is reused.
    engine::Tween::Kill(tran);
    engine::Motion::Settle(tran->Owner());
    for (auto* tree : tran->Owner().GetAllBelow<RestoreGrayColor>(true))
        tree->Reset();
    // The template is only hidden, never put among the spares. A copy that already waits is
    // refused, or two callers could later receive the same object. With a count of 10, the copy
    // that finds ten spares waiting is destroyed. Spares are not hidden here; SetOtherDeactive or
    // SetOtherPosition takes them out of sight.
    if (kind.original == tran)
        tran->Owner().SetActive(false);
    else if (m_waiting.contains(tran))
        LogScriptMistake("MapItemPool: given back twice: " + tran->Name());
    else if (kind.spare.size() < m_item_count)
        kind.spare.push_back(*m_waiting.emplace(tran).first);
    else
        engine::Scene::Destroy(&tran->Owner());
}

// The list must not be empty. The reference is copied out before the pop, because m_waiting still
// needs it for the erase.
engine::Ref<engine::Transform> MapItemPool::TakeLast(std::vector<engine::Ref<Transform>>& spare) {
    const engine::Ref<Transform> item = spare.back();
    spare.pop_back();
    m_waiting.erase(item);
    return item;
}

bool MapItemPool::HasItem(std::string_view name) {
    auto found = m_kinds.find(LowerCase(name));
    if (found == m_kinds.end()) return false;
    auto& spare = found->second.spare;
    // Spares destroyed elsewhere are dropped from the end until a live one turns up. GetItem
    // relies on this: afterwards the last spare is live, or the list is empty and a true result
    // means the template is.
    while (!spare.empty() && Util::IsTransNull(spare.back().Get()))
        TakeLast(spare);
    return !spare.empty() || !Util::IsTransNull(found->second.original.Get());
}

engine::Transform* MapItemPool::GetItem(std::string_view name, bool active_all_children) {
    std::string key = LowerCase(name);
    if (!HasItem(key)) {
        LogScriptMistake("[Error, GetItem !m_item_dict.ContainsKey:" + key);
        return nullptr;
    }
    Kind& kind = m_kinds[key];
    Transform* item;
    if (kind.spare.empty()) {
        // The pool keeps no record of the new copy; it counts as one of the spares only once it
        // comes back through AddItem.
        item = &engine::Scene::Instantiate(kind.original->Owner())->GetTransform();
    } else {
        item = TakeLast(kind.spare).Get();
    }
    if (m_parent_trans) item->SetParent(m_parent_trans.Get());
    if (active_all_children)
        ZRUI::SetActive(true, item);
    else
        ZRUI::SetActiveSelf(true, item);
    // AddItem finds the kind by this name when the copy returns.
    item->Owner().name = name;
    // These are local values, so they are set after the parent. The rotation comes from the
    // template, whereas the scale becomes 1 whatever the template has.
    item->SetLocalPosition({});
    if (kind.original) item->SetLocalRotation(kind.original->LocalRotation());
    item->SetLocalScale({1, 1, 1});
    return item;
}

void MapItemPool::PoolDeleteCallbackRegister(std::string_view pool_type) {
    if (!delete_obj_call_back || std::ranges::find(m_registered, pool_type) != m_registered.end()) return;
    ResMgr::AddDeleteCallback(pool_type, delete_obj_call_back);
    // Remembered so that a second registration is ignored and the destructor can withdraw each
    // one.
    m_registered.emplace_back(pool_type);
}

void MapItemPool::TransHasDestroyed(std::string_view obj_path) {
    // The kind is the part after the last slash, so "map/Tree" gives "tree". Without a slash,
    // rfind returns npos, adding 1 wraps to 0, and the whole path is used.
    const auto kind = m_kinds.find(LowerCase(obj_path.substr(obj_path.rfind('/') + 1)));
    if (kind == m_kinds.end()) return;
    // The spares are forgotten, not destroyed, and leave m_waiting before their kind goes. GetItem
    // then fails for this name until a template is added again.
    while (!kind->second.spare.empty())
        TakeLast(kind->second.spare);
    m_kinds.erase(kind);
}

template <class Work>
void MapItemPool::ForEachWaiting(const Work& work) {
    // Spares and templates are collected first, so the work may change the kinds without upsetting
    // the loop. References that have become empty are skipped.
    std::vector<engine::Ref<Transform>> waiting;
    for (const auto& [name, kind] : m_kinds) {
        waiting.insert(waiting.end(), kind.spare.begin(), kind.spare.end());
        waiting.push_back(kind.original);
    }
    for (const auto& item : waiting)
        if (item) work(*item);
}

void MapItemPool::SetOtherDeactive() {
    ForEachWaiting([](Transform& item) { item.Owner().SetActive(false); });
}

void MapItemPool::SetOtherPosition(engine::Vector3 pos) {
    ForEachWaiting([&](Transform& item) { item.SetPosition(pos); });
}

void MapItemPool::ClearAllItem() {
    for (auto& [name, kind] : m_kinds) {
        // Copies in use and templates are left alone, so GetItem can still clone afterwards. A
        // spare that is already gone is just taken off the list.
        while (!kind.spare.empty())
            if (const engine::Ref<Transform> item = TakeLast(kind.spare))
                engine::Scene::Destroy(&item->Owner());
    }
}

}  // namespace game
