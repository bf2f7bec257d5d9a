/*
 * Decides whether a text is acceptable and rewrites it in a normal form. Step takes one byte at a
 * time through the rule table and gathers tokens; finished tokens and brackets go to Word, which
 * checks them against what the innermost open container expects. Add and Close then build the
 * result from the inside out. The bottom entry of m_open is no container but the place of the
 * finished value, so a size of 1 means outside of everything.
 */
#pragma once

#include <cstring>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The grammar of JSON text as a table of states, byte by byte: slow, and plain enough to be checked by eye.
// The parser has to accept the same texts and find the same values.
class JsonReference {
  public:
    // The text with everything left out that does not count and all containers closed; empty when it holds no
    // value, none when it is refused.
    static std::optional<std::string> Normalize(std::string_view text) {
        JsonReference reader;
        for (const char c : text.substr(0, text.find('\0')))
            if (!reader.Step(c)) return std::nullopt;
        // The extra NUL counts as a blank and so completes a number or word at the very end, such
        // as "1". An open string refuses it, and an open comment leaves a state other than "ok".
        if (!reader.Step('\0') || reader.m_state != "ok") return std::nullopt;
        // Closes the innermost first: "[1,[2," becomes "[1,[2]]". A key still waiting for its
        // value vanishes, since Add writes keys only together with values.
        while (reader.m_open.size() > 1)
            reader.Close();
        return reader.m_open[0].text;
    }

  private:
    // The first rule that fits the state and the byte wins, so a rule for every byte has to stand
    // below the special ones of its state. A null next refuses the text.
    struct Rule {
        const char* state;
        std::string_view bytes;  // none: every byte that no rule above names
        const char* next;
        enum { NOTHING, BEGIN, END, STRUCTURE } action = NOTHING;
    };

    struct Open {
        std::string text;
        const char* due;  // the words that may come: value, text, colon, comma, end of array, end of object
        std::string key = {};
    };

    bool Step(char c) {
        // The explicit length keeps the NUL in the view.
        static const std::string_view kBlank(" \t\n\r\0", 5);
        static const std::string_view kDigits = "0123456789";
        static const std::string_view kHex = "0123456789abcdefABCDEF";
        static const Rule kRules[] = {
            {"ok", kBlank, "ok"},
            {"ok", "{}[]:,", "ok", Rule::STRUCTURE},
            {"ok", "\"", "string", Rule::BEGIN},
            {"ok", "/", "slash"},
            {"ok", "-", "minus", Rule::BEGIN},
            {"ok", "0", "zero", Rule::BEGIN},
            {"ok", "123456789", "integer", Rule::BEGIN},
            {"ok", "f", "f", Rule::BEGIN},
            {"ok", "n", "n", Rule::BEGIN},
            {"ok", "t", "t", Rule::BEGIN},
            {"string", "\"", "ok", Rule::END},
            {"string", "\\", "escape"},
            {"string", std::string_view("\t\n\r\0", 4), nullptr},
            {"string", {}, "string"},
            {"escape", "\"\\/bfnrt", "string"},
            {"escape", "u", "hex1"},
            {"hex1", kHex, "hex2"},
            {"hex2", kHex, "hex3"},
            {"hex3", kHex, "hex4"},
            {"hex4", kHex, "string"},
            {"minus", "0", "zero"},
            {"minus", "123456789", "integer"},
            {"zero", ".", "point"},
            {"integer", kDigits, "integer"},
            {"integer", ".", "point"},
            {"integer", "eE", "exponent"},
            {"point", kDigits, "fraction"},
            {"fraction", kDigits, "fraction"},
            {"fraction", "eE", "exponent"},
            {"exponent", "+-", "sign"},
            {"exponent", kDigits, "power"},
            {"sign", kDigits, "power"},
            {"power", kDigits, "power"},
            {"t", "r", "tr"},
            {"tr", "u", "tru"},
            {"tru", "e", "true"},
            {"f", "a", "fa"},
            {"fa", "l", "fal"},
            {"fal", "s", "fals"},
            {"fals", "e", "false"},
            {"n", "u", "nu"},
            {"nu", "l", "nul"},
            {"nul", "l", "null"},
            {"slash", "*", "comment"},
            {"comment", "*", "star"},
            {"comment", {}, "comment"},
            {"star", "/", "ok"},
            {"star", "*", "star"},
            {"star", {}, "comment"},
        };
        // Other control characters are refused everywhere, even in comments. Without the cast,
        // bytes from 0x80 up would be negative where char is signed and be refused too.
        if (static_cast<unsigned char>(c) < 0x20 && kBlank.find(c) == kBlank.npos) return false;

        // A number or word shows its end only by the byte behind it. For "12]" the bracket first
        // hands "12" to Word, then passes through the table itself in state "ok".
        for (const std::string_view complete :
             {"zero", "integer", "fraction", "power", "true", "false", "null"}) {
            if (m_state != complete) continue;
            if (kBlank.find(c) == kBlank.npos && !strchr("}],/", c)) break;
            m_state = "ok";
            if (!Word('v', m_token)) return false;
        }
        for (const Rule& rule : kRules) {
            if (m_state != rule.state || (rule.bytes.data() && rule.bytes.find(c) == rule.bytes.npos))
                continue;
            if (!rule.next) return false;
            // Blanks, comments and brackets also add to the token, so it has to start afresh here.
            if (rule.action == Rule::BEGIN) m_token.clear();
            m_token += c;
            m_state = rule.next;
            if (rule.action == Rule::END) return Word('t', m_token);
            if (rule.action == Rule::STRUCTURE) return Word(c, {});
            return true;
        }
        return false;
    }

