// The content update beside the system's own tools, and against itself.
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <string>
#include <thread>

#include "core/bus/manager.h"
#include "core/files/digest.h"
#include "core/settings/url_replace_model.h"
#include "platform/engine/describe.h"
#include "platform/engine/loop.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/system/log.h"
#include "platform/system/whole_file.h"
#include "ratio.h"
#include "resources/asset_update_manager.h"
#include "resources/svr_meta_manager.h"
#include "standin/content_server.h"
#include "temporary_folder.h"

namespace game {
namespace {

using standin::ContentFile;

// Ends the program when a step fails, so that no ratio is printed for work that wasn't done.
void Must(bool done) {
    if (!done) abort();
}

// Half of it compresses well and half of it does not, as scripts and textures do.
std::vector<ContentFile> LargeFiles() {
    // A fixed seed gives the same bytes in every run, so results from different runs can be
    // compared.
    std::mt19937 random(7);
    std::vector<ContentFile> files;
    for (int number = 0; number < 100; ++number) {
        std::string bytes;
        // A file ends with the piece that reaches 2,000,000 bytes, so 100 files make about 200 MB.
        // Even numbers get repetitive text, odd ones a random byte at a time.
        while (bytes.size() < 2'000'000) {
            bytes += number % 2 == 0 ? "item " + std::to_string(random() % 5000) + ","
                                     : std::string(1, static_cast<char>(random()));
        }
        files.push_back({"file" + std::to_string(number) + ".bytes---.force", std::move(bytes)});
    }
    return files;
}

// Each file holds only a few bytes, so the number of files sets the cost and not their size.
std::vector<ContentFile> ManyFiles(int count) {
    std::vector<ContentFile> files;
    for (int number = 0; number < count; ++number)
        files.push_back({"texture%of%something%" + std::to_string(number) + ".assetbundle---.force",
                         "content " + std::to_string(number)});
    return files;
}

// What a suite needs to run an update: a temporary folder for all that is written, and a content
// server. Members are built before the constructor's body runs, so folder exists when the paths
// are made from it. The server is declared last and therefore goes first, while the folder is
// still there.
struct Device {
    Device() {
        engine::DescribeEngine();
        engine::Log::SetPrinted(engine::LogLevel::Exception);
        engine::Device::Change(
            [this](engine::DeviceFacts& facts) { facts.streaming_assets_folder = folder / "application"; });
        UseFolder("data");
        Manager::CreateManagerObj();
        AssetUpdateManager::UpdateInterval = 15;
    }

    // A new name stands for a device with nothing installed; a name used before leads back to what
    // was installed under it.
    void UseFolder(const std::string& name) {
        engine::Device::Change([&](engine::DeviceFacts& facts) { facts.persistent_folder = folder / name; });
    }

    // Gives the longest frame, in seconds.
    double FramesUntilFinished() {
        double longest = 0;
        while (!AssetUpdateManager::IsFinishedBaseUpdate()) {
            const auto start = std::chrono::steady_clock::now();
            engine::Loop::RunFrame();
            longest = std::max(
                longest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
            // The pause lies outside the measured span, so only the work of RunFrame counts as the
            // length of a frame.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return longest;
    }
    // Takes the server's table as it is at this moment, so Publish has to come before it. Runs
    // frames until the update is finished and passes on the longest.
    double UpdatePackages() {
        AssetUpdateManager::Init();
        SvrMetaManager::SetMetaData(server.MetaTable());
        AssetUpdateManager::LoadMeta();
        return FramesUntilFinished();
    }

    TemporaryFolder folder;
    standin::ContentServer server;
};

// Times the download of one package and then its installation, each against a command line tool
// that does the same job. The manager is used only to learn the package's record, path and
// address.
bench::Suite s_download([] {
    Device device;
    device.server.Publish("ui", LargeFiles());
    AssetUpdateManager::Init();
    SvrMetaManager::SetMetaData(device.server.MetaTable());
    AssetUpdateManager::LoadMeta();
    AssetDownloadManager::UnInit();  // by hand from here on
    const AssetRecord package = AssetUpdateManager::GetSvrFileList("ui").front();
    const std::string arrived = AssetUpdateManager::GetAssetFullName(*package) + ".cdel";
    const std::string curl =
        "curl -s -o " + device.folder / "copy" + " '" + AssetUpdateManager::GetRealUrl(*package) + "'";
    bench::Time(
        "download 200 MB, to curl", 1.2,
        [&] {
            // Takes away what the round before has downloaded, so every round starts without the
            // file.
            std::filesystem::remove(arrived);
            DownloadAssetInfo transfer;
            transfer.m_asset_info = package;
            transfer.m_download_helper = std::make_unique<DownloadHelper>();
            transfer.m_download_helper->BeginDownLoad(transfer);
            while (!transfer.m_download_helper->HasEnded())
                std::this_thread::sleep_for(std::chrono::microseconds(100));
            transfer.m_download_helper.reset();
            Must(transfer.m_down_load_status == DOWNLOAD_SUC);
        },
        [&] { Must(system(curl.c_str()) == 0); });

    const std::string kept = device.folder / "package.zip";
    // The last round's download becomes the package for the second measurement. Under its new name
    // it survives the installs, and unzip reads the same file.
    std::filesystem::rename(arrived, kept);
    const std::string unzip = "unzip -qo " + kept + " -d " + device.folder / "unzipped";
    bench::Time(
        "check and install it, to unzip", 1.2,
        [&] {
            // A link puts the package in place without copying 200 MB within the measured time. It
            // throws if the name is taken, so this relies on each install having cleared the name
            // again.
            std::filesystem::create_hard_link(kept, arrived);
            Must(AssetUpdateManager::MovePreAssetToDisk(*package));
        },
        [&] { Must(system(unzip.c_str()) == 0); });
    AssetUpdateManager::UnInit();
});

// Installs many tiny files and looks at the longest frame, then at how the check of installed
// files grows with their number. The folders 10000 and 20000 are filled first because the check
// goes back to them.
bench::Suite s_many([] {
    Device device;
    const auto install = [&](const char* folder) {
        device.UseFolder(folder);
        const double longest = device.UpdatePackages();
        AssetUpdateManager::UnInit();
        return longest;
    };
    device.server.Publish("ui", ManyFiles(10'000));
    install("10000");
    device.server.Publish("ui", ManyFiles(20'000));
    // The best of some, so that a busy machine matters little.
    const double longest = std::min({install("20000"), install("second"), install("third")});
    bench::Limit("longest frame, 20,000 files arrive, ms", 5, longest * 1000);
    const auto check = [&](const char* folder) {
        device.UseFolder(folder);
        AssetUpdateManager::Init();
        AssetUpdateManager::CheckBaseFile({});
        // No frame has run since CheckBaseFile, so the check must be complete when that call
        // returns.
        Must(AssetUpdateManager::IsFinishedBaseUpdate());
        AssetUpdateManager::UnInit();
    };
    bench::Time(
        "check 20,000 files, to 10,000", 2.3, [&] { check("20000"); }, [&] { check("10000"); });
});

}  // namespace
}  // namespace game
