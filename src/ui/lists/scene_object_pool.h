#pragma once

#include <map>
#include <string>

#include "ui/lists/obj_instantian.h"

namespace game {

// Keeps copies of several templates, by the templates' names. Returned copies stay active below the holding
// object; hide that object to hide them.
//
// For screens that show copies of several models; the client has none yet.
class SceneObjectPool {
  public:
    void Init(engine::Transform* empty_root) { m_empty_root = empty_root; }
    void Clear();

    void Add(engine::SceneObject* original);  // the first of a name stays
    bool Check(const std::string& name) const { return m_ins_pool.contains(name); }
    void Destory(const std::string& name);  // with all its copies

    engine::Transform* Get(const std::string& name);
    // Copies are identified by name: a renamed one is not taken back.
    void Return(engine::Transform* copy);

  private:
    engine::Ref<engine::Transform> m_empty_root;
    std::map<std::string, ObjInstantian> m_ins_pool;
};

}  // namespace game
