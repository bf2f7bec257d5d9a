#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/value.h"

namespace game {

// A list of texts that scripts may hold on to: theirs changes with it.
class LiveTexts {
  public:
    const std::vector<std::string>& Texts() const { return m_texts; }
    void Add(const std::string& text);
    void Clear();

    // The one table that the running scripts share, or a copy while there are none.
    engine::Value ForScripts();

  private:
    void Tell(const engine::Value& text) const;

    std::vector<std::string> m_texts;
    std::shared_ptr<engine::ScriptValue> m_table;
    std::shared_ptr<engine::ScriptValue> m_change;  // a text adds itself, none clears
};

}  // namespace game
