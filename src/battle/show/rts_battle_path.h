#pragma once

#include <vector>

#include "platform/drawing/line_renderer.h"
#include "platform/engine/component.h"
#include "platform/tween/tween.h"

namespace game {

class TextureOffsetAnimation;

enum class EnumRTSBattlePathColor { Self = 0, OnDrag = 1, Enemy = 2, Alert = 3 };

// A route on the field: a line through its points, its corners cut, with a mark at each end.
class RTSBattlePath : public engine::Component {
  public:
    std::vector<engine::Ref<engine::Texture>> m_texture_list;
    std::vector<engine::Ref<engine::Sprite>> m_start_point_texture_list;
    std::vector<engine::Ref<engine::Sprite>> m_end_point_texture_list;

    void SetWayPoint(const std::vector<engine::Vector3>& waypoints);
    void SetPathColor(engine::Color color);
    // By position in the lists; others than those are logged and change nothing.
    void SetPathTexture(int index);
    void SetStartEndPointTexture(int index);
    void SetPathWidth(float width);
    void SetStartEndPointVisible(bool visible);

    void Show();
    void Hide();
    void FadeIn(float seconds, float end_alpha, engine::Ease ease);
    void FadeOut(float seconds, float end_alpha, engine::Ease ease);

    void Created() override;

  private:
    struct Mark {
        engine::Ref<engine::Transform> transform;
        engine::Ref<engine::SpriteRenderer> renderer;
    };
    Mark FindMark(const char* name) const;
    void SetRenderersColor(engine::Color color);
    engine::Tween Fade(float from, float to, float seconds, engine::Ease ease);

    engine::Ref<engine::LineRenderer> m_line_renderer;
    engine::Ref<TextureOffsetAnimation> m_tex_off_anim;
    Mark m_start, m_end;
    float m_init_width_mul = 1;
    bool m_start_end_point_visible = false;
    bool m_hiding = false;  // or hidden
    engine::Tween m_alpha_tween;
};

}  // namespace game
