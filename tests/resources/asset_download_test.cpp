#include "resources/asset_download_manager.h"

#include <gtest/gtest.h>

#include "content_device.h"
#include "core/logs/log_manager.h"

namespace game {
namespace {

// Transfers that never end, so that it shows what may run beside them. A record tells how often it was
// started.
class DownloadQueue : public ContentUpdate {
  protected:
    DownloadQueue() {
        AssetUpdateManager::Init();
        m_server.Http().AddFault({.silent = true});
        SvrMetaManager::SetMetaData(R"({"pkg":{},"url":")" + m_server.Http().Url() + "\"}");
        AssetUpdateManager::LoadMeta();
    }
    AssetRecord Queue(const std::string& name, int32_t priority, int32_t size) {
        const auto asset = std::make_shared<AssetInfo>();
        asset->m_asset_name = name;
        asset->m_asset_type = ASSET_TYPE::PKG;
        asset->m_pkg_name = "ui";
        asset->m_priority = priority;
        asset->m_size = size;
        AssetDownloadManager::AddWaitList(asset);
        return asset;
    }
};

constexpr int32_t kBig = 6 << 20;
constexpr int32_t kSmall = 1 << 20;

TEST_F(DownloadQueue, RunsTwoTransfersThatFitTogether) {
    const struct {
        int32_t priority, size;                // of the running one
        int32_t first_priority, first_size;    // at the head of the queue
        int32_t second_priority, second_size;  // after it
        const char* started;
    } cases[] = {
        {10, kBig, 10, kBig, 10, kBig, ""},
        {10, kBig, 10, kBig, 5, kSmall, "second"},
        {10, kSmall, 10, kBig, 5, kSmall, "first"},
        {0, kSmall, 0, 1, 0, 2, ""},
        {0, kSmall, 10, kSmall, 0, 2, "first"},
        {10, kSmall, 0, 1, 0, 2, "first"},
        {10, kSmall, 10, kSmall + 1, 10, kSmall, "second"},  // the smaller one comes first
        {10, 1, 10, 1, 10, 2, "first"},
    };
    for (const auto& item : cases) {
        Queue("running", item.priority, item.size);
        Frames(1, 0.01);
        const AssetRecord first = Queue("first", item.first_priority, item.first_size);
        const AssetRecord second = Queue("second", item.second_priority, item.second_size);
        Frames(3, 0.01);
        const std::string started =
            std::string(first->m_retry_times ? "first" : "") + (second->m_retry_times ? "second" : "");
        EXPECT_EQ(started, item.started) << &item - cases;
        AssetDownloadManager::UnInit();
    }
}

TEST_F(DownloadQueue, GivesUpATransferThatStandsStill) {
    const AssetRecord asset = Queue("a", 10, 1);
    std::string told;
    LogManager::HandedIn().send_telemetry = [&](const std::string& message) { told = message; };
    Frames(1, 0.01);
    Frames(1, 6.9);
    EXPECT_EQ(told, "");
    Frames(1, 0.2);
    EXPECT_EQ(told, "[Download]Time Out Download:a, cost time:7");
    LogManager::HandedIn().send_telemetry = {};

    // The next attempt waits until the old one has let go of the file.
    EXPECT_TRUE(Until([&] { return asset->m_retry_times == 2; }));
}

}  // namespace
}  // namespace game
