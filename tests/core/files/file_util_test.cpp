/*
 * Exercises CFileUtil and ZRFileUtil on real files in a temporary folder: text and archive
 * formats, failure codes, whole-file replacement, and the limits on where scripts may read and
 * write. The fixture points the device's folders at test locations and hands in its own broadcast
 * function, which gathers failure messages for Told. Failures are produced for real where
 * possible, with /dev/full, a file size limit, killed child processes and a replaced fsync.
 * Several tests then count the files in the folder to find leftovers of unfinished writes.
 */
#include "core/files/file_util.h"

#include <gtest/gtest.h>
#include <sys/fsuid.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <mutex>
#include <thread>

#include "core/files/zr_file_util.h"
#include "core/settings/const.h"
#include "platform/system/device.h"
#include "platform/system/dispatcher.h"
#include "platform/system/error.h"
#include "platform/system/file_reach.h"
#include "platform/system/log.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"
#include "temporary_folder.h"

// Stands before the system's call: what was told to last, in order, or the failure of a bad disk.
static std::mutex s_lock;
static std::vector<std::string> s_synced;
static bool s_is_disk_bad = false;
// With C linkage and the system's name, this definition is the one the program's calls reach, so
// nothing is really flushed. The link under /proc/self/fd turns the descriptor back into a path,
// of which the last part is kept. The lock is needed because one test writes from four threads.
extern "C" int fsync(int file) {
    const std::lock_guard hold(s_lock);
    s_synced.push_back(std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file)).filename());
    // Set after the work above, which could change errno itself; callers look at it only when the
    // result is -1.
    errno = EIO;
    return s_is_disk_bad ? -1 : 0;
}

namespace game {
namespace {

class FileUtil : public testing::Test {
  protected:
    void SetUp() override {
        engine::Device::Change([this](engine::DeviceFacts& facts) {
            facts.persistent_folder = m_folder.Path();
            facts.temporary_folder = "/dev";  // holds a disk that is always full
        });
        // HandedIn gives access to functions shared by the whole process. They are copied here and
        // put back in TearDown, because the ones set below point into this fixture and must not
        // outlive it.
        m_before = CFileUtil::HandedIn();
        // The tests expect failures as return values such as -1, so they run with this flag off;
        // TearDown turns it on again.
        Const::THROW_CATCHED_EXCEPTION = false;
        CFileUtil::HandedIn().broadcast = [this](const std::string& key) { m_told += key + " "; };
        CFileUtil::HandedIn().asset_full_name = [this](const std::string& package, const std::string& asset) {
            return m_folder / (package + "/" + asset);
        };
    }
    void TearDown() override {
        engine::Device::Load("");
        CFileUtil::HandedIn() = m_before;
        Const::THROW_CATCHED_EXCEPTION = true;
    }

    // Returns the messages since the last call and forgets them, so each check covers only the
    // calls made in between. Every key is followed by a space.
    std::string Told() { return std::exchange(m_told, {}); }
    // Counts the direct entries, folders included, without going into subfolders.
    size_t FilesInFolder() const {
        const std::filesystem::directory_iterator files(m_folder.Path());
        return static_cast<size_t>(std::distance(begin(files), end(files)));
    }

