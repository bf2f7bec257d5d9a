/*
 * Starts the client in one of three ways: it prints the script manual, hands the process to
 * another program inside the data folder, or plays the game, with or without a script of the
 * user's own. main prepares the folder, the script side and the hooks, and turns setup failures
 * into exit statuses. Play then runs the loop under a TimeLimit, whose thread shares a lock, a
 * flag and a condition variable with the main thread.
 */
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <cstdio>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>

#include "app/game_main.h"
#include "app/own_script.h"
#include "app/process_signals.h"
#include "app/sequences.h"
#include "app/terminal_view.h"
#include "core/bus/manager.h"
#include "core/bus/session.h"
#include "core/scripts/lua_manager.h"
#include "platform/engine/content_fault.h"
#include "platform/engine/loop.h"
#include "platform/engine/manual.h"
#include "platform/engine/scene.h"
#include "platform/script/libraries.h"
#include "platform/script/script_state.h"
#include "platform/system/data_folder.h"
#include "platform/system/device.h"
#include "platform/system/dispatcher.h"
#include "platform/system/log.h"
#include "platform/system/terminal_write.h"

extern const char* const kArgumentNames;

namespace {

constexpr int kScriptFailed = 1;
constexpr int kBadUse = 2;
constexpr int kOutOfTime = 3;

// Ends a run that takes too long: first by asking the main thread, and when that is stuck, at once.
class TimeLimit {
  public:
    explicit TimeLimit(double seconds) {
        if (seconds > 0) m_thread = std::thread([this, seconds] { Watch(seconds); });
    }
    // The flag changes under the lock, so the watcher can't miss it between testing it and going
    // to sleep. The join keeps the members alive until the thread has stopped using them.
    ~TimeLimit() {
        {
            std::lock_guard hold(m_lock);
            m_over = true;
        }
        m_wake.notify_all();
        if (m_thread.joinable()) m_thread.join();
    }

  private:
    bool Wait(double seconds) {
        std::unique_lock hold(m_lock);
        return m_wake.wait_for(hold, std::chrono::duration<double>(seconds), [this] { return m_over; });
    }
    // With a limit of 60 the main thread is asked to quit at 60 s; if the destructor has not set
    // m_over by 63 s, the process ends from this thread.
    void Watch(double seconds) {
        if (Wait(seconds)) return;
        engine::Dispatcher::Post([this, seconds] {
            const engine::TerminalWrite write;
            game::TerminalView::End();
            Tell(seconds);
            engine::Loop::Quit(kOutOfTime);
        });
        if (Wait(3)) return;
        game::TerminalView::Restore();
        Tell(seconds);
        // exit would run static destructors while the main thread may still use those objects.
        // _exit skips destructors, the view's too, hence Restore above.
        _exit(kOutOfTime);
    }
    // Both the posted call and the watcher can get here; exchange lets just the first one print.
    void Tell(double seconds) {
        if (!m_told.exchange(true))
            std::fprintf(stderr, "The run passed its time limit of %g s (RUN_SECONDS).\n", seconds);
    }

    std::mutex m_lock;
    std::condition_variable m_wake;
    bool m_over = false;
    std::atomic<bool> m_told{false};
    std::thread m_thread;
};

void EndOverScript(const char* error) {
    // A quit already under way keeps its status, so a script that fails after the time limit can't
    // turn 3 into 1.
    if (engine::Loop::IsQuitting()) return;
    const engine::TerminalWrite write;
    game::TerminalView::End();
    std::fprintf(stderr, "The script failed: %s\n", error);
    engine::Loop::Quit(kScriptFailed);
}

void TellWriter(const char* text) {
    const engine::TerminalWrite write;
    if (engine::Log::BeforePrint) engine::Log::BeforePrint();
    std::fprintf(stderr, "%s\n", text);
}

// Errors that the terminal prints gain the place of the script's call that led to them.
void TellPlace(engine::LogLevel level, std::string_view text) {
    if (level != engine::LogLevel::Exception || !engine::Dispatcher::OnMainThread()) return;
    if (engine::Log::IsRepetition()) return;
    if (text.find("stack traceback:") != std::string_view::npos) return;  // it says where
    const std::string place = engine::ScriptState::CallingPlace();
    if (!place.empty()) TellWriter(("  at " + place).c_str());
}

// Locals go in reverse order, the view first and then the limit, so the teardown after the loop
// still counts against the time limit.
int Play() {
    game::ProcessSignals::Install();
    game::LuaManager::SetFailureHandler([](const std::exception& error) { EndOverScript(error.what()); });
    TimeLimit limit(engine::Device::Facts()->run_seconds);
    game::TerminalView view;
    engine::SceneObject::Create("Game")->Add<game::GameMain>();
    const int status = engine::Loop::Run();
    game::Manager::UnInit();
    engine::Scene::Clear();
    game::Session::End();
    return status;
}

}  // namespace

int main(int argc, char** argv) {
    const std::string_view wanted = argc >= 2 ? argv[1] : "";
    const bool keeps_folder = wanted == "--in-data-folder" && argc > 2;
    if (argc > 2 && !keeps_folder) {
        std::fprintf(stderr, "usage: %s [SCRIPT | --reference | --in-data-folder PROGRAM [ARGUMENT]...]\n",
                     argv[0]);
        return kBadUse;
    }
    // Declared outside the try so that the folder lasts until Play has returned.
    std::optional<engine::DataFolder> data_folder;
    try {
        if (wanted != "--reference") data_folder.emplace();
        if (keeps_folder) {
            // Coming back from this call means the program did not take over. argv + 2 is its own
            // argument list, ended by the null that closes argv.
            data_folder->Become(argv + 2);
            std::perror(argv[2]);
            return kBadUse;
        }
        game::ComposeClient();
        engine::SetArgumentNames(kArgumentNames);
        if (wanted == "--reference") {
            std::fputs(engine::ScriptManual(engine::kRuntimeManual).c_str(), stdout);
            return 0;
        }
        engine::ContentFault::Told = TellWriter;
        if (!wanted.empty()) {
            game::PlayOwnScript(argv[1]);
            engine::ScriptState::CoroutineFailed = EndOverScript;
            engine::ScriptState::Warned = TellWriter;
            engine::Log::AddTap(TellPlace);
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return kBadUse;
    }
    return Play();
}
