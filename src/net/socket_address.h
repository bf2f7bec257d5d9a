#pragma once

#include <sys/socket.h>

#include <string>

namespace game {

// Where a socket connects or sends to.
struct SocketAddress {
    sockaddr_storage storage = {};
    socklen_t length = 0;

    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&storage); }
    int Family() const { return storage.ss_family; }
    std::string HostText() const;  // digits, not the name
};

// The first address of a host name or address text. It may block for as long as the system asks name servers,
// so not on the main thread. Raises an error when there is none.
SocketAddress FindAddress(const std::string& host, int port);

}  // namespace game
