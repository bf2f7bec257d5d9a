/*
 * Queues short text reports and sends them as UDP datagrams, one for each Update of a component.
 * The send calls move to the main thread where needed and append the identifying fields there, so
 * the queue needs no lock. The component resolves the host on a detached thread, opens a socket
 * and then drains the queue. Init must have attached it to the manager's object; until then texts
 * only wait.
 */
#include "net/udp_sender.h"

#include <atomic>
#include <cerrno>
#include <deque>
#include <system_error>
#include <thread>

#include "core/bus/manager.h"
#include "core/bus/timer_manager.h"
#include "core/logs/debuger.h"
#include "core/settings/build_settings.h"
#include "core/settings/const.h"
#include "core/settings/device_description.h"
#include "core/settings/util_user_data.h"
#include "platform/engine/scene_object.h"
#include "platform/system/clock.h"
#include "platform/system/dispatcher.h"
#include "platform/system/read_number.h"

namespace game {
namespace {

struct Message {
    std::string text;
    size_t own_length;  // without what identifies the player and the device
};

// Never freed, so that it stays usable while static objects are destroyed at exit.
std::deque<Message>& Waiting() {
    static auto* s_waiting = new std::deque<Message>;
    return *s_waiting;
}

// The id of the build, whatever the player chooses later.
const std::string& AppId() {
    static const auto* s_appid = new std::string(Const::APP_ID);
    return *s_appid;
}

std::string Host() {
    return Const::Setting(setting::kTelemetryHost);
}

int Port() {
    return engine::ReadLeadingNumber<int>(Const::Setting(setting::kTelemetryPort)).value_or(0);
}

// With 1000 texts waiting, the next one pushes out the first. The length of the bare text is kept
// for the log.
void Queue(const std::string& text, const std::string& facts) {
    if (Waiting().size() == UDPSender::kMostWaiting) Waiting().pop_front();
    Waiting().push_back({text + "|did=" + Util::GetDeviceId() + facts + "|appid=" + AppId(), text.size()});
}

}  // namespace

void UDPSender::Init() {
    // Called for its effect: the first call fixes the copy.
    AppId();
    if (engine::SceneObject* helper = Manager::GetManagerObj()) helper->GetOrAdd<UDPSenderHelper>();
}

void UDPSender::sendMessage(const std::string& text) {
    // Who plays is known to the main thread only.
    if (!engine::Dispatcher::OnMainThread()) return engine::Dispatcher::Post([text] { sendMessage(text); });
    // The time is that of queuing; sending may come much later, while the name is unresolved.
    Queue(text, "|ts=" + std::to_string(TimerManager::GameTime()) +
                    "|uid=" + std::to_string(UtilUserData::GetUserId()) + "|platform=" + Util::GetPlatform() +
                    "|advs=" + Const::CLIENT_AD_VERSION());
}

void UDPSender::sendMessageOnlyDeviceid(const std::string& text) {
    if (!engine::Dispatcher::OnMainThread())
        return engine::Dispatcher::Post([text] { sendMessageOnlyDeviceid(text); });
    Queue(text, "");
}

// Shared with the thread that asks, which may outlive the component by as long as name servers take.
struct UDPSenderHelper::Lookup {
    // Written last by the thread and tested first by TakeAddress, which makes the plain fields
    // below readable without a lock.
    std::atomic<bool> done{false};
    std::string error;
    SocketAddress address;
};

void UDPSenderHelper::Started() {
    Debuger::Log("[UDPSender]init, ip:" + Host() + ", port:" + std::to_string(Port()));
    StartLookup();
}

void UDPSenderHelper::StartLookup() {
    m_lookup = std::make_shared<Lookup>();
    // Host and port are read here, before the thread starts, and handed over as copies.
    std::thread([lookup = m_lookup, host = Host(), port = Port()] {
        try {
            lookup->address = FindAddress(host, port);
        } catch (const std::exception& error) {
            lookup->error = error.what();
        }
        lookup->done = true;
    }).detach();
}

// Does one step for each call: starts a look-up when it is due, waits for a running one, or takes
// its result and opens the socket.
void UDPSenderHelper::TakeAddress() {
    if (!m_lookup) {
        if (engine::Time::UnscaledNow() >= m_retry_time) StartLookup();
        return;
    }
    if (!m_lookup->done) return;
    std::string error = m_lookup->error;
    if (error.empty()) {
        m_remoteEndPoint = m_lookup->address;
        Debuger::Log("[UDPSender]host suc, ip:" + m_remoteEndPoint.HostText());
        m_client = Descriptor(socket(m_remoteEndPoint.Family(), SOCK_DGRAM | SOCK_CLOEXEC, 0));
        if (!m_client) error = std::system_category().message(errno);
    }
    if (!error.empty()) Debuger::Log("[Socket]udp get host:" + error);
    // Used up either way. If no socket came of it, Update returns here and a new look-up starts
    // after 30 seconds.
    m_lookup = nullptr;
    m_retry_time = engine::Time::UnscaledNow() + kRetryInterval;
}

void UDPSenderHelper::Update() {
    if (!m_client) TakeAddress();
    if (!m_client || Waiting().empty()) return;
    const Message message = std::move(Waiting().front());
    Waiting().pop_front();
    // Cut at own_length, so the identifying fields stay out of the log.
    Debuger::Log("[UDPSender]sending:" + message.text.substr(0, message.own_length));
    // A datagram is taken whole or not at all, without waiting for the network.
    const ssize_t sent = sendto(m_client.Get(), message.text.data(), message.text.size(),
                                MSG_DONTWAIT | MSG_NOSIGNAL, m_remoteEndPoint.Get(), m_remoteEndPoint.length);
    if (sent < 0)
        Debuger::Log("[UDPSender]err:" + std::system_category().message(errno));
    else
        Debuger::Log("[UDPSender]number of bytes sent:" + std::to_string(sent));
}

}  // namespace game
