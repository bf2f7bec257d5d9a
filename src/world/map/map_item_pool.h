#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "platform/engine/function.h"
#include "platform/engine/transform.h"

namespace game {

// Copies of a few kinds of things that the world map shows again and again. A kind is an object's name
// without regard to letter case; the first object of a name is its template, which stays hidden.
class MapItemPool {
  public:
    using Transform = engine::Transform;

    MapItemPool() = default;
    ~MapItemPool();
    MapItemPool(const MapItemPool&) = delete;
    MapItemPool& operator=(const MapItemPool&) = delete;

    // Takes the children of the parent as templates and first copies. `item_count` is how many copies of a
    // kind wait for their next use.
    void Init(Transform* parent, int item_type_count, int item_count);

    void AddTempItem(Transform* tran);
    // Gives a copy back. Parameters in its name go.
    void AddItem(Transform* tran, bool insert_from_head, int index);
    bool HasItem(std::string_view name);
    Transform* GetItem(std::string_view name, bool active_all_children);
    Transform* GetParent() const { return m_parent_trans.Get(); }

    // Forgets the kinds whose assets that pool of the resources deletes.
    void PoolDeleteCallbackRegister(std::string_view pool_type);
    void TransHasDestroyed(std::string_view obj_path);

    // Always: no copy is tied to an index.
    bool JudgeItemNeedForceDrawCall(int index, const Transform* trans) const { return true; }
    void SetOtherDeactive();
    void SetOtherPosition(engine::Vector3 pos);
    void ClearAllItem();  // all copies that wait; the kinds stay

  private:
    struct Kind {
        engine::Ref<Transform> original;
        std::vector<engine::Ref<Transform>> spare;
    };
    template <class Work>
    void ForEachWaiting(const Work& work);
    engine::Ref<Transform> TakeLast(std::vector<engine::Ref<Transform>>& spare);

    std::map<std::string, Kind, std::less<>> m_kinds;
    std::unordered_set<engine::Ref<Transform>> m_waiting;  // the spare ones of all kinds
    engine::Ref<Transform> m_parent_trans;
    size_t m_item_count = 10;
    std::shared_ptr<MapItemPool*> m_self;  // for callbacks that may outlive the pool
    engine::Function<void(std::string)> delete_obj_call_back;
    std::vector<std::string> m_registered;
};

}  // namespace game
