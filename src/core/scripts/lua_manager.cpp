/*
 * Hosts the script state and runs the entry points of the scripts. Created builds the state, opens
 * the libraries, binds the classes and prepares the looper before StartMain runs "Main.lua" and
 * then Main. End takes all this apart when the host quits or is destroyed. The static functions
 * reach the state through s_state, which is set in Created and cleared in End.
 */
#include "core/scripts/lua_manager.h"

#include "core/logs/debuger.h"
#include "platform/engine/scene.h"
#include "platform/script/libraries.h"
#include "platform/system/guard.h"

namespace game {
namespace {

// A script that loops for ever gets an error after so many seconds, and the client goes on.
constexpr double kLongestCall = 10;

engine::Ref<LuaManager> s_instance;
engine::ScriptState* s_state = nullptr;

std::function<engine::ScriptLoader()>& Source() {
    // Allocated once and not freed, so it stays usable while other statics are destroyed at exit.
    static auto* source = new std::function<engine::ScriptLoader()>;
    return *source;
}

std::function<void(const std::exception&)>& FailureHandler() {
    static auto* handler = new std::function<void(const std::exception&)>;
    return *handler;
}

// Runs the scripts' own code; what fails is reported and the client goes on.
template <class Work>
void Reported(bool starts_the_game, Work work) {
    try {
        work();
    } catch (const std::exception& error) {
        // With a handler set, a failed start is logged as Error and passed on; in all other cases
        // the same text is logged as Exception.
        const bool is_told = starts_the_game && FailureHandler();
        engine::Log::Write(is_told ? engine::LogLevel::Error : engine::LogLevel::Exception, error.what());
        if (is_told) FailureHandler()(error);
    }
}

engine::Value GlobalFunction(const char* name) {
    engine::Value function = s_state ? s_state->Global(name) : engine::Value();
    if (function.RawScript() && function.RawScript()->IsFunction()) return function;
    if (s_state) Debuger::LogWarning(std::string("no script function ") + name);
    return {};
}

}  // namespace

void LuaManager::SetLoaderSource(std::function<engine::ScriptLoader()> source) {
    Source() = std::move(source);
}

const std::function<engine::ScriptLoader()>& LuaManager::LoaderSource() {
    return Source();
}

void LuaManager::SetFailureHandler(std::function<void(const std::exception&)> handler) {
    FailureHandler() = std::move(handler);
}

engine::ScriptState* LuaManager::GameLua() {
    return s_state;
}

bool LuaManager::CallGlobal(const char* name) {
    engine::Value function = GlobalFunction(name);
    if (function.IsNone()) return false;
    const std::string_view called = name;
    Reported(called == "Main" || called == "MainInit", [&] { function.RawScript()->Call(nullptr, 0); });
    // True says that the function was there and was called, even if it failed.
    return true;
}

void LuaManager::Created() {
    s_instance = this;
    m_state = std::make_unique<engine::ScriptState>(Source() ? Source()() : engine::ScriptLoader{});
    // Set before "Main.lua" runs, so that code called from it can already reach the state through
    // GameLua.
    s_state = m_state.get();
    m_state->SetCallLimit(kLongestCall);
    engine::OpenScriptLibraries(*m_state);
    m_state->BindClasses();
    m_looper = Owner().Add<engine::ScriptLooper>();
    m_looper->Prepare(*m_state);
    StartMain();
}

void LuaManager::StartMain() {
    bool loaded = false;
    Reported(true, [&] {
        m_state->RunFile("Main.lua");
        loaded = true;
    });
    // The flag is set after RunFile returns, so an error in the file leaves it false and Main
    // isn't called.
    if (!loaded) return;
    applicationPause = GlobalFunction("OnApplicationPause");
    CallGlobal("Main");
}

void LuaManager::UnInit() {
    if (m_state) CallGlobal("UnInitGame");
}

void LuaManager::Paused(bool paused) {
    if (applicationPause.IsNone()) return;
    engine::Value flag(paused);
    engine::Guarded("OnApplicationPause", [&] { applicationPause.RawScript()->Call(&flag, 1); });
}

void LuaManager::Quitting() {
    End();
}

void LuaManager::Destroyed() {
    End();
}

void LuaManager::End() {
    // Quitting and Destroyed both lead here. The flag stops a second entry while OnApplicationQuit
    // runs, the empty m_state one after the end.
    if (!m_state || m_is_ending) return;
    m_is_ending = true;
    CallGlobal("OnApplicationQuit");
    // The script function and the looper are let go before the state they work with is destroyed.
    applicationPause = nullptr;
    if (m_looper) engine::Scene::DestroyNow(m_looper.Get());
    if (s_instance == this) {
        s_instance = nullptr;
        s_state = nullptr;
    }
    m_state.reset();
}

}  // namespace game
