/*
 * Fills a plain list by copying hidden originals that were once its own children. Init has to come
 * first: it moves the children to a hidden root beside the list, from which AddItem copies them
 * back by name. ReturnItems then destroys what lies in the list and leaves the originals for the
 * next filling, as they are no longer below it.
 */
#include "ui/lists/list_item_pool.h"

#include <vector>

#include "core/logs/debuger.h"
#include "core/scene/scene_graph.h"
#include "platform/engine/scene.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Transform;

void ListItemPool::Init(Transform* list_tran) {
    if (!list_tran) return Debuger::LogError("Empty tran!!!");
    m_list_root = list_tran;
    m_tmp_root = &engine::SceneObject::Create(list_tran->Name() + "_list_item_pool", list_tran->Parent())
                      ->GetTransform();
    // SetParent changes the child list, so the walk goes over a copy of it.
    for (Transform* child : std::vector<Transform*>(list_tran->Children()))
        child->SetParent(m_tmp_root.Get());
    Util::SetActive(m_tmp_root.Get(), false);
}

Transform* ListItemPool::AddItem(std::string_view name) {
    if (m_tmp_root) Util::SetActive(m_tmp_root.Get(), false);
    engine::Ref<Transform> last;
    // Callbacks of a new copy may destroy the list.
    for (int i = 0; m_list_root && m_tmp_root && i < m_tmp_root->ChildCount(); ++i) {
        const Transform* original = m_tmp_root->GetChild(i);
        if (original->Name() != name) continue;
        last = &engine::Scene::Instantiate(original->Owner(), m_list_root.Get())->GetTransform();
        if (!last) continue;
        last->SetLocalScale({1, 1, 1});
        last->SetLocalRotation({});
        Util::SetActive(last.Get(), false);
    }
    return last.Get();
}

void ListItemPool::ReturnItems() {
    if (m_list_root) ZRUI::DestroyAllChilds(m_list_root.Get());
}

}  // namespace game
