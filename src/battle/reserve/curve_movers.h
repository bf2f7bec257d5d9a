#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "battle/reserve/curve.h"
#include "platform/engine/component.h"

namespace game {

// A drive along a curve: speeds up, and slows down over the last part of the way. Moves at most once a frame.
class RTSBackCarCurve {
  public:
    using Vector3 = engine::Vector3;

    struct Pace {
        float max_speed;         // world units a second
        float accelerate_time;   // 0: at full speed at once
        float slowdown_percent;  // share of the way, at its end
    };
    RTSBackCarCurve(Vector3 from, Vector3 to, Vector3 mid, Pace pace, int precision);

    Vector3 CurrentPos();
    engine::Quaternion CurrentRotation();
    const std::vector<Vector3>& GetPointList() const { return m_point_list; }
    float RemainingDistance() const { return m_point_distance_list.back() - m_cur_distance; }
    int GetCurStep() const;  // the piece of the way that it is on
    void Update();

  private:
    void ChangeSpeed();

    Pace m_pace;
    double m_start_time;
    std::vector<Vector3> m_point_list;
    std::vector<float> m_point_distance_list;  // from the start to each point
    float m_slowdown_distance;
    float m_cur_speed = 0;
    float m_cur_distance = 0;
    Vector3 m_current_pos;
    engine::Quaternion m_current_rotation;
    int m_current_frame;
};

// Moves its object along a curve, tells so at the end, and is gone.
class CurveMover : public engine::Component {
  public:
    bool RotationInverse = false;  // looks back the way it came
    std::function<void()> FinishAction;

  protected:
    void Finish();
};

// A vehicle that backs up before it drives on. It turns at a limited speed.
class RTSBackCarCurveComponent : public CurveMover {
  public:
    void Init(engine::Vector3 from, engine::Vector3 to, engine::Vector3 mid, RTSBackCarCurve::Pace pace,
              float rotate_speed, int precision);
    const std::vector<engine::Vector3>& GetPointList() const;

    void Update() override;

  private:
    std::optional<RTSBackCarCurve> m_curve;
    float m_rotate_speed = 0;
};

// A shot that flies for a fixed time.
class RTSBattleCurveMgr : public CurveMover {
  public:
    void Init(engine::Vector3 from, engine::Vector3 to, engine::Vector3 mid, float duration, int precision);
    const std::vector<engine::Vector3>& GetPointList() const;

    void Update() override;

  private:
    std::optional<Curve> m_curve;
};

}  // namespace game
