// Random lives of many requests, held against the few rules that every one of them can rely on.
#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <map>
#include <random>

#include "core/bus/bin_database.h"
#include "net/loopback_server.h"
#include "net/net_socket_protocol.h"
#include "net/package_protocol.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene.h"
#include "platform/system/clock.h"
#include "platform/system/error.h"
#include "platform/system/log.h"

namespace game {
namespace {

// - Each request that was added ends once.
// - The requests of a type leave in the order of adding, the next one only when the one before is over.
// - A request ends well if and only if its answer arrived.
// - Those that wait make way by the rules for it, and no others.
class Rules {
  public:
    // Replied: the answer is on its way; whether it arrives before the connection is lost, nobody knows.
    enum State { Waiting, Sent, Replied, Answered, Dropped, Over };
    // What the rules believe about one request number. A request that is added again keeps its
    // number, and its entry starts a new life.
    struct Entry {
        NetReqPtr request;
        State state = Waiting;
        // Frames sent but not yet read by the server. Read() counts it down and a loss leaves it
        // alone, so it may stay above 0 afterwards.
        int sent = 0;
        bool holds_queue = true;  // until the queues begin anew
        bool late_reply = false;  // to an earlier life; good for this one once it is sent
    };

    // The update comes first because it takes requests that have left off the queues; the rules
    // for making way then touch only those that still wait.
    void Add(const NetReqPtr& request) {
        Update();
        std::deque<int>& queue = m_queues[request->m_request_type];
        // m_abandon_other clears the whole queue of the type; failing that, m_abandon_by_commond
        // clears those with the same command; failing both, those marked m_can_abandon go.
        std::erase_if(queue, [&](int number) {
            const NetReq& other = *entries[number].request;
            bool goes =
                request->m_abandon_other ||
                (request->m_abandon_by_commond ? other.m_command == request->m_command : other.m_can_abandon);
            if (goes) entries[number].state = Dropped;
            return goes;
        });
        // If a fixed request and an abandonable one wait, a newcomer with only m_can_abandon set
        // drops the second and is then refused itself because of the first.
        bool refused = !queue.empty() && request->m_can_abandon;
        if (!refused) queue.push_back(request->m_seq_num);
        Entry& entry =
            entries[request->m_seq_num];  // perhaps of an earlier life, with frames still under way
        // The old values are read before they are overwritten. A fresh entry is Waiting, which
        // leaves late_reply false; one that has ended is Over, which makes it true.
        entry = {request, refused ? Dropped : Waiting, entry.sent, true,
                 entry.late_reply || entry.state != Waiting};
    }
    // Sees what the client has done since.
    void Update() {
        for (auto& [number, entry] : entries) {
            RequestStatus status = entry.request->m_status;
            // RECEIVED counts too, since a request may be sent and answered between two looks.
            if (entry.state == Waiting &&
                (status == RequestStatus::SENT || status == RequestStatus::RECEIVED)) {
                int type = entry.request->m_request_type;
                EXPECT_EQ(m_queues[type].front(), number) << "out of order";
                m_queues[type].pop_front();
                // This relies on the order of the enum: Sent, Replied and Answered lie between
                // Waiting and Dropped and still block their type. The request itself is still
                // Waiting here.
                for (const auto& [other, e] : entries)
                    EXPECT_FALSE(e.request->m_request_type == type && e.holds_queue && e.state > Waiting &&
                                 e.state < Dropped)
                        << number << " was sent while " << other << " is not over";
                entry.state = Sent;
                ++entry.sent;
            }
            if (entry.state == Replied && status == RequestStatus::RECEIVED) entry.state = Answered;
        }
    }
    void Replies(int number) {
        Update();
        Entry& entry = entries[number];
        if (entry.state == Sent) entry.state = Replied;
        entry.late_reply |= entry.state == Waiting;
    }
    // Settles what must become of open requests: without a reply on its way they have to fail,
    // while a Replied one may still end either way.
    void Lose() {
        Update();
        for (auto& [number, entry] : entries) {
            // A reply to an earlier life may have come in time for this one.
            if (entry.state == Sent && entry.late_reply) entry.state = Replied;
            if (entry.state == Waiting || entry.state == Sent) entry.state = Dropped;
            entry.holds_queue = false;
        }
        m_queues.clear();
    }
    // Changes only the expectation; End() must still follow, with a failure.
    void Remove(int number) {
        std::erase(m_queues[entries[number].request->m_request_type], number);
        entries[number].state = Dropped;
    }
    // With a reply on its way both endings are accepted. Otherwise success needs Answered and
    // failure needs Dropped. A second ending finds Over, which fits neither.
    void End(int number, bool well) {
        Update();
        Entry& entry = entries[number];
        if (entry.state != Replied && !(entry.state == Sent && entry.late_reply)) {
            EXPECT_EQ(entry.state, well ? Answered : Dropped) << "request " << number;
        }
        entry.state = Over;
    }

