/*
 * Carries framed packets over one TCP socket, with a detached network thread for each attempt and
 * the main thread meeting it in a shared Link. Connect fills a fresh Link and starts the thread,
 * which resolves, connects and then takes turns reading and writing. Frames, log lines and status
 * changes travel back through the Link's queues and atomics and reach the callbacks when Update or
 * DeliverReceived is called. Disconnect swaps in another Link instead of waiting for the thread.
 * Packets circulate through a pool that successive links share.
 */
#include "net/tcp_connection.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <system_error>
#include <thread>

#include "net/descriptor.h"
#include "net/safe_queue.h"
#include "platform/system/device.h"

namespace game {
namespace {

using StatusCode = TCPConnection::StatusCode;
using PacketQueue = SafeQueue<NetPacketPtr>;

// The memory of received frames that may wait for the main thread. Beyond it the socket is left alone, so
// that the server slows down instead of our memory filling up.
constexpr int64_t kMaxHeldBytes = 64 << 20;

// Compared with the data a frame has plus what it still misses, so a frame stays large until its
// last byte.
constexpr size_t kLargeFrame = 16384;
constexpr size_t kFrameStart = 2048;

// How often the thread looks at a dry socket again before it sleeps, while the rest of a large frame is on
// its way. Sleeping after every few segments would halve the speed of a fast line; the looks cost
// microseconds.
constexpr int kLooksBeforeSleep = 20;

int Reachability() {
    return static_cast<int>(engine::Device::Facts()->reachability);
}

std::string ErrorText(int number) {
    return std::system_category().message(number);
}

// Reset is done here, on the way out, so packets may go back to the pool with their old contents.
NetPacketPtr TakePacket(PacketQueue& pool) {
    if (std::optional<NetPacketPtr> packet = pool.Pop()) {
        (*packet)->Reset();
        return std::move(*packet);
    }
    return std::make_unique<NetPacket>();
}

// The socket options that a connection lists as properties.
struct Settings {
    // Sizes are in bytes, timeouts in milliseconds. A value below 1 asks for nothing and is
    // replaced by what the socket reports.
    int receiveBuffer = 0;
    int receiveTimeout = 0;
    int sendBuffer = 0;
    int sendTimeout = 0;
};

// For calls that return 0 on success. It must directly follow the call, as another one could
// overwrite errno.
void Check(int result) {
    if (result != 0) throw std::system_error(errno, std::system_category());
}

// Sets the option when a value is wanted, and then shows what the socket really has.
void NegotiateBuffer(int fd, int option, int& value) {
    if (value >= 1) Check(setsockopt(fd, SOL_SOCKET, option, &value, sizeof value));
    socklen_t size = sizeof value;
    Check(getsockopt(fd, SOL_SOCKET, option, &value, &size));
    // Asked for 65536, the kernel reports 131072, and 65536 is kept.
    value /=
        2;  // the kernel doubles what it is asked for; undone here, or it would grow with each connection
}

void NegotiateTimeout(int fd, int option, int& value) {
    // Milliseconds are split into seconds and microseconds: 2500 gives 2 and 500 * 1000 = 500000.
    timeval time{value / 1000, value % 1000 * 1000};
    if (value >= 1) return Check(setsockopt(fd, SOL_SOCKET, option, &time, sizeof time));
    socklen_t size = sizeof time;
    Check(getsockopt(fd, SOL_SOCKET, option, &time, &size));
    value = static_cast<int>(time.tv_sec * 1000 + time.tv_usec / 1000);
}

}  // namespace

// One connection attempt and the connection that comes of it, shared by the main thread and the
// attempt's own thread. After Disconnect only that thread still holds it.
struct TCPConnection::Link {
    // Free: nothing more can be done right now. Busy: call again without waiting. Error: the
    // connection is over.
    enum class ProcessResult : int32_t { Free, Busy, Error };

    explicit Link(std::shared_ptr<PacketQueue> pool) : freeQueue(std::move(pool)) {}

    // Fixed before the thread starts; `settings` is final once `running` is set.
    int id = 0;
    std::string host;
    int port = 0;
    int connectTimeOut = 0;
    Settings settings;
    // An eventfd that ends the thread's poll. Connect creates it; an idle link has none, hence the
    // test in Wake.
    Descriptor wake;

