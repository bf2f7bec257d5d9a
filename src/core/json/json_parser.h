#pragma once

#include <string_view>
#include <vector>

#include "core/json/json_memory.h"
#include "core/json/json_node.h"
#include "core/json/json_row.h"

namespace game::TinyJSON {

// Reads JSON text and the binary form. Keeps its buffers for the next time; one thread at a time.
//
// Text may hold /* comments */, ends at a NUL byte, and may leave its containers open: the tree then holds
// what was there. Stray commas, colons and closing brackets around the value do not matter. Everything else
// is strict. Nothing recurses, so input may be nested as deep as it is long.
class Parser {
  public:
    Parser() = default;
    ~Parser();

    // No value when the text is not JSON or holds none.
    Node Load(std::string_view input);

    // The binary form; raises an error when it is damaged.
    Node LoadBinary(std::string_view input);
    // Reads a change set and applies it to root: members replace, nulls remove, objects merge. Anything but
    // an object replaces root altogether. Returns the new root.
    Node LoadBinary(std::string_view input, const Node& root);

  private:
    struct Open {
        uint32_t first;  // its nodes begin there on the stack
        bool is_table;
        uint32_t missing;  // elements or entries still to come, in the binary form
    };

    bool ReadText();
    bool SkipBlanks();
    bool ReadScalar();
    bool ReadWord(std::string_view word, Node node);
    bool ReadString();
    bool DecodeString(char* begin);
    bool ReadNumber();
    bool ReadDouble(const char* digits, bool is_negative);

    void ReadBinary();
    void ReadBinaryItem();
    void ReadBinaryText();
    std::string_view TakeBytes(size_t count);
    template <class T>
    T Take();

    void PushText(std::string_view text);
    void OpenContainer(bool is_table, uint32_t missing = 0);
    void CloseContainer();
    void Reset();

    std::vector<char> m_input;  // the text, with some NUL bytes behind; strings are decoded in place
    char* m_cursor = nullptr;
    std::string_view m_rest;  // of a binary form

    Row m_nodes;  // read, and not yet in a container
    std::vector<Open> m_open;
    Pool m_pool;
};

}  // namespace game::TinyJSON
