// The content server as a program.

#include <filesystem>
#include <fstream>
#include <optional>

#include "standin/content_server.h"
#include "standin/program.h"

namespace {

// Devices keep what they have of a server by its address, so a new one means that they fetch everything
// again.
class LastPorts {
  public:
    explicit LastPorts(std::string file) : m_file(std::move(file)) {
        // With no file name, no such file or no numbers in it, the ports stay 0, which asks for
        // any free port.
        std::ifstream(m_file) >> first >> second;
    }
    void Write(const standin::HttpServer& server) const {
        if (!m_file.empty()) std::ofstream(m_file) << server.Port(0) << " " << server.Port(1) << "\n";
    }

    int first = 0, second = 0;

  private:
    std::string m_file;
};

}  // namespace

int main(int count, char** arguments) {
    standin::Program program(count, arguments,
                             {{"port", "HTTP (0: any free port)"},
                              {"second-port", "the second address"},
                              {"ports", "file that keeps both, to have the same next time if they are free"},
                              {"packages", "folder with a folder of sources for each package"},
                              {"folder", "folder to serve as it is"},
                              {"meta", "file to write the table of packages to"}});
    // Declared outside the function passed to Run, so the server outlives that function.
    std::optional<standin::ContentServer> server;
    return program.Run([&] {
        standin::ContentOptions options{program.Number("port"), program.Number("second-port"),
                                        program.Text("folder")};
        const LastPorts last(program.Text("ports"));
        try {
            // A port given on the command line wins over the remembered one.
            if (options.port == 0) options.port = last.first;
            if (options.second_port == 0) options.second_port = last.second;
            server.emplace(options);
        } catch (const std::exception&) {
            // A remembered port may be taken by now, so a second attempt uses the command line's
            // numbers alone. With no first port remembered, the error goes on to the caller.
            if (last.first == 0) throw;
            options.port = program.Number("port");
            options.second_port = program.Number("second-port");
            server.emplace(options);
        }
        // Written once the server is up, as only then is it known which ports a 0 was turned into.
        last.Write(server->Http());
        if (const std::string& packages = program.Text("packages"); !packages.empty()) {
            for (const auto& package : std::filesystem::directory_iterator(packages))
                if (package.is_directory()) server->PublishFolder(package.path().filename(), package.path());
        }
        // Comes after the packages are published, since the table lists just those made so far.
        if (const std::string& path = program.Text("meta"); !path.empty()) {
            std::ofstream file(path, std::ios::binary | std::ios::trunc);
            file << server->MetaTable();
            if (!file.flush()) throw std::runtime_error("cannot write " + path);
        }
        return "{\"content_http\":\"" + server->Http().Url(0) + "\",\"content_backup\":\"" +
               server->Http().Url(1) + "\"}";
    });
}
