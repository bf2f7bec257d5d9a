#pragma once

#include <span>

#include "platform/engine/value.h"

namespace game {

class BattleSceneMgr;
class JSONObject;

// A command that scripts send over the message bus, or call as the member of that name.
struct BattleCommand {
    const char* action;
    const char* member;  // none: it only comes over the bus
    // One of the two is set: `read` for commands that need the JSON in "str" or the rest of the message.
    void (*act)(BattleSceneMgr&) = nullptr;
    void (*read)(BattleSceneMgr&, const JSONObject&, const engine::Table&) = nullptr;

    BattleCommand(const char* action, const char* member, void (*act)(BattleSceneMgr&))
        : action(action), member(member), act(act) {}
    BattleCommand(const char* action, const char* member,
                  void (*read)(BattleSceneMgr&, const JSONObject&, const engine::Table&))
        : action(action), member(member), read(read) {}

    void Obey(BattleSceneMgr& scene, const engine::Table& message) const;

    static constexpr size_t kCount = 28;
    static std::span<const BattleCommand, kCount> All();
};

}  // namespace game
