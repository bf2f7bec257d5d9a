/*
 * Keeps one ObjInstantian for each template name, all of them below the root given to Init, which
 * has to come before Add. Get and Return find it by the copy's name.
 */
#include "ui/lists/scene_object_pool.h"

namespace game {

void SceneObjectPool::Clear() {
    for (auto& [name, copies] : m_ins_pool)
        copies.Clear();
    m_ins_pool.clear();
    m_empty_root = nullptr;
}

void SceneObjectPool::Add(engine::SceneObject* original) {
    if (!original || !m_empty_root || Check(original->name)) return;
    // The sizes are 0 because copies are handed out singly and never laid out in a grid.
    m_ins_pool[original->name].Init(m_empty_root.Get(), original, 0, 0, 1);
}

void SceneObjectPool::Destory(const std::string& name) {
    const auto copies = m_ins_pool.find(name);
    if (copies == m_ins_pool.end()) return;
    copies->second.Clear();
    m_ins_pool.erase(copies);
}

engine::Transform* SceneObjectPool::Get(const std::string& name) {
    const auto copies = m_ins_pool.find(name);
    return copies == m_ins_pool.end() ? nullptr : copies->second.AddItem();
}

void SceneObjectPool::Return(engine::Transform* copy) {
    const auto copies = copy ? m_ins_pool.find(copy->Name()) : m_ins_pool.end();
    if (copies == m_ins_pool.end()) return;
    // Returning also restores the parent, so the position is reset after it.
    copies->second.ReturnItem(copy, true);
    copy->SetLocalPosition({});
}

}  // namespace game
