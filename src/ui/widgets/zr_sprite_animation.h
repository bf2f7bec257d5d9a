#pragma once

#include <limits>
#include <string>
#include <vector>

#include "platform/engine/asset.h"
#include "platform/engine/component.h"

namespace engine {
class SpriteRenderer;
}

namespace game {

struct SpriteArray {
    std::vector<engine::Ref<engine::Sprite>> sprites;
    bool loop = false;
    int fps = 0;
};

// Plays clips, picture by picture, on the sprite renderer of its object.
class ZRSpriteAnimation : public engine::Component {
  public:
    std::vector<std::string> clipNames;
    std::vector<SpriteArray> allSprites;  // clip i is called clipNames[i]
    std::string defaultClipName;

    // Starts at a part of the clip: 0.25 is a quarter in. An unknown name stops playing.
    void Play(const std::string& name, float normalized_time);
    const std::string& GetPlayingAnimation() const { return m_cur_anim_name; }  // empty when none plays
    float GetLength(const std::string& name) const;                             // seconds at normal speed
    float Speed() const { return m_speed; }
    void SetSpeed(float speed);

    void Created() override;
    void Update() override;

  private:
    const SpriteArray* Clip(const std::string& name) const;
    void SetRate();
    void Show();

    engine::Ref<engine::SpriteRenderer> m_sprite_renderer;
    std::string m_cur_anim_name;
    SpriteArray m_clip;  // the present or last one
    size_t m_sprite_index = 0;
    float m_speed = 1;
    int m_fps = 0;
    double m_next_frame_time = std::numeric_limits<double>::infinity();
};

}  // namespace game
