/*
 * Makes the managers, the message hub, the timers and the table store reachable from scripts. Each
 * Describe overload lists the members of one class under the names that scripts use, and
 * DescribeBus hands the five classes over together. Most entries bind a C++ function directly;
 * lambdas step in where an overload has to be picked, an argument supplied or a result converted.
 */
#include "core/bus/bin_database.h"
#include "core/bus/manager.h"
#include "core/bus/msg_manager.h"
#include "core/bus/timer_manager.h"
#include "core/describe_core.h"
#include "platform/engine/class_builder.h"
#include "platform/script/script_state.h"

namespace game {

using engine::Class;
using engine::Defaults;
using engine::Value;

void Describe(Class<Manager>& c) {
    // The helper object can be read but neither created nor destroyed from here, and
    // ClearPluginHash is left out as well.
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
                    // There is no state while there is no host; scripts then get an empty value
                    // instead of the globals.
                    engine::ScriptState* state = Manager::GameLua();
                    return state ? state->Global("_G") : Value();
                })
        .ForScripts();
}

void Describe(Class<MsgManager>& c) {
    // The two forms of AddListener share one name and differ in their arguments: a key with a
    // function, or a key with a second text and a flag. The lambdas spell out the parameter types,
    // since the bare name of an overloaded function would be ambiguous.
    c.Static("AddListener",
             [](std::string_view key, const Value& function) {
                 // Wrapping the value in ScriptFunction selects the overload meant for functions
                 // that come from a script.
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

void Describe(Class<TimerManager>& c) {
    // Scripts pass no argument; the helper object is filled in here. Helper raises
    // NotSupportedError when that object does not exist, so the managers must have started first.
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

void Describe(engine::Class<BinTableItem>& c) {
    // A new item starts with number 0, update type 0 and no data. Items taken from the store show
    // their number tenfold, as AddTable kept it.
    c.Constructor<>()
        .Field("m_data_seq", &BinTableItem::m_data_seq)
        .Field("m_update_type", &BinTableItem::m_update_type)
        .Field("m_data", &BinTableItem::m_data)
        .ForScripts();
}

void Describe(engine::Class<BinDatabase>& c) {
    // GetUpdateTableNameList is bound to the variant for scripts, which draws on the same list as
    // the C++ one, so ClearUpdateTableNameList empties both. The field m_set_table_seq_cbk is the
    // bare listener: only SetTableSeqCbk also reports the tables that are already waiting.
    c.Static("Init", &BinDatabase::Init)
        .Static("UnInit", &BinDatabase::UnInit)
        .Static("AddTable", &BinDatabase::AddTable)
        .Static("GetSeqNo", &BinDatabase::GetSeqNo)
        .Static("GetTable", &BinDatabase::GetTable)
        .Static("PopTable", &BinDatabase::PopTable)
        .Static("SetTableSeqCbk", &BinDatabase::SetTableSeqCbk)
        .Static("FinishOneNetProtocol", &BinDatabase::FinishOneNetProtocol)
        .Static("RemoveTableNameListByNodeType", &BinDatabase::RemoveTableNameListByNodeType)
        .Static("GetUpdateTableNameList", &BinDatabase::UpdateTableNameListForScripts)
        .Static("ClearUpdateTableNameList", &BinDatabase::ClearUpdateTableNameList)
        .Static("SyncGameTime", &BinDatabase::SyncGameTime)
        .StaticAccessor("ServerId", &BinDatabase::ServerId, &BinDatabase::SetServerId)
        .StaticAccessor("UserId", &BinDatabase::UserId, &BinDatabase::SetUserId)
        .StaticAccessor("LoginOver", &BinDatabase::LoginOver, &BinDatabase::SetLoginOver)
        .StaticField("m_set_table_seq_cbk", &BinDatabase::m_set_table_seq_cbk)
        .StaticField("m_sync_precise_game_time_func", &BinDatabase::m_sync_precise_game_time_func)
        .StaticField("m_sync_precise_time", &BinDatabase::m_sync_precise_time)
        .StaticField("m_sync_precise_timestamp", &BinDatabase::m_sync_precise_timestamp)
        .StaticField("m_sync_precise_time_cost", &BinDatabase::m_sync_precise_time_cost)
        .StaticEvent("onDataTableUpdate", &BinDatabase::onDataTableUpdate)
        .ForScripts();
}

void DescribeBus() {
    // Nothing else in this file uses the overloads above, so a class that gets a new one has to be
    // named here as well.
    engine::DescribeAll<Manager, MsgManager, TimerManager, BinTableItem, BinDatabase>();
}

}  // namespace game
