/*
 * Splits script text into tokens, notes for each source line how that line uses the members it
 * names, and answers questions about the line that is running. Add merely stores a text under its
 * chunk name; the first question about that chunk runs the stored texts through Reader and Uses
 * into per-line records. Questions start in FindLine, which maps the calling script function to
 * its chunk and current line. Where the text alone can't decide, UsesOf and IsWrittenInObject look
 * at the values that the script's variables hold at that moment and restore the Lua stack
 * afterwards.
 */
#include "platform/script/source_uses.h"

#include <algorithm>
#include <cctype>
#include <functional>
#include <set>
#include <utility>

namespace engine {
namespace {

constexpr size_t kMostChunks = 4000;
// A chunk's list of hashes may grow to one more than this, 101, and that size marks the name as
// unanswerable: Add ignores it and FindLine gives null.
constexpr size_t kMostTexts = 100;  // of one name
// Counts names and texts together. FindLine drops a text once it is read, but nothing is given
// back to the sum.
constexpr size_t kMostBytes = 32 << 20;

// The views point into the text given to Reader, so that text must outlive the tokens. The line is
// the one where the token begins.
struct Token {
    std::string_view text;  // of a string: what stands between the quotes
    int line;
    bool is_name = false;
    bool is_string = false;
};

// Good for one Read, which moves the tokens out.
class Reader {
  public:
    explicit Reader(std::string_view text) : m_text(text) {}

    std::vector<Token> Read() {
        while (m_at < m_text.size())
            Next();
        return std::move(m_tokens);
    }

  private:
    // Gives a zero character past the end, so looking ahead needs no check of its own.
    char At(size_t at) const { return at < m_text.size() ? m_text[at] : '\0'; }
    static bool IsWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

    void Add(size_t from, size_t to, bool is_name, bool is_string = false) {
        m_tokens.push_back({m_text.substr(from, to - from), m_line, is_name, is_string});
    }
    // Keeps m_line in step with m_at. Whatever may span a newline must be skipped through here;
    // words and operators can't, so they set m_at directly. An end of npos, as from a last line
    // without a newline, is cut to the text's size.
    void GoTo(size_t end) {
        end = std::min(end, m_text.size());
        m_line += static_cast<int>(std::ranges::count(m_text.substr(m_at, end - m_at), '\n'));
        m_at = end;
    }
    // Behind the long bracket that begins at the place, or the place itself when none does.
    size_t EndOfLong(size_t at) const {
        // For "[==[" at 0, second stops at 3, so 3 - 0 - 1 = 2 signs go into the closing "]==]".
        // An unclosed bracket reaches to the end of the text.
        size_t second = at + 1;
        while (At(second) == '=')
            ++second;
        if (At(at) != '[' || At(second) != '[') return at;
        const std::string close = "]" + std::string(second - at - 1, '=') + "]";
        const size_t end = m_text.find(close, second);
        return end == std::string_view::npos ? m_text.size() : end + close.size();
    }

    void Next() {
        const char c = m_text[m_at];
        const size_t from = m_at;
        if (std::isspace(static_cast<unsigned char>(c))) {
            GoTo(from + 1);
        } else if (c == '-' && At(from + 1) == '-') {
            const size_t end = EndOfLong(from + 2);
            GoTo(end > from + 2 ? end : m_text.find('\n', from));
        } else if (const size_t end = EndOfLong(from); end > from) {
            Add(from, end, false, true);
            GoTo(end);
        } else if (c == '"' || c == '\'') {
            size_t end = from + 1;
            // A backslash takes the next character with it, so an escaped quote doesn't end the
            // string. That step can pass the end of the text, hence the min below.
            while (end < m_text.size() && m_text[end] != c)
                end += m_text[end] == '\\' ? 2 : 1;
            Add(from + 1, std::min(end, m_text.size()), false, true);
            GoTo(end + 1);
        } else if (IsWord(c)) {
            size_t end = from;
            const bool is_number = std::isdigit(static_cast<unsigned char>(c));
            // A number takes its dots along, so the one in "1.5" doesn't look like access to a
            // member. Keywords come out as names, just like identifiers.
            while (IsWord(At(end)) || (is_number && At(end) == '.'))
                ++end;
            Add(from, end, !is_number);
            m_at = end;
        } else {
            size_t end = from + 1;
            // Keeps "..", "...", "==", "~=", "<=" and ">=" whole. Otherwise "o.a == 1" would look
            // like an assignment, and a concatenation like a member access.
            while ((c == '.' && At(end) == '.') ||
                   (end == from + 1 && At(end) == '=' &&
                    std::string_view("=~<>").find(c) != std::string_view::npos))
                ++end;
            Add(from, end, false);
            m_at = end;
        }
    }

