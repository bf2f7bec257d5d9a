/*
 * Keeps a list of texts and mirrors it into one script table. ForScripts makes the table and its
 * change function on request; Add and Clear alter the C++ list first and then pass the change on
 * through Tell.
 */
#include "core/scripts/live_texts.h"

#include "core/scripts/lua_manager.h"
#include "platform/script/script_state.h"
#include "platform/system/guard.h"

namespace game {

void LiveTexts::Add(const std::string& text) {
    m_texts.push_back(text);
    Tell(text);
}

void LiveTexts::Clear() {
    m_texts.clear();
    Tell({});
}

engine::Value LiveTexts::ForScripts() {
    if (m_table && m_table->IsOpen()) return m_table;
    engine::ScriptState* scripts = LuaManager::GameLua();
    if (!scripts) return m_texts;
    // Clearing empties the table in place, since a new table would leave scripts holding the old
    // one.
    const engine::List made = scripts->RunText(
        "local list = {} "
        "return list, function(text) "
        "    if text then list[#list + 1] = text else for i = #list, 1, -1 do list[i] = nil end end "
        "end",
        "live list");
    m_table = made.at(0).ScriptShared();
    m_change = made.at(1).ScriptShared();
    // Brings a new table up to date with texts added before it was made.
    for (const std::string& text : m_texts)
        Tell(text);
    return m_table;
}

void LiveTexts::Tell(const engine::Value& text) const {
    if (m_change && m_change->IsOpen()) engine::Guarded("live list", [&] { m_change->Call(&text, 1); });
}

}  // namespace game
