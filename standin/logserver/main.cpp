// The log server as a program.

#include <optional>

#include "standin/authority.h"
#include "standin/log_server.h"
#include "standin/program.h"

int main(int count, char** arguments) {
    standin::Program program(
        count, arguments,
        {{"port", "HTTP (0: any free port)"},
         {"secure-port", "HTTPS"},
         {"authority", "where to write the certificate that clients must trust for HTTPS"},
         {"log", "file for the lines"}});
    // Declared before the server so that it is destroyed after it, as the server keeps a pointer
    // to it.
    std::optional<standin::Authority> authority;
    std::optional<standin::LogServer> server;
    // Both are built inside Run, which blocks the ending signals before their threads start and
    // turns an exception into exit status 1. A port option that was not given reads as 0.
    return program.Run([&] {
        authority.emplace();
        if (const std::string& path = program.Text("authority"); !path.empty())
            authority->SaveCertificate(path);
        server.emplace(standin::LogOptions{program.Number("port"), program.Number("secure-port"), &*authority,
                                           program.Text("log")});
        return "{\"log_http\":\"" + server->Http().Url() + "\",\"log_https\":\"" + server->Secure().Url() +
               "\"}";
    });
}
