#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/engine/math.h"
#include "platform/engine/transform.h"

namespace game {

// Keeps copies of the templates below one parent, by name, and hands them out again after use. The first item
// of each name is the template: it is copied and never handed out itself.
class ZRItemPool {
  public:
    using Transform = engine::Transform;

    static constexpr int NO_INDEX = 100000;  // of an item without a place in its list

    // Starts anew with the parent's children.
    void Init(Transform* parent);
    Transform* GetParent() const { return m_parent_trans.Get(); }

    // Takes an item back. It is neither hidden nor moved; its name loses its parameters.
    void AddItem(Transform* tran, bool insert_from_head, int index);
    // Takes back a copy of the named template, whatever its user has called it since.
    void AddItemOf(std::string_view name, Transform* tran, bool insert_from_head, int index);
    void AddTemplateItem(Transform* tran);
    bool HasItem(std::string_view name) const;
    // A free item, if possible the one that was last returned under the index, else a new copy; at rest below
    // the parent and active. None when no item of that name was ever added.
    Transform* GetItem(std::string_view name, int index, bool active_all_children);
    // Makes an item that stays in use look as if it had just been handed out, without switching it off.
    static void Renew(Transform& item, const std::string& name);
    // Removes an item that is in use from the free ones.
    void Withdraw(const Transform* tran);

    // True unless this item was the last one returned under the index. Then its draw calls must be rebuilt.
    bool JudgeItemNeedForceDrawCall(int index, const Transform* trans) const;

    // Free items and templates.
    void SetOtherDeactive();
    // The same for a pool that will begin with the parent's children.
    static void HideTemplates(const Transform* parent);
    void SetOtherPosition(engine::Vector3 pos);
    // Destroys the free items.
    void ClearAllItem();

  private:
    using Items = std::vector<engine::Ref<Transform>>;

    Transform* TakeFree(Items& free, int index) const;
    // A copy of the list of free and cleared items and templates: callbacks of the items may change the pool.
    template <class Wanted>
    Items Others(Wanted wanted) const;

    std::map<std::string, Items, std::less<>> m_item_dict;
    std::map<std::string, engine::Ref<Transform>, std::less<>> m_item_template_dict;
    engine::Ref<Transform> m_parent_trans;
    std::unordered_map<int, engine::Ref<Transform>> m_item_index_dict;
    Items m_cleared;  // still there until the frame ends, and may be switched on again with their parent
};

}  // namespace game