    std::map<int, Entry> entries;

  private:
    std::map<int, std::deque<int>> m_queues;
};

// Plays the client against a loopback server and keeps the rules informed. Each action tells the
// rules before the client, so that a callback run from within the client's call already finds the
// right expectation in Ended().
class RequestRules : public testing::TestWithParam<int> {
  protected:
    void SetUp() override {
        engine::Log::SetPrinted(engine::LogLevel::Exception);
        BinDatabase::Init();
        NetSocketProtocol::ClearRequest();
        NetSocketProtocol::InitPush();  // ends the heartbeat that an earlier test may have left running
        NetSocketProtocol::Init();
        NetSocketProtocol::Connect("127.0.0.1", server.Port());
    }
    void TearDown() override {
        NetSocketProtocol::UnInit();
        // The callbacks of the requests hold this fixture, so none may still run once it is gone.
        NetSocketProtocol::ClearRequest();
        engine::Scene::Clear();  // the logs travel from an object of their own
        engine::Log::SetPrinted(engine::LogLevel::Info);
    }
    // All choices draw from one generator, so one more draw anywhere shifts the rest of a seed's
    // run. Socket timing has a say as well, so a seed need not replay exactly.
    bool Chance(int percent) { return static_cast<int>(random() % 100) < percent; }

    void Frame() {
        clock.Advance(0.02);
        engine::Loop::RunFrame();
        NetSocketProtocol::OnUpdate();
        rules.Update();
        while (server.HasCaller())
            peers.push_back(server.Accept());
        for (test::Peer& peer : peers)
            Read(peer);
    }
    // The poll does not wait, so a silent peer costs nothing. 22 bytes are the frame head and one
    // sub-packet head, with the body length at 18. A short head or a body that does not parse, as
    // a lost connection can leave, closes the peer.
    void Read(test::Peer& peer) {
        pollfd watched{peer.Descriptor(), POLLIN, 0};
        while (peer.Descriptor() >= 0 && poll(&watched, 1, 0) == 1) {
            std::vector<uint8_t> head = peer.Receive(22);
            if (head.size() < 22) return peer.Close();
            std::vector<uint8_t> body = peer.Receive(PackageProtocol::readUInt(18, head));
            client_netio_protocol::ClientRequest request;
            if (!request.ParseFromArray(body.data(), static_cast<int>(body.size()))) return peer.Close();
            int number = static_cast<int>(request.seq());
            EXPECT_GE(--rules.entries.at(number).sent, 0) << number << " arrived without being sent";
            // An index and not a pointer, since push_back may move the peers. Closed ones stay in
            // the vector, so the index keeps its meaning.
            arrived.emplace_back(number, &peer - peers.data());
        }
    }
    void Reply() {
        if (arrived.empty()) return;
        auto [number, peer] = arrived[random() % arrived.size()];
        // Removes equal pairs together: a request that came twice over one connection gets one
        // answer for both.
        std::erase(arrived, std::pair(number, peer));
        if (peers[peer].Descriptor() < 0) return;
        client_netio_protocol::ClientResponse response;
        response.set_service_type(2004);
        response.set_ret_code(0);
        response.set_seq(number);
        response.set_svr_seq(0);
        response.set_game_time(0);
        response.set_cost_time(0);
        response.set_uid(1);
        response.set_sid(1);
        response.set_service_node_type(0);
        std::string body = response.SerializeAsString();
        std::vector<uint8_t> frame(22 + body.size());
        PackageProtocol::writeUInt(0, static_cast<uint32_t>(frame.size()), frame);
        PackageProtocol::writeUInt(18, static_cast<uint32_t>(body.size()), frame);
        std::ranges::copy(body, frame.begin() + 22);
        // The rules must expect the answer before the client can see it. The result of send does
        // not matter, because a Replied request may also fail.
        rules.Replies(number);
        send(peers[peer].Descriptor(), frame.data(), frame.size(), MSG_NOSIGNAL);
    }

