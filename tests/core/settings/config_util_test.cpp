/*
 * Checks the player's configuration file and the account data kept in it. ConfigUtil::Init loads
 * data/config.json or creates it, ModifyField changes the values in memory, and the changes reach
 * the disk at the next frame or through Write. Calling Init again stands for a restart, which must
 * lose neither unwritten changes nor members that the client does not know. The account tests use
 * the same store and add rows to BinDatabase in place of a server's answer.
 */
#include "core/settings/config_util.h"

#include <sys/stat.h>

#include "client_test.h"
#include "core/account/account_login_model.h"
#include "core/account/account_util.h"
#include "core/files/external_lib.h"
#include "platform/engine/loop.h"

namespace game {
namespace {

class ConfigUtilTest : public ClientTest {
  protected:
    // Writes pending changes first and then parses the file, so tests compare what is on disk.
    // Tests that ask whether something was written already must read the file directly instead.
    JSONObject File() const {
        ConfigUtil::Write();
        return {Read("data/config.json"), false};
    }
};

TEST_F(ConfigUtilTest, ANewFileHoldsEveryKeyInOrderAndBelongsToThePlayerAlone) {
    ConfigUtil::Init();
    const JSONObject file = File();
    // The loop below relies on this count: the ConfigType values 0 to 15 are also the positions of
    // the keys in the file.
    ASSERT_EQ(file.keys_count(), 16);
    for (int i = 0; i < 16; ++i)
        EXPECT_EQ(file.keys_at(i), ConfigUtil::GetConfigKey(static_cast<ConfigType>(i)));
    EXPECT_EQ(file["MetaVersionDict"].keys_count(), 8);
    struct stat facts = {};
    stat((folder / "data/config.json").c_str(), &facts);
    // The mask leaves the permission bits; 0600 lets the owner read and write and nobody else.
    EXPECT_EQ(facts.st_mode & 0777, 0600U);
}

TEST_F(ConfigUtilTest, KnownAndUnknownMembersSurvive) {
    // "mine" is unknown to the client, and LanguageId and MetaVersionDict have the wrong type. The
    // text "3" is not converted but counts as 0, and the 17 keys below are the 16 known ones and
    // "mine".
    Write("data/config.json", R"({"SoundOn":false,"mine":[1],"LanguageId":"3","MetaVersionDict":7})");
    // Starts with a file that others may read, to show that rewriting narrows the permissions of
    // an existing file too.
    std::filesystem::permissions(folder / "data/config.json", std::filesystem::perms(0644));
    ConfigUtil::Init();
    EXPECT_FALSE(ConfigUtil::GetBoolField(ConfigType::SoundOn));
    EXPECT_EQ(ConfigUtil::GetIntField(ConfigType::LanguageId), 0);
    EXPECT_EQ(File()["mine"].print(), "[1]");
    EXPECT_EQ(File().keys_count(), 17);
    struct stat facts = {};
    stat((folder / "data/config.json").c_str(), &facts);
    EXPECT_EQ(facts.st_mode & 0777, 0600U);

    // An array is no set of members, so the file starts afresh with the known keys.
    Write("data/config.json", "[1,2]");
    ConfigUtil::Init();
    EXPECT_EQ(File().keys_count(), 16);
}

TEST_F(ConfigUtilTest, AVersionThatLooksLikeANumberStaysAText) {
    ConfigUtil::Init();
    UrlReplaceModel::BACKSTAGE_SELECT = BACKSTAGE_SELECT_TYPE::test;
    // Read as a number, "1e5" would come back as 100000 and "1.0" could lose its zero, so versions
    // must be stored and loaded as texts.
    for (const char* version : {"12", "1.0", "1e5"}) {
        ConfigUtil::SetMetaVersion(version);
        ConfigUtil::Init();
        EXPECT_EQ(ConfigUtil::GetMetaVersion(), version);
    }
    // As earlier clients wrote it, and a file without the environment.
    Write("data/config.json", R"({"MetaVersionDict":{"test":12}})");
    ConfigUtil::Init();
    EXPECT_EQ(ConfigUtil::GetMetaVersion(), "12");
    // The file has no entry for this environment. Reading gives the built-in version, and the
    // entry is then found in the file.
    UrlReplaceModel::BACKSTAGE_SELECT = BACKSTAGE_SELECT_TYPE::num;
    EXPECT_EQ(ConfigUtil::GetMetaVersion(), Const::META_VERSION);
    EXPECT_EQ(File()["MetaVersionDict"]["num"].str(), Const::META_VERSION);
}

TEST_F(ConfigUtilTest, AFileThatCannotBeReadIsKeptAndJoinedLater) {
    ConfigUtil::Init();
    ConfigUtil::ModifyField("player", JSONObject::StringJson("Ada"));
    ConfigUtil::ModifyField(ConfigType::LastUid, 5);
    const std::string file = folder / "data/config.json";
    const std::string kept = folder / "kept";
    // A folder in its place fails every read, for root too.
    std::filesystem::rename(file, kept);
    std::filesystem::create_directory(file);
    // Loading fails here, but the store goes on in memory. LastUid can be read as 6, while
    // HasField denies it as long as the file is out of reach.
    ConfigUtil::Init();
    ConfigUtil::ModifyField(ConfigType::LastUid, 6);
    EXPECT_FALSE(ConfigUtil::Write());
    EXPECT_EQ(ConfigUtil::GetIntField(ConfigType::LastUid), 6);
    EXPECT_FALSE(ConfigUtil::HasField(ConfigType::LastUid));

    std::filesystem::remove(file);
    std::filesystem::rename(kept, file);
    // Now the file can be read, and the changes are joined with it. LastUid is 6, the later value,
    // and "player" is still there; overwriting the file with the bare memory would risk losing
    // such members.
    EXPECT_TRUE(ConfigUtil::Write());
    EXPECT_EQ(File()["LastUid"].n1(), 6);
    ConfigUtil::ModifyField(ConfigType::SoundOn, false);
    EXPECT_EQ(File()["player"].str(), "Ada");
    EXPECT_FALSE(File()["SoundOn"].b());
}

TEST_F(ConfigUtilTest, WhatCouldNotBeWrittenOutlivesAReload) {
    ConfigUtil::Init();
    // A folder where the new file is written fails every write, for root too.
    const std::string in_the_way = folder / "data/config.json.new";
    std::filesystem::create_directory(in_the_way);
    ConfigUtil::ModifyField(ConfigType::LastUid, 6);
    // Twice, because the unwritten change must also survive a reload that follows a failed one.
    for (int start = 0; start < 2; ++start)
        ConfigUtil::Init();
    EXPECT_EQ(ConfigUtil::GetIntField(ConfigType::LastUid), 6);
    std::filesystem::remove(in_the_way);
    ConfigUtil::Init();
    EXPECT_EQ(File()["LastUid"].n1(), 6);
}

TEST_F(ConfigUtilTest, AValueThatCannotBeWrittenIsRefused) {
    ConfigUtil::Init();
    // The same object stands in the array twice, and a value like this cannot be written. It is
    // turned away on entry, so it does not block later changes: LastUid still reaches the disk.
    JSONObject twice(JSONObject::Type::ARRAY);
    const JSONObject inner(JSONObject::Type::OBJECT);
    twice.Add(inner);
    twice.Add(inner);
    EXPECT_EQ(ConfigUtil::ModifyField("broken", twice), -1);
    EXPECT_EQ(ConfigUtil::ModifyField(ConfigType::LastUid, 7), 0);
    EXPECT_EQ(File()["LastUid"].n1(), 7);
    EXPECT_FALSE(File().HasField("broken"));
}

TEST_F(ConfigUtilTest, ChangesAreWrittenOnceAFrameAndSurelyAtAPause) {
    ConfigUtil::Init();
    const std::string file = folder / "data/config.json";
    // With the file gone, its return shows that something was written. Storing the value that is
    // already there counts as no change.
    std::filesystem::remove(file);
    ConfigUtil::ModifyField(ConfigType::LastUid, ConfigUtil::GetIntField(ConfigType::LastUid));
    engine::Loop::RunFrame();
    EXPECT_FALSE(std::filesystem::exists(file)) << "nothing has changed";
    ConfigUtil::ModifyField(ConfigType::LastUid, 8);
    // Two changes in one frame: neither is on disk before the frame runs, and then the last value
    // is.
    ConfigUtil::ModifyField(ConfigType::LastUid, 9);
    EXPECT_FALSE(std::filesystem::exists(file));
    engine::Loop::RunFrame();
    EXPECT_EQ(JSONObject(Read("data/config.json"), false)["LastUid"].n1(), 9);
    // From here on a change is written at once, without waiting for a frame that may not come
    // while the game is paused.
    ConfigUtil::SetWritesNow(true);
    ConfigUtil::ModifyField(ConfigType::LastUid, 10);
    EXPECT_EQ(JSONObject(Read("data/config.json"), false)["LastUid"].n1(), 10);
    ConfigUtil::SetWritesNow(false);

    // As scripts write switches.
    const std::pair<JSONObject, bool> switches[] = {{JSONObject(1), true},
                                                    {JSONObject(0), false},
                                                    {JSONObject::StringJson("true"), true},
                                                    {JSONObject::StringJson("false"), false}};
    for (const auto& [value, is_on] : switches) {
        ConfigUtil::ModifyField(ConfigType::MusicOn, value);
        EXPECT_EQ(ConfigUtil::GetBoolField(ConfigType::MusicOn), is_on) << value.print();
    }
}

TEST_F(ConfigUtilTest, TheUserIdFallsBackToTheLastOne) {
    ConfigUtil::Init();
    EXPECT_EQ(UtilUserData::GetUserId(), 0);
    ConfigUtil::ModifyField(ConfigType::LastUid, 11);
    ConfigUtil::ModifyField(ConfigType::USE_QUICK_LOGIN, true);
    ConfigUtil::ModifyField(ConfigType::QUICK_LOGIN_KEY, 99);
    // The quick login key does not count yet, because it is ignored until IS_RELEASE is false. No
    // user id was set, so the last one is used.
    EXPECT_EQ(UtilUserData::GetUserId(), 11);
    UtilUserData::SetUserId(22);
    EXPECT_EQ(UtilUserData::GetUserId(), 22);
    Const::IS_RELEASE = false;
    // Now 99 goes before the id 22 that was set, until the login is over.
    EXPECT_EQ(UtilUserData::GetUserId(), 99);
    EXPECT_EQ(BinDatabase::UserId(), 99);
    BinDatabase::SetLoginOver(true);
    EXPECT_EQ(UtilUserData::GetUserId(), 22);
}

class AccountTest : public ConfigUtilTest {
  protected:
    AccountTest() { ConfigUtil::Init(); }
};

TEST_F(AccountTest, TheSavedPasswordReadsBackAsItsHash) {
    // ModifyAccountField takes the role's id from this row, so the row has to be there first.
    BinDatabase::AddTable("account_user_node", 0, R"({"rid":"r-1"})", 0, 0);
    AccountUtil::ModifyAccountField("a@b.c", "secret1", true);
    EXPECT_EQ(AccountUtil::AccountPassword(), AccountUtil::PasswordHash("secret1"));
    EXPECT_EQ(AccountUtil::AccountRid(), "r-1");
    const std::string text = File().print();
    EXPECT_EQ(text.find("secret1"), std::string::npos);
    // Even the hash must not stand in the file as it is; AccountPassword restores it from what is
    // stored.
    EXPECT_EQ(text.find(AccountUtil::PasswordHash("secret1")), std::string::npos);

    // Replacing marks the account and makes it count as absent; clearing takes the mark away as
    // well.
    AccountUtil::ReplaceAccount();
    EXPECT_TRUE(AccountUtil::IsAccountReplace());
    EXPECT_FALSE(AccountUtil::HaveAccount());
    AccountUtil::ClearAccount();
    EXPECT_FALSE(AccountUtil::IsAccountReplace());
    // A negative time and an email that is a number read as 0 and as an empty text.
    ConfigUtil::ModifyField(ConfigType::Account, JSONObject(R"({"register_time":-5,"email":4})"));
    EXPECT_EQ(AccountUtil::AccointRegistTime(), 0);
    EXPECT_EQ(AccountUtil::AccountEmail(), "");
}

TEST_F(AccountTest, TextsThatLookLikeNumbersReachTheServerAsTexts) {
    // The hash of this password is digits with one "E" among them.
    EXPECT_EQ(AccountUtil::PasswordHash("pass3435171"), "802894183724981171170886E5695355");
    // "12" and the hash must travel as JSON texts. Taken for a number, the hash would be read as
    // digits with an exponent and lose most of its digits. Building the request already stores the
    // user name.
    const AccountRequest request = AccountLoginModel::RequestLogin("12", "pass3435171");
    const JSONObject sent(request.json, false);
    EXPECT_EQ(sent["key0"].str(), "12");
    EXPECT_EQ(sent["key1"].str(), "802894183724981171170886E5695355");
    EXPECT_EQ(sent["key2"].str(), "");
    EXPECT_EQ(sent["key3"].str(), "android");
    EXPECT_EQ(ConfigUtil::GetStringField(ConfigType::AccountUsername), "12");
}

TEST_F(AccountTest, OnlyASuccessfulLoginForgetsTheRole) {
    const auto receive = [](const std::string& rid) {
        BinDatabase::AddTable("account_user_node", 0, R"({"rid":")" + rid + "\"}", 0, 0);
    };
    receive("guest");
    // No OnLoggedIn follows, so the role of the guest stays.
    AccountLoginModel::RequestLogin("a@b.c", "secret1");  // refused
    EXPECT_EQ(AccountLoginModel::ParseAccountRid(), "guest");
    // An empty entry means that the login brings no new role. The role known before must then be
    // gone: "guest" in the first round, "r-1" in the third.
    for (const std::string rid : {"", "r-1", ""}) {
        AccountLoginModel::RequestLogin("a@b.c", "secret1");
        // The row arrives between the request and OnLoggedIn, and OnLoggedIn must not forget a
        // role that came with this login.
        if (!rid.empty()) receive(rid);
        AccountLoginModel::OnLoggedIn();
        EXPECT_EQ(AccountLoginModel::ParseAccountRid(), rid);
    }
}

TEST_F(AccountTest, TheListOfLoginsKeepsItsOrder) {
    AccountUtil::Account_Info();
    // The second "a" does not add an entry but moves the login to the end, which gives b, c, a.
    for (const char* email : {"a", "b", "c", "a"})
        AccountUtil::UpdateAccountInfo(0, email, "", "name", "", "");
    AccountUtil::SetAccountInfoConfig();
    const JSONObject stored = File()["PlayerLoginInfo"];
    ASSERT_EQ(stored.list_count(), 3);
    EXPECT_EQ(stored[0]["m_email"].str(), "b");
    EXPECT_EQ(stored[2]["m_email"].str(), "a");
    // Removes by position, counted in the list as it was: 0 is b and 2 is a, so c remains.
    // Position 9 does not exist and is passed over.
    AccountUtil::ModifyAccountInfo({0, 2, 9});
    EXPECT_EQ(File()["PlayerLoginInfo"][0]["m_email"].str(), "c");
    EXPECT_EQ(File()["PlayerLoginInfo"].list_count(), 1);
}

}  // namespace
}  // namespace game
