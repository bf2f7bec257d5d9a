/*
 * Keeps numbered connections and a list of timed or conditional waits, both moved on by Update.
 * Events of a connection reach the client's own handlers with its id; connects, disconnects and
 * the connection's log texts also go to the network track. Update serves the connections first, so
 * a wait can see what they delivered in the same update. Handlers, conditions and callbacks may
 * call back into the client, which is why the update loops go by index.
 */
#include "net/net_client.h"

#include <algorithm>

#include "net/monitor_entry.h"
#include "platform/system/clock.h"
#include "platform/system/guard.h"

namespace game {
namespace {

// This is 2^31 seconds, about 68 years, so a conditional wait does not run out in practice.
constexpr double kForever = 2147483648.0;

void TrackConnection(const char* event, const TCPConnection& connection) {
    TrackNetwork(std::to_string(connection.Id), std::string("[NET_TRACK]: NetSocketProtocol.") + event +
                                                    ", Id=[" + std::to_string(connection.Id) + "], Type=[" +
                                                    NameOf(connection.Type) + "], Host=[" + connection.Host +
                                                    "], Port=[" + std::to_string(connection.Port) + "]");
}

}  // namespace

TCPConnection* NetClient::Find(int id) const {
    auto found = std::ranges::find(m_connections, id, [](const auto& connection) { return connection->Id; });
    return found == m_connections.end() ? nullptr : found->get();
}

bool NetClient::CreateConnection(EConnType type, int id) {
    if (Find(id) || type != EConnType::TCP) return false;
    auto connection = std::make_shared<TCPConnection>(id);
    // The callbacks keep a bare `this`, so the client must stay where it is while its connections
    // live. The public handlers are read at each event and may be set later.
    connection->onConnected = [this](TCPConnection& from) {
        TrackConnection("OnConnected", from);
        if (onConnected) onConnected(from.Id);
    };
    connection->onDisconnected = [this](TCPConnection& from) {
        TrackConnection("OnDisconnected", from);
        if (onDisconnected) onDisconnected(from.Id);
    };
    connection->onReceived = [this](TCPConnection& from, NetPacket& packet) {
        engine::Guarded("NetClient.onReceived", [&] {
            if (onReceived) onReceived(from.Id, packet);
        });
    };
    connection->onLog = [](TCPConnection& from, const std::string& text) {
        TrackNetwork(std::to_string(from.Id), text);
    };
    m_connections.push_back(std::move(connection));
    return true;
}

bool NetClient::Connect(int id, const std::string& host, int port) {
    TCPConnection* connection = Find(id);
    return connection && connection->Connect(host, port);
}

bool NetClient::IsConnected(int id) const {
    TCPConnection* connection = Find(id);
    return connection && connection->IsConnected();
}

bool NetClient::IsInUse(int id) const {
    TCPConnection* connection = Find(id);
    return connection && (connection->IsConnecting() || connection->IsConnected());
}

bool NetClient::Send(int id, NetPacketPtr packet) {
    TCPConnection* connection = Find(id);
    return connection && connection->Send(std::move(packet));
}

NetPacketPtr NetClient::NewPacket(int id) {
    TCPConnection* connection = Find(id);
    return connection ? connection->NewPacket() : nullptr;
}

bool NetClient::GetHostAndPort(int id, std::string& host, int& port) const {
    TCPConnection* connection = Find(id);
    host = connection ? connection->Host : std::string();
    port = connection ? connection->Port : 0;
    return connection != nullptr;
}

int NetClient::GetPort(int id) const {
    TCPConnection* connection = Find(id);
    return connection ? connection->Port : 0;
}

void NetClient::DisconnectAll() {
    for (const auto& connection : m_connections)
        connection->Disconnect();
    // Cleared last, so that waits added while the channels close go too.
    m_waitEvents.clear();
}

void NetClient::Cleanup() {
    DisconnectAll();
    m_connections.clear();
}

// An untagged wait is always added. A tagged one takes the old one's place in the list, with its
// times started afresh.
void NetClient::AddWait(WaitEnent wait) {
    auto same =
        wait.tag.empty() ? m_waitEvents.end() : std::ranges::find(m_waitEvents, wait.tag, &WaitEnent::tag);
    if (same != m_waitEvents.end())
        *same = std::move(wait);
    else
        m_waitEvents.push_back(std::move(wait));
}

void NetClient::WaitTime(double seconds, Action callback, const std::string& tag) {
    // With an interval of 0 the wait is looked at in each update: 2 seconds at 0.5 a frame end on
    // the fourth.
    AddWait({0, seconds, 0, nullptr, std::move(callback), tag});
}

void NetClient::WaitUntil(double interval, BoolDelegate condition, Action callback, const std::string& tag) {
    AddWait({std::max(0.0, interval), kForever, 0, std::move(condition), std::move(callback), tag});
}

bool NetClient::IsWaiting(const std::string& tag) const {
    return std::ranges::find(m_waitEvents, tag, &WaitEnent::tag) != m_waitEvents.end();
}

void NetClient::CancelWait(const std::string& tag) {
    // Cleared, not erased: the list may be being walked.
    for (WaitEnent& wait : m_waitEvents) {
        if (wait.tag != tag) continue;
        wait.tag.clear();
        wait.condition = nullptr;
        wait.callback = nullptr;
        // With both at 0 the next visit finds the wait due and erases it, with no callback to run.
        wait.duration = wait.interval = 0;
    }
}

void NetClient::Update() {
    // By index, each held for its turn: an event may clean up or create connections.
    for (size_t i = 0; i < m_connections.size(); ++i) {
        std::shared_ptr<TCPConnection> connection = m_connections[i];
        engine::Guarded("NetClient.Update", [&] { connection->Update(); });
    }
    UpdateWaits();
}

void NetClient::DeliverReceived() {
    for (size_t i = 0; i < m_connections.size(); ++i) {
        std::shared_ptr<TCPConnection> connection = m_connections[i];
        connection->DeliverReceived();
    }
}

void NetClient::UpdateWaits() {
    const double delta = engine::Time::UnscaledDelta();
    // Conditions and callbacks may add waits, which are visited in this walk, or drop them all.
    for (size_t i = 0; i < m_waitEvents.size(); ++i) {
        WaitEnent& wait = m_waitEvents[i];
        wait.ticker += delta;
        wait.duration -= delta;
        if (wait.ticker < wait.interval) continue;
        // The excess is dropped: with an interval of 1 and frames of 0.4 seconds, tests come every
        // 1.2 seconds.
        wait.ticker = 0;
        bool fires = wait.duration <= 0;
        if (!fires && wait.condition) {
            // Called through a copy, since the condition may cancel its own wait or grow the list,
            // which can leave `wait` dangling. From here on the entry is reached by index again.
            BoolDelegate condition = wait.condition;
            engine::Guarded("NetClient.WaitUntil", [&] { fires = condition(); });
        }
        if (!fires) continue;
        if (i >= m_waitEvents.size()) return;
        Action callback = std::move(m_waitEvents[i].callback);
        // Erased before the callback runs, so that a new wait which the callback adds under the
        // same tag is kept.
        m_waitEvents.erase(m_waitEvents.begin() + static_cast<std::ptrdiff_t>(i));
        if (callback) engine::Guarded("NetClient.WaitUntil", callback);
        if (m_waitEvents.empty()) return;
        // The next wait has slid into this place. At 0 the index wraps round, and the loop's
        // increment brings it back to 0.
        --i;
    }
}

}  // namespace game