    // Takes one unit of the text: a bracket, comma or colon as itself, 't' for a string, 'v' for a
    // number or word. Outside of containers what is due is not checked, so stray marks pass:
    // ",1,:}" gives "1".
    bool Word(char word, const std::string& token) {
        Open& top = m_open.back();
        const bool is_inside = m_open.size() > 1;
        if (is_inside && !strchr(top.due, word)) return false;
        const bool is_table = is_inside && top.text[0] == '{';
        switch (word) {
            case ':':
                top.due = "vt[{";
                return true;
            case ',':
                // No closing bracket is due after a comma, which is why "[1,]" is refused.
                top.due = is_table ? "t" : "vt[{";
                return true;
            case ']':
            case '}':
                if (is_inside) Close();
                return true;
            case 't':
                // A string in a table is a key unless a value is due, as it is after a colon.
                if (is_table && !strchr(top.due, 'v')) {
                    top.key = token + ":";
                    top.due = ":";
                    return true;
                }
                break;
            default:
                break;
        }
        // Only one value may stand outside of containers, so "1 2" is refused.
        if (!is_inside && !top.text.empty()) return false;
        if (word == '{' || word == '[') {
            // A closing bracket is due at once, for empty containers. The push may move the
            // entries, so top must not be used after it.
            m_open.push_back({std::string(1, word), word == '{' ? "t}" : "vt[{]"});
            if (!is_inside) m_open[0].text = " ";  // taken
            return true;
        }
        Add(token);
        return true;
    }

    void Close() {
        // The text is copied before the pop destroys its entry; Add then finds the parent on top.
        const std::string text = m_open.back().text + (m_open.back().text[0] == '{' ? "}" : "]");
        m_open.pop_back();
        Add(text);
    }

    void Add(const std::string& value) {
        Open& top = m_open.back();
        if (m_open.size() == 1) {
            top.text = value;
            return;
        }
        // More than the opening bracket means that a member is already there. Repeated keys are
        // all kept; merging them is left to the parser.
        if (top.text.size() > 1) top.text += ',';
        top.text += top.key + value;
        top.due = top.text[0] == '{' ? ",}" : ",]";
    }

    // Views string literals only, so it stays valid, and comparisons go by content.
    std::string_view m_state = "ok";
    std::string m_token;
    std::vector<Open> m_open{{"", ""}};
};
