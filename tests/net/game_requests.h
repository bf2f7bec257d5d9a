#pragma once

#include <memory>
#include <string>

#include "net/net_req.h"
#include "standin/game_server.h"

namespace game::test {

// For fixtures: a game server that grants everything, and a record of how requests to it end.
class GameRequests {
  protected:
    GameRequests() { server.SetAnswer("*", standin::Answer{}); }

    // The outcome lands in `ends`: the command, and "+" or the error code.
    NetReqPtr Watched(NetReqPtr request) {
        request->m_suc_callback = request->m_fail_callback = [this](const NetReqPtr& done) {
            ends += done->m_command + (done->m_err_code ? std::to_string(done->m_err_code) : "+") + " ";
        };
        return request;
    }
    // What the server was asked for.
    std::string Commands() const {
        std::string commands;
        for (const auto& request : server.Requests().All())
            commands += request.command + " ";
        return commands;
    }

    standin::GameServer server;
    std::string ends;
};

}  // namespace game::test
