#pragma once

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <functional>
#include <string>
#include <thread>

#include "core/bus/manager.h"
#include "core/bus/session.h"
#include "core/settings/url_replace_model.h"
#include "engine_test.h"
#include "other_threads.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "resources/asset_update_manager.h"
#include "resources/svr_meta_manager.h"
#include "standin/content_server.h"
#include "temporary_folder.h"

namespace game {

// A device that keeps its content up to date the way the loading screen does. Each frame lasts as long as it
// really took. While all threads wait, time passes at the given speed; a machine that is slow to do its work
// runs into no time-out for that.
class ContentDevice : public EngineTest {
  protected:
    void SwitchOn(const std::string& folder) {
        m_root = folder + "/data/AssetBundles/Android/online";
        engine::Device::Change([&](engine::DeviceFacts& facts) {
            facts.persistent_folder = folder + "/data";
            facts.streaming_assets_folder = folder + "/application";
        });
        UrlReplaceModel::BACKSTAGE_SELECT = BACKSTAGE_SELECT_TYPE::online;
        AssetUpdateManager::UpdateInterval = 15;
        Manager::CreateManagerObj();
    }
    ~ContentDevice() override {
        AssetUpdateManager::UnInit();
        Session::End();
        engine::Device::Load("");
    }

    // False when it does not come true in time.
    bool Until(const std::function<bool()>& condition, double seconds = 60) {
        using Clock = std::chrono::steady_clock;
        const auto start = Clock::now();
        for (auto last = start; !condition();) {
            const auto now = Clock::now();
            if (now - start > std::chrono::duration<double>(seconds)) return false;
            const double passed = std::chrono::duration<double>(now - last).count();
            const bool is_waiting = m_speed > 1 && test::OthersSleep();
            Frames(1, is_waiting ? std::min(passed, 0.002) * m_speed : passed);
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
    bool Update(const std::string& meta) { return UpdatePackages(meta) && UpdateFiles(); }

    std::string Installed(const std::string& file) const {
        const std::string path = m_root + "/" + file;
        return std::filesystem::exists(path) ? engine::ReadWholeFile(path) : "-";
    }

    std::string m_root;
    double m_speed = 1;
};

// With a server of its own.
class ContentUpdate : public ContentDevice {
  protected:
    ContentUpdate() { SwitchOn(m_folder.Path()); }

    bool Update() { return ContentDevice::Update(m_server.MetaTable()); }
    // How many requests for paths that hold this text the server has seen.
    size_t Requests(const std::string& part = "") {
        return m_server.Http().Requests().Count(
            [&](const auto& request) { return request.path.find(part) != std::string::npos; });
    }

    TemporaryFolder m_folder;
    standin::ContentServer m_server{{.folder = m_folder / "served"}};
};

}  // namespace game