    void Add() {
        auto request = std::make_shared<NetReq>(std::string(1, static_cast<char>('a' + random() % 3)), 2003,
                                                static_cast<int>(random() % 3));
        request->m_can_abandon = Chance(30);
        request->m_abandon_other = Chance(10);
        request->m_abandon_by_commond = Chance(20);
        request->m_wait_time = Chance(20) ? 0.2 : -1;
        // The rules know no ending by timeout, so it lies far out of reach: 1500 frames of 0.02
        // make only 30.
        request->m_time_out = 1e6;
        request->m_suc_callback = [this](NetReqPtr done) { Ended(done, true); };
        request->m_fail_callback = [this](NetReqPtr done) { Ended(done, false); };
        Add(request);
    }
    void Add(const NetReqPtr& request) {
        rules.Add(request);
        NetSocketProtocol::AddRequest(request);
    }
    // Runs inside the client's callbacks and calls the client again from there. The exception
    // comes last, so it follows the other actions instead of replacing them.
    void Ended(const NetReqPtr& request, bool well) {
        rules.End(request->m_seq_num, well);
        if (!is_lively) return;
        if (Chance(10)) Add(request);
        if (Chance(15)) Add();
        if (Chance(10)) Remove();
        if (Chance(3)) Lose();
        if (Chance(20)) throw engine::ScriptError("a callback");
    }
    void Remove() {
        rules.Update();
        std::vector<int> numbers;
        // Replied requests are left out: their answer may get in first, while a removal demands a
        // failure.
        for (const auto& [number, entry] : rules.entries)
            if (entry.state == Rules::Waiting || entry.state == Rules::Sent) numbers.push_back(number);
        if (numbers.empty()) return;
        int number = numbers[random() % numbers.size()];
        rules.Remove(number);
        NetSocketProtocol::RemoveRequest(number);
    }
    void Lose() {
        // Reconnect() may end requests whose callbacks arrive here again; the inner call then does
        // nothing.
        if (std::exchange(is_losing, true)) return;
        rules.Lose();
        NetSocketProtocol::Reconnect();
        is_losing = false;
    }

    engine::ManualClock clock;
    test::LoopbackServer server;
    std::vector<test::Peer> peers;
    std::vector<std::pair<int, std::ptrdiff_t>> arrived;  // request and the connection it came over
    std::minstd_rand random{static_cast<uint32_t>(GetParam())};
    Rules rules;
    bool is_lively = true;
    bool is_losing = false;
};

TEST_P(RequestRules, HoldWhateverHappens) {
    for (int i = 0; i < 1500 && !HasFailure(); ++i) {
        int what = static_cast<int>(random() % 100);
        if (what < 30)
            Add();
        else if (what < 60)
            Reply();
        else if (what < 64)
            Remove();
        else if (what < 65)
            Lose();
        else
            Frame();
    }
    // From here on callbacks only report, so no new requests appear. The draining takes several
    // rounds, as a waiting request leaves only when the one before it is over.
    is_lively = false;
    EXPECT_TRUE(test::Eventually([&] {
        while (!arrived.empty())
            Reply();
        Frame();
        return std::ranges::all_of(rules.entries,
                                   [](auto& item) { return item.second.state == Rules::Over; });
    })) << "a request never ended";
}

// Range leaves out its end, so the seeds are 1 to 20.
INSTANTIATE_TEST_SUITE_P(Seeds, RequestRules, testing::Range(1, 21));

}  // namespace
}  // namespace game
