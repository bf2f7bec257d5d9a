#include "app/game_main.h"

#include <algorithm>
#include <utility>

#include "core/bus/bin_database.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/session.h"
#include "core/bus/timer_manager.h"
#include "core/logs/debuger.h"
#include "core/logs/log_manager.h"
#include "core/scripts/lua_manager.h"
#include "core/settings/config_util.h"
#include "core/settings/const.h"
#include "core/settings/device_description.h"
#include "core/settings/url_replace_model.h"
#include "core/settings/util_user_data.h"
#include "platform/drawing/render_settings.h"
#include "platform/engine/assets.h"
#include "platform/engine/class_builder.h"
#include "platform/engine/loop.h"
#include "platform/engine/physics.h"
#include "platform/engine/scene.h"
#include "platform/engine/screen.h"
#include "platform/services/test_agent.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/guard.h"
#include "platform/toolkit/ui_label.h"
#include "platform/tween/tween.h"
#include "services/ai_help_util.h"
#include "services/notification_util.h"
#include "services/purchases/iap_manager.h"

namespace game {

using engine::Scene;
using engine::SceneObject;
using engine::Table;

namespace {

LuaManager* ScriptHost() {
    SceneObject* game = Scene::Find("Game");
    return game ? game->Get<LuaManager>() : nullptr;
}

}  // namespace

void GameMain::Created() {
    m_pause_time = TimerManager::UnixTime();
}

void GameMain::Start() {
    const bool is_lowered = engine::Screen::Width() == m_lowered_width;  // by the start before a reload
    if (!is_lowered && Util::IsLowProfileDevice() &&
        engine::Device::Facts()->platform == engine::PlatformKind::Android) {
        const int width = std::max(engine::Screen::Width(), 1), height = engine::Screen::Height();
        m_lowered_width = static_cast<int>(static_cast<float>(width) * 0.9f);
        engine::Screen::SetResolution(m_lowered_width, height * m_lowered_width / width, true);
    }
    Const::InitFrameRate();
    engine::Loop::SetTargetFrameRate(Const::FrameRate);
    engine::Physics::SetAutomatic(false);
    engine::RenderSettings::fog.enabled = false;
    engine::Screen::SetMaySleep(false);
    StopStep("StartNow");
    StartNamed("StartNow", {});
}

// All of it runs within one frame.
engine::Step GameMain::StartNow() {
    Const::SetContent();
    const bool is_android = engine::Device::Facts()->platform == engine::PlatformKind::Android;
    if (!Const::IS_RELEASE && is_android && !std::exchange(m_test_agent_is_init, true))
        Owner().Add<engine::UiTestAgent>();
    SetFontTexture();
    LogManager::CBLog(CB_LOG_TYPE::LOADING, "sdk_init", {}, true, true);
    Debuger::s_log_close = Debuger::s_logwarning_close = Debuger::s_logerror_close = Const::LOG_CLOSE;
    ConfigUtil::Init();
    Manager::Init();
    AIHelpUtil::InitAIHelp();
    ListenForReload();
    GameStartLoad();
    co_return;
}

// For good: when a script has ended the managers, and the bus with them, only a reload helps.
void GameMain::ListenForReload() {
    constexpr const char* kReload = "system:reload";
    const Messenger::Callback reload(this, &GameMain::Reload);
    Messenger::MarkAsPermanent(kReload);
    if (Messenger::HasListener(kReload)) MsgManager::RemoveListener(kReload, reload);
    MsgManager::AddListener(kReload, reload);
}

void GameMain::GameStartLoad() {
    if (Const::IS_RELEASE) {
        UrlReplaceModel::BACKSTAGE_SELECT = BACKSTAGE_SELECT_TYPE::online;
    } else if (!Const::GAME_INIT_FINISH) {
        // The environment menu goes on from here.
        Const::GAME_INIT_FINISH = true;
        MsgManager::Broadcast("AMeau:action_open");
        return;
    }
    MsgManager::Broadcast("system:game_load", Table());
}

void GameMain::SetFontTexture() {
    if (m_font_texture_str.empty()) {
        auto* characters = engine::Assets::Load<engine::TextAsset>("Config/font_texture");
        if (!characters) return;
        m_font_texture_str = characters->bytes;
        engine::Assets::Release(characters);
    }
    // The texts of the start come from the application's own fonts.
    const auto* fonts =
        m_base_font.empty() ? engine::Assets::Load<engine::SceneObject>("prefab/ui/label_font") : nullptr;
    if (fonts)
        for (const auto* label : fonts->GetAllBelow<engine::UILabel>(true))
            if (label->trueTypeFont) m_base_font.push_back(label->trueTypeFont);
    auto log_size = [](const engine::Font& font) {
        Debuger::Log("texture:" + std::to_string(font.textureWidth) + "   " +
                     std::to_string(font.textureHeight));
    };
    for (size_t i = 0; i < m_base_font.size(); ++i) {
        if (!m_base_font[i]) continue;
        engine::Font& font = *m_base_font[i];
        Debuger::Log("i=" + std::to_string(i));
        log_size(font);
        font.RequestCharacters(m_font_texture_str, 32);
        log_size(font);
    }
}

void GameMain::Quitting() {
    ConfigUtil::SetWritesNow(true);
}

void GameMain::Paused(bool paused) {
    ConfigUtil::SetWritesNow(paused);
    if (paused) {
        m_pause_time = TimerManager::UnixTime();
        return;
    }
    NotificationUtil::ResetBadgeNumber();
    if (TimerManager::UnixTime() - m_pause_time > Const::RELOAD_INTERVAL && !Const::IS_IN_GAME) Reload();
}

// Undoes what scripts may have done to this object: the client looks for an active root object named "Game".
void GameMain::StandUp() {
    GetTransform().SetParent(nullptr);
    Owner().name = "Game";
    Owner().SetActive(true);
    SetEnabled(true);
}

void GameMain::Reload() {
    StandUp();
    if (m_is_reloading) return;
    m_is_reloading = true;
    BinDatabase::UnInit();
    UtilUserData::LoginTime = 0;  // requests that scripts send from now on carry no login time
    if (LuaManager* host = ScriptHost()) {
        host->UnInit();
        Scene::Destroy(host->Looper());
        Scene::Destroy(host);
    }
    Run(aciton_handle_reload());
}

// Destroys every object but "Game" at once, wherever it hangs: the next start would find leftovers by name
// and reuse them.
void GameMain::EndScene() {
    StandUp();
    const engine::Transform& own = GetTransform();
    auto others = [&own] {
        std::vector<engine::Ref<engine::Transform>> others;
        for (engine::Transform* child : own.Children())
            others.emplace_back(child);
        for (engine::Transform* root : Scene::Roots())
            if (root != &own) others.emplace_back(root);
        return others;
    };
    // Several rounds, since destruction callbacks may create objects.
    for (int round = 0; round < 3; ++round)
        for (const auto& other : others())
            if (other) Scene::DestroyNow(&other->Owner());
    engine::Tween::KillAll();  // tweens without a target would survive the objects
}

engine::Step GameMain::aciton_handle_reload() {
    co_await engine::EndOfFrame{};
    {
        // Whatever fails here, the next reload has its chance; one asked for by the start below, too.
        struct Over {
            bool& is_reloading;
            ~Over() { is_reloading = false; }
        } over{m_is_reloading};
        // The loading screen may have started new scripts since.
        if (LuaManager* host = ScriptHost()) {
            host->UnInit();
            Scene::DestroyNow(host);
        }
        constexpr Manager::Entry kEnd[] = {{"ConfigUtil", ConfigUtil::Init},
                                           {"IapManager", IapManager::UnInit},
                                           {"managers", Manager::UnInit}};
        for (const Manager::Entry& entry : kEnd)
            engine::Guarded(entry.name, entry.run);
        EndScene();
        // Last, as all of these still use what is the session's.
        Session::End();
        engine::Time::SetScale(1);  // a script may have stopped it
    }
    Start();
}

void Describe(engine::Class<GameMain>& c) {
    c.Base<engine::Component>()
        .Field("m_base_font", &GameMain::m_base_font)
        .Method("StartNow", &GameMain::StartNow)
        .Method("Reload", &GameMain::Reload);
}

void DescribeApp() {
    engine::DescribeAll<GameMain>();
}

}  // namespace game
