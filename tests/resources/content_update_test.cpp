/*
 * Runs the whole content update against a server of the test's own and checks the installed files
 * and the number of requests. An update has two stages: UpdatePackages loads the table and fetches
 * packages, then UpdateFiles fetches what the packages leave out. UnInit ends a session, and the
 * next Update starts from what lies on disk. In between, the tests make the server fail, damage
 * its lists or fill the disk. Until drives the frames, and m_speed makes waiting pass faster.
 */
#include <gtest/gtest.h>

#include "content_device.h"
#include "core/bus/msg_manager.h"
#include "core/files/digest.h"
#include "core/files/file_util.h"
#include "platform/system/zip_archive.h"

namespace game {
namespace {

using standin::ContentFile;
using standin::HttpFault;

TEST_F(ContentUpdate, FetchesWhatIsMissingAndNothingElse) {
    // A third value of false keeps a file out of the package, so that it costs a request of its
    // own. Files without .force are not fetched at the start, and a key with .zip holds compressed
    // bytes that are installed unpacked.
    std::vector<ContentFile> files = {
        {"login.txt---.force", "login"},  {"main.lua---.force.zip", CFileUtil::CompressBytes("main")},
        {"empty.txt---.force", ""},       {"alone.txt---.force", "alone", false},
        {"later.txt---", "later", false}, {"extra.txt---", "extra", false},
    };
    m_server.Publish("ui", files);
    m_server.Publish("sound", {{"click.bytes---.force", std::string(300'000, 'c')}});
    ASSERT_TRUE(Update());
    EXPECT_EQ(Installed("ui/login.txt"), "login");
    EXPECT_EQ(Installed("ui/main.lua"), "main");
    EXPECT_EQ(Installed("ui/empty.txt"), "");
    EXPECT_EQ(Installed("ui/alone.txt"), "alone");
    EXPECT_EQ(Installed("sound/click.bytes").size(), 300'000u);
    EXPECT_EQ(Requests(), 3u);  // two packages, one file
    EXPECT_TRUE(AssetUpdateManager::IsAssetDownloaded("ui", "Login.TXT", false, 10));

    // Files that nobody needs at the start come when they are asked for.
    EXPECT_FALSE(AssetUpdateManager::IsAssetDownloaded("ui", "later.txt", false, 10));
    EXPECT_FALSE(AssetUpdateManager::IsBeingFetched("ui", "later.txt"));
    EXPECT_TRUE(Until([] { return AssetUpdateManager::IsAssetDownloaded("ui", "later.txt", true, 10); }));
    EXPECT_EQ(Installed("ui/later.txt"), "later");

    // Scripts may have the same check made again, for more files.
    AssetUpdateManager::CheckBaseFile({{"ui", {"extra"}}});
    EXPECT_TRUE(AssetUpdateManager::IsAssetDownloaded("ui", "login.txt", false, 10));
    ASSERT_TRUE(Until(AssetUpdateManager::IsFinishedBaseUpdate));
    EXPECT_EQ(Installed("ui/extra.txt"), "extra");
    EXPECT_EQ(Requests(), 5u);

    AssetUpdateManager::UnInit();
    const size_t before = Requests();
    // A new session over the same folder: what was fetched before, later.txt included, is known
    // from the disk and costs no request.
    ASSERT_TRUE(Update());
    EXPECT_EQ(Requests(), before);
    EXPECT_TRUE(AssetUpdateManager::IsAssetDownloaded("ui", "later.txt", false, 10));

    AssetUpdateManager::UnInit();
    files[3].bytes = "changed";
    m_server.Publish("ui", files);
    ASSERT_TRUE(Update());
    EXPECT_EQ(Installed("ui/alone.txt"), "changed");
    EXPECT_EQ(Requests(), before + 2);  // the package with its list, and the file

    // A bad copy is replaced.
    engine::ReplaceWholeFile(m_root + "/ui/alone.txt", "damaged");
    AssetUpdateManager::AssetReDownload("ui", "Alone.txt");
    EXPECT_TRUE(AssetUpdateManager::IsAssetDownloaded("ui", "alone.txt", true, 10));
    EXPECT_TRUE(Until([] { return !AssetUpdateManager::IsBeingFetched("ui", "alone.txt"); }));
    EXPECT_EQ(Installed("ui/alone.txt"), "changed");
}

TEST_F(ContentUpdate, OvercomesWhatServersAndNetworksDo) {
    const HttpFault faults[] = {
        {.address = 0, .corrupt_at = 100},  // for ever: the second address has to help
        {.address = 0, .status = 404},     {.times = 2, .rubbish = true},
        {.times = 2, .close_after = 1000}, {.times = 2, .declared_length = 10},
        {.times = 2, .no_length = true},   {.times = 2, .silent = true},
    };
    m_speed = 10;
    for (const HttpFault& fault : faults) {
        const std::string package = "package" + std::to_string(&fault - faults);
        SCOPED_TRACE(package);
        m_server.Publish(package, {{"in.txt---.force", std::string(5000, 'i')},
                                   {"alone.txt---.force", std::string(5000, 'a'), false},
                                   {"good.txt---.force", "good", false}});
        m_server.Http().ClearFaults();
        for (const char* file : {".1.zip", "alone.txt"}) {
            // Each file gets a fault of its own, so that the requests for one do not use up the
            // times of the other. For package0 the paths are package0/package0.1.zip and
            // package0/alone.txt.
            HttpFault placed = fault;
            placed.path = package + "/" + (file[0] == '.' ? package : "") + file;
            m_server.Http().AddFault(placed);
        }
        ASSERT_TRUE(Update());
        EXPECT_EQ(Installed(package + "/in.txt"), std::string(5000, 'i'));
        EXPECT_EQ(Installed(package + "/alone.txt"), std::string(5000, 'a'));
        EXPECT_EQ(Requests(package + "/good"), 1u);
        AssetUpdateManager::UnInit();
    }
}

TEST_F(ContentUpdate, WaitsForALostNetworkWithoutHaste) {
    std::vector<ContentFile> files;
    for (int i = 0; i < 50; ++i)
        files.push_back({"file" + std::to_string(i) + ".txt---.force", "x" + std::to_string(i), false});
    m_server.Publish("ui", files);
    // The package has to be in before the network goes, as the files to fetch are known from its
    // list.
    ASSERT_TRUE(UpdatePackages(m_server.MetaTable()));
    for (const int address : {0, 1})
        m_server.Http().SetGone(true, address);
    AssetUpdateManager::InitDownLoadSize();
    AssetUpdateManager::CheckBaseFile({});
    // Until gives up after 60 seconds of real time, so 300 seconds of engine time need this speed.
    // A waiting frame lasts at most 0.002 * 200 = 0.4 seconds, so it takes some 750 of them.
    m_speed = 200;
    const double start = engine::Time::RealSinceStart();
    {
        // Lives for the outage alone, so that no later failure is counted. The upper limit comes
        // to 200 + 75 + 10 = 285.
        const engine::LogCapture log;
        ASSERT_TRUE(Until([&] { return engine::Time::RealSinceStart() > start + 300; }));
        EXPECT_GT(log.Count("Fail Download"), 10);
        // At most four attempts per file at the first address, then one attempt every four seconds.
        EXPECT_LT(log.Count("Fail Download"), 50 * 4 + 300 / 4 + 10);
    }
    EXPECT_FALSE(AssetUpdateManager::IsFinishedBaseUpdate());
    for (const int address : {0, 1})
        m_server.Http().SetGone(false, address);
    m_speed = 5;
    EXPECT_TRUE(Until(AssetUpdateManager::IsFinishedBaseUpdate));
    EXPECT_EQ(Installed("ui/file49.txt"), "x49");
}

TEST_F(ContentUpdate, AFileThatFailsKeepsNobodyWaiting) {
    std::vector<ContentFile> files = {{"lost.txt---.force", "lost", false},
                                      {"urgent.txt---", "urgent", false}};
    for (int i = 0; i < 30; ++i)
        files.push_back({"file" + std::to_string(i) + ".txt---.force", "x" + std::to_string(i), false});
    m_server.Publish("ui", files);
    ASSERT_TRUE(UpdatePackages(m_server.MetaTable()));

    // The first address is dead: every file comes from the second one after its own few attempts.
    m_server.Http().SetGone(true, 0);
    m_server.Http().AddFault({.path = "lost.txt", .status = 404});
    // The file lost.txt comes first and does not succeed, yet the others must not wait for it.
    // With m_speed at 1 the 12 seconds below are about real ones.
    const double start = engine::Time::RealSinceStart();
    AssetUpdateManager::InitDownLoadSize();
    AssetUpdateManager::CheckBaseFile({});
    ASSERT_TRUE(
        Until([&] { return Installed("ui/file0.txt") == "x0" && Installed("ui/file29.txt") == "x29"; }));
    EXPECT_LT(engine::Time::RealSinceStart() - start, 12);
    EXPECT_EQ(Installed("ui/lost.txt"), "-");

    // What is asked for again while its next attempt is awaited comes all the same; none in a list is
    // nothing.
    AssetUpdateManager::AddReDownLoadedList({nullptr});
    AssetUpdateManager::AddDownloadedInfoList({{}});
    m_server.Http().SetGone(false, 0);
    m_server.Http().AddFault({.path = "urgent.txt", .times = 1, .status = 500});
    // Until asks again at every frame. The first reply is a 500, so the file must come although a
    // pause before its next attempt is running.
    EXPECT_TRUE(
        Until([] { return AssetUpdateManager::IsAssetDownloaded("ui", "urgent.txt", true, 150); }, 20));
}

// Lists and tables that are not as they should be.
class DamagedLists : public ContentUpdate {
  protected:
    // A package's entry for the server's table.
    std::string Serve(const std::string& package, const std::string& list,
                      const std::vector<std::string>& entries) {
        engine::ZipWriter archive(1);
        for (const std::string& entry : entries)
            archive.AddBytes(entry, "good");
        // The list goes in as it is, damaged or not, while the entry returned below has the true
        // digest and size of the bytes. So the transfer itself is in order, and the outcome
        // depends on the list and the archive's contents.
        archive.AddBytes("op_" + package + ".json", R"({"file_list":{)" + list + "}}");
        const std::string bytes = archive.MakeBytes();
        std::filesystem::create_directories(m_folder / "served/" + package);
        engine::ReplaceWholeFile(m_folder / "served/" + package + "/" + package + ".1.zip", bytes);
        return "\"" + package + R"(":{"ts":"1","op_md5":"a","md5":")" + Md5Text(bytes) + R"(","size":)" +
               std::to_string(bytes.size()) + "}";
    }
    std::string Meta(const std::string& packages) {
        return R"({"base_version":"1","url":")" + m_server.Http().Url() + R"(","pkg":{)" + packages + "}}";
    }
    const std::string m_good = R"({"size":4,"ts":1,"md5":")" + Md5Text("good") + "\"}";
};

TEST_F(DamagedLists, CostOnlyWhatIsDamaged) {
    // Broken in turn: size is text, ts is missing, ts is a list, the entry is a number, the key
    // has no "---". The archive holds a file for each, so a.txt stays away because of its list
    // entry and not for want of content.
    const std::string entry =
        Serve("ui",
              R"("a.txt---":{"size":"big","ts":1,"md5":"x"},"b.txt---":{"size":4,"md5":"x"},)"
              R"("c.txt---":{"size":4,"ts":[],"md5":"x"},"d.txt---":7,"e.txt":)" +
                  m_good + R"(,"good.txt---":)" + m_good,
              {"a.txt---", "b.txt---", "c.txt---", "d.txt---", "e.txt", "good.txt---"});
    ASSERT_TRUE(ContentDevice::Update(
        Meta(R"("one":{"md5":1},"two":"x","three":{"md5":"x","size":1e99,"ts":"1"},)" + entry)));
    EXPECT_EQ(Installed("ui/good.txt"), "good");
    EXPECT_EQ(Installed("ui/a.txt"), "-");
    EXPECT_EQ(Requests(), 1u);
}

TEST_F(DamagedLists, NeverLeadOutOfTheFolder) {
    // Besides names that lead elsewhere there is one ending in .cdel, as a file does while it is
    // being downloaded, and one too long for common file systems.
    const std::vector<std::string> names = {"..",           "../up.txt",          "/abs.txt",
                                            "a\\b.txt",     "a.txt.cdel",         "a.txt.new1",
                                            "sub/deep.txt", std::string(300, 'n')};
    std::string list;
    for (const std::string& name : names) {
        std::string quoted = name;
        if (const size_t at = quoted.find('\\'); at != std::string::npos) quoted.insert(at, "\\");
        // The .force would have these files fetched at the start if their names were accepted, so
        // the single request at the end shows that they are not.
        list += "\"" + quoted + "---.force\":" + m_good + ",";
    }
    const std::string good = Serve("ui", list + "\"good.txt---.force\":" + m_good, {"good.txt---.force"});
    std::string bad = Serve("bad", "", {});
    std::string up = bad, manifest = bad;
    // Puts another name in place of bad, the three letters after the opening quote. The copies are
    // taken first, so bad itself can be changed last.
    up.replace(1, 3, "../up");
    manifest.replace(1, 3, "svr_file_list_utility.json");
    bad.replace(1, 3, "a/b");
    ASSERT_TRUE(ContentDevice::Update(Meta(up + "," + manifest + "," + bad + "," + good)));
    EXPECT_EQ(Installed("ui/good.txt"), "good");
    AssetUpdateManager::UnInit();  // nobody writes any more
    size_t files = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(m_folder / "data"))
        files += entry.is_regular_file() && entry.path().extension() != ".json";
    EXPECT_EQ(files, 1u);
    EXPECT_EQ(Requests(), 1u);
}

// A package that can't be trusted is fetched again until the server has put it right.
TEST_F(DamagedLists, PackageThatIsNotWhatItsListSaysIsFetchedAgain) {
    const std::string short_size = R"({"size":3,"ts":1,"md5":")" + Md5Text("good") + "\"}";
    // In turn: an archive entry that the list does not name, a size of 3 for a file of 4 bytes,
    // and a list padded beyond kLongestText.
    const std::pair<std::string, std::vector<std::string>> packages[] = {
        {"\"good.txt---\":" + m_good, {"good.txt---", "unknown.txt---"}},
        {"\"good.txt---\":" + short_size, {"good.txt---"}},  // could be any length
        {"\"good.txt---\":" + m_good + std::string(engine::kLongestText, ' '), {"good.txt---"}},
    };
    for (const auto& [list, entries] : packages) {
        const size_t before = Requests();
        // These are the steps of UpdatePackages without its wait, which would last until its time
        // was up, as this update does not finish.
        AssetUpdateManager::Init();
        SvrMetaManager::SetMetaData(Meta(Serve("ui", list, entries)));
        AssetUpdateManager::LoadMeta();
        EXPECT_TRUE(Until([&] { return Requests() >= before + 3; }));
        EXPECT_FALSE(AssetUpdateManager::IsFinishedBaseUpdate());
        EXPECT_EQ(Installed("ui/good.txt"), "-");
        AssetUpdateManager::UnInit();
    }
}

TEST_F(ContentUpdate, FullDiskEndsTheSavingAndHarmsNothing) {
    m_server.Publish("ui", {{"a.txt---.force", "old"}});
    ASSERT_TRUE(Update());
    AssetUpdateManager::UnInit();
    m_server.Publish("ui", {{"a.txt---.force", "new"}, {"b.txt---.force", "b", false}});
    bool is_told = false;
    // The listener and the flag it writes to are locals, so it has to be removed before the test
    // ends.
    const Messenger::Callback listener = [&] {
        is_told = true;
        AssetUpdateManager::SetDiskFull();
    };
    MsgManager::AddListener("system:action_disk_full", listener);
    // Writes through this link reach /dev/full, where they fail for want of space. The download of
    // b.txt is written to b.txt.cdel, so it is blocked, while a.txt, which comes in the package,
    // is still replaced.
    std::filesystem::create_symlink("/dev/full", m_root + "/ui/b.txt.cdel");
    ASSERT_TRUE(UpdatePackages(m_server.MetaTable()));
    AssetUpdateManager::CheckBaseFile({});
    EXPECT_TRUE(Until([&] { return is_told; }));
    MsgManager::RemoveListener("system:action_disk_full", listener);
    EXPECT_EQ(Installed("ui/a.txt"), "new");
    EXPECT_FALSE(AssetUpdateManager::IsFinishedBaseUpdate());

    AssetUpdateManager::UnInit();
    std::filesystem::remove(m_root + "/ui/b.txt.cdel");
    ASSERT_TRUE(Update());
    EXPECT_EQ(Installed("ui/b.txt"), "b");
}

// Space may become free again, and who is told of a full disk may fail at it.
TEST_F(ContentUpdate, GoesOnWhenTheDiskHasRoomAgain) {
    // Passes on what the file helpers report, such as a disk found full while unpacking. It
    // outlives this test, so it is taken back at the end.
    CFileUtil::HandedIn().broadcast = [](const std::string& key) { MsgManager::Broadcast(key); };
    // The plain file is blocked where it is downloaded to, the zipped one where its content is
    // unpacked to.
    const struct {
        const char *key, *blocked;
    } cases[] = {{"plain.txt---.force", "plain.txt.cdel"}, {"zipped.txt---.force.zip", "zipped.txt"}};
    for (const auto& item : cases) {
        SCOPED_TRACE(item.key);
        const bool is_zipped = std::string_view(item.key).ends_with(".zip");
        m_server.Publish("ui", {{item.key, is_zipped ? CFileUtil::CompressBytes("a") : "a", false}});
        ASSERT_TRUE(UpdatePackages(m_server.MetaTable()));
        const std::string blocked = m_root + "/ui/" + item.blocked;
        std::filesystem::create_symlink("/dev/full", blocked);
        int told = 0;
        const Messenger::Callback listener = [&] {
            ++told;
            std::filesystem::remove(blocked);
            // Thrown after the room is made: the update must still go on and finish, and tell of
            // the full disk just once.
            throw engine::ArgumentError("a listener's own fault");
        };
        MsgManager::AddListener("system:action_disk_full", listener);
        AssetUpdateManager::CheckBaseFile({});
        EXPECT_TRUE(Until(AssetUpdateManager::IsFinishedBaseUpdate, 20));
        MsgManager::RemoveListener("system:action_disk_full", listener);
        EXPECT_EQ(told, 1);
        AssetUpdateManager::UnInit();
    }
    CFileUtil::HandedIn().broadcast = {};
}

TEST_F(ContentUpdate, NewerTableOvertakesAnOldTransfer) {
    m_server.Publish("ui", {{"a.txt---.force", "old", false}});
    m_server.Http().AddFault({.path = "a.txt", .times = 1, .silent = true});
    ASSERT_TRUE(UpdatePackages(m_server.MetaTable()));
    AssetUpdateManager::CheckBaseFile({});
    // The first transfer must be under way, and stuck, before the table changes; otherwise there
    // is nothing to overtake.
    ASSERT_TRUE(Until([&] { return Requests("a.txt") >= 1; }));

    m_server.Publish("ui", {{"a.txt---.force", "new", false}});
    SvrMetaManager::SetMetaData(m_server.MetaTable());
    AssetUpdateManager::LoadMeta();
    AssetUpdateManager::LoadMeta();
    EXPECT_FALSE(AssetUpdateManager::IsFinishedBaseUpdate());
    ASSERT_TRUE(Until(AssetUpdateManager::IsFinishedBaseUpdate));
    m_speed = 10;
    ASSERT_TRUE(UpdateFiles());
    EXPECT_EQ(Installed("ui/a.txt"), "new");
}

TEST_F(ContentUpdate, ReloadEndsTransfersAtOnce) {
    m_server.Publish("ui", {{"slow.txt---.force", std::string(100'000, 's'), false}});
    ASSERT_TRUE(UpdatePackages(m_server.MetaTable()));
    m_server.Http().AddFault({.path = "slow.txt", .bytes_per_second = 1000});
    AssetUpdateManager::InitDownLoadSize();
    AssetUpdateManager::CheckBaseFile({});
    int64_t now = 0, total = 0;
    // Waits until bytes have come in, so that the transfer is surely running. At 1000 bytes a
    // second the 100,000 would take 100 seconds.
    ASSERT_TRUE(Until([&] {
        AssetUpdateManager::GetUpdateProgress(now, total);
        return now > 0;
    }));
    EXPECT_EQ(total, 100'000);

    // However often and urgently a file is asked for, it is fetched once.
    const AssetRecord slow = AssetUpdateManager::GetAssetInfo("ui", "slow.txt");
    for (const int priority : {20, 200, 300})
        AssetUpdateManager::TryDownLoadAsset(slow, priority, false, true);
    Frames(10, 0.01);
    EXPECT_EQ(Requests("slow.txt"), 1u);
    AssetUpdateManager::GetUpdateProgress(now, total);
    // Still the size of one file: asking again adds nothing to the total.
    EXPECT_EQ(total, 100'000);

    const auto start = std::chrono::steady_clock::now();
    AssetUpdateManager::UnInit();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));  // of a hundred
    m_server.Http().ClearFaults();
    ASSERT_TRUE(Update());
    EXPECT_EQ(Requests("slow.txt"), 2u);
    EXPECT_EQ(Installed("ui/slow.txt").size(), 100'000u);
}

}  // namespace
}  // namespace game
