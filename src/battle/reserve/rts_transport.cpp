/*
 * Runs a vehicle through the stages Go, Stay and Leave, each step timed by a delayed call of the
 * clip's length. SendTroop plays them through once; Retreat breaks into that run or starts a new
 * one, and then holds the vehicle at Stay until RetreatOver is set. The pair of state and stage
 * tells Retreat which case it has, and TransportEnd clears both.
 */
#include "battle/reserve/rts_transport.h"

#include "battle/field/astar_map.h"
#include "battle/show/rts_effect_mgr.h"
#include "core/scene/scene_effects.h"
#include "platform/engine/animator.h"
#include "platform/engine/scene_object.h"

namespace game {

using Stage = EnumRTSTransportStage;

namespace {

constexpr float SendTroopStayTime = 1;
constexpr const char* kAnimations[] = {"", "In", "Idle", "Out"};  // by stage
constexpr const char* kSpeed = "speed";

// The table is indexed by the enum's value, so its order must follow the stages: Leave is 3 and
// gives "Out".
const char* AnimationOf(Stage stage) {
    return kAnimations[static_cast<int>(stage)];
}

}  // namespace

void RTSTransport::LoadTransportEffect() {
    // The model may arrive after this transport is gone. The Ref notices that, and the model is
    // given back at once instead of being left in the scene.
    const auto take = [self = engine::Ref<RTSTransport>(this)](engine::Transform* model) {
        if (!self) return RTSEffectMgr::DestoryEffect(&model->Owner());
        model->SetPosition(self->pos);
        model->SetRotation(engine::Quaternion::LookRotation(AStarMap::Origin - self->pos));
        self->m_transport_go = &model->Owner();
        self->m_animator = model->Owner().GetBelow<engine::Animator>();
    };
    RTSEffectMgr::GetEffect("lay_troop_effect", effect_root.Get(), false, take);
}

void RTSTransport::Play(Stage stage) {
    m_stage = stage;
    if (m_animator) m_animator->Play(AnimationOf(stage));
}

float RTSTransport::LengthOf(Stage stage) const {
    return m_animator ? Util::GetAnimationClipLength(m_animator.Get(), AnimationOf(stage), "") : 0;
}

void RTSTransport::DelayTime(float seconds, std::function<void()> callback) {
    CallLater("DelayTime", seconds, std::move(callback));
}

void RTSTransport::SendTroop(std::function<void()> stay) {
    m_state = EnumRTSTransportState::SendTroop;
    LoadTransportEffect();
    Play(Stage::Go);
    DelayTime(LengthOf(Stage::Go), [this, stay = std::move(stay)] {
        Play(Stage::Stay);
        // Scheduled before stay runs, so that a Retreat called from stay finds this departure
        // pending and can cancel it.
        DelayTime(SendTroopStayTime, [this] { Leave(); });
        if (stay) stay();
    });
}

void RTSTransport::Leave() {
    Play(Stage::Leave);
    DelayTime(LengthOf(Stage::Leave), [this] { TransportEnd(); });
}

void RTSTransport::WaitAndLeave() {
    Run(WaitRetreatOver([this] { Leave(); }));
}

// The callback is taken by value so that it lives in the coroutine while frames pass.
engine::Step RTSTransport::WaitRetreatOver(std::function<void()> callback) {
    while (!RetreatOver)
        co_await engine::NextFrame{};
    callback();
}

void RTSTransport::Retreat() {
    if (m_state == EnumRTSTransportState::None) {
        if (m_stage != Stage::None) return;  // is on its way back already
        LoadTransportEffect();
        Play(Stage::Go);
        DelayTime(LengthOf(Stage::Go), [this] {
            Play(Stage::Stay);
            WaitAndLeave();
        });
        return;
    }
    // Drops the pending arrival or departure and any running wait; otherwise the old schedule
    // would go on beside the new one.
    CancelCalls();
    StopAllSteps();
    if (m_stage == Stage::Stay) WaitAndLeave();
    if (m_stage != Stage::Go && m_stage != Stage::Leave) return;

    // Plays backwards what it has played of this stage.
    const float played = m_animator ? m_animator->NormalizedTime() : 0;
    if (m_animator) m_animator->SetFloat(kSpeed, -1);
    const bool is_leaving = m_stage == Stage::Leave;
    // Going back takes as long as was played: a quarter of a 4 second clip needs 1 second. A
    // reversed Go ends the trip, while a reversed Leave brings the vehicle back to wait.
    DelayTime(LengthOf(m_stage) * played, [this, is_leaving] {
        if (!is_leaving) {
            TransportEnd();
            return;
        }
        // Speed must be positive again before Stay is played, or that clip would run backwards
        // too.
        if (m_animator) m_animator->SetFloat(kSpeed, 1);
        Play(Stage::Stay);
        WaitAndLeave();
    });
}

void RTSTransport::TransportEnd() {
    // A reversed Go arrives here with the speed still at -1.
    if (m_animator) m_animator->SetFloat(kSpeed, 1);
    RTSEffectMgr::DestoryEffect(m_transport_go.Get());
    m_state = EnumRTSTransportState::None;
    m_stage = Stage::None;
    m_transport_go = nullptr;
    m_animator = nullptr;
}

}  // namespace game
