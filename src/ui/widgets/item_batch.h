#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/function.h"
#include "platform/engine/transform.h"
#include "ui/lists/zr_item_pool.h"

namespace game {

// The items of a small list. Scripts add items; Show replaces the shown ones by them and returns the old
// objects to the pool.
class ItemBatch {
  public:
    using Transform = engine::Transform;
    // Fills an item's object with its data. The number is the item's place in the batch.
    using SetValue = engine::Function<void(Transform*, engine::Value, int)>;

    struct Item {
        int m_idx = 0;
        std::string m_name;  // of the template
        engine::Value m_data;
        SetValue m_set_value_func;
        engine::Ref<Transform> m_trans;  // while it is shown
    };

    void Add(const std::string& name, const engine::List& data_list, const SetValue& callback);
    void Clear() { m_pending.clear(); }

    // The templates are the content's children, the first of each name. With keeps_places an item gets the
    // object that was at its place before.
    void Show(Transform* content, bool keeps_places);
    // Hides templates and what is free.
    void HideOthers(const Transform* content);
    const std::vector<Item>& Shown() const { return m_shown; }

    // The test window fills lists by a description: "2:3" stands for three items of the second template.
    static std::string OneOfEach(const Transform* content);
    void AddTestItems(const Transform* content, const std::string& description, const SetValue& callback);

  private:
    std::vector<Item> m_pending;
    std::vector<Item> m_shown;
    std::unique_ptr<ZRItemPool> m_pool;
    int m_round = 0;
};

// Reads "1:2,3:4" as pairs of whole numbers. Malformed pairs are left out.
std::vector<std::pair<int, int>> ReadPairs(const std::string& text);
std::vector<std::string> SplitText(const std::string& text, char separator);

}  // namespace game
