#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/json_node.h"
#include "core/json_row.h"

namespace game::TinyJSON {

// Reads JSON text and the binary form. Keeps its buffers for the next time; one thread at a time.
//
// The text may hold /* comments */, ends at a NUL byte, and may leave its containers open: the tree then
// holds what was there. Stray commas, colons and closing brackets around the value do not matter. Everything
// else is strict.
class Parser {
  public:
    // No value when the text is not JSON or holds none.
    Node Load(std::string_view input);

    // The binary form; raises an error when it is damaged.
    Node LoadBinary(std::string_view input);
    // Reads a change set and applies it to root: members replace, nulls remove, objects merge. Anything but
    // an object replaces root altogether. Returns the new root.
    Node LoadBinary(std::string_view input, Node root);

  private:
    struct Open {
        uint32_t first;  // its nodes on the stack
        bool is_table;
    };

    bool ReadText();
    bool SkipBlanks();
    bool ReadValue();
    bool ReadString();
    bool ReadNumber();
    bool ReadWord(std::string_view word, Node node);
    void Close();

    std::string m_input;
    char* m_cursor = nullptr;
    Row m_nodes;  // read, but not yet in a container
    std::vector<Open> m_open;
};

}  // namespace game::TinyJSON
