/*
 * Resolves a host and port to a socket address, and writes such an address as numeric text.
 */
#include "net/socket_address.h"

#include <netdb.h>

#include <cstring>
#include <memory>

#include "platform/system/error.h"

namespace game {

std::string SocketAddress::HostText() const {
    char text[NI_MAXHOST] = "";
    getnameinfo(Get(), length, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    return text;
}

SocketAddress FindAddress(const std::string& host, int port) {
    addrinfo hints = {};
    hints.ai_socktype = SOCK_STREAM;  // one entry for each address
    addrinfo* found = nullptr;
    const int error = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found);
    if (error != 0) throw engine::InputOutputError(gai_strerror(error));
    // Frees the whole list on return, which is why the first entry is copied out.
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> addresses(found, freeaddrinfo);
    SocketAddress address;
    // sockaddr_storage has room for an address of any family.
    memcpy(&address.storage, found->ai_addr, found->ai_addrlen);
    address.length = found->ai_addrlen;
    return address;
}

}  // namespace game
