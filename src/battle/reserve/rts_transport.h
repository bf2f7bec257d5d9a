#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {
class Animator;
}

namespace game {

class AICharacterBase;

enum class EnumRTSTransportState { None = 0, SendTroop = 1, Retreat = 2 };
enum class EnumRTSTransportStage { None = 0, Go = 1, Stay = 2, Leave = 3 };

// A vehicle that brings troops to the field and comes back for them when they retreat.
class RTSTransport : public engine::Component {
  public:
    engine::Vector3 pos;
    std::vector<engine::Ref<AICharacterBase>> ai_list;  // who came with it
    engine::Ref<engine::SceneObject> effect_root;
    bool RetreatOver = false;  // they are all back

    // Drives in, tells that it has arrived, waits a moment and drives off.
    void SendTroop(std::function<void()> stay);
    // Comes back from wherever it is, and leaves when the retreat is over.
    void Retreat();
    void DelayTime(float seconds, std::function<void()> callback);

  private:
    void LoadTransportEffect();
    void TransportEnd();
    void Play(EnumRTSTransportStage stage);
    float LengthOf(EnumRTSTransportStage stage) const;
    void Leave();
    void WaitAndLeave();
    engine::Step WaitRetreatOver(std::function<void()> callback);

    EnumRTSTransportState m_state = EnumRTSTransportState::None;
    EnumRTSTransportStage m_stage = EnumRTSTransportStage::None;
    engine::Ref<engine::SceneObject> m_transport_go;
    engine::Ref<engine::Animator> m_animator;
};

}  // namespace game
