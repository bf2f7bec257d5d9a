// The content server as a program.

#include <filesystem>
#include <fstream>
#include <optional>

#include "standin/content_server.h"
#include "standin/program.h"

int main(int count, char** arguments) {
    standin::Program program(count, arguments,
                             {{"port", "HTTP (0: any free port)"},
                              {"second-port", "the second address"},
                              {"packages", "folder with a folder of sources for each package"},
                              {"folder", "folder to serve as it is"},
                              {"meta", "file to write the table of packages to"}});
    std::optional<standin::ContentServer> server;
    return program.Run([&] {
        server.emplace(standin::ContentOptions{program.Number("port"), program.Number("second-port"),
                                               program.Text("folder")});
        if (const std::string& packages = program.Text("packages"); !packages.empty()) {
            for (const auto& package : std::filesystem::directory_iterator(packages))
                if (package.is_directory()) server->PublishFolder(package.path().filename(), package.path());
        }
        if (const std::string& path = program.Text("meta"); !path.empty()) {
            std::ofstream file(path, std::ios::binary | std::ios::trunc);
            file << server->MetaTable();
            if (!file.flush()) throw std::runtime_error("cannot write " + path);
        }
        return "{\"content_http\":\"" + server->Http().Url(0) + "\",\"content_backup\":\"" +
               server->Http().Url(1) + "\"}";
    });
}
