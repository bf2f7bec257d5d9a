#include "core/describe_core.h"

#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/timer_manager.h"
#include "core/json/json_value.h"
#include "core/logs/behaviour_event_callback.h"
#include "core/scene/reward.h"
#include "core/scripts/lua_manager.h"
#include "core/scripts/lua_wait_seconds.h"
#include "platform/engine/class_builder.h"

namespace game {

using engine::Class;
using engine::Defaults;
using engine::Value;

void Describe(Class<LuaReturn>& c) {
    c.Constructor<>()
        .ConstructorBy([](bool handled, bool cut) { return LuaReturn(handled, cut); })
        .Field("m_is_handled", &LuaReturn::m_is_handled)
        .Field("m_is_cut", &LuaReturn::m_is_cut)
        .Field("m_ret", &LuaReturn::m_ret)
        .ForScripts();
}

void Describe(Class<Reward>& c) {
    c.Constructor<>()
        .Field("m_type", &Reward::m_type)
        .Field("m_id", &Reward::m_id)
        .Field("m_num", &Reward::m_num)
        .Field("m_rate", &Reward::m_rate)
        .Field("m_name", &Reward::m_name)
        .Field("m_desc", &Reward::m_desc)
        .Field("m_price", &Reward::m_price)
        .Field("m_icon_name", &Reward::m_icon_name)
        .Field("m_big_icon_name", &Reward::m_big_icon_name)
        .Field("m_dispaly_order", &Reward::m_dispaly_order)
        .Field("m_level", &Reward::m_level)
        .Field("m_quality_icon", &Reward::m_quality_icon)
        .Field("m_purple_price", &Reward::m_purple_price)
        .Field("m_is_advance", &Reward::m_is_advance)
        .Field("m_is_chest", &Reward::m_is_chest)
        .Field("m_chest_icon_name", &Reward::m_chest_icon_name)
        .Field("m_chest_quality_name", &Reward::m_chest_quality_name)
        .Field("m_show_dialog", &Reward::m_show_dialog)
        .Field("m_big_icon", &Reward::m_big_icon)
        .Field("m_special_gem", &Reward::m_special_gem)
        .ForScripts();
}

void Describe(Class<Manager>& c) {
    c.Static("Init", &Manager::Init)
        .Static("UnInit", &Manager::UnInit)
        .Static("GetManagerObj", &Manager::GetManagerObj)
        .Static("RegistPlugin", &Manager::RegistPlugin)
        .Static("PluginRegister", &Manager::PluginRegister)
        .Static("ManagerInit", &Manager::ManagerInit)
        .Static("ManagerUnInit", &Manager::ManagerUnInit)
        .Static("ResetLua", &Manager::ResetLua)
        // The state itself has no face in a script: its globals stand for it.
        .Static("GameLua",
                []() -> Value {
                    engine::ScriptState* state = Manager::GameLua();
                    return state ? state->Global("_G") : Value();
                })
        .ForScripts();
}

void Describe(Class<MsgManager>& c) {
    c.Static("AddListener",
             [](std::string_view key, const Value& function) {
                 MsgManager::AddListener(key, MsgManager::ScriptFunction{function});
             })
        .Static("AddListener", [](std::string_view key, std::string_view chained,
                                  bool force) { MsgManager::AddListener(key, chained, force); })
        .Static("RemoveListener", [](std::string_view key,
                                     std::string_view chained) { MsgManager::RemoveListener(key, chained); })
        .Static("LuaRemoveListener", &MsgManager::LuaRemoveListener)
        .Static("LuaBroadcast", &MsgManager::LuaBroadcast, Defaults(nullptr))
        .ForScripts();
}

void Describe(Class<BehaviourEventCallback>& c) {
    c.Base<engine::Component>()
        .State("OnAwake", &BehaviourEventCallback::OnAwake)
        .State("OnStart", &BehaviourEventCallback::OnStart)
        .State("OnUpdate", &BehaviourEventCallback::OnUpdate)
        .State("OnLateUpdate", &BehaviourEventCallback::OnLateUpdate)
        .State("OnDestroyCb", &BehaviourEventCallback::OnDestroyCb)
        .ForScripts();
}

void Describe(Class<LuaWaitSeconds>& c) {
    c.Static("Init",
             [] {
                 if (engine::ScriptState* state = Manager::GameLua()) LuaWaitSeconds::Init(*state);
             })
        .Static("AddWaitSeconds", &LuaWaitSeconds::AddWaitSeconds)
        .Static("RemoveWait", &LuaWaitSeconds::RemoveWait)
        .ForScripts();
}

void Describe(Class<TimerManager>& c) {
    c.Static("Init", [] { TimerManager::Init(Manager::Helper()); })
        .Static("UnInit", &TimerManager::UnInit)
        .Static("StartTimer", &TimerManager::StartTimer)
        .Static("StopTimer", &TimerManager::StopTimer)
        .StaticAccessor("Interval", &TimerManager::Interval, &TimerManager::SetInterval)
        .Static("AddTimer", &TimerManager::AddTimer)
        .Static("GetTimer", &TimerManager::GetTimer)
        .Static("RemoveTimer", &TimerManager::RemoveTimer)
        .Static("CheckTimer", &TimerManager::CheckTimer)
        .Static("SetGameTime", &TimerManager::SetGameTime)
        .Static("GameTime", &TimerManager::GameTime)
        .Static("FrameGameTime", &TimerManager::FrameGameTime)
        .Static("GameTimeMs", &TimerManager::GameTimeMs)
        .Static("DeltaTime", &TimerManager::DeltaTime)
        .Static("UnixTime", &TimerManager::UnixTime)
        .Static("AccUnixTime", &TimerManager::AccUnixTime)
        .ForScripts();
}

void Describe(Class<LuaManager>& c) {
    c.Base<engine::Component>();
}

void DescribeCore() {
    engine::DescribeAll<JSONObject, LuaReturn, Reward, Manager, MsgManager, BehaviourEventCallback,
                        TimerManager, LuaWaitSeconds, LuaManager>();
}

}  // namespace game
