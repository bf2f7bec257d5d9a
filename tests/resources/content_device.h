#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <string>
#include <thread>

#include "engine_test.h"
#include "platform/engine/device.h"
#include "platform/engine/whole_file.h"
#include "resources/asset_update_manager.h"
#include "resources/svr_meta_manager.h"
#include "standin/content_server.h"
#include "temporary_folder.h"

namespace game {

// A device that keeps its content up to date against a server, the way the loading screen drives it. Each
// frame lasts as long as it really took.
class ContentDevice : public EngineTest {
  protected:
    ContentDevice() {
        engine::Device::Change([this](engine::DeviceFacts& facts) {
            facts.persistent_folder = m_folder / "data";
            facts.streaming_assets_folder = m_folder / "application";
        });
        AssetUpdateManager::UpdateInterval = 15;
        m_helper = engine::SceneObject::Create("ManagerHelper");
        AssetUpdateManager::Around() = {};
        AssetUpdateManager::Around().helper_object = [this] { return m_helper; };
    }
    ~ContentDevice() override {
        AssetUpdateManager::UnInit();
        AssetUpdateManager::Around() = {};
        engine::Device::Load("");
    }

    // False when it does not come true in time.
    bool Until(const std::function<bool()>& condition, double seconds = 60) {
        using Clock = std::chrono::steady_clock;
        const auto start = Clock::now();
        for (auto last = start; !condition();) {
            const auto now = Clock::now();
            if (now - start > std::chrono::duration<double>(seconds)) return false;
            Frames(1, std::chrono::duration<double>(now - last).count());
            last = now;
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        return true;
    }

    bool UpdatePackages(const std::string& meta) {
        AssetUpdateManager::Init();
        SvrMetaManager::SetMetaData(meta);
        AssetUpdateManager::LoadMeta();
        return Until(AssetUpdateManager::IsFinishedBaseUpdate);
    }
    bool UpdateFiles() {
        AssetUpdateManager::InitDownLoadSize();
        AssetUpdateManager::UpdatePkgVersion();
        AssetUpdateManager::CheckBaseFile({});
        return Until(AssetUpdateManager::IsFinishedBaseUpdate);
    }
    bool Update() { return UpdatePackages(m_server.MetaTable()) && UpdateFiles(); }
    void Restart() {
        AssetUpdateManager::UnInit();
        m_server.Http().ClearFaults();
    }

    std::string Root() const { return m_folder / "data/AssetBundles/Android/online"; }
    std::string Installed(const std::string& file) const {
        const std::string path = Root() + "/" + file;
        return std::filesystem::exists(path) ? engine::ReadWholeFile(path) : "-";
    }
    // How many requests for paths that hold this text the server has seen.
    size_t Requests(const std::string& part = "") const {
        return m_server.Http().Requests().Count(
            [&](const auto& request) { return request.path.find(part) != std::string::npos; });
    }

    TemporaryFolder m_folder;
    mutable standin::ContentServer m_server{{.second_port = 0}};
    engine::SceneObject* m_helper = nullptr;
};

}  // namespace game
