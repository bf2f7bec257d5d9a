#include <nlohmann/json.hpp>

#include "client_test.h"
#include "platform/script/script_state.h"
#include "services/social/facebook_sdk_manager.h"
#include "services/social/game_center.h"
#include "services/stat_model.h"

namespace game {
namespace {

using nlohmann::json;
using Social::ResultState;
using Social::TaskGroup;

class SocialTest : public ClientTest {
  protected:
    SocialTest() : manager(FacebookSDKManager::GetInstance()) {}
    ~SocialTest() override {
        manager.Enable();
        manager.Logout();
    }

    static void Reply(const json& replies) {
        engine::Device::Change([&](engine::DeviceFacts& facts) {
            facts.services["social_network"] =
                json{{"user", {{"id", "7"}, {"permissions", {"email"}}}}, {"replies", replies}}.dump();
        });
    }
    // Adds "+" or "-" and the state to what was heard.
    FacebookSDKManager::Callback Hear() {
        return [this](bool succeeded, const ResultState& state) {
            heard += (succeeded ? "+" : "-") + std::to_string(state.state) + state.message + " ";
        };
    }
    std::string Heard() {
        Frames(4);
        return std::exchange(heard, {});
    }

    FacebookSDKManager& manager;
    std::string heard;
};

TEST_F(SocialTest, LoggingInBringsProfileFriendsAndRequests) {
    Reply({{"/me?", {{"raw", R"({"id": "8", "name": "Mira", "friends": {"data": [
                {"id": "1", "name": "A", "first_name": "a", "picture": {"data": {"url": "u"}}},
                {"id": "2", "name": "B"}, {"id": "3", "name": ""}, {"name": "C"}, 5]},
              "apprequests": {"data": [{"id": "r", "created_time": "2017-03-04T05:06:07+0000"}, {}, {"a": 1}]}})"}}}});
    const engine::LogCapture log;
    manager.LoginAutomatically(Hear());
    EXPECT_EQ(Heard(), "+0 ");
    EXPECT_TRUE(log.Contains("the id in result is not as same as the id in token"));
    EXPECT_EQ(manager.GetProfile().id, "7");
    EXPECT_EQ(manager.GetProfile().name, "Mira");
    EXPECT_FALSE(manager.GetProfile().email);
    ASSERT_EQ(manager.FriendList().size(), 2u);
    EXPECT_EQ(manager.FriendList()[0]->picture_url, "u");
    ASSERT_EQ(manager.InviteRequestList().size(), 1u);
    EXPECT_EQ(manager.InviteRequestList()[0].CreatedDateTime()->tm_hour, 5);
    EXPECT_FALSE(log.Contains(*manager.Token()));

    Reply({{"/me?", {{"error", "gone"}}}});
    manager.LoginAutomatically(Hear());
    EXPECT_EQ(Heard(), "-2gone -2 ");
    manager.Disable();
    manager.Login(Hear());
    EXPECT_EQ(heard, "-2 ");
    EXPECT_FALSE(manager.Token());
    manager.Logout();
    EXPECT_TRUE(manager.FriendList().empty());
}

TEST_F(SocialTest, WhoLogsOutInHasteStaysLoggedOut) {
    Reply({{"/me?", {{"raw", R"({"id": "7", "name": "Mira"})"}}}});
    manager.Login(Hear());
    manager.Logout();
    EXPECT_EQ(Heard(), "-3 ");
    EXPECT_FALSE(FacebookSDKManager::IsLogined());
    EXPECT_FALSE(manager.Token());

    manager.Login(Hear());
    EXPECT_EQ(Heard(), "+0 ");
    manager.UpdateBaseProfile(Hear());
    manager.Logout();
    manager.Login(Hear());
    EXPECT_EQ(Heard(), "-3 +0 ");
    EXPECT_FALSE(manager.GetProfile().name);  // of whoever was there before
}

TEST_F(SocialTest, WhoLeavesTheDialogStaysWhoHeWas) {
    manager.Login(Hear());
    FacebookSDKManager::CancelAllTask();  // the player has signed in, and nobody listened
    EXPECT_EQ(Heard(), "");
    manager.LoginAutomatically(Hear());
    EXPECT_EQ(Heard(), "+0 ");
    EXPECT_TRUE(manager.Token());

    Reply({{"login", {{"cancelled", true}}}});
    manager.Login(Hear());
    EXPECT_EQ(Heard(), "-3 ");
    EXPECT_TRUE(FacebookSDKManager::IsLogined());
}

TEST_F(SocialTest, InvitationsNameWhomTheyReached) {
    const struct {
        json reply;
        const char* told;
    } cases[] = {{{{"raw", R"({"request": "r", "to": "1,2,"})"}}, "+ r 1;2;;"},
                 {{{"raw", R"({"request": "r", "to": ",1"})"}}, "+ r ,1;"},
                 {{{"raw", R"({"request": "r"})"}}, "+ r "},
                 {{{"raw", "[]"}}, "+ none"},
                 {{{"cancelled", true}}, "- none"}};
    for (const auto& c : cases) {
        Reply({{"request app_users", c.reply}});
        std::string told;
        manager.NotifyGameFriends(
            {.message = "hi"}, [&](bool succeeded, const ResultState&, const auto& result) {
                told = succeeded ? "+ " : "- ";
                told += result ? result->request_id + " " : "none";
                for (const std::string& id : result ? result->to_ids : std::vector<std::string>())
                    told += id + ";";
            });
        Frames(2);
        EXPECT_EQ(told, c.told);
    }
}

TEST_F(SocialTest, GroupsEndAsTheirTasksDo) {
    const auto task = [&](const char* name, bool succeeds) {
        return std::make_shared<Social::CallTask<bool>>(
            [=](std::function<void(bool)> receiver) { receiver(succeeds); },
            [=, this](bool succeeded) {
                heard += name;
                return succeeded;
            });
    };
    const struct {
        TaskGroup::Order order;
        std::vector<bool> tasks;
        const char* heard;
    } cases[] = {{TaskGroup::Order::Serial, {true, true}, "tt+"},
                 {TaskGroup::Order::Serial, {true, false, true}, "tt-"},
                 {TaskGroup::Order::Concurrent, {true, false, true}, "ttt-"},
                 {TaskGroup::Order::Concurrent, {}, "-"}};
    for (const auto& c : cases) {
        heard.clear();
        const auto group = std::make_shared<TaskGroup>(c.order);
        for (const bool succeeds : c.tasks)
            group->AddTask(task("t", succeeds));
        group->AddTask(nullptr);
        group->ExecuteFinishedCallback = [&](bool succeeded) { heard += succeeded ? "+" : "-"; };
        group->Request();
        EXPECT_EQ(heard, c.heard);
    }
    manager.Init([&] { heard = "cancelled tasks stay silent"; });
    manager.Login(Hear());
    FacebookSDKManager::CancelAllTask();
    heard.clear();
    EXPECT_EQ(Heard(), "");
}

TEST_F(SocialTest, TheGameCenterTellsWhoPlays) {
    EXPECT_FALSE(CGameCenter::OpenAchievement());
    CGameCenter::LogIn();
    EXPECT_FALSE(CGameCenter::IsLogInDone());
    Frames(1);
    EXPECT_TRUE(CGameCenter::IsLogInDone());
    EXPECT_FALSE(CGameCenter::IsUserChanged());
    engine::Device::Change(
        [](engine::DeviceFacts& facts) { facts.services["game_services"] = R"({"player": "p"})"; });
    CGameCenter::OpenLeaderBoard();
    Frames(1);
    EXPECT_TRUE(CGameCenter::IsUserChanged());
    EXPECT_TRUE(CGameCenter::OpenAchievement());

    EXPECT_EQ(StatModel::GetLoadTotalTime(), 0);
    StatModel::SetLoadBeginTime(2);
    StatModel::SetLoadEndTime(5.5f);
    EXPECT_EQ(StatModel::GetLoadTotalTime(), -3500);
    StatModel::SetValidLoad(true);
    EXPECT_EQ(StatModel::GetLoadTotalTime(), 3500);
    StatModel::SetLoadEndTime(0);
    clock.Advance(10);
    EXPECT_NEAR(StatModel::GetLoadTotalTime(), (engine::Time::RealSinceStart() - 2) * 1000, 5);
    StatModel::SetLoadBeginTime(0);
    StatModel::SetValidLoad(false);
}

}  // namespace
}  // namespace game