    TemporaryFolder m_folder;
    std::string m_told;
    CFileUtil::FromAbove m_before;
};

TEST_F(FileUtil, TextFilesKeepTheirLineBreaks) {
    const std::string file = m_folder / "a.txt";
    EXPECT_EQ(CFileUtil::SaveFile(file, "one"), 0);
    EXPECT_EQ(CFileUtil::AppendFileSameLine(file, "two"), 0);
    EXPECT_EQ(CFileUtil::AppendFile(file, "three"), 0);
    // SaveFile and AppendFile end their text with a line break, AppendFileSameLine doesn't:
    // "one\n", then "two", then "three\n".
    EXPECT_EQ(CFileUtil::LoadFile(file), "one\ntwothree\n");

    engine::ReplaceWholeFile(file, "\xEF\xBB\xBFmarked");
    EXPECT_EQ(CFileUtil::LoadFile(file), "marked");
    // UTF-16 with the low byte first: a two-byte mark, then w and é in two bytes each. The length
    // 6 is given because the text contains zero bytes. Loading drops the mark and returns UTF-8,
    // where é becomes C3 A9.
    engine::ReplaceWholeFile(file, std::string("\xFF\xFE"
                                               "w\0\xE9\0",
                                               6));
    EXPECT_EQ(CFileUtil::LoadFile(file), "w\xC3\xA9");
}

TEST_F(FileUtil, FailuresBecomeCodesAndMessages) {
    const auto disk_full = [] { engine::ThrowSystemError(ENOSPC, "x"); };
    const auto denied = [] { engine::ThrowSystemError(EACCES, "x"); };
    EXPECT_EQ(CFileUtil::FileAction(disk_full), -1);
    EXPECT_EQ(Told(), "system:action_disk_full ");
    EXPECT_EQ(CFileUtil::FileAction(denied), -1);
    EXPECT_EQ(Told(), "system:file_unauthorized_error ");
    EXPECT_EQ(CFileUtil::TestFileAction(), -1);
    EXPECT_EQ(CFileUtil::SaveFile(m_folder / "missing/a.txt", "x"), -1);
    // Covers both calls above, since Told was emptied just before them: they fail with -1 but
    // broadcast nothing.
    EXPECT_EQ(Told(), "");

    // /dev/full can be opened, but each write to it fails with ENOSPC, so the disk-full message
    // comes from a real write and not from a thrown error as above.
    EXPECT_EQ(CFileUtil::SaveFile("/dev/full", "x"), -1);
    EXPECT_EQ(CFileUtil::AppendFile("/dev/full", "x"), -1);
    EXPECT_FALSE(CFileUtil::SaveObject("x", 1, "/dev/full"));
    EXPECT_EQ(Told(), "system:action_disk_full system:action_disk_full system:action_disk_full ");
}

TEST_F(FileUtil, ListenersOfAFailureMayFailThemselves) {
    const engine::LogCapture log;
    int told = 0;
    CFileUtil::HandedIn().broadcast = [&told](const std::string&) {
        ++told;
        // The listener causes a further failure while the first is being told, and that one must
        // not be told again. The bound of 5 ends the recursion if it is, so the test fails by its
        // count and not by a stack overflow.
        if (told < 5) CFileUtil::SaveFile("/dev/full", "what happened");
        throw std::runtime_error("listener");
    };
    for (int i = 1; i <= 2; ++i) {
        EXPECT_EQ(CFileUtil::SaveFile("/dev/full", "x"), -1);
        // One message for each outer failure. The second round shows that the listener's exception
        // neither reaches the caller nor keeps later failures from being told.
        EXPECT_EQ(told, i);
    }
}

TEST_F(FileUtil, OtherThreadsReachTheBusThroughTheMainThread) {
    engine::Dispatcher::ClaimMainThread();
    // The thread has ended before the check, so the empty result doesn't depend on timing: the
    // message waits in the dispatcher until RunPosted runs it on this thread.
    std::thread([] { CFileUtil::SaveFile("/dev/full", "x"); }).join();
    EXPECT_EQ(Told(), "");
    engine::Dispatcher::RunPosted();
    EXPECT_EQ(Told(), "system:action_disk_full ");
}

TEST_F(FileUtil, TellsMissingFromUnreadable) {
    std::string text;
    EXPECT_EQ(CFileUtil::ReadText(m_folder / "missing", text), FileRead::Missing);
    EXPECT_EQ(CFileUtil::ReadText(m_folder.Path(), text), FileRead::Failed);
    EXPECT_EQ(CFileUtil::LoadFileBytes(m_folder / "missing"), std::nullopt);
    // LoadFile gives the same empty string for a missing file as for an empty one; callers that
    // must tell them apart need ReadText.
    EXPECT_EQ(CFileUtil::LoadFile(m_folder / "missing"), "");
}

// A limit on the file size stops a write half-way, as a full disk does.
TEST_F(FileUtil, AWriteThatStopsHalfWayChangesNothing) {
    const std::string file = m_folder / "settings";
    ASSERT_EQ(CFileUtil::SaveFile(file, "old"), 0);
    const std::string big(1 << 20, 'n');
    const std::string zip = CFileUtil::CompressBytes(big);

    // The limit holds for a whole process, and a lowered hard limit can't be raised again without
    // privileges, so a child takes it on and reports through its exit code.
    const pid_t child = fork();
    if (child == 0) {
        // By default the signal sent for passing the limit ends the process; ignored, it lets the
        // write fail with an error that the code can handle.
        signal(SIGXFSZ, SIG_IGN);
        // 100000 bytes is less than the 1048576 of big, so each write starts well and breaks off
        // later.
        const rlimit limit = {100000, 100000};
        setrlimit(RLIMIT_FSIZE, &limit);
        const bool all_failed = CFileUtil::SaveFile(file, big) == -1 &&
                                CFileUtil::AppendFile(file, big) == -1 && !CFileUtil::SaveObject(big, file) &&
                                !CFileUtil::UnCompressBytes(zip, file);
        // _exit skips the exit handlers and the output buffers copied from the parent, which would
        // otherwise be run or printed twice.
        _exit(all_failed ? 0 : 1);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(CFileUtil::LoadFile(file), "old\n");
    // Only the settings file is left, so the broken writes have cleared away their partial files.
    EXPECT_EQ(FilesInFolder(), 1u);
}

TEST_F(FileUtil, AKillLeavesTheOldFileOrTheNewOne) {
    const std::string file = m_folder / "settings";
    ASSERT_EQ(CFileUtil::SaveFile(file, std::string(300000, 'a')), 0);
    for (int round = 0; round < 20; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            // Writes without end, one letter for each version of the file, until the parent kills
            // it. A mix of two versions would therefore show as two different letters.
            for (char letter = 'a';; letter = letter == 'z' ? 'a' : static_cast<char>(letter + 1)) {
                CFileUtil::SaveFile(file, std::string(300000, letter));
            }
        }
        // The wait grows from 2000 to 9049 microseconds over the 20 rounds, so the kills hit
        // different moments of a write.
        usleep(static_cast<useconds_t>(2000 + round * 371));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const std::string text = CFileUtil::LoadFile(file);
        // The first letter decides what the rest must be. An empty file fails too: text[0] is then
        // a zero byte and the lengths differ.
        ASSERT_EQ(text, std::string(300000, text[0]) + "\n");
    }
    // A kill may leave one unfinished file beside the real one. Its name is used again by the next
    // write, so 20 kills don't leave 20 files.
    EXPECT_LE(FilesInFolder(), 2u);
}

TEST_F(FileUtil, WhatThePlayerWouldMissOutlivesAPowerCut) {
    const std::string file = m_folder / "settings";
    const std::string folder = std::filesystem::path(m_folder.Path()).filename();
    // The order matters. The new content must be on the disk before it takes the old file's name,
    // or a power cut could leave that name with incomplete content; flushing the folder afterwards
    // makes the renaming itself last.
    const std::vector<std::string> whole = {"settings.new", folder};
    const std::function<void()> writes[] = {
        [&] { CFileUtil::SaveFile(file, "new"); },
        [&] { ZRFileUtil::SaveBytes(file, "new"); },
        [&] { ZRFileUtil::SaveEncryptString("new", file); },
    };
    for (const auto& write : writes) {
        s_synced.clear();
        write();
        EXPECT_EQ(s_synced, whole);
    }
    s_synced.clear();
    // SaveObject flushes nothing and adds no line break, which is why the last check of this test
    // expects "old" alone.
    ASSERT_TRUE(CFileUtil::SaveObject("old", 3, file));  // as packages are stored
    EXPECT_EQ(s_synced.size(), 0U);

    // When flushing fails, the new content must not take the file's place.
    s_is_disk_bad = true;
    EXPECT_EQ(CFileUtil::SaveFile(file, "new"), -1);
    s_is_disk_bad = false;
    EXPECT_EQ(CFileUtil::LoadFile(file), "old");
}

TEST_F(FileUtil, ThreadsMayWriteTheSameFile) {
    const std::string file = m_folder / "shared";
    std::vector<std::thread> writers;
    for (char letter : {'a', 'b', 'c', 'd'}) {
        writers.emplace_back([&file, letter] {
            for (int i = 0; i < 100; ++i)
                EXPECT_EQ(CFileUtil::SaveFile(file, std::string(5000, letter)), 0);
        });
    }
    for (std::thread& writer : writers)
        writer.join();
    const std::string text = CFileUtil::LoadFile(file);
    // Whichever thread finished last, the file holds one writer's text whole, and no partial file
    // of the 400 writes is left.
    EXPECT_EQ(text, std::string(5000, text[0]) + "\n");
    EXPECT_EQ(FilesInFolder(), 1u);
}

TEST_F(FileUtil, LinksStayLinksAndProtectedFilesKeepTheirMode) {
    const std::string target = m_folder / "target", link = m_folder / "link";
    engine::ReplaceWholeFile(target, "old");
    std::filesystem::permissions(target, std::filesystem::perms(0640));
    std::filesystem::create_symlink(target, link);
    // Putting a new file under the link's own name would turn the link into an ordinary file and
    // leave the target old. The write has to follow the link, and the new file has to take over
    // the mode 0640.
    EXPECT_TRUE(CFileUtil::SaveObject("new", 3, link));
    EXPECT_TRUE(std::filesystem::is_symlink(link));
    EXPECT_EQ(engine::ReadWholeFile(target), "new");
    EXPECT_EQ(std::filesystem::status(target).permissions(), std::filesystem::perms(0640));
}

TEST_F(FileUtil, PackageFilesAreAskedForThreeTimes) {
    const std::string package = m_folder / "app.apk", file = "jar:file://" + package + "!/assets/a";
    {
        const engine::LogCapture log;
        EXPECT_EQ(CFileUtil::LoadObject(file), std::nullopt);
        EXPECT_EQ(log.Count("[WWW Error]"), 3);
        EXPECT_EQ(CFileUtil::LoadDecryptString(file), "");
        // The counts add up through this block: three tries for LoadObject, one for
        // LoadDecryptString, then six for the two streaming calls together, which makes 10.
        EXPECT_EQ(log.Count("[WWW Error]"), 4);
        std::string text;
        EXPECT_EQ(ZRFileUtil::LoadStreamingAssetsString(file, text), 0);
        EXPECT_EQ(log.Count("[FILE Path]"), 6);
        EXPECT_EQ(ZRFileUtil::LoadStreamingAssetsBytes(file), std::nullopt);
        EXPECT_EQ(log.Count("[FILE Path]"), 6);
        EXPECT_EQ(log.Count("[WWW Error]"), 10);
    }
    // The package turns up after the first failure.
    engine::ZipWriter archive(6);
    archive.AddBytes("assets/a", "content");
    // The tap runs inside the logging of the first failure, so the package exists before the
    // second try. That gives two tries and two "[FILE Path]" lines.
    const int tap = engine::Log::AddTap([&](engine::LogLevel, std::string_view line) {
        if (line.find("[WWW Error]") != std::string_view::npos) archive.MakeFile(package);
    });
    const engine::LogCapture log;
    EXPECT_EQ(CFileUtil::LoadObject(file), "content");
    EXPECT_EQ(log.Count("[FILE Path]"), 2);
    // The tap refers to local variables of this test and has to go before they do.
    engine::Log::RemoveTap(tap);
}

TEST_F(FileUtil, PackagesUnpackBesideTheirAssets) {
    const std::string zip = m_folder / "p.zip";
    std::filesystem::create_directory(m_folder / "pkg");
    engine::ZipWriter archive(6);
    archive.AddBytes("dir/", "");
    archive.AddBytes("a.txt---x1", "A");
    archive.AddBytes("dir/b.png", "B");
    archive.MakeFile(zip);

    std::vector<std::string> names;
    ASSERT_TRUE(CFileUtil::UnCompressForceZip(zip, "pkg", names));
    // The list keeps the "---x1" ending, while the file on disk loses it and gains ".cdel".
    // Folders inside the archive are dropped, so dir/b.png lands directly in pkg.
    EXPECT_EQ(names, (std::vector<std::string>{"a.txt---x1", "b.png"}));
    EXPECT_EQ(CFileUtil::LoadFile(m_folder / "pkg/a.txt.cdel"), "A");
    EXPECT_EQ(CFileUtil::LoadFile(m_folder / "pkg/b.png.cdel"), "B");
    // For an archive with several entries the result is the first file's content; the folder entry
    // before it is passed over.
    EXPECT_EQ(CFileUtil::UnCompressBytes(engine::ReadWholeFile(zip)), "A");

    // The last name looks harmless until it is shortened: without its folder and the part from
    // "---" on, "x/..---1" becomes "..", the parent folder.
    for (const char* name : {"../evil", "/evil", "a\\evil", "x/..---1"}) {
        engine::ZipWriter bad(6);
        bad.AddBytes(name, "E");
        bad.MakeFile(zip);
        EXPECT_FALSE(CFileUtil::UnCompressForceZip(zip, "pkg", names)) << name;
        std::map<std::string, std::string> files;
        EXPECT_FALSE(CFileUtil::UnCompressBytesList(engine::ReadWholeFile(zip), files)) << name;
    }
}

TEST_F(FileUtil, DamagedArchivesGiveNothing) {
    std::string content;
    for (int i = 0; i < 20000; ++i)
        content += std::to_string(i);
    std::string zip = CFileUtil::CompressBytes(content);
    // Equal content gives equal archives, byte for byte, so nothing such as the time of packing
    // may get into them.
    EXPECT_EQ(zip, CFileUtil::CompressBytes(content));
    EXPECT_EQ(CFileUtil::UnCompressBytes(zip), content);
    zip[zip.size() / 2] ^= 1;
    EXPECT_EQ(CFileUtil::UnCompressBytes(zip), std::nullopt);
    engine::ReplaceWholeFile(m_folder / "target", "old");
    EXPECT_FALSE(CFileUtil::UnCompressBytes(zip, m_folder / "target"));
    EXPECT_EQ(CFileUtil::LoadFile(m_folder / "target"), "old");
    // The third case is a well-formed archive without entries, which counts as a failure like the
    // other two.
    for (const std::string& bytes :
         {std::string("no archive"), std::string(), engine::ZipWriter(6).MakeBytes()}) {
        EXPECT_EQ(CFileUtil::UnCompressBytes(bytes), std::nullopt);
        EXPECT_FALSE(CFileUtil::UnCompressBytes(bytes, m_folder / "target"));
    }
    // A small archive may hold without end.
    engine::ReplaceWholeFile(m_folder / "endless.lua",
                             CFileUtil::CompressBytes(std::string(engine::kLongestText + 1, ' ')));
    EXPECT_EQ(CFileUtil::LoadEncryptBytes(m_folder / "endless.lua"), std::nullopt);
}

TEST_F(FileUtil, ScramblesUndoThemselvesUnderEveryNameOfAScript) {
    std::string bytes = "print('hello')";
    EXPECT_NE(CFileUtil::EncryptLua(bytes, "ui%Main.lua---force"), "print('hello')");
    // EncryptLua changes bytes in place, and a second pass restores them. The scramble depends on
    // the name, but % and @ count as the same, capitals don't matter and the part from "---" on is
    // ignored.
    EXPECT_EQ(CFileUtil::EncryptLua(bytes, "ui@main.lua"), "print('hello')");

    std::string content = "return 1";
    CFileUtil::SaveEncryptLua(content, m_folder / "a%b.lua");
    std::filesystem::rename(m_folder / "a%b.lua", m_folder / "a@b.lua");
    EXPECT_EQ(CFileUtil::LoadEncryptBytes(m_folder / "a@b.lua"), "return 1");

    for (size_t size : {10, 60}) {
        std::string bundle(size, 'b');
        CFileUtil::EncryptAssetBundle(bundle);
        const size_t changed = std::min<size_t>(size, 50);
        // Only the first 50 bytes are scrambled. Of 60, the first untouched b stands at index 50;
        // of 10, none is left.
        EXPECT_EQ(bundle.find('b'), size > 50 ? changed : std::string::npos);
        CFileUtil::EncryptAssetBundle(bundle);
        EXPECT_EQ(bundle, std::string(size, 'b'));
    }
}

TEST_F(FileUtil, FoldersArePackedAndCopied) {
    CFileUtil::CreateDirectory(m_folder / "in/sub");
    CFileUtil::CreateDirectory(m_folder / "out");
    engine::ReplaceWholeFile(m_folder / "in/a", "A");
    engine::ReplaceWholeFile(m_folder / "in/sub/b", "B");
    engine::ReplaceWholeFile(m_folder / "in/sub/c.meta", "C");
    // The target folder must already exist; CopyDirectory doesn't create it, but it does create
    // the subfolders below it.
    EXPECT_FALSE(CFileUtil::CopyDirectory(m_folder / "in", m_folder / "nowhere", "", false));
    EXPECT_TRUE(CFileUtil::CopyDirectory(m_folder / "in", m_folder / "out", ".meta", false));
    EXPECT_EQ(CFileUtil::LoadFile(m_folder / "out/sub/b"), "B");
    EXPECT_FALSE(std::filesystem::exists(m_folder / "out/sub/c.meta"));

    CFileUtil::CompressDirectory(m_folder / "in", m_folder / "in.zip", ".meta", false);
    std::map<std::string, std::string> files;
    EXPECT_TRUE(CFileUtil::UnCompressBytesList(engine::ReadWholeFile(m_folder / "in.zip"), files));
    // Names are relative to the packed folder, so "in" itself doesn't appear, and the .meta file
    // is left out.
    EXPECT_EQ(files, (std::map<std::string, std::string>{{"a", "A"}, {"sub/b", "B"}}));
}

TEST_F(FileUtil, ScriptsStayInsideTheGamesFolders) {
    const TemporaryFolder outside;
    engine::ReplaceWholeFile(outside / "secret", "old");
    std::filesystem::create_directory(m_folder / "sub");
    std::filesystem::create_directory_symlink(outside.Path(), m_folder / "way_out");
    std::filesystem::create_symlink(outside / "secret", m_folder / "link");
    std::filesystem::create_symlink(outside / "new", m_folder / "link_to_nothing");
    // Goes into sub, back up twice to the folder that holds both temporary folders, and down into
    // the outside one. The path begins with an allowed folder, so comparing its beginning is not
    // enough to refuse it.
    const std::string up =
        m_folder / "sub/../../" + std::filesystem::path(outside.Path()).filename().string();
    // Holds only if each of the six changing calls refuses the path; a single one that succeeds
    // makes it false.
    const auto writes_fail = [](const std::string& file) {
        return ZRFileUtil::SaveString(file, "x") != 0 && ZRFileUtil::AppendString(file, "x") != 0 &&
               ZRFileUtil::SaveBytes(file, "x") != 0 && ZRFileUtil::SaveEncryptString("x", file) != 0 &&
               ZRFileUtil::DeleteFile(file) != 0 && ZRFileUtil::CreateDirectory(file) != 0;
    };
    const auto reads_fail = [](const std::string& file) {
        std::string text;
        return ZRFileUtil::LoadString(file, text) != 0 && !ZRFileUtil::LoadBytes(file) &&
               ZRFileUtil::LoadEncryptString(file, text) != 0 && !ZRFileUtil::ExistFile(file) &&
               !ZRFileUtil::LoadStreamingAssetsBytes(file) &&
               !ZRFileUtil::LoadStreamingAssetsBytes("jar:file://" + file + "!/a") && text.empty();
    };
    const engine::LogCapture log;
    // The last path merely begins with the same letters as the allowed folder: "-other" makes it a
    // different folder beside it.
    for (const std::string& file : {outside / "secret", up + "/secret", m_folder / "way_out/secret",
                                    m_folder / "link", m_folder.Path() + "-other/a"}) {
        EXPECT_TRUE(writes_fail(file)) << file;
        EXPECT_TRUE(reads_fail(file)) << file;
    }
    // The link's target doesn't exist yet, so a write that followed it would create a file
    // outside.
    EXPECT_TRUE(writes_fail(m_folder / "link_to_nothing"));
    EXPECT_TRUE(writes_fail(m_folder / "way_out/new"));
    // The system ends a path at the zero byte and would use "cut", a different file from the one
    // named.
    EXPECT_TRUE(writes_fail(m_folder / std::string("cut\0off", 7)));
    EXPECT_EQ(ZRFileUtil::CreateDirectory(m_folder / "missing/../way_out/made"), -1);
    EXPECT_GT(log.Count("outside the folders"), 0);
    EXPECT_EQ(engine::ReadWholeFile(outside / "secret"), "old");
    const std::filesystem::directory_iterator files(outside.Path());
    // Still only "secret": none of the refused calls has created anything outside.
    EXPECT_EQ(std::distance(begin(files), end(files)), 1);

    // The application's content is there to be read, and so is what stands beside the player's script.
    engine::Device::Change(
        [&](engine::DeviceFacts& facts) { facts.streaming_assets_folder = outside.Path(); });
    EXPECT_EQ(ZRFileUtil::LoadBytes(outside / "secret"), "old");
    EXPECT_TRUE(writes_fail(outside / "secret"));
    const TemporaryFolder scripts;
    engine::ReplaceWholeFile(scripts / "prices.txt", "7");
    EXPECT_EQ(ZRFileUtil::LoadBytes(scripts / "prices.txt"), std::nullopt);
    // Opens the folder for reading only; the writes below must still be refused.
    engine::FileReach::AllowReading(scripts.Path());
    EXPECT_EQ(ZRFileUtil::LoadBytes(scripts / "prices.txt"), "7");
    EXPECT_TRUE(writes_fail(scripts / "prices.txt"));
}

TEST_F(FileUtil, ScriptsGetTheirTextsBack) {
    const std::string file = m_folder / "a.txt";
    std::string text = "before";
    EXPECT_EQ(ZRFileUtil::LoadString(file, text), -1);
    // A failed load empties the string, so an old value can't pass for the file's content.
    EXPECT_EQ(text, "");
    // A missing file counts as deleted. A folder also gives 0 but stays where it is.
    EXPECT_EQ(ZRFileUtil::DeleteFile(file), 0);
    EXPECT_EQ(ZRFileUtil::DeleteFile(m_folder.Path()), 0);
    EXPECT_TRUE(ZRFileUtil::ExistDirectory(m_folder.Path()));
    EXPECT_EQ(ZRFileUtil::SaveString(file, "abc"), 0);
    EXPECT_EQ(ZRFileUtil::LoadString(file, text), 0);
    EXPECT_EQ(text, "abc\n");
    EXPECT_EQ(ZRFileUtil::SaveBytes(m_folder / "missing/a", "x"), -1);
    EXPECT_TRUE(ZRFileUtil::ExistFile(file));
    EXPECT_FALSE(ZRFileUtil::ExistFile(m_folder.Path()));
    EXPECT_TRUE(ZRFileUtil::ExistDirectory(m_folder.Path()));
    for (const std::string& missing :
         {m_folder / "missing", file + "/below", m_folder / std::string(300, 'n')})
        EXPECT_FALSE(ZRFileUtil::ExistFile(missing)) << missing;

    // A folder that nobody may look into, other than root: the file may well be there.
    const uid_t user = geteuid();
    std::filesystem::permissions(m_folder.Path(), std::filesystem::perms::none);
    // Changes only the identity used for file access, so that root's right to look everywhere
    // doesn't apply. For an ordinary user the call has no effect, but the folder's empty mode
    // already shuts its owner out.
    setfsuid(user + 1);
    EXPECT_TRUE(ZRFileUtil::ExistFile(file));
    // Must come before the mode is restored, because only the owner or root may change it.
    setfsuid(user);
    std::filesystem::permissions(m_folder.Path(), std::filesystem::perms::owner_all);

    // Written by an earlier version of the client.
    engine::ReplaceWholeFile(file, "dK8psqdjm7xDMp2EBxP4lQ==\n");
    EXPECT_EQ(ZRFileUtil::LoadEncryptString(file, text), 0);
    EXPECT_EQ(text, "player notes");
    EXPECT_EQ(ZRFileUtil::SaveEncryptString("player notes", file), 0);
    // This format gives the same line for the same text each time, so old files can be read and
    // new ones match them exactly.
    EXPECT_EQ(engine::ReadWholeFile(file), "dK8psqdjm7xDMp2EBxP4lQ==\n");
    for (const char* damaged : {"no base 64!", "dK8psqdjm7xDMp2EBxP4lQ=", "AAAAAAAAAAA="}) {
        engine::ReplaceWholeFile(file, damaged);
        EXPECT_EQ(ZRFileUtil::LoadEncryptString(file, text), -1) << damaged;
        EXPECT_EQ(text, "");
    }
    // An empty file loads with 0, unlike the damaged ones above.
    engine::ReplaceWholeFile(file, "");
    EXPECT_EQ(ZRFileUtil::LoadEncryptString(file, text), 0);
}

}  // namespace
}  // namespace game