    // Set by Disconnect and never cleared: the next attempt gets its own Link.
    std::atomic<bool> cancelled{false};
    std::atomic<bool> running{false};
    // The thread writes its results here; Update turns connectSuccess into none once it is
    // announced. An idle link also has none, and only `running` tells the two apart.
    std::atomic<StatusCode> status{StatusCode::none};
    // Counts the capacity of the frames in recvQueue, not their data: added by the thread, taken
    // off by DeliverReceived.
    std::atomic<int64_t> heldBytes{0};
    PacketQueue sendQueue;
    PacketQueue recvQueue;
    // Both threads write here. Disconnect carries waiting lines over to the next link; what the
    // old thread logs later is dropped with its link.
    SafeQueue<std::string> logQueue;
    std::shared_ptr<PacketQueue> freeQueue;

    // An eventfd keeps its count, so a wake-up that comes before the thread sleeps is not lost:
    // the next poll returns at once.
    void Wake() const {
        if (wake) eventfd_write(wake.Get(), 1);
    }

    // Body of the network thread. The attempt ends as connectFailed until a socket is open, and as
    // disconnected from then on, even when Serve throws.
    void Run() {
        StatusCode end = StatusCode::connectFailed;
        try {
            m_socket = Open();
            if (m_socket) {
                end = StatusCode::disconnected;
                Serve();
            }
        } catch (const std::exception& error) {
            Log("[NET_TRACK]: " + SocketName() + " thread failed : " + error.what());
        }
        // Closed before the status tells of the loss: no descriptor is left open then.
        m_socket = Descriptor();
        // Cleared first, so that whoever sees the final status no longer finds the link running.
        running = false;
        status = end;
    }

  private:
    void Serve() {
        m_chunk.resize(cMaxBufferSize);
        // Set before the status: when Update turns connectSuccess into none, IsConnected is
        // already true and an onConnected handler can send.
        running = true;
        status = StatusCode::connectSuccess;
        while (!cancelled) {
            ProcessResult received = Receive();
            if (received == ProcessResult::Error) break;
            ProcessResult sent = Write();
            // The loop below calls ReadOnce rather than Receive, so the limit on held bytes does
            // not cut off the last frames. It ends at the first read that empties the socket or
            // fails.
            if (sent == ProcessResult::Error) {
                // What the server said before it went away still counts.
                while (!cancelled && ReadOnce() == ProcessResult::Busy) {
                }
                break;
            }
            if (received == ProcessResult::Free && sent == ProcessResult::Free) WaitForWork();
        }
    }

    void Log(std::string line) { logQueue.Push(std::move(line)); }
    std::string SocketName() const { return "Socket[" + std::to_string(id) + "]"; }
    std::string IdPart() const { return ", Id=[" + std::to_string(id) + "]"; }

    // Tries the addresses in the resolver's order and returns the first socket that connects. An
    // empty result means a failed look-up, no usable address or a cancelled attempt.
    Descriptor Open() {
        addrinfo hints{};
        hints.ai_family = AF_UNSPEC;
        hints.ai_socktype = SOCK_STREAM;  // one entry for each address
        addrinfo* found = nullptr;
        int error = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found);
        // getaddrinfo has error numbers of its own; only EAI_SYSTEM refers to errno.
        if (error != 0) {
            Log(std::string("[NET_TRACK]: parse DNS failed, error=") +
                (error == EAI_SYSTEM ? ErrorText(errno) : gai_strerror(error)));
            return {};
        }
        std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> addresses(found, freeaddrinfo);
        int number = 0;
        for (addrinfo* address = found; address; address = address->ai_next)
            ++number;
        Log("[NET_TRACK]: parse DNS success, number=" + std::to_string(number));
        for (addrinfo* address = found; address && !cancelled; address = address->ai_next) {
            if (address->ai_family != AF_INET && address->ai_family != AF_INET6) continue;
            if (Descriptor socket = TryAddress(*address)) return socket;
        }
        return {};
    }

