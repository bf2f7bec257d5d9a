/*
 * Runs a GameServer inside the test process and talks to it through sockets. Body and Ask turn a
 * command into JSON, then into a protobuf message, then into a frame; Answers takes the next frame
 * from the server apart again. The tests set up answers or faults first, send several requests in
 * one go and read the replies in the order they expect, so a frame left unread shifts every later
 * read. What the server finds wrong with a client collects in its Complaints, which several tests
 * check at the end.
 */
#include "standin/game_server.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <random>

#include "folders.h"
#include "standin/client.h"
#include "standin/log_store.h"
#include "standin_wire.pb.h"

namespace standin {
namespace {

constexpr uint32_t kKey = 0x1234ABCD;

// The brace of the header opens in the first line and closes in the return. The listed keys get
// the value 0, since a header without adjust_did, for one, draws a complaint. param is pasted in
// as it is and has to be valid JSON itself.
std::string Body(const std::string& command, int seq, const std::string& param) {
    std::string header = R"({"vs":"1.0","sn":)" + std::to_string(seq) + R"(,"command":")" + command + '"';
    for (const char* key :
         {"sy",         "dt",          "did",          "sys_did",    "pid",        "rpid",     "idfa",
          "platform",   "store",       "reqno",        "lg",         "time",       "lang",     "reqcost",
          "sbox",       "ip",          "meta_ver",     "reppqno",    "syslang",    "uid",      "npc",
          "sid",        "rtype",       "rid",          "login_time", "ad_version", "in_check", "ad_from_id",
          "adjust_did", "firebase_id", "country_code", "net_name"})
        header += std::string(",\"") + key + "\":0";
    return R"({"header":)" + header + R"(},"request":{"cmd":")" + command + R"(","param":)" + param + "}}";
}

// Puts seq into the message as well as its JSON, so that a reply can be matched to its request.
// The result is one whole frame; frames joined with + arrive as consecutive requests.
std::string Ask(const std::string& command, int service_type, uint32_t seq, const std::string& param = "{}") {
    wire::Request request;
    request.set_service_type(service_type);
    request.set_seq(seq);
    request.set_time(0);
    request.set_uid(0);
    request.set_win_event("off");
    request.set_cmd(command);
    request.set_request(Body(command, static_cast<int>(seq), param));
    return MakeFrame({request.SerializeAsString()}, kKey, SIZE_MAX);
}

// The messages of the next frame; none when the connection ended before it was whole.
std::vector<wire::Response> Answers(const Client& client) {
    std::string header = client.Read(kFrameHeader);
    if (header.size() < kFrameHeader) return {};
    std::string packets = client.Read(FrameLength(header) - kFrameHeader);
    std::vector<wire::Response> answers;
    // A packet is one flag byte, four bytes of size and then the message. A message of 10 bytes in
    // the first packet puts the next one at 15.
    for (size_t at = 0; at + 5 <= packets.size();) {
        uint32_t size = FrameLength(std::string_view(packets).substr(at + 1));
        std::string body = packets.substr(at + 5, size);
        if (packets[at] == 1) {
            // uncompress can't enlarge its buffer: a message that unpacks to more than 512000
            // bytes fails here with Z_BUF_ERROR. EXPECT is used because ASSERT needs a function
            // that returns void.
            std::string plain(512000, '\0');
            uLongf length = plain.size();
            EXPECT_EQ(uncompress(reinterpret_cast<Bytef*>(plain.data()), &length,
                                 reinterpret_cast<const Bytef*>(body.data()), body.size()),
                      Z_OK);
            body = plain.substr(0, length);
        }
        // One unreadable message makes the whole result empty, yet its frame has been consumed, so
        // the next call starts at a frame border. The Garbled fault below relies on this.
        if (!answers.emplace_back().ParsePartialFromString(body)) return {};
        at += 5 + size;
    }
    return answers;
}

TEST(GameServer, AnswersBuiltinAndOrderedCommands) {
    LogStore logs;
    GameServer server({.logs = &logs});
    server.SetStartTable({"op_new_meta", R"({"pkg":{}})"});
    std::string big(200'000, 'x');
    server.SetAnswer("hero_list", {.tables = {{"hero", big}}, .push = {{"gift", "1"}}});
    // The 1 limits this answer to a single use, and it goes before the lasting one: request 2 gets
    // code 5, request 3 the table and the push.
    server.SetAnswer("hero_list", {.return_code = 5, .error = "not yet"}, 1);

    Client client(server.Port());
    // Replies carry the request's type plus one, 2005 giving 2006, a sum that INT32_MAX has no
    // room for; that unknown command must still get a reply. In the log text the semicolon before
    // [100] parts two records, while the one in a;b stays within its value.
    client.Send(Ask("init", 2005, 1) + Ask("hero_list", 2003, 2) + Ask("hero_list", 2003, 3) +
                Ask("dance", INT32_MAX, 4) +
                Ask("operate_log", 2003, 5, R"({"content":"[PERF_TRACK][104]1|2|all|a;b;[100]init|1"})"));
    auto init = Answers(client);
    ASSERT_EQ(init.size(), 1u);
    EXPECT_EQ(init[0].service_type(), 2006);
    EXPECT_EQ(init[0].uid(), 10001u);
    EXPECT_GT(init[0].login_time(), 0);
    ASSERT_EQ(init[0].table_dom_data_size(), 1);
    EXPECT_EQ(init[0].table_dom_data(0).table_name(), "op_new_meta");
    auto refused = Answers(client);
    EXPECT_EQ(refused.at(0).ret_code(), 5);
    EXPECT_EQ(refused[0].err_msg(), "not yet");
    auto heroes = Answers(client);
    EXPECT_EQ(heroes.at(0).seq(), 3u);
    EXPECT_EQ(heroes[0].table_dom_data(0).dom_data(), big);
    EXPECT_GT(heroes[0].packet_seq(), refused[0].packet_seq());
    auto gift = Answers(client);
    EXPECT_EQ(gift.at(0).service_type(), 2008);
    EXPECT_NE(Answers(client).at(0).ret_code(), 0);
    EXPECT_TRUE(logs.Wait(R"("type":"104","values":["1","2","all","a;b"])"));
    EXPECT_TRUE(logs.Wait(R"("type":"100","values":["init","1"])"));
    EXPECT_EQ(server.Complaints().All(), std::vector<std::string>{});
}

TEST(GameServer, LongAnswersTravelAsFarAsAFrameHolds) {
    GameServer server;
    std::vector<Table> tables;
    // Two of these tables exceed the 512000 bytes that Answers can unpack from one packet, so a
    // compressed answer has to be spread over several messages. The joined names show that no
    // table is lost or out of order.
    for (int i = 0; i < 10; ++i)
        tables.push_back({"t" + std::to_string(i), std::string(300'000, 'x')});
    server.SetAnswer("long", {.tables = tables});
    std::string noise;
    // Random bytes hardly shrink under zlib, so more than kMaxFrame of them can't be squeezed into
    // a frame. The fixed seed repeats the same bytes in each run.
    std::minstd_rand random(1);
    while (noise.size() <= kMaxFrame)
        noise += static_cast<char>(random());
    server.SetAnswer("endless", {.tables = {{"noise", noise}}});
    Client client(server.Port());
    client.Send(Ask("long", 2003, 1) + Ask("endless", 2003, 2));
    std::string names;
    for (const auto& message : Answers(client))
        for (const auto& table : message.table_dom_data())
            names += table.table_name();
    EXPECT_EQ(names, "t0t1t2t3t4t5t6t7t8t9");
    const auto refused = Answers(client);
    EXPECT_NE(refused.at(0).ret_code(), 0);
    EXPECT_TRUE(refused[0].err_msg().starts_with("an answer of "));
    EXPECT_EQ(server.Complaints().All().size(), 1u);
}

TEST(GameServer, AnswersFromAFile) {
    GameServer server;
    server.LoadAnswers(SOURCE_FOLDER "/standin/gameserver/answers.json");
    Client client(server.Port());
    client.Send(Ask("init", 2005, 1) + Ask("buy", 2003, 2, R"({"id":1})") +
                Ask("buy", 2003, 3, R"({"id":1})") + Ask("buy", 2003, 4, R"({"id":2})"));
    EXPECT_EQ(Answers(client).at(0).table_dom_data(0).table_name(), "player_info");
    EXPECT_EQ(Answers(client).at(0).table_dom_data(0).dom_data(), R"({"sword":1})");
    EXPECT_EQ(Answers(client).at(0).service_type(), 2008);
    EXPECT_EQ(Answers(client).at(0).err_msg(), "sold out");
    EXPECT_EQ(Answers(client).at(0).err_msg(), "no such thing");
}

TEST(GameServer, DelaysOneAnswerWithoutHoldingUpOthers) {
    GameServer server;
    server.SetAnswer("slow", {.delay = 0.3});
    Client client(server.Port());
    client.Send(Ask("slow", 2003, 1) + Ask("heart_beat", 2001, 2));
    EXPECT_EQ(Answers(client).at(0).seq(), 2u);
    EXPECT_EQ(Answers(client).at(0).seq(), 1u);
}

TEST(GameServer, PushesOverThePushChannelOnceThereIsOne) {
    GameServer server;
    Client main(server.Port());
    Client push(server.Port());
    // Push returns how many connections it reached. Both clients are connected but have sent
    // nothing yet, so that is 0. A heart beat makes main count, and once heart_beat_push has come
    // in, pushes go to that connection instead.
    EXPECT_EQ(server.Push({{"a", "1"}}), 0);
    main.Send(Ask("heart_beat", 2001, 1));
    EXPECT_EQ(Answers(main).at(0).service_type(), 2002);
    EXPECT_EQ(server.Push({{"a", "1"}}), 1);
    EXPECT_EQ(Answers(main).at(0).table_dom_data(0).table_name(), "a");
    push.Send(Ask("heart_beat_push", 36080, 2));
    EXPECT_EQ(Answers(push).at(0).service_type(), 36081);
    Answer refresh;
    refresh.service_type = 2015;
    EXPECT_EQ(server.Push(refresh), 1);
    EXPECT_EQ(Answers(push).at(0).service_type(), 2015);
}

TEST(GameServer, MisbehavesAsTold) {
    // A server for each fault: the one before may still be answering.
    std::deque<GameServer> servers;
    // The fault strikes only the first reply, so the second request shows whether the connection
    // is still usable. A deque grows without moving the servers in it, and they outlive the
    // returned client.
    auto after = [&](Fault fault) {
        servers.emplace_back().SetFault(fault, 1);
        auto client = std::make_unique<Client>(servers.back().Port());
        client->Send(Ask("heart_beat", 2001, 1) + Ask("heart_beat", 2001, 2));
        return client;
    };
    EXPECT_EQ(Answers(*after(Fault::Drop)).at(0).seq(), 2u);
    EXPECT_EQ(Answers(*after(Fault::SingleBytes)).at(0).seq(), 1u);
    EXPECT_EQ(after(Fault::Rubbish)->Read(64), std::string(64, '\xFF'));
    auto garbled = after(Fault::Garbled);
    EXPECT_TRUE(Answers(*garbled).empty());
    EXPECT_EQ(Answers(*garbled).at(0).seq(), 2u);
    EXPECT_GT(after(Fault::CloseInMiddle)->ReadAll().size(), kFrameHeader);
    EXPECT_EQ(after(Fault::Close)->ReadAll(), "");

    GameServer server;
    Client dropped(server.Port());
    dropped.Send(Ask("heart_beat", 2001, 1));
    // A connect can succeed before the server has accepted it. Waiting for the reply makes sure
    // that DropConnections finds this connection.
    Answers(dropped);
    server.RefuseConnections(true);
    server.DropConnections();
    EXPECT_EQ(dropped.ReadAll(), "");
    EXPECT_FALSE(Client(server.Port()).Connected());
    server.RefuseConnections(false);
    EXPECT_TRUE(Client(server.Port()).Connected());
}

TEST(GameServer, ComplainsOfClientsThatBreakTheProtocol) {
    std::string sound = Ask("heart_beat", 2001, 7);
    auto changed = [&](size_t at, char byte) {
        std::string frame = sound;
        frame[at] = byte;
        return frame;
    };
    std::string no_header = sound;
    no_header.replace(no_header.find("\"adjust_did\""), 12, "\"adjust_dix\"");
    // The offsets follow the frame: byte 0 is the top of its length, 17 the flags of the first
    // packet, 21 the low byte of that packet's size and 22 the start of its message, where a zero
    // is no valid protobuf tag.
    struct {
        std::string frame;
        std::string complaint;
    } cases[] = {
        {changed(0, 0x7F), "frame of "},
        {changed(5, 'x'), "magic"},
        {changed(12, static_cast<char>(sound[12] + 1)), "checksum"},
        {changed(17, 1), "flags"},
        {changed(21, static_cast<char>(sound[21] - 1)), "fill the frame"},
        {changed(22, 0), "cannot be read"},
        {no_header, "header without adjust_did"},
    };
    for (const auto& item : cases) {
        GameServer server;
        Client client(server.Port());
        // The sound frame goes first and must pass without a complaint, since the count below is 1
        // for both frames together.
        client.Send(sound + item.frame);
        EXPECT_TRUE(server.Complaints().Wait([&](const std::string& text) {
            return text.find(item.complaint) != std::string::npos;
        })) << item.complaint;
        EXPECT_EQ(server.Complaints().Size(), 1u) << item.complaint;
    }
}

TEST(GameServer, AnswersOverHttpWithTableRecords) {
    GameServer server({.encipher_http = false});
    server.SetAnswer("mail", {.tables = {{"mail", "[x]"}, {"note", "{}"}}});
    std::string query;
    // As a plain char, a byte above 127 could become a negative int, which %02X prints with eight
    // digits. code holds three characters and the closing zero.
    for (unsigned char byte : Body("mail", 9, R"({"page":2})")) {
        char code[4];
        std::snprintf(code, sizeof code, "%%%02X", byte);
        query += code;
    }
    std::string url = server.HttpUrl();
    Client client(std::stoi(url.substr(url.rfind(':') + 1)));
    client.Send("GET /server?q=" + query + " HTTP/1.1\r\nConnection: close\r\n\r\n");
    std::string reply = client.ReadAll();
    std::string body = reply.substr(reply.find("\r\n\r\n") + 4);
    EXPECT_EQ(body.rfind("\n{\"ret_code\":0,", 0), 0u) << body;
    // Searches from the second [mail: onwards. Its head ends in 0:3] and nine spaces; the three
    // bytes [x] follow, and the next record starts right behind them.
    size_t mail = body.find("[mail:", body.find("[mail:") + 1);
    EXPECT_NE(body.find("0:3]" + std::string(9, ' ') + "[x][note:", mail), std::string::npos) << body;
    auto request = server.Wait("mail");
    ASSERT_TRUE(request);
    EXPECT_TRUE(request->http);
    EXPECT_EQ(request->seq, 9u);
    EXPECT_EQ(request->Param("page"), "2");
    EXPECT_EQ(server.Complaints().All(), std::vector<std::string>{});
}

}  // namespace
}  // namespace standin
