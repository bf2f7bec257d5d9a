#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "app/game_main.h"
#include "app/sequences.h"
#include "app/terminal_view.h"
#include "core/bus/manager.h"
#include "core/scripts/lua_manager.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/system/data_folder.h"
#include "platform/system/device.h"
#include "platform/system/dispatcher.h"
#include "platform/system/log.h"

namespace {

constexpr int kScriptFailed = 1;
constexpr int kBadUse = 2;
constexpr int kOutOfTime = 3;

// Ends a run that takes too long: first by asking, and when the main thread doesn't hear, at once.
class TimeLimit {
  public:
    explicit TimeLimit(double seconds) {
        if (seconds > 0) m_thread = std::thread([this, seconds] { Watch(seconds); });
    }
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
    void Watch(double seconds) {
        if (Wait(seconds)) return;
        std::fprintf(stderr, "The run passed its time limit of %g s (RUN_SECONDS).\n", seconds);
        engine::Dispatcher::Post([] { engine::Loop::Quit(kOutOfTime); });
        if (Wait(3)) return;
        game::TerminalView::Restore();
        _exit(kOutOfTime);
    }

    std::mutex m_lock;
    std::condition_variable m_wake;
    bool m_over = false;
    std::thread m_thread;
};

std::optional<std::string> ReadScript(const char* path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator<char>(file), {});
}

// The given script stands in for the game's "Main.lua"; everything else comes from where it always does.
void PlayScript(std::string text) {
    engine::ScriptLoader loader = game::LuaManager::LoaderSource()();
    auto read = [text = std::move(text),
                 read = loader.read](const std::string& name) -> std::optional<std::string> {
        if (name == "Main.lua") return text;
        return read(name);
    };
    loader.read = read;
    game::LuaManager::SetLoaderSource([loader] { return loader; });
}

}  // namespace

int main(int argc, char** argv) {
    if (argc > 2) {
        std::fprintf(stderr, "usage: %s [SCRIPT]\n", argv[0]);
        return kBadUse;
    }
    const engine::DataFolder data_folder;
    game::ComposeClient();
    if (argc == 2) {
        std::optional<std::string> text = ReadScript(argv[1]);
        if (!text) {
            std::fprintf(stderr, "cannot read %s\n", argv[1]);
            return kBadUse;
        }
        PlayScript(std::move(*text));
    }
    game::LuaManager::SetFailureHandler([](const std::exception& error) {
        std::fprintf(stderr, "The game's scripts failed: %s\n", error.what());
        engine::Loop::Quit(kScriptFailed);
    });

    int status;
    {
        TimeLimit limit(engine::Device::Facts()->run_seconds);
        // The player watches the sample game; a script's own output stands alone.
        game::TerminalView view(argc == 1);
        engine::SceneObject::Create("Game")->Add<game::GameMain>();
        status = engine::Loop::Run();
        game::Manager::UnInit();
        engine::Scene::Clear();
    }
    return status;
}
