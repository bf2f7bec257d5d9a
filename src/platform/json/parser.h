#pragma once

#include <string_view>
#include <vector>

#include "platform/json/memory.h"
#include "platform/json/node.h"
#include "platform/json/row.h"

namespace engine::TinyJSON {

// Reads JSON text and the binary form. Keeps its buffers for the next time; one thread at a time.
//
// By the rules of peers, text may hold /* comments */, ends at a NUL byte, and may leave its containers open:
// the tree then holds what was there. Stray commas, colons and closing brackets around the value do not
// matter. Everything else is strict. Nothing recurses, so input may be nested as deep as it is long.
//
// By the exact rules text is JSON as the standard has it, with both kinds of comments, and at most kDeepest
// deep.
class Parser {
  public:
    static constexpr size_t kDeepest = 500;
    // Limit on the input: a tree takes up to thirty times the size of its text. All tables of a player fit
    // well within it.
    static constexpr size_t kLongest = 64 << 20;
    static constexpr size_t kLongestExact = 16 << 20;

    explicit Parser(Rules rules = Rules::PEERS) : m_rules(rules) {}
    ~Parser();

    // By the rules of peers: no value when the text is not JSON or holds none. By the exact rules an input
    // error that names the fault and its place.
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

    bool IsExact() const { return m_rules == Rules::EXACT; }
    // Notes what is wrong at the cursor.
    bool Fail(const char* fault);
    [[noreturn]] void RaiseFault(std::string_view input);
    bool ReadText();
    bool CheckCharacters(std::string_view input);
    bool EndText();
    bool SkipBlanks();
    bool SkipLine();
    bool ReadScalar();
    bool ReadWord(std::string_view word, Node node);
    bool ReadString();
    bool DecodeString(char* begin);
    int ReadLowHalf(int high);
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
    const char* m_end = nullptr;
    const char* m_fault = nullptr;
    Rules m_rules;
    std::string_view m_rest;  // of a binary form

    Row m_nodes;  // read, and not yet in a container
    std::vector<Open> m_open;
    Pool m_pool;
};

}  // namespace engine::TinyJSON
