#pragma once

#include <lua.hpp>

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

// What scripts do with the members that they read, as far as their text tells.
//
// A list that a script reads is a copy, which the script may keep while the client's own goes on changing.
// The text shows where nothing is kept: line.positions[i] wants one entry, #line.positions the length. There
// the client hands out one entry, and takes one.
class SourceUses {
  public:
    enum Use : unsigned {
        Entry = 1,       // o.member[i], #o.member
        EntryField = 2,  // o.member[i].x = 1
        EntryWrite = 4,  // o.member[i] = 1
        Field = 8,       // o.member.x = 1
        Other = 16,
        EntryKept = 32,  // p = o.member[i]
    };

    // Texts are read when somebody asks.
    void Add(std::string_view chunk, std::string_view text);
    // All uses of the member in the line of the script that asks for it; none when the text isn't known.
    unsigned UsesOf(lua_State* L, std::string_view member);
    // Whether the line writes a field of the member of an object: the script may keep a copy under the same
    // name.
    bool IsWrittenInObject(lua_State* L, std::string_view member);

  private:
    struct Member {
        std::string name;
        unsigned uses;
        std::string owner = {};  // where a field is written: "a.b" of a.b.member.x = 1
    };
    // o[key], which takes a member when the key is its name.
    struct Index {
        std::string object;  // "a.b" of a.b[key]; empty where it is more than names
        std::string field;   // "b"
        std::string key;     // empty where it is more than a name
    };
    struct Line {
        std::vector<Member> members;
        std::vector<Index> indices;
        const Member* Find(std::string_view member) const;
    };
    const Line* FindLine(lua_State* L);
    static bool MayTake(lua_State* L, const Index& index, std::string_view member);
    struct Chunk {
        std::vector<std::string> texts;  // not yet read
        std::vector<size_t> known;       // several texts can have one name: then the uses of all count
        std::unordered_map<int, Line> lines;
        void Read(std::string_view text);
        void Note(int line, Member member);
    };
    std::unordered_map<std::string, Chunk> m_chunks;
    size_t m_size = 0;  // of all texts and their names
};

}  // namespace engine
