/*
 * Draws a route as a line with a mark at each end, and lets it appear and vanish. Created collects
 * the line, the texture animation and the marks, and the setters pass over what was not found. A
 * fade is a tween that sets the alpha through SetRenderersColor; Show, Hide and a new fade end the
 * kept tween first, so that no two work against each other. m_hiding is true from the start of a
 * fade-out, not just from its end, and decides whether a new fade has anything to do.
 */
#include "battle/show/rts_battle_path.h"

#include "audio_fx/motion/texture_offset_animation.h"
#include "core/scripts/script_mistake.h"
#include "platform/engine/scene_object.h"

namespace game {

using engine::Color;
using engine::Vector3;

namespace {

constexpr float kCornerCut = 0.05f;  // of the way before and after a corner

template <class T>
T* Choose(const std::vector<engine::Ref<T>>& list, int index) {
    if (index >= 0 && static_cast<size_t>(index) < list.size()) return list[static_cast<size_t>(index)].Get();
    LogScriptMistake("a battle path has no picture " + std::to_string(index));
    return nullptr;
}

}  // namespace

void RTSBattlePath::Created() {
    m_line_renderer = Owner().Get<engine::LineRenderer>();
    m_tex_off_anim = Owner().Get<TextureOffsetAnimation>();
    m_start = FindMark("start_point");
    m_end = FindMark("end_point");
    // The width set on the renderer at the start is the measure for the tiling in SetPathWidth.
    if (m_line_renderer) m_init_width_mul = m_line_renderer->widthMultiplier;
}

RTSBattlePath::Mark RTSBattlePath::FindMark(const char* name) const {
    engine::Transform* found = GetTransform().Find(name);
    return {found, found ? found->Owner().Get<engine::SpriteRenderer>() : nullptr};
}

void RTSBattlePath::SetWayPoint(const std::vector<Vector3>& waypoints) {
    if (!m_line_renderer) return;
    std::vector<Vector3> line;
    // Each stretch gives two points, drawn in by a twentieth at a corner, and the line runs
    // straight from one stretch to the next. (0,0,0), (10,0,0), (10,0,10) become (0,0,0),
    // (9.5,0,0), (10,0,0.5), (10,0,10). The route's own ends stay exact.
    for (size_t i = 0; i + 1 < waypoints.size(); ++i) {
        const Vector3 from = waypoints[i];
        const Vector3 to = waypoints[i + 1];
        line.push_back(i == 0 ? from : Vector3::Lerp(from, to, kCornerCut));
        line.push_back(i + 2 == waypoints.size() ? to : Vector3::Lerp(from, to, 1 - kCornerCut));
    }
    // A single point gives a line of two equal points, so that both marks land on it.
    if (waypoints.size() == 1) line.assign(2, waypoints.front());
    // Marks are placed only while they are set visible, so SetStartEndPointVisible(true) has to
    // come before this call if they are to stand at the new ends.
    if (!line.empty() && m_start_end_point_visible) {
        if (m_start.transform) m_start.transform->SetPosition(line.front());
        if (m_end.transform) m_end.transform->SetPosition(line.back());
    }
    m_line_renderer->positions = std::move(line);
}

void RTSBattlePath::SetRenderersColor(Color color) {
    if (m_line_renderer) {
        // The line keeps its own colour and takes over the alpha alone, so a fade does not undo
        // SetPathColor. The marks take the whole colour.
        Color own = m_line_renderer->startColor;
        own.a = color.a;
        SetPathColor(own);
    }
    for (const Mark& mark : {m_start, m_end})
        if (mark.renderer) mark.renderer->color = color;
}

void RTSBattlePath::SetPathColor(Color color) {
    if (m_line_renderer) m_line_renderer->startColor = m_line_renderer->endColor = color;
}

void RTSBattlePath::SetPathTexture(int index) {
    engine::Texture* texture = Choose(m_texture_list, index);
    if (!texture || !m_line_renderer) return;
    // The block is read, changed and written back, so that its other values are kept.
    engine::MaterialPropertyBlock block = m_line_renderer->GetPropertyBlock();
    block.Set("_MainTex", texture);
    m_line_renderer->SetPropertyBlock(block);
}

void RTSBattlePath::SetStartEndPointTexture(int index) {
    engine::Sprite* start = Choose(m_start_point_texture_list, index);
    engine::Sprite* end = Choose(m_end_point_texture_list, index);
    // Both pictures must be found, or neither mark changes.
    if (!start || !end) return;
    if (m_start.renderer) m_start.renderer->sprite = start;
    if (m_end.renderer) m_end.renderer->sprite = end;
}

// A thinner line repeats its texture more often, so that the picture keeps its shape.
void RTSBattlePath::SetPathWidth(float width) {
    if (m_line_renderer) m_line_renderer->widthMultiplier = width;
    // With a starting width of 1, a width of 0.5 doubles the tiling. A width of 0 cannot be
    // divided by and leaves the tiling as it was.
    if (m_tex_off_anim && width != 0) m_tex_off_anim->SetTilingXMultiplier(m_init_width_mul / width);
}

void RTSBattlePath::SetStartEndPointVisible(bool visible) {
    m_start_end_point_visible = visible;
    for (const Mark& mark : {m_start, m_end})
        if (mark.transform) mark.transform->Owner().SetActive(visible);
}

void RTSBattlePath::Show() {
    m_alpha_tween.Kill();
    m_hiding = false;
    Owner().SetActive(true);
    SetRenderersColor(Color::White());
}

void RTSBattlePath::Hide() {
    m_alpha_tween.Kill();
    m_hiding = true;
    Owner().SetActive(false);
}

engine::Tween RTSBattlePath::Fade(float from, float to, float seconds, engine::Ease ease) {
    // The tween may outlive the path, so its setter holds a Ref and checks it at each step.
    const auto set = [path = engine::Ref<RTSBattlePath>(this)](Color color) {
        if (path) path->SetRenderersColor(color);
    };
    return engine::Tween::FromTo<Color>({1, 1, 1, from}, {1, 1, 1, to}, set, seconds)
        .SetEase(ease)
        .SetTarget(this);
}

void RTSBattlePath::FadeIn(float seconds, float end_alpha, engine::Ease ease) {
    // A path that is shown, or was never hidden, is left as it is.
    if (!m_hiding) return;
    Show();
    m_alpha_tween = Fade(0, end_alpha, seconds, ease);
}

void RTSBattlePath::FadeOut(float seconds, float end_alpha, engine::Ease ease) {
    if (m_hiding) return;
    // Set before the tween ends, so that a FadeIn in the middle of it is let through and turns the
    // path round. Hide switches the object off at the end, whatever end_alpha is.
    m_hiding = true;
    m_alpha_tween.Kill();
    m_alpha_tween = Fade(1, end_alpha, seconds, ease).OnComplete({this, &RTSBattlePath::Hide});
}

}  // namespace game
