// The client is killed at random moments of an update, and started again.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <map>
#include <random>

#include "content_device.h"
#include "core/files/file_util.h"
#include "core/json/json.h"
#include "platform/system/download.h"
#include "resources/asset_names.h"

namespace game {
namespace {

constexpr int kKills = 100;  // for each seed
constexpr const char* kFolderVariable = "CLIENT_TEST_KILLED_FOLDER";
constexpr const char* kSeedVariable = "CLIENT_TEST_KILLED_SEED";

const std::string& ContentOf(const std::string& name, int version) {
    const std::string line = name + " of version " + std::to_string(version) + "\n";
    static std::map<std::string, std::string> s_texts;
    std::string& text = s_texts[line];
    while (text.size() < (name.starts_with("big") ? 300'000 : 100))
        text += line;
    return text;
}

std::vector<standin::ContentFile> FilesOf(int version) {
    std::vector<standin::ContentFile> files;
    for (int i = 0; i < 24; ++i) {
        const std::string name = (i % 8 == 0 ? "big" : "file") + std::to_string(i) + ".txt";
        std::string bytes = ContentOf(name, i % 3 == 0 ? 1 : version);  // some stay as they are
        const bool is_zipped = i % 4 == 1;
        if (is_zipped) bytes = CFileUtil::CompressBytes(bytes);
        files.push_back({name + "---.force" + (is_zipped ? ".zip" : ""), std::move(bytes), i % 2 == 0});
    }
    return files;
}

// Every file is whole, in an old or a new version.
void CheckFiles(const std::string& root) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
        const std::string name = entry.path().filename();
        if (!entry.is_regular_file() || IsTemporaryName(name)) continue;
        const std::string content = engine::ReadWholeFile(entry.path());
        if (name.ends_with(".json")) {
            ASSERT_TRUE(JSONObject(content, false).IsTable()) << name;
        } else {
            ASSERT_TRUE(content == ContentOf(name, 1) || content == ContentOf(name, 2)) << name;
        }
    }
}

// Tells the process that started this one of each frame.
class FrameTeller : public engine::Component {
  public:
    static inline int s_pipe = -1;
    void Update() override { EXPECT_EQ(write(s_pipe, "", 1), 1); }
};

// Runs in a process of its own, which has a single thread and can therefore be forked.
class KilledClient : public ContentDevice {
  protected:
    // Kills the client a moment after so many frames. False when it was done by then.
    bool RunAndKill(int frames, useconds_t moment, const std::function<void()>& work) {
        int ends[2];
        EXPECT_EQ(pipe(ends), 0);
        const pid_t child = fork();
        if (child == 0) {
            close(ends[0]);
            FrameTeller::s_pipe = ends[1];
            SwitchOn(m_folder);
            engine::SceneObject::Create("frames")->Add<FrameTeller>();
            work();
            _exit(0);
        }
        close(ends[1]);
        for (char frame; frames > 0 && read(ends[0], &frame, 1) == 1;)
            --frames;
        usleep(moment);
        kill(child, SIGKILL);
        int status = 0;
        waitpid(child, &status, 0);
        close(ends[0]);
        return WIFSIGNALED(status);
    }
    std::string Meta(int version) const {
        return engine::ReadWholeFile(m_folder + "/meta" + std::to_string(version));
    }

    std::string m_folder = std::getenv(kFolderVariable) ? std::getenv(kFolderVariable) : "";
};

TEST_F(KilledClient, DISABLED_Run) {
    const std::string root = m_folder + "/data/AssetBundles/Android/online";
    const engine::Download ready("http://127.0.0.1/");  // what takes long once is done before the forks
    std::mt19937 random(std::stoul(std::getenv(kSeedVariable)));
    int killed = 0;
    for (int round = 0; round < kKills; ++round) {
        const int version = 1 + round / 20 % 2;
        killed += RunAndKill(random() % (2 << random() % 8), random() % 2000, [&] { Update(Meta(version)); });
        CheckFiles(root);
        if (HasFatalFailure()) return;
    }
    // Otherwise the kills came too late to tell anything, or so early that nothing ever happened.
    EXPECT_GT(killed, kKills / 4);
    EXPECT_TRUE(std::filesystem::exists(root + "/ui/file2.txt"));
}

class KilledUpdate : public ContentUpdate, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(Seeds, KilledUpdate, testing::Values(1, 2));

TEST_P(KilledUpdate, GoesOnAtTheNextStart) {
    for (const int version : {1, 2}) {
        m_server.Publish("ui", FilesOf(version));
        engine::ReplaceWholeFile(m_folder / ("meta" + std::to_string(version)), m_server.MetaTable());
    }
    const std::string output = m_folder / "output";
    const std::string command =
        std::string(kFolderVariable) + "=" + m_folder.Path() + " " + kSeedVariable + "=" +
        std::to_string(GetParam()) + " " + std::filesystem::read_symlink("/proc/self/exe").string() +
        " --gtest_also_run_disabled_tests --gtest_filter=KilledClient.* >" + output + " 2>&1";
    ASSERT_EQ(std::system(command.c_str()), 0) << engine::ReadWholeFile(output);

    ASSERT_TRUE(Update());
    for (const auto& file : FilesOf(2)) {
        const std::string name(SplitAssetKey(file.key).name);
        const std::string expected =
            file.key.ends_with(".zip") ? *CFileUtil::UnCompressBytes(file.bytes) : file.bytes;
        EXPECT_EQ(Installed("ui/" + name), expected) << name;
    }
    AssetUpdateManager::UnInit();
    const size_t before = Requests();
    ASSERT_TRUE(Update());
    EXPECT_EQ(Requests(), before);
}

}  // namespace
}  // namespace game
