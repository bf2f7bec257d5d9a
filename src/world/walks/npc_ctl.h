#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/tween/tween.h"
#include "world/walks/path_block_node.h"

namespace game {

class ZRSpriteAnimation;

enum class WalkState { Edit = 0, Idle = 1, Walk = 2, Fly = 3, Sleep = 4, Special = 5, Click = 6, None = 99 };

// A small figure that walks from cell to cell. At the end of its path it fades out and is gone, or asks for
// another path.
class NpcCtl : public engine::Component {
  public:
    using Path = std::vector<PathBlockNode>;

    void WalkToTarget(Path path, float speed, bool restart, bool ignore_diagonal);
    // The new path that it asked for. When it is empty, the figure asks again after a second.
    void Restart(Path path);
    // Its last requests brought no path that leaves its cell.
    bool IsStuck() const { return m_vain_restarts >= 5; }
    void PutAt(const PathBlockNode& cell);

    void Started() override;
    void Update() override;
    void Destroyed() override {
        m_moving_tweener.Kill();
        StopFading();
    }

  private:
    void Follow(Path path);
    void MoveToNext();
    void MoveTo(const PathBlockNode& cell);
    void AskForPath();
    void FadeOut();
    void StopFading();
    void SetOpacity(float opacity);
    void CheckDirection(engine::Vector3 target);
    void SetAnimation();
    std::string GetAnimationPrefix() const;

    std::optional<PathBlockNode> m_last_grid;  // from which it asks for another path
    float m_speed = 0.5f;                      // units a second
    Path m_path;
    size_t m_next = 0;  // cell of the path
    WalkState m_state = WalkState::Idle;
    double m_walk_move_end_time = 0;
    engine::Tween m_moving_tweener;
    engine::Tween m_fading_tweener;
    int m_tran_direction = 0;  // the number of its clips; below 1 they are mirrored
    bool m_need_restart = false;
    bool m_ignore_diagonal = false;
    int m_vain_restarts = 0;
    engine::Ref<ZRSpriteAnimation> m_model_animator;
    engine::Ref<engine::Transform> pos_root;  // is turned to mirror the figure
};

}  // namespace game
