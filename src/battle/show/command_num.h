#pragma once

#include "battle/show/parked_list.h"

#include "platform/engine/component.h"

namespace game {

class CommandNumMgr;

// The command points that a fallen structure gives, rising over it.
class CommandNum : public engine::Component {
  public:
    void Init(int command, engine::Transform* target);
    // Goes back to its manager by itself at the end.
    void DoMotion(float move_up, float duration, float fade_delay);

  private:
    engine::Ref<CommandNumMgr> m_mgr;
    engine::Ref<engine::Transform> m_num_lb;
};

// All numbers lie below its object. The first child there is not one of them.
class CommandNumMgr : public engine::Component {
  public:
    engine::Ref<engine::SceneObject> command_num_prefab;

    CommandNum* GetCommandNum();
    void FreeCommandNum(CommandNum* command_num);
    void Clear();

  private:
    ParkedList<CommandNum> m_unused_command_num_list;
};

}  // namespace game