    std::string_view m_text;
    size_t m_at = 0;
    int m_line = 1;
    std::vector<Token> m_tokens;
};

class Uses {
  public:
    explicit Uses(std::vector<Token> tokens) : m_tokens(std::move(tokens)) {}

    // Of the member whose name is the token at the place; none where it is only written.
    unsigned At(size_t at) const {
        // A plain assignment to the member doesn't read it, so it counts as no use.
        if (Is(at + 1, "=")) return 0;
        // "o.list[i] = v" gives EntryWrite, "o.list[i].x = v" EntryField, "e = o.list[i]"
        // EntryKept, and reading "o.list[i].x" plain Entry.
        if (Is(at + 1, "[")) {
            const size_t close = Closing(at + 1);
            if (Is(close + 1, "=")) return SourceUses::Entry | SourceUses::EntryWrite;
            if (!Is(close + 1, ".")) return SourceUses::Entry | SourceUses::EntryKept;
            return SourceUses::Entry | (IsFieldWrite(close + 1) ? SourceUses::EntryField : 0u);
        }
        if (IsFieldWrite(at + 1)) return SourceUses::Field | SourceUses::Other;
        // In "#o.list.x" or "#o.list()" the length is that of something further on, so only a
        // member that ends the expression counts as measured.
        const bool goes_on = Is(at + 1, ".") || Is(at + 1, ":") || Is(at + 1, "(") || Is(at + 1, "{") ||
                             (at + 1 < m_tokens.size() && m_tokens[at + 1].is_string);
        return !goes_on && IsMeasured(at) ? SourceUses::Entry : SourceUses::Other;
    }
    bool Is(size_t at, std::string_view text) const {
        return at < m_tokens.size() && !m_tokens[at].is_string && m_tokens[at].text == text;
    }
    // The names in front of the member; none when there is more than names.
    std::string OwnerOf(size_t at) const {
        // For "a.b.member" this gives "a.b". For "f().b.member" the walk stops at b with a dot
        // still before it, and the partial "b" is dropped because it would name some other
        // variable.
        std::string owner;
        for (; at >= 2 && Is(at - 1, ".") && m_tokens[at - 2].is_name; at -= 2)
            owner = std::string(m_tokens[at - 2].text) + (owner.empty() ? "" : ".") + owner;
        return at >= 1 && Is(at - 1, ".") ? "" : owner;
    }
    const std::vector<Token>& Tokens() const { return m_tokens; }
    // Expects to start on a "[" and counts nested ones. Gives the number of tokens when the
    // bracket isn't closed.
    size_t Closing(size_t at) const {
        int depth = 0;
        for (; at < m_tokens.size(); ++at) {
            if (Is(at, "[")) ++depth;
            if (Is(at, "]") && --depth == 0) break;
        }
        return at;
    }
    // Whether the bracket at the place may hold the name of a member. One in a table's text makes an entry.
    bool MayHoldName(size_t open, size_t close) const {
        if (open == 0 || Is(open - 1, "{") || Is(open - 1, ",") || Is(open - 1, ";")) return false;
        // A lone token counts only as a variable: "o[key]" may hold a name, "list[1]" can't, and
        // "o['member']" is handled by Chunk::Read.
        if (close == open + 2) return m_tokens[open + 1].is_name;
        int depth = 0;
        bool is_number = false;
        // Looks only at the outer level: "list[i + 1]" and "list[#list]" are numbers, "o['a' .. i
        // + 1]" is not. The loop goes on after arithmetic since a later "..", "and" or "or" still
        // makes a name possible.
        for (size_t at = open + 1; at < close; ++at) {
            const std::string_view text = m_tokens[at].is_string ? "" : m_tokens[at].text;
            if (text == "(" || text == "[" || text == "{") ++depth;
            if (text == ")" || text == "]" || text == "}") --depth;
            if (depth > 0) continue;
            if (text == "and" || text == "or" || text == "..") return true;
            is_number |= text.size() == 1 && std::string_view("+-*/%^#").find(text) != std::string_view::npos;
        }
        return !is_number;
    }

