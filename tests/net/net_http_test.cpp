/*
 * Sends requests over HTTP to a local game server and checks how each one ends: by a reply, an
 * error, a time-out or being dropped. A request is built, may be adjusted, and is then added to
 * the static queue of NetHttpProtocol; frames move it on until a callback writes its command and
 * result into `ends`. Game time is simulated while the server's delays are real, so a test can let
 * one run far ahead of the other. The last test feeds reply texts straight to NetHttp::ParseData.
 */
#include "net/net_http.h"

#include "core/bus/bin_database.h"
#include "core/bus/msg_manager.h"
#include "net/game_requests.h"
#include "net/net_http_protocol.h"
#include "net/net_services_test.h"
#include "net/table_records.h"
#include "other_threads.h"
#include "platform/script/script_state.h"
#include "standin/authority.h"
#include "standin/log_server.h"

namespace game {
namespace {

using standin::Fault;
using Protocol = NetHttpProtocol;

class NetHttpTest : public NetServicesTest, protected test::GameRequests {
  protected:
    NetHttpTest() {
        Protocol::ClearRequest();
        Protocol::Init();
        NetHttp::Init();
    }
    // Requests still queued hold callbacks that point to this fixture, so they go before `ends`
    // and the server do.
    ~NetHttpTest() override { Protocol::ClearRequest(); }

