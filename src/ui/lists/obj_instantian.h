#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/engine/scene_object.h"

namespace game {

// Hands out copies of one object below one parent, and reuses those that are returned. It can also lay out
// copies in rows, and rows of several kinds below each other.
class ObjInstantian {
  public:
    struct Item {
        std::string m_name;
        int m_height = 0;
        int m_width = 0;
        int m_line_num = 1;  // items in a row
    };
    using Transforms = std::vector<engine::Transform*>;

    // A template that is a child of the parent is removed from it.
    void Init(engine::Transform* parent, engine::SceneObject* original, float height, float width,
              int per_row);
    // The parent's children become the items, the first one also the template.
    void Init(engine::Transform* parent, float height, float width, int per_row, bool force_bounds);
    void Init(engine::Transform* parent, std::vector<Item> kinds);

    engine::Transform* AddItem();
    void ReturnItem(engine::Transform* item, bool active_state);
    void ReturnAllItem();
    int GetItemCount() const { return static_cast<int>(create_item_list.size()); }
    void DeleteItem(engine::Transform* item);
    void DestoryAllItem();  // all but the first, which is returned
    void Clear();

    void Instantiate(int count, Transforms& result, bool re_pos);
    Transforms Instantiate(int count, bool re_pos);
    void GopInstantiate(int count, Transforms& result, int kind, bool is_first_line, int top_gap);

    const std::vector<engine::Ref<engine::Transform>>& Items() const { return create_item_list; }

  private:
    using References = std::vector<engine::Ref<engine::Transform>>;

    engine::Transform* Make();
    void Place(engine::Transform& item, const std::string& name, engine::Vector3 position);

    engine::Ref<engine::Transform> cur_parent;
    engine::Ref<engine::SceneObject> instantiate_obj;
    float create_item_height = 0;
    float create_item_weight = 0;
    float create_item_line_num = 1;
    std::string create_item_name;
    References create_item_list;
    std::vector<bool> item_in_use_list;

    std::vector<Item> m_item_list;
    std::map<int, References> m_has_create_trans_dict;
    std::map<int, References> m_has_used_trans_dict;
    float m_insert_position_y = 0;
    float m_last_trans_height = 0;
};

}  // namespace game
