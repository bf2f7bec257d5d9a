#pragma once

#include <string_view>

#include "platform/engine/transform.h"

namespace game {

// Fills a plain list with copies of its original children. Copies are destroyed, not reused.
// The former pool of lists, for screens that still bring their own; ZRItemPool has taken its place.
class ListItemPool {
  public:
    void Init(engine::Transform* list_tran);
    // Hidden until the caller has filled it; none without an original of that name.
    engine::Transform* AddItem(std::string_view name);
    void ReturnItems();

  private:
    engine::Ref<engine::Transform> m_list_root;
    engine::Ref<engine::Transform> m_tmp_root;  // holds the originals
};

}  // namespace game