    Descriptor TryAddress(const addrinfo& address) {
        char text[NI_MAXHOST] = "";
        getnameinfo(address.ai_addr, address.ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
        Log("[NET_TRACK]: Create socket[" + std::to_string(id) + "] by address=" + text +
            ", port=" + std::to_string(port) + " ");
        // Non-blocking, so that connect returns with EINPROGRESS and the wait can be ended by the
        // deadline or by a wake-up.
        Descriptor socket(::socket(address.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
        int error = socket ? 0 : errno;
        if (socket) {
            // Done before connect, because the window scale agreed in the TCP handshake depends on
            // the receive buffer.
            Configure(socket.Get());
            if (connect(socket.Get(), address.ai_addr, address.ai_addrlen) != 0) {
                error = errno;
                if (error == EINPROGRESS) error = AwaitConnection(socket.Get());
            }
        }
        // Tested even after a success: nobody wants this socket any more, and it goes away with
        // the local variable.
        if (cancelled) return {};
        if (error == 0) {
            Log("[NET_TRACK]: " + SocketName() + ".Connected=True");
            return socket;
        }
        // The time-out may be AwaitConnection's or the kernel's. A refusal gets no line but the
        // one with Connected=False.
        if (error == ETIMEDOUT)
            Log("[NET_TRACK]: " + SocketName() + " WaitOne() return False");
        else if (error != ECONNREFUSED)
            Log("[NET_TRACK]: " + SocketName() + " connect Error : " + ErrorText(error));
        Log("[NET_TRACK]: " + SocketName() + ".Connected=False");
        return {};
    }

    // A failing option is logged and those after it are skipped, but the connection attempt goes
    // on.
    void Configure(int fd) {
        try {
            int on = 1;
            Check(setsockopt(fd, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on));
            // With lingering off, close returns at once and the kernel goes on sending what is
            // left in the background.
            linger off{0, 0};
            Check(setsockopt(fd, SOL_SOCKET, SO_LINGER, &off, sizeof off));
            NegotiateBuffer(fd, SO_RCVBUF, settings.receiveBuffer);
            NegotiateBuffer(fd, SO_SNDBUF, settings.sendBuffer);
            NegotiateTimeout(fd, SO_RCVTIMEO, settings.receiveTimeout);
            NegotiateTimeout(fd, SO_SNDTIMEO, settings.sendTimeout);
        } catch (const std::system_error& error) {
            Log("[NET_TRACK]: Id=[" + std::to_string(id) + "] config socket error : " + error.what());
        }
    }

    // The error that the attempt ended with; 0 once connected.
    int AwaitConnection(int fd) const {
        using Clock = std::chrono::steady_clock;
        // Fixed once, so that repeated polls do not extend it. Each address gets the full time:
        // three silent ones at 5000 ms can take 15 seconds.
        auto end = Clock::now() + std::chrono::milliseconds(connectTimeOut);
        std::array<pollfd, 2> watched{{{fd, POLLOUT, 0}, {wake.Get(), POLLIN, 0}}};
        while (!cancelled) {
            // Rounded up, so that a remaining 0.4 ms still polls for 1 ms instead of counting as a
            // time-out.
            auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
            int ready = left > 0 ? poll(watched.data(), watched.size(), static_cast<int>(left)) : 0;
            if (ready == 0) return ETIMEDOUT;
            // After a wake-up or an interrupted poll there is nothing here, and the loop tests
            // `cancelled` again.
            if (ready > 0 && watched[0].revents) {
                // An event only says that the attempt has ended; SO_ERROR says how, with 0 for
                // connected.
                int error = 0;
                socklen_t size = sizeof error;
                getsockopt(fd, SOL_SOCKET, SO_ERROR, &error, &size);
                return error;
            }
        }
        return ECANCELED;
    }

    bool IsInLargeFrame() const {
        return m_frame && m_frame->DataLength() + m_frame->MissingPart().size() >= kLargeFrame;
    }
    // Tested between reads, so a read may overshoot the limit. DeliverReceived wakes the thread
    // when the count falls back to it.
    bool IsFull() const { return heldBytes > kMaxHeldBytes; }

    // Asks for POLLOUT only while a packet is partly written. An idle socket is nearly always
    // writable, so poll would otherwise return at once and the thread would spin.
    void WaitForWork() {
        short events = static_cast<short>((IsFull() ? 0 : POLLIN) | (m_sending ? POLLOUT : 0));
        // poll skips a descriptor of -1. Passing the socket with no events would not do, since
        // errors and hang-ups are reported regardless and would keep the thread spinning.
        std::array<pollfd, 2> watched{{{events ? m_socket.Get() : -1, events, 0}, {wake.Get(), POLLIN, 0}}};
        int ready = 0;
        for (int i = 0; ready == 0 && i < kLooksBeforeSleep && IsInLargeFrame(); ++i) {
            std::this_thread::yield();
            ready = poll(watched.data(), watched.size(), 0);
        }
        if (ready == 0) poll(watched.data(), watched.size(), -1);
        eventfd_t count;
        // Reading sets the count back to 0, however many wake-ups it gathered. Left unread, it
        // would end each later poll at once.
        if (watched[1].revents) eventfd_read(wake.Get(), &count);
    }

    // Reports Free while full, so that Serve still writes and can then sleep.
    ProcessResult Receive() { return IsFull() ? ProcessResult::Free : ReadOnce(); }

    ProcessResult ReadOnce() {
        // The rest of a large frame goes straight to its place. What follows it goes into the chunk, to be
        // copied from there: no more than the start of the next frame, when that may be large too.
        std::span<uint8_t> rest = m_frame ? m_frame->MissingPart() : std::span<uint8_t>();
        const size_t ahead = IsInLargeFrame() ? kFrameStart : m_chunk.size();
        std::array<iovec, 2> parts{{{rest.data(), rest.size()}, {m_chunk.data(), ahead}}};
        // With 30000 bytes of a large frame missing, the room is 30000 + 2048 = 32048. If 31000
        // arrive, 30000 complete the frame and 1000 land in the chunk.
        const size_t room = rest.size() + ahead;
        msghdr message{};
        message.msg_iov = parts.data();
        message.msg_iovlen = parts.size();
        ssize_t got = recvmsg(m_socket.Get(), &message, MSG_DONTWAIT);
        if (got < 0) {
            if (errno == EAGAIN || errno == EWOULDBLOCK) return ProcessResult::Free;
            if (errno == EINTR) return ProcessResult::Busy;
            Log("[NET_TRACK]: " + SocketName() + " recv data error : " + ErrorText(errno));
            return ProcessResult::Error;
        }
        // The chunk always offers room, so 0 can only mean that the server has ended its side.
        if (got == 0) {
            Log("[NET_TRACK]: Server disconnected" + IdPart());
            return ProcessResult::Error;
        }
        // recvmsg fills the first part before it touches the second, so the frame's bytes come
        // first.
        size_t placed = std::min<size_t>(got, rest.size());
        if (placed > 0) {
            m_frame->TookMissing(static_cast<int>(placed));
            PassOnWhenComplete();
        }
        // One read may bring several small frames and the start of another. Recv reports how much
        // it used, and the remainder opens the next frame.
        for (std::span<const uint8_t> left(m_chunk.data(), got - placed); !left.empty();) {
            if (!m_frame) m_frame = TakePacket(*freeQueue);
            int consumed = 0;
            if (!m_frame->Recv(left, consumed)) {
                Log("[NET_TRACK]: Recv packet failed" + IdPart());
                return ProcessResult::Error;
            }
            left = left.subspan(consumed);
            PassOnWhenComplete();
        }
        // A short read has emptied the socket.
        return static_cast<size_t>(got) < room ? ProcessResult::Free : ProcessResult::Busy;
    }

    void PassOnWhenComplete() {
        if (!m_frame->IsRecvComplete()) return;
        // Added before the push: the main thread may pop the frame at once, and its subtraction
        // must not come first.
        heldBytes += m_frame->Capacity();
        recvQueue.Push(std::move(m_frame));
    }

    // Makes one send for each call, so that reading gets its turn between the pieces of a big
    // packet.
    ProcessResult Write() {
        if (!m_sending) {
            std::optional<NetPacketPtr> next = sendQueue.Pop();
            if (!next) return ProcessResult::Free;
            m_sending = std::move(*next);
            m_sent = 0;
        }
        std::span<const uint8_t> left = m_sending->Data().subspan(m_sent);
        // Without MSG_NOSIGNAL, writing to a closed connection raises SIGPIPE, which by default
        // ends the process.
        ssize_t sent = send(m_socket.Get(), left.data(), left.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
        if (sent < 0) {
            if (errno == EAGAIN || errno == EWOULDBLOCK) return ProcessResult::Free;
            if (errno == EINTR) return ProcessResult::Busy;
            Log("[NET_TRACK]: " + SocketName() + " send data error : " + ErrorText(errno));
            return ProcessResult::Error;
        }
        // If the kernel takes 60000 of 100000 bytes, the packet stays in m_sending and the next
        // call goes on with the other 40000.
        m_sent += sent;
        if (static_cast<size_t>(sent) == left.size())
            freeQueue->LimitPush(std::move(m_sending), cMaxFreePacketNum);
        return ProcessResult::Busy;
    }

    Descriptor m_socket;
    std::vector<uint8_t> m_chunk;
    NetPacketPtr m_frame;    // under assembly
    NetPacketPtr m_sending;  // partly written
    size_t m_sent = 0;
};

TCPConnection::TCPConnection(int32_t id)
    : BaseConnection(EConnType::TCP, id), m_link(std::make_shared<Link>(std::make_shared<PacketQueue>())) {}

// Does not join the thread, which holds its own reference and keeps the Link alive until it ends.
TCPConnection::~TCPConnection() {
    Disconnect();
}

bool TCPConnection::IsConnected() const {
    // Not before onConnected has said so, or the first moments of a connection would count twice.
    return m_link->running && m_link->status == StatusCode::none;
}

// connectSuccess still counts as connecting, until Update has announced it.
bool TCPConnection::IsConnecting() const {
    StatusCode status = m_link->status;
    return status == StatusCode::connecting || status == StatusCode::connectSuccess;
}

std::string TCPConnection::Endpoint() const {
    return "Id=[" + std::to_string(Id) + "], Type=[" + NameOf(Type) + "], Host=[" + Host + "], Port=[" +
           std::to_string(Port) + "]";
}

// True means that the attempt was accepted, not that it will succeed. Even a thread that cannot
// start is reported later, by Update through onDisconnected.
bool TCPConnection::Connect(const std::string& host, int port) {
    if (port < 1 || host.empty()) {
        m_link->logQueue.Push("[NET_TRACK]: can not connect Host=[" + host + "], Port=[" +
                              std::to_string(port) + "]");
        return false;
    }
    if (host == Host && port == Port && (IsConnecting() || IsConnected())) {
        m_link->logQueue.Push("[NET_TRACK]: Do not repeat connect， " + Endpoint());
        return false;
    }
    Host = host;
    Port = port;
    // Leaves a new Link that no thread knows yet, so the fields below can be filled without a
    // lock.
    Disconnect();
    m_link->logQueue.Push("[NET_TRACK]: Connecting to the network... " + Endpoint());
    // Only a change from here on can make the new connection worthless.
    m_netReachability = Reachability();
    m_link->id = Id;
    m_link->host = Host;
    m_link->port = Port;
    m_link->connectTimeOut = ConnectTimeOut;
    m_link->settings = {ReceiveBufferSize, ReceiveTimeout, SendBufferSize, SendTimeout};
    m_link->status = StatusCode::connecting;
    try {
        m_link->wake = Descriptor(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC));
        if (!m_link->wake) throw std::system_error(errno, std::system_category());
        std::thread([link = m_link] { link->Run(); }).detach();
    } catch (const std::system_error& error) {
        m_link->status = StatusCode::connectFailed;
        m_link->logQueue.Push("[NET_TRACK]: Start thread failed, id=[" + std::to_string(Id) +
                              "], error=" + error.what());
    }
    return true;
}

// Packets not yet sent or handed out are lost with the old link. onDisconnected is not called from
// here; Update does that for losses it finds itself.
void TCPConnection::Disconnect() {
    auto fresh = std::make_shared<Link>(m_link->freeQueue);
    while (std::optional<std::string> line = m_link->logQueue.Pop())
        fresh->logQueue.Push(std::move(*line));
    // The flag goes before the wake-up, or the thread could wake, find nothing changed and sleep
    // again.
    m_link->cancelled = true;
    m_link->Wake();
    m_link = std::move(fresh);
}

// Takes the packet over even when it returns false. True means queued, not sent.
bool TCPConnection::Send(NetPacketPtr packet) {
    std::string id = ", Id=[" + std::to_string(Id) + "]";
    if (!IsConnected()) {
        m_link->logQueue.Push("[NET_TRACK]: Send failed, network not connected" + id);
        return false;
    }
    if (!packet || packet->DataLength() == 0) {
        m_link->logQueue.Push("[NET_TRACK]: Send failed, data is null" + id);
        return false;
    }
    m_link->sendQueue.Push(std::move(packet));
    m_link->Wake();
    return true;
}

NetPacketPtr TCPConnection::NewPacket() {
    return TakePacket(*m_link->freeQueue);
}

bool TCPConnection::DeliverReceived(int max) {
    // A handler may disconnect, or connect elsewhere: what came over the old link is then void.
    std::shared_ptr<Link> link = m_link;
    max = std::min(max, link->recvQueue.Count());  // not what arrives meanwhile: that might never end
    for (int i = 0; i < max && link == m_link; ++i) {
        std::optional<NetPacketPtr> packet = link->recvQueue.Pop();
        if (!packet) break;
        int64_t size = (*packet)->Capacity();
        int64_t held = link->heldBytes.fetch_sub(size);
        // fetch_sub returns the count from before, so only the step across the limit wakes the
        // thread. With 70 MiB held, a frame of 8 MiB leaves 62, which is below 64, and reading
        // resumes.
        if (held > kMaxHeldBytes && held - size <= kMaxHeldBytes) link->Wake();
        if (onReceived) onReceived(*this, **packet);
        link->freeQueue->LimitPush(std::move(*packet), cMaxFreePacketNum);
    }
    return link->recvQueue.Count() == 0;
}

// Keeps what the socket really got, which the next Connect will then ask for. Called only while
// `running` is set, when the thread no longer writes the settings.
void TCPConnection::CopySettings() {
    ReceiveBufferSize = m_link->settings.receiveBuffer;
    ReceiveTimeout = m_link->settings.receiveTimeout;
    SendBufferSize = m_link->settings.sendBuffer;
    SendTimeout = m_link->settings.sendTimeout;
}

void TCPConnection::Update() {
    // m_link is looked up anew for each line, as a handler may replace it.
    while (std::optional<std::string> line = m_link->logQueue.Pop())
        if (!line->empty() && onLog) onLog(*this, *line);

    std::shared_ptr<Link> link = m_link;
    // Read before the queue is: a loss is announced only once all that came before it was handed out.
    StatusCode status = link->status;
    bool all_delivered = DeliverReceived(kFramesPerUpdate);
    // A handler has replaced the link, and the status read above belongs to the old one.
    if (link != m_link) return;
    if (link->running) CopySettings();

    switch (status) {
        case StatusCode::connectFailed:
        case StatusCode::disconnected:
            // The loss waits for a later call: with 12 frames queued and 5 handed out each time,
            // the third Update announces it.
            if (!all_delivered) return;
            // Done before the callback, so that a handler can call Connect without its new link
            // being torn down here.
            Disconnect();
            if (onDisconnected) onDisconnected(*this);
            break;
        // If the exchange fails, a later Update announces the loss alone, without onConnected.
        case StatusCode::connectSuccess:
            // The thread may have lost the connection meanwhile; its word then stands.
            if (link->status.compare_exchange_strong(status, StatusCode::none) && onConnected)
                onConnected(*this);
            break;
        case StatusCode::none: {
            int reachability = Reachability();
            int previous = std::exchange(m_netReachability, reachability);
            // A change drops the connection, except one that starts from 0.
            if (reachability != previous && previous != 0 && IsConnected()) {
                // Without a limit this time, because Disconnect discards whatever is still queued.
                DeliverReceived();
                if (link != m_link) return;
                Disconnect();
                if (onDisconnected) onDisconnected(*this);
            }
            break;
        }
        case StatusCode::connecting:
            break;
    }
}

}  // namespace game
