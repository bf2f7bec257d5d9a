#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"
#include "platform/engine/transform.h"

namespace game {

// A place that shows a reward: a hero, an item, a resource. All places take their objects from one pool,
// whose templates, one for each type, come with the client.
class ZRReward : public engine::Component {
  public:
    using Callback = engine::Function<void(engine::Transform*)>;

    Callback m_trans_callback;  // called with the new object
    Callback m_clk_callback;    // called when it is clicked
    float scale = 1;            // the touchable area is the object's size divided by this

    static void Init();
    // The natural size of a type; 100 by 100 when nothing is known of it.
    static engine::Vector2 GetRewardSizeByType(const std::string& type);

    void UpdateView(const std::string& reward_type, Callback trans_callback, Callback clk_callback);
    // Changes the icon of the object that is shown.
    void UpdateView(const std::string& icon_name);
    void OnHandleClick();

  private:
    void Clear();
    void Fit(engine::Transform& object, const std::string& reward_type);
    void MakeTouchable(engine::Transform& object, engine::Vector2 size) const;

    engine::Ref<engine::Transform> target;
    std::string last_reward_type;
};

}  // namespace game
