/*
 * Provides the fixture for network tests that mix a simulated frame clock with servers answering
 * in real time, along with helpers to install settings and to run frames until something happens.
 */
#pragma once

#include <nlohmann/json.hpp>

#include <map>

#include "client_test.h"
#include "core/bus/manager.h"
#include "core/logs/log_manager.h"
#include "net/describe_net.h"
#include "net/loopback_server.h"

// A client with its helper object and its own clock, against servers that need real time.
class NetServicesTest : public ClientTest {
  protected:
    NetServicesTest() {
        game::DescribeNet();
        game::Manager::CreateManagerObj();
    }
    ~NetServicesTest() override {
        engine::Scene::Clear();
        game::LogManager::HandedIn() = {};
    }

    // Writes both files before SetContent reads them. The JSON carries an empty table "t" next to
    // the settings, and "t" is also the text that gets enciphered.
    void UseSettings(const std::map<std::string, std::string>& settings) const {
        using nlohmann::json;
        Write("builtin/Config/game_config.json",
              json{{"common", {{"settings", settings}}}, {"t", json::object()}}.dump());
        Write("streaming/config/game_config.txt", game::crypt_compress::Encipher("t"));
        game::Const::SetContent();
    }
    // Runs one frame before each look at the condition, so even a condition that already holds
    // costs a frame.
    template <class Condition>
    bool Until(Condition condition, double frame = 0.001) {
        return game::test::Eventually([&] {
            Frames(1, frame);
            return condition();
        });
    }
};
