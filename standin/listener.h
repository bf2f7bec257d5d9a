#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <string_view>
#include <thread>

struct ssl_st;

namespace standin {

class Authority;

// One accepted connection. One thread reads and one may write (with TLS: the same one); any thread may
// shut it down, which ends both.
class Stream {
  public:
    Stream(int socket, int id) : m_socket(socket), m_id(id) {}
    ~Stream();
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;

    int Id() const { return m_id; }
    bool StartTls(const Authority& authority);

    // The number of bytes read; 0 once the connection is over.
    size_t Read(char* buffer, size_t size);
    bool Write(std::string_view bytes);
    bool WriteFile(int file, uint64_t offset, uint64_t size);

    // Sleeps, but no longer than the connection lives: false when it ended.
    bool Sleep(double seconds) const;
    void ShutDown();
    // Lets the connection end the rude way, with a reset, once its thread returns.
    void Reset();

  private:
    int m_socket;
    int m_id;
    ssl_st* m_tls = nullptr;
};

// Listens on the loopback address and serves every connection on a thread of its own.
class Listener {
  public:
    using Serve = std::function<void(Stream&)>;

    // Port 0 takes a free one. The authority, if any, must outlive the listener.
    Listener(int port, Serve serve, const Authority* authority = nullptr);
    ~Listener();

    int Port() const { return m_port; }
    // While refusing, the port stays ours but connecting to it fails.
    void Refuse(bool refuse);
    void DropConnections();
    size_t Connections() const;
    void Stop();

  private:
    struct Connection {
        std::unique_ptr<Stream> stream;  // none once served
        std::thread thread;
    };

    void Accept();
    void Reap();

    int m_port = 0;
    int m_holder = -1;
    int m_socket = -1;
    int m_next_id = 1;
    bool m_refusing = false;
    bool m_stopping = false;
    Serve m_serve;
    const Authority* m_authority;
    mutable std::mutex m_mutex;
    std::condition_variable m_changed;
    std::list<Connection> m_connections;
    std::thread m_thread;
};

}  // namespace standin
