#include "standin/program.h"

#include <sys/prctl.h>
#include <unistd.h>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <fstream>

namespace standin {

Program::Program(int count, char** arguments, std::map<std::string, std::string> options) {
    options["ready"] = "file to write the addresses to once the server is up";
    for (const auto& [name, help] : options)
        m_values[name];
    for (int i = 1; i < count; i += 2) {
        std::string name = arguments[i];
        auto value = name.rfind("--", 0) == 0 ? m_values.find(name.substr(2)) : m_values.end();
        if (value == m_values.end() || i + 1 >= count) {
            std::fprintf(stderr, "usage: %s [--option value]...\n", arguments[0]);
            for (const auto& [option, help] : options)
                std::fprintf(stderr, "  --%-12s %s\n", option.c_str(), help.c_str());
            std::exit(2);
        }
        value->second = arguments[i + 1];
    }
}

int Program::Number(const std::string& option) const {
    return std::atoi(Text(option).c_str());
}

int Program::Run(const std::function<std::string()>& start) const {
    // Blocked before any thread starts, so that only the wait below sees them. A signal that the parent has
    // set to be ignored stays so: Ctrl-C reaches the whole session, and the client needs its servers while it
    // saves.
    sigset_t ends;
    sigemptyset(&ends);
    for (int signal : {SIGINT, SIGTERM, SIGHUP}) {
        struct sigaction given {};
        sigaction(signal, nullptr, &given);
        if (given.sa_handler != SIG_IGN) sigaddset(&ends, signal);
    }
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    try {
        std::string addresses = start() + "\n";
        std::fputs(addresses.c_str(), stderr);
        if (const std::string& path = Text("ready"); !path.empty()) {
            std::ofstream(path + ".part") << addresses;
            if (std::rename((path + ".part").c_str(), path.c_str()) != 0)
                throw std::runtime_error("cannot write " + path);
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    int signal;
    sigwait(&ends, &signal);
    return 0;
}

}  // namespace standin
