// The game server as a program, with the telemetry receiver beside it.

#include <optional>

#include "standin/game_server.h"
#include "standin/log_store.h"
#include "standin/program.h"
#include "standin/telemetry_server.h"

int main(int count, char** arguments) {
    standin::Program program(count, arguments,
                             {{"port", "socket protocol (0: any free port)"},
                              {"http-port", "HTTP requests"},
                              {"telemetry-port", "datagrams"},
                              {"answers", "JSON file of answers"},
                              {"store", "the books of the store that players pay in"},
                              {"meta", "file with the table of content packages"},
                              {"log", "file for operation logs, monitor logs and telemetry"}});
    std::optional<standin::LogStore> logs;
    std::optional<standin::GameServer> server;
    std::optional<standin::TelemetryServer> telemetry;
    return program.Run([&] {
        logs.emplace(program.Text("log"));
        standin::GameOptions options{program.Number("port"), program.Number("http-port"), &*logs};
        options.store_books = program.Text("store");
        server.emplace(options);
        telemetry.emplace(program.Number("telemetry-port"), &*logs);
        if (const std::string& path = program.Text("answers"); !path.empty()) server->LoadAnswers(path);
        if (const std::string& path = program.Text("meta"); !path.empty())
            server->SetStartTableFile("op_new_meta", path);
        return "{\"game_port\":" + std::to_string(server->Port()) + ",\"game_http\":\"" + server->HttpUrl() +
               "\",\"telemetry_port\":" + std::to_string(telemetry->Port()) + "}";
    });
}
