#pragma once

#include <map>
#include <string>

#include "ui/lists/obj_instantian.h"

namespace game {

// Copies of several templates, by the templates' names. Those that are not in use stay active below the
// object that holds them: whether they are seen is its business.
class SceneObjectPool {
  public:
    void Init(engine::Transform* empty_root) { m_empty_root = empty_root; }
    void Clear();

    void Add(engine::SceneObject* original);  // the first of a name stays
    bool Check(const std::string& name) const { return m_ins_pool.contains(name); }
    void Destory(const std::string& name);  // with all its copies

    engine::Transform* Get(const std::string& name);
    // A copy is known by its name: one that was given another is not taken back.
    void Return(engine::Transform* copy);

  private:
    engine::Ref<engine::Transform> m_empty_root;
    std::map<std::string, ObjInstantian> m_ins_pool;
};

}  // namespace game
