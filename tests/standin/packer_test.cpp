/*
 * Writes small source trees into a temporary folder, packs them and reads the results back with
 * the engine's and the game's own loaders. PackFolder turns sources into keyed files as
 * packing.json directs; Package makes the archive and list for download from them, and
 * ShippedFiles the set that goes out with the program. The tests check that the names, contents
 * and lists of these stages agree.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "core/files/file_util.h"
#include "engine_test.h"
#include "platform/engine/bundle.h"
#include "platform/system/device.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"
#include "temporary_folder.h"
#include "tools/packer/content_package.h"

namespace packer {
namespace {

class PackerTest : public EngineTest {
  protected:
    PackerTest() {
        engine::Device::Change(
            [this](engine::DeviceFacts& facts) { facts.persistent_folder = m_folder.Path(); });
    }
    // The device facts are static, so they would go on naming a folder that disappears with
    // m_folder right after this body.
    ~PackerTest() override { engine::Device::Load(""); }

    std::string Write(const std::string& file, const std::string& bytes) {
        std::filesystem::path path = m_folder / file;
        std::filesystem::create_directories(path.parent_path());
        engine::ReplaceWholeFile(path, bytes);
        return path;
    }
    // The map would let the later of two files with equal keys win unnoticed, so the test of
    // clashing names depends on PackFolder itself throwing.
    std::map<std::string, ContentFile> Pack() {
        std::map<std::string, ContentFile> files;
        for (ContentFile& file : PackFolder(m_folder / "ui"))
            files[file.key] = file;
        return files;
    }

    TemporaryFolder m_folder;
};

TEST_F(PackerTest, SourcesBecomeFilesThatTheClientReads) {
    Write("ui/UI/Login.template.json", R"({"tag": "window"})");
    Write("ui/UI/Login.asset.json", R"({"class": "AudioClip", "length": 2})");
    Write("ui/icons.assetbundle/more/star.txt", "star");
    Write("ui/a/Main.lua", "return 1");
    Write("ui/notes/big.txt", "notes");
    Write("ui/notes/map.png", "no bundle");
    // The patterns match source paths as written, before names are put in lower case. force and
    // zip show up as endings of the key, apart keeps a file out of the archive, plain leaves it
    // without a bundle and shipped selects it for ShippedFiles.
    Write("ui/packing.json", R"({"force": ["UI/*", "a/*"], "zip": ["notes/*.txt"], "apart": ["notes/*"],
                                 "plain": ["notes/*"], "shipped": ["UI/*", "notes/*.txt"]})");
    auto files = Pack();
    // Six sources give five files: the two Login sources share one bundle, and packing.json itself
    // isn't packed.
    ASSERT_EQ(files.size(), 5);

    engine::Bundle* login =
        engine::Bundle::Open(Write("ui%login.assetbundle", files.at("ui%login.assetbundle---.force").bytes));
    EXPECT_EQ(login->Load<engine::SceneObject>("login")->tag, "window");
    EXPECT_EQ(login->Load<engine::AudioClip>("login")->length, 2);
    engine::Bundle* icons =
        engine::Bundle::Open(Write("icons.assetbundle", files.at("icons.assetbundle---").bytes));
    EXPECT_EQ(icons->Load<engine::TextAsset>("star")->bytes, "star");

    std::string script = Write("a%main.lua", files.at("a%main.lua---.force").bytes);
    EXPECT_EQ(game::CFileUtil::LoadEncryptBytes(script), "return 1");
    EXPECT_EQ(game::CFileUtil::UnCompressBytes(files.at("notes%big.txt---.zip").bytes), "notes");
    EXPECT_EQ(files.at("notes%map.png---").bytes, "no bundle");

    Edition edition{.url = "http://a", .time = 7};
    Package package("ui", PackFolder(m_folder / "ui"), edition);
    auto archive = engine::ZipReader::OpenBytes(package.files.at("ui.1.zip.7"));
    // The two files under notes are apart, which leaves three of the five.
    EXPECT_EQ(archive.Count(), 4) << "three files and their list";
    Json list = Json::parse(archive.Read(archive.Find("op_ui.json").value()));
    EXPECT_EQ(list["file_list"]["notes%big.txt---.zip"]["ts"], 7);
    EXPECT_EQ(package.entry["size"], package.files.at("ui.1.zip.7").size());
    edition.time = 8;
    // op_md5 must depend on the content alone; if the time went into it, packing the same sources
    // again would look like a change.
    EXPECT_EQ(Package("ui", PackFolder(m_folder / "ui"), edition).entry["op_md5"], package.entry["op_md5"]);

    auto shipped = ShippedFiles({{"ui", PackFolder(m_folder / "ui")}}, edition);
    EXPECT_EQ(shipped.at("ui/notes@big.txt"), "notes");
    engine::Bundle* copy =
        engine::Bundle::Open(Write("ui@login.assetbundle", shipped.at("ui/ui@login.assetbundle")));
    EXPECT_TRUE(copy->Contains("login"));
    // The texts are compared, so order matters: keys and values run in parallel, and size comes
    // before md5. Only the two shipped files appear here, while the server's list below has all
    // five.
    EXPECT_EQ(Json::parse(shipped.at("asset_info_file_utility.json")).dump(),
              R"({"keys":["ui"],"values":[{"keys":["notes%big.txt---.zip","ui%login.assetbundle---.force"],)"
              R"("values":[{"size":)" +
                  std::to_string(files.at("notes%big.txt---.zip").bytes.size()) + R"(,"md5":)" +
                  package.file_list["notes%big.txt---.zip"]["md5"].dump() + R"(},{"size":)" +
                  std::to_string(files.at("ui%login.assetbundle---.force").bytes.size()) + R"(,"md5":)" +
                  package.file_list["ui%login.assetbundle---.force"]["md5"].dump() + "}]}]}");
    EXPECT_EQ(Json::parse(shipped.at("svr_file_list_utility.json"))["pkg"]["values"][0]["keys"].size(), 5);
}

TEST_F(PackerTest, RefusesWhatNobodyCanMean) {
    Write("ui/a/b.txt", "1");
    Write("ui/A%b.txt", "2");
    // Lower case and % for the slash make a%b.txt of both paths.
    EXPECT_ANY_THROW(Pack()) << "two files of one name";
    std::filesystem::remove(m_folder / "ui/A%b.txt");
    EXPECT_EQ(Pack().begin()->first, "a%b.txt---.force");
    // The rule is called force. A misspelt one has to throw, or its files would be packed
    // differently without notice.
    Write("ui/packing.json", R"({"forced": []})");
    EXPECT_ANY_THROW(Pack());
}

}  // namespace
}  // namespace packer