  private:
    // Starts at the dot behind the member and allows one field name, then steps over further
    // targets of the same assignment until "=" must follow. "o.pos.x.y = 1" is therefore no write
    // to a field of pos.
    bool IsFieldWrite(size_t at) const {
        if (!Is(at, ".") || !IsName(at + 1)) return false;
        // a.x, b.c[i].y = 1, 2
        for (at += 2; Is(at, ",") && IsName(at + 1);)
            for (at += 2; Is(at, "[") || (Is(at, ".") && IsName(at + 1));)
                at = Is(at, "[") ? Closing(at) + 1 : at + 2;
        return Is(at, "=");
    }
    bool IsName(size_t at) const { return at < m_tokens.size() && m_tokens[at].is_name; }
    // "#a.b.member": only names lead back to the sign.
    bool IsMeasured(size_t at) const {
        while (at >= 2 && Is(at - 1, ".") && m_tokens[at - 2].is_name)
            at -= 2;
        return at >= 1 && Is(at - 1, "#");
    }

    std::vector<Token> m_tokens;
};

// False for tables written as text, of which a game may load any number.
bool MayReadMembers(std::string_view text) {
    // Whether a value ends before the place, spaces aside. In "{ ['a'] = 1.5, [2] = 3 }" the
    // brackets follow "{" and "," and the dot is a fraction, so the text is passed over. A dot
    // inside a string may let a text through, which costs only the reading.
    const auto is_value = [&](size_t end) {
        while (end > 0 && std::isspace(static_cast<unsigned char>(text[end - 1])))
            --end;
        return end > 0 && (std::isalnum(static_cast<unsigned char>(text[end - 1])) ||
                           std::string_view("_)]}'\"").find(text[end - 1]) != std::string_view::npos);
    };
    for (size_t at = text.find_first_of(".["); at != std::string_view::npos;
         at = text.find_first_of(".[", at + 1)) {
        const bool is_fraction =
            text[at] == '.' && at + 1 < text.size() && std::isdigit(static_cast<unsigned char>(text[at + 1]));
        if (!is_fraction && is_value(at)) return true;
    }
    return false;
}

std::string TakeName(std::string_view& path) {
    // From "a.b" it takes "a" and leaves "b"; the min lets the last name, which has no dot behind
    // it, leave an empty path.
    const std::string name(path.substr(0, path.find('.')));
    path.remove_prefix(std::min(name.size() + 1, path.size()));
    return name;
}

// As the script's function that asks knows it: its own, one of the functions around it, or a global.
void PushVariable(lua_State* L, const std::string& name) {
    lua_Debug at;
    // Level 1 is the function that called the client. The result isn't checked here: callers must
    // have got a line from FindLine, which does check it.
    lua_getstack(L, 1, &at);
    lua_getinfo(L, "f", &at);
    const int function = lua_gettop(L);
    // One slot above the function holds the best match so far. Upvalues go first and locals after
    // them, so that a local replaces an outer variable of the same name.
    lua_pushnil(L);
    const auto keep_if_meant = [&](const char* found) {
        if (found == name) lua_replace(L, function + 1);
        lua_settop(L, function + 1);
    };
    for (int i = 1; const char* found = lua_getupvalue(L, function, i); ++i)
        keep_if_meant(found);
    // Of several locals the innermost comes last.
    for (int i = 1; const char* found = lua_getlocal(L, &at, i); ++i)
        keep_if_meant(found);
    if (!lua_isnil(L, -1)) return;
    // A function may have an environment other than the global table, so its own is asked. The raw
    // access runs no metamethod of the script.
    lua_getfenv(L, function);
    lua_pushlstring(L, name.data(), name.size());
    lua_rawget(L, -2);
}

// As far as tables lead.
void PushPath(lua_State* L, std::string_view path) {
    PushVariable(L, TakeName(path));
    // Stops at the first value that is no table and leaves it on top: for "a.b.c" with a userdata
    // in a.b, that userdata. The steps before stay beneath it, so the caller has to reset the
    // stack.
    while (!path.empty() && lua_istable(L, -1)) {
        const std::string name = TakeName(path);
        lua_pushlstring(L, name.data(), name.size());
        lua_rawget(L, -2);
    }
}

}  // namespace

void SourceUses::Chunk::Note(int line, Member member) {
    std::vector<Member>& members = lines[line].members;
    auto known = std::ranges::find(members, member.name, &Member::name);
    if (known == members.end()) return members.push_back(std::move(member));
    // One record serves all mentions of a name on the line. In "a.pos.x = b.pos.y" the owners of
    // pos are "a" and none, so the owner is cleared, and it stays cleared whatever is noted later.
    if (known->owner != member.owner) known->owner.clear();
    known->uses |= member.uses;
}

void SourceUses::Chunk::Read(std::string_view text) {
    const Uses uses(Reader(text).Read());
    const std::vector<Token>& tokens = uses.Tokens();
    // The compiler counts a value to the line of the operator or comma behind it.
    const auto counted_to = [&](size_t last) {
        const bool goes_on =
            last + 1 < tokens.size() &&
            (!tokens[last + 1].is_name || uses.Is(last + 1, "and") || uses.Is(last + 1, "or"));
        return tokens[goes_on ? last + 1 : last].line;
    };
    for (size_t i = 1; i < tokens.size(); ++i) {
        if (uses.Is(i, "[")) {
            const size_t close = uses.Closing(i);
            if (close == tokens.size() || !uses.MayHoldName(i, close)) continue;
            Index index;
            // A key that is more than one variable stays empty, which MayTake treats as possibly
            // any name.
            if (close == i + 2) index.key = tokens[i + 1].text;
            if (tokens[i - 1].is_name) {
                const bool is_field = i > 1 && uses.Is(i - 2, ".");
                const std::string owner = uses.OwnerOf(i - 1);
                if (is_field) index.field = tokens[i - 1].text;
                // "a.b[key]" gives object "a.b" and field "b"; "list[key]" gives object "list"
                // alone. For "f().b[key]" only the field is known, as no variable leads to the
                // object.
                if (!is_field || !owner.empty())
                    index.object = owner + (is_field ? "." : "") + std::string(tokens[i - 1].text);
            } else if (i > 2 && tokens[i - 2].is_string && uses.Is(i - 3, "[")) {  // o['field'][key]
                index.field = tokens[i - 2].text;
            }
            // The set keeps the index from being listed twice when both lines are the same.
            for (const int line : std::set{tokens[close].line, counted_to(close)})
                lines[line].indices.push_back(index);
            continue;
        }
        const bool is_key = tokens[i].is_string && uses.Is(i - 1, "[") && uses.Is(i + 1, "]");  // o['member']
        if (!is_key && !(tokens[i].is_name && uses.Is(i - 1, "."))) continue;
        const size_t last = is_key ? i + 1 : i;
        const unsigned use = uses.At(last);
        // Also drops "['a'] = 1" in a table's text, which looks like a string key but is followed
        // by "=".
        if (!use) continue;
        const Member member{std::string(tokens[i].text), use, use & Field ? uses.OwnerOf(i) : ""};
        Note(tokens[last].line, member);
        if (use & Other) Note(counted_to(last), member);
    }
}

void SourceUses::Add(std::string_view chunk, std::string_view text) {
    if (!MayReadMembers(text)) return;
    const auto before = m_chunks.find(std::string(chunk));
    const bool is_known = before != m_chunks.end();
    const size_t hash = std::hash<std::string_view>()(text);
    if (is_known &&
        (before->second.known.size() > kMostTexts || std::ranges::count(before->second.known, hash) > 0))
        return;
    const size_t size = chunk.size() + text.size();
    // Subtracting from the limit can't wrap around, since each size is checked here before it is
    // added to m_size.
    if (m_chunks.size() >= kMostChunks || size > kMostBytes - m_size) {
        if (is_known) before->second.known.resize(kMostTexts + 1);  // no longer all of them
        return;
    }
    m_size += size;
    Chunk& of_name = is_known ? before->second : m_chunks[std::string(chunk)];
    of_name.known.push_back(hash);
    // The 101st different text leaves only its hash, which takes the list over the limit and ends
    // the answers for this name.
    if (of_name.known.size() <= kMostTexts) of_name.texts.emplace_back(text);
}

const SourceUses::Member* SourceUses::Line::Find(std::string_view member) const {
    const auto found = std::ranges::find(members, member, &Member::name);
    return found == members.end() ? nullptr : &*found;
}

// Whether the bracket access may take the member from an object right now. Unknown parts count as
// possible; a known key or object can rule it out.
bool SourceUses::MayTake(lua_State* L, const Index& index, std::string_view member) {
    if (index.field == member) return false;  // the list's own entry
    const int top = lua_gettop(L);
    bool may_be = true;
    if (!index.key.empty()) {
        PushVariable(L, index.key);
        // The type is checked first because lua_tostring would also turn a number into text.
        may_be = lua_type(L, -1) == LUA_TSTRING && lua_tostring(L, -1) == member;
    }
    if (may_be && !index.object.empty()) {
        PushPath(L, index.object);
        // A table at the end of the path means that the script indexes its own data and not an
        // object.
        may_be = !lua_istable(L, -1);
    }
    lua_settop(L, top);
    return may_be;
}

unsigned SourceUses::UsesOf(lua_State* L, std::string_view member) {
    const Line* line = FindLine(L);
    const Member* found = line ? line->Find(member) : nullptr;
    if (!found) return 0;
    // The variables are looked up only if the text hasn't already shown an Other use. 0 from this
    // method means that nothing is known of the member on this line.
    const bool is_taken =
        !(found->uses & Other) &&
        std::ranges::any_of(line->indices, [&](const Index& index) { return MayTake(L, index, member); });
    return found->uses | (is_taken ? Other : 0u);
}

bool SourceUses::IsWrittenInObject(lua_State* L, std::string_view member) {
    const Line* line = FindLine(L);
    const Member* found = line ? line->Find(member) : nullptr;
    // Without an owner there is no path to follow, so the answer is no, as after Note has cleared
    // conflicting owners.
    if (!found || !(found->uses & Field) || found->owner.empty()) return false;
    const int top = lua_gettop(L);
    PushPath(L, found->owner);
    const bool is_object = lua_isuserdata(L, -1);
    lua_settop(L, top);
    return is_object;
}

const SourceUses::Line* SourceUses::FindLine(lua_State* L) {
    lua_Debug at;
    if (!lua_getstack(L, 1, &at) || !lua_getinfo(L, "Sl", &at) || at.currentline <= 0) return nullptr;
    const std::string source = at.source;
    auto chunk = m_chunks.find(source);
    if (chunk == m_chunks.end()) {
        // A chunk without a name has its text for one.
        if (source[0] == '=' || source[0] == '@' || m_chunks.size() >= kMostChunks) return nullptr;
        Add(source, source);
        chunk = m_chunks.find(source);
        // Add may have refused the text, for its size or because it reads no members.
        if (chunk == m_chunks.end()) return nullptr;
    }
    Chunk& known = chunk->second;
    if (known.known.size() > kMostTexts) return nullptr;
    // Taking the texts out makes each be read once. Different texts under one name add to the same
    // lines, so an answer covers what any of them does there.
    for (const std::string& text : std::exchange(known.texts, {}))
        known.Read(text);
    const auto line = known.lines.find(at.currentline);
    return line == known.lines.end() ? nullptr : &line->second;
}

}  // namespace engine
