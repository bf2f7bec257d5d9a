#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "devtools/overlays.h"
#include "platform/engine/camera.h"
#include "platform/engine/transform.h"
#include "ui/input/scene_camera.h"

namespace game {

// For the makers of the main city: shows the ways that its people walk as points in the scene, lets them be
// added, moved, joined and deleted with the pointer, and saves them. It stands beside the scene's camera.
class MainCityPersonPathEditTool : public DebugOverlay {
  public:
    engine::Ref<engine::Transform> point_list_root;
    engine::Ref<engine::SceneObject> point_template;  // its collider is on a child

    void Started() override;
    void DrawGui() override;

    void Load(const std::string& text);
    std::string Text() const;
    void Save() const;
    static std::string FilePath();

  private:
    using SceneObject = engine::SceneObject;
    using Point = engine::Ref<engine::Transform>;
    struct Edge {
        Point pos1, pos2;
    };

    void OnClick(SceneObject* object);
    void OnDoubleClick(SceneObject* object);
    void OnDrag(SceneObject* object, engine::Vector2 way);
    void OnScroll(SceneObject* object, float way);

    engine::Transform& AddPoint();
    void Select(engine::Transform* point);
    static engine::Transform* PointOf(const SceneObject* object);
    static bool IsConnecting();
    int NumberOf(const Point& point) const;  // from 1; 0 for none

    engine::Ref<engine::Camera> camera;
    engine::Ref<SceneCamera> m_touches;
    std::vector<Point> vec_pos_list;
    std::vector<Edge> m_edges;
    Point last_click_go;  // shown twice as large
};

}  // namespace game
