/*
 * Keeps the scene in which battles follow one another and sees to it that a single scene answers
 * the scripts. Created puts the previous scene out of use, becomes Instance and listens for each
 * command; StepDown ends the listening and destroys the battle. Prepare creates a Battle where
 * there is none, and Begin sets it up or, if that has been done, puts the next one in its place.
 * The frame calls go straight to the current battle.
 */
#include "battle/control/battle_scene_mgr.h"

#include "battle/control/battle.h"
#include "battle/control/battle_brief.h"
#include "battle/control/battle_commands.h"
#include "battle/control/rts_battle_scene_manager.h"
#include "battle/show/battle_notices.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "core/json/json.h"
#include "core/logs/debuger.h"
#include "platform/engine/camera.h"
#include "platform/engine/scene.h"
#include "platform/system/bounded.h"
#include "resources/res_mgr.h"
#include "ui/api/zrui.h"

namespace game {

using engine::Table;
using engine::Transform;

namespace {

// The next session's scripts load scenes of their own.
struct ScenesOfSession {
    // Created adds each scene and nothing takes it out again, so the destructor has to pass over
    // those that are gone.
    std::vector<engine::Ref<BattleSceneMgr>> opened;
    ~ScenesOfSession() {
        for (const auto& scene : opened)
            if (scene) engine::Scene::DestroyNow(&scene->Owner());
    }
};
SessionPart<ScenesOfSession> s_scenes;

// Hears one command for one scene.
struct Listener {
    engine::Ref<BattleSceneMgr> scene;
    const BattleCommand* command;

    void operator()(const Table& message) const {
        // Tested at each message, because the scene may be gone while its listener is still
        // registered.
        if (scene) command->Obey(*scene, message);
    }
    // StepDown removes a listener by building an equal one, so equality has to compare the scene
    // and the command.
    bool operator==(const Listener&) const = default;
};

std::string KeyOf(const BattleCommand& command) {
    return std::string("RTSBattle:") + command.action;
}

}  // namespace

BattleSceneMgr::BattleSceneMgr()
    : BattleConfig(std::make_shared<RTSBattleConfig>()), m_brief(std::make_unique<BattleBrief>()) {}
BattleSceneMgr::~BattleSceneMgr() = default;

void BattleSceneMgr::Created() {
    if (!ResMgr::m_has_init) ResMgr::StaticInit();
    // The old scene must stop listening before this one starts, or both would obey the same
    // command.
    if (Instance) Instance->StepDown();
    Instance = this;
    s_scenes->opened.emplace_back(this);
    // Listeners keep the addresses of these entries, so All has to return the same lasting table
    // each time. Removal compares those addresses.
    for (const BattleCommand& command : BattleCommand::All())
        MsgManager::AddListener(KeyOf(command), Messenger::TableCallback(Listener{this, &command}));
    m_is_listening = true;
    BattleConfig = RTSBattleConfig::NewRTSBattleConfig();
    if (IsSimulator) CallLater("TestStart", 0.1, [this] { TestStart(); });

    const auto object_named = [this](const char* name) {
        Transform* found = ZRUI::FindTrans(&GetTransform(), name, true);
        return found ? &found->Owner() : nullptr;
    };
    m_effect_root = object_named("effect_root");
    m_battle_bullet_effect = object_named("bullet_root");
    m_scene_mgr = Owner().Get<RTSBattleSceneManager>();
    if (Transform* camera = GetTransform().Find("UICamera")) m_camera = camera->Owner().Get<engine::Camera>();
    if (!m_camera) Debuger::LogError("the battle scene has no UICamera");
}

void BattleSceneMgr::Destroyed() {
    StepDown();
    // A newer scene may have taken the place already; its entry must stay.
    if (Instance == this) Instance = nullptr;
}

// Can run twice, when a newer scene comes and when this one is destroyed. The exchange lets the
// listeners be removed once, and the cleared flag also makes Prepare refuse new battles.
void BattleSceneMgr::StepDown() {
    // Without the managers the bus is gone, and its listeners with it.
    if (std::exchange(m_is_listening, false) && Manager::GetManagerObj())
        for (const BattleCommand& command : BattleCommand::All())
            MsgManager::RemoveListener(KeyOf(command), Messenger::TableCallback(Listener{this, &command}));
    Uninit();
}

void BattleSceneMgr::Update() {
    if (m_battle) m_battle->UpdateBattle();
}

void BattleSceneMgr::LateUpdate() {
    if (m_battle) m_battle->LateUpdateBattle();
}

void BattleSceneMgr::TestStart() {
    JSONObject level(JSONObject::Type::OBJECT);
    level.AddField("level", BattleConfig->simulator_level_id);
    level.AddField("mode", 0);
    MsgManager::Broadcast("RTSBattle:action_load_scene", Table{{"str", level.ToString()}});
    if (!m_is_listening) return;  // a listener has destroyed the scene
    if (Battle* battle = Prepare()) battle->SetBattleState(EnumBattleState::Start);
}

Battle* BattleSceneMgr::Current() const {
    return m_battle.Get();
}

Battle* BattleSceneMgr::Prepare() {
    if (!m_is_listening) {
        Debuger::LogError("no battle can begin on a scene that is not in use");
        return nullptr;
    }
    if (!m_battle) {
        m_battle = Owner().Add<Battle>();
        m_battle->SetScene(*this);
        m_battle->MakeReady();  // or under a hidden scene its Destroyed would never run
    }
    return m_battle.Get();
}

Battle* BattleSceneMgr::Begin() {
    if (m_battle && m_battle->IsSetUp()) {
        // The plan has to be copied out first, because Uninit destroys the battle that holds it.
        // The new battle takes it over before SetUp runs below.
        const BattlePlan plan = m_battle->NextPlan();
        Uninit();
        if (Battle* next = Prepare()) next->TakeOver(plan);
    }
    // Returns the battle created above, if there was one. It is held as a reference because
    // scripts may destroy it during SetUp; it is tested again before IsOver is asked.
    const engine::Ref<Battle> battle = Prepare();
    if (battle) battle->SetUp();
    return battle && !battle->IsOver() ? battle.Get() : nullptr;
}

void BattleSceneMgr::InitScene(int map_id) {
    if (Battle* battle = Begin()) battle->EnterField(map_id);
}

void BattleSceneMgr::Uninit() {
    // Takes effect at once, so that Begin can call Prepare next and find the place empty. The
    // scene's own object stays.
    engine::Scene::DestroyNow(m_battle.Get());
}

const engine::Camera* BattleSceneMgr::Camera() const {
    return m_camera.Get();
}

void BattleSceneMgr::ShowDispatchAreas(bool shown) const {
    if (m_scene_mgr) m_scene_mgr->SetDispatchAreaState(shown);
}

void BattleSceneMgr::AddCommandPoint(int command, engine::SceneObject& go) const {
    // The notice needs a place on the screen; without a camera none is sent.
    if (!m_camera) return;
    BattleUtil::NotifyAddCommandPoint(command, m_camera->WorldToScreen(go.GetTransform().Position()),
                                      BattleConfig->command_num_fly_time);
}

int BattleSceneMgr::GetCommanderAiID(int pos_index, bool is_attacker) {
    // Place 3 gives 3 for an attacker and 103 for a defender, so the sides don't clash while
    // attackers' places stay below 100.
    constexpr int kDefenderIds = 100;
    return is_attacker ? pos_index : engine::BoundedSum(pos_index, kDefenderIds);
}

}  // namespace game
