#pragma once

#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "platform/json/node.h"

namespace engine::TinyJSON {

// Writes a node as JSON text, in one line or indented with tabs. By the exact rules, numbers are as long as
// it takes to read them back, fractions stay fractions, and bytes that are no UTF-8 become the replacement
// character. Keeps its buffers for the next time; one thread at a time.
class Printer {
  public:
    // escape: write everything beyond ASCII as \u escapes.
    explicit Printer(bool pretty = false, bool escape = false, Rules rules = Rules::PEERS)
        : m_pretty(pretty), m_escape(escape), m_rules(rules) {}

    // Empty when the tree cannot be printed: a value in it is none, an array or object is met twice, as in a
    // tree that contains itself, or it is too deep to be indented.
    std::string String(const Node& node);

  private:
    struct Open {
        const Node* at;
        const Node* end;
        bool is_table;
        bool is_empty;  // nothing written yet
    };

    bool Write(const Node& root);
    bool OpenContainer(const Node& node);
    void WriteScalar(const Node& node);
    void WriteString(std::string_view text);
    std::string_view WriteEscaped(std::string_view text);
    void WriteIndent();
    void Reserve(size_t room) {
        if (static_cast<size_t>(m_stream.data() + m_stream.size() - m_end) < room) Grow(room);
    }
    void Grow(size_t room);

    bool m_pretty;
    bool m_escape;
    Rules m_rules;
    std::string m_stream;  // as long as its memory; what is written ends at m_end
    char* m_end = nullptr;
    std::vector<Open> m_open;
    std::unordered_set<const void*> m_writed;
};

}  // namespace engine::TinyJSON