    // Does not add the request, so that a test can set limits and callbacks first. Requests that
    // share a type other than 0 wait for one another.
    NetReqPtr Request(const std::string& command, int type = 0) {
        return Watched(std::make_shared<NetReq>(server.HttpUrl() + "/server?", command, type));
    }
    NetReqPtr Send(const std::string& command, int type = 0) {
        NetReqPtr request = Request(command, type);
        Protocol::AddRequest(request);
        return request;
    }
};

TEST_F(NetHttpTest, AReplyBringsItsTables) {
    const std::string long_table(60000, 'x');
    // The closing bracket inside the quoted string must not be taken for the end of the table.
    server.SetAnswer("buy", {.tables = {{"bag", "[1,\"]\"]"}, {"log", long_table}}});
    NetReqPtr request = Request("buy");
    // Holds characters that mean something in a URL; the server has to get them back unchanged.
    request->AddJsonParam(R"({"name":"a b+c&d=é%20"})");
    Protocol::AddRequest(request);
    ASSERT_TRUE(Until([&] { return request->IsDone(); }));
    EXPECT_EQ(server.Complaints().All(), std::vector<std::string>{});
    EXPECT_EQ(server.Requests().All()[0].Param("name"), "a b+c&d=é%20");
    EXPECT_EQ(ends, "buy+ ");
    EXPECT_TRUE(Protocol::HasRequestFinish(request->m_seq_num));
    ASSERT_TRUE(BinDatabase::GetTable("bag"));
    EXPECT_EQ(BinDatabase::GetTable("bag")->m_data, "[1,\"]\"]");
    EXPECT_EQ(BinDatabase::GetTable("log")->m_data, long_table);
}

TEST_F(NetHttpTest, EveryFailureEndsInTheFailureCallback) {
    // The table that comes with a refusal must not be stored, which the lookup of "bag" checks at
    // the end.
    server.SetAnswer("refused", {.return_code = 7, .tables = {{"bag", "1"}}});
    server.SetAnswer("garbled", {.fault = Fault::Garbled});
    server.SetAnswer("cut", {.tables = {{"bag", std::string(1000, 'x')}}, .fault = Fault::CloseInMiddle});
    int type = 0;
    engine::LogCapture log;
    for (const char* command : {"refused", "garbled", "cut"}) {
        NetReqPtr request = Request(command, ++type);
        request->AddJsonParam(R"({"password":"hush"})");
        Protocol::AddRequest(request);
        ASSERT_TRUE(Until([&] { return request->IsDone(); })) << command;
    }
    // Not watched, so it leaves no word in `ends`; its error code is checked directly.
    NetReqPtr nowhere = std::make_shared<NetReq>("no address", "nowhere", 0);
    Protocol::AddRequest(nowhere);
    ASSERT_TRUE(Until([&] { return nowhere->IsDone(); }));
    EXPECT_EQ(nowhere->m_err_code, 10000);
    EXPECT_EQ(ends, "refused7 garbled10000 cut10000 ");
    EXPECT_FALSE(BinDatabase::GetTable("bag"));
    EXPECT_FALSE(log.Contains("hush"));
}

TEST_F(NetHttpTest, NumbersThatScriptsSetHarmNothing) {
    engine::ScriptState lua(engine::ScriptLoader{});
    lua.BindClasses();
    server.SetAnswer("slow", {.delay = 0.1});
    NetReqPtr request = Send("slow");
    lua.SetGlobal("request", request);
    // The smallest 64-bit number: subtracting it from a time of today would overflow, yet the
    // request has to end normally.
    lua.RunText("request.m_add_time, request.m_send_time = -2^63, -2^63", "test");
    // The number identifies a request that is under way, so changing it raises a script error
    // until the request is done.
    const engine::List results =
        lua.RunText("return pcall(function() request.m_seq_num = request.m_seq_num + 1 end)", "test");
    EXPECT_FALSE(results[0].As<bool>());
    ASSERT_TRUE(Until([&] { return request->IsDone(); }));
    EXPECT_EQ(ends, "slow+ ");
    request->m_send_time = std::numeric_limits<int64_t>::min();
    request->SetIsDone(true);
    lua.RunText("request.m_seq_num = 5", "test");
    EXPECT_EQ(request->m_seq_num, 5);
}

TEST_F(NetHttpTest, OneRequestOfATypeIsUnderWay) {
    server.SetAnswer("slow", {.delay = 0.3});
    Send("slow", 1);
    Send("next", 1);
    Send("other", 2);
    // The three words with their signs and spaces make 7 + 6 + 6 = 19 characters.
    ASSERT_TRUE(Until([&] { return ends.size() == 19; })) << ends;
    EXPECT_EQ(ends, "other+ slow+ next+ ");
}

TEST_F(NetHttpTest, DroppedRequestsEndSilentlyAndFreeTheirQueue) {
    server.SetAnswer("slow", {.delay = 0.3});
    NetReqPtr running = Send("slow", 1);
    // One frame lets the first request start, so that the following ones find their type busy.
    Frames(1, 0.001);
    NetReqPtr waiting = Request("waiting", 1);
    waiting->m_can_abandon = true;
    Protocol::AddRequest(waiting);
    Send("keen", 1);  // drops the one that can be abandoned
    EXPECT_TRUE(Protocol::HasRequestFinish(waiting->m_seq_num));
    // A dropped request counts as finished and carries an error code, but neither callback runs:
    // `ends` never shows it.
    EXPECT_EQ(waiting->m_err_code, 10000);
    NetReqPtr shy = Request("shy", 1);
    shy->m_can_abandon = true;
    Protocol::AddRequest(shy);  // does not queue behind others
    EXPECT_TRUE(Protocol::HasRequestFinish(shy->m_seq_num));
    EXPECT_FALSE(Protocol::HasRequestFinish(running->m_seq_num));

    // Removing the running request frees its type, and "keen" can go out.
    Protocol::RemoveRequest(running->m_seq_num);
    ASSERT_TRUE(Until([&] { return !ends.empty(); }));
    EXPECT_EQ(ends, "keen+ ");
}

TEST_F(NetHttpTest, TimeOutsCountFromAddingAndFreeTheQueue) {
    server.SetAnswer("slow", {.delay = 1});
    NetReqPtr running = Send("slow", 1);
    NetReqPtr waiting = Send("waiting", 1);
    // Set after adding and still respected. The other request keeps the default of 15 s, so at 16
    // s it fails without ever having been sent, and this one fails at 21 s.
    running->m_time_out = 20;
    Frames(1, 16);  // more than 15 s
    EXPECT_EQ(ends, "waiting10000 ");
    EXPECT_TRUE(waiting->m_is_time_out);
    EXPECT_EQ(waiting->m_err_msg, "no answer in time");
    Frames(1, 5);
    EXPECT_EQ(ends, "waiting10000 slow10000 ");
    // A callback that tries again at once.
    NetReqPtr retry = Request("slow", 1);
    retry->m_time_out = 1;
    // Replaces the watching callback, so the failure itself is not recorded; the success callback
    // is kept and writes "again+ ".
    retry->m_fail_callback = [&](const NetReqPtr& failed) {
        failed->m_command = "again";
        failed->m_time_out = 15;
        Protocol::AddRequest(failed);
    };
    Protocol::AddRequest(retry);
    // Two frames make 1.2 s, more than the limit of 1 s.
    Frames(2, 0.6);
    ends.clear();
    ASSERT_TRUE(Until([&] { return !ends.empty(); }));
    EXPECT_EQ(ends, "again+ ");
    EXPECT_EQ(Commands().find("waiting"), std::string::npos);
}

TEST_F(NetHttpTest, WhatWasAnsweredWhileTheDeviceSleptIsAnswered) {
    const NetReqPtr request = Send("buy");
    Frames(1, 0.001);
    // Waits in real time without running frames: the reply gets as far as the other threads can
    // bring it, but the game has not looked at it yet.
    ASSERT_TRUE(test::Eventually([&] { return server.Requests().Size() == 1 && test::OthersSleep(); }));
    // Longer than the time-out, but a reply that has already arrived wins over it.
    Frames(1, 60);
    EXPECT_TRUE(Until([&] { return request->IsDone(); }));
    EXPECT_EQ(ends, "buy+ ");
}

// The exchange that was given up ends a moment after the second attempt has gone out.
TEST_F(NetHttpTest, ALateEndDoesNotEndTheNextAttempt) {
    // Just the first attempt is delayed; the second is answered at once.
    server.SetAnswer("slow", {.delay = 5}, 1);
    NetReqPtr request = Request("slow");
    request->m_time_out = 1;
    request->m_fail_callback = [&](const NetReqPtr& failed) {
        ends += "again ";
        // Would write "lost " if the end of the first exchange were taken for that of the second.
        failed->m_fail_callback = [&](const NetReqPtr&) { ends += "lost "; };
        failed->m_time_out = 1e9;  // the clock runs faster than the server
        Protocol::AddRequest(failed);
    };
    Protocol::AddRequest(request);
    // "again " has six characters, so this waits for whatever comes after it.
    ASSERT_TRUE(Until([&] { return ends.size() > 6; }, 0.016));
    EXPECT_EQ(ends, "again slow+ ");
}

TEST_F(NetHttpTest, AReplyIsHeldBackForTheWaitTime) {
    NetReqPtr request = Request("early");
    request->m_wait_time = 2;
    Protocol::AddRequest(request);
    // The tiny steps keep the game time well below the wait time of 2 s while the reply arrives.
    ASSERT_TRUE(Until([&] { return request->m_status == RequestStatus::RECEIVED; }, 0.0001));
    EXPECT_EQ(ends, "");
    Frames(1, 2);
    EXPECT_EQ(ends, "early+ ");
}

TEST_F(NetHttpTest, LearnsThePublicAddressFromTheLogServer) {
    // Declared before the server, which keeps a pointer to it, and so destroyed after it.
    const standin::Authority authority;
    standin::LogServer logs({.authority = &authority});
    authority.SaveCertificate(folder / "authority.pem");
    engine::Device::Change(
        [&](engine::DeviceFacts& facts) { facts.certificate_authority = folder / "authority.pem"; });
    UseSettings({{"get_ip_url", logs.Secure().Url() + "/get_ip"}});
    UtilUserData::ip.clear();
    Frames(1, 301);
    ASSERT_TRUE(Until([] { return !UtilUserData::ip.empty(); }));
    EXPECT_EQ(UtilUserData::ip, "127.0.0.1");
}

// The head is a name, two fields, a flag for a quoted body and the body's length; nine bytes lie
// between the head and the body.
std::string Record(const std::string& head, const std::string& body) {
    return "[" + head + "]123456789" + body;
}

TEST_F(NetHttpTest, RepliesAreReadAsTheyLie) {
    // The replies below are plain text. The setting is static, so it is put back at the end.
    Const::WITH_ENCRYPT = false;
    const std::string head = "\n{\"ret_code\":0,\"ret_time_s\":1}";
    const std::string ab = Record("a:m:1:0:2", "xy") + ".." + Record("b:m:1:1:3:more", "\"z\"");
    // Tables lie inside an outer record whose length covers them whole: the record of "c" below
    // has 11 + 9 + 1 = 21 bytes, giving the head "o:m:1:0:21".
    const auto outer = [](const std::string& inner, const char* name = "o") {
        return Record(std::string(name) + ":m:1:0:" + std::to_string(inner.size()), inner);
    };
    // The length includes both quotes, hence the 2.
    const auto quoted = [](const std::string& inner) {
        return Record("q:m:1:1:" + std::to_string(inner.size() + 2), "\"" + inner + "\"");
    };
    // The result is the server's ret_code, or a negative number for a reply that cannot be read.
    // Bytes between records are skipped, and a zero byte ends the reading. Of two outer records
    // with one name the later replaces the earlier with all its tables; under different names
    // their tables are merged, and a repeated table takes the later data. Damage behind good inner
    // records costs nothing, but a lone outer record gives -2 if its length is negative, overflows
    // or reaches past the end.
    const struct {
        std::string reply;
        int result;
        std::string tables;
    } kCases[] = {
        {"", -2, ""},
        {"no header", -3, ""},
        {"{\"ret_code\":0}", -3, ""},  // an opening brace in the first byte does not count
        {" {\"ret_code\":0,\"inner\":{}}", -4, ""},
        {" {\"ret_code\":0}", -5, ""},
        {" {\"ret_code\":3}" + outer(ab), 3, ""},
        {" {\"ret_code\":3,\"refresh_code\":1,\"ret_time_s\":1}" + outer(ab), 3, "a=xy b=z "},
        {head + "[]]" + outer(ab), 0, "a=xy b=z "},
        {head + quoted(ab), 0, "a=xy b=z "},
        {head + outer(ab) + std::string(1, '\0') + "[broken]", 0, "a=xy b=z "},
        {head + outer(ab) + outer(Record("a:m:1:0:1", "n"), "p"), 0, "a=n b=z "},
        {head + outer(ab) + outer(Record("c:m:1:0:1", "n")), 0, "c=n "},  // the later of a name
        {head + outer(ab + "[broken]") + outer(Record("c:m:1:0:1", "n"), "p"), 0, "a=xy b=z c=n "},
        {head + "[broken]", -2, ""},
        {head + Record("a:m:1:0:4", "xyz"), -2, ""},
        {head + Record("a:m:1:0:-1", "xyz"), -2, ""},
        {head + Record("a:m:1:1:1", "xyz"), -2, ""},
        {head + Record("a:m:1:0:9223372036854775807", "xyz"), -2, ""},
        {head + quoted(std::string(NetHttp::RESPONSE_LENGTH, 'x')) + outer(ab), 0, "a=xy b=z "},
    };
    for (const auto& test : kCases) {
        // A new package for each case, so that no tables are carried over.
        HttpPackage package{NetReq("x", 0, 0)};
        EXPECT_EQ(NetHttp::ParseData(test.reply, package), test.result) << test.reply.substr(0, 200);
        // The order counts too: a table that is replaced keeps its place in the list.
        std::string tables;
        for (const auto& table : package.m_data_list)
            tables += table.m_table_name + "=" + table.m_data + " ";
        EXPECT_EQ(tables, test.tables) << test.reply.substr(0, 200);
    }
    Const::WITH_ENCRYPT = true;
}

}  // namespace
}  // namespace game
