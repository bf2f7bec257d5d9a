// Reads the sources for the names of the arguments that calls from scripts take, so that the manual can show
// them: argument_names SOURCE_FOLDER RESULT.cpp
//
// It knows just enough C++ for that: functions with their parameters, and the places that describe them
// ("Method", "Static" and constructors of a Class). What it doesn't understand has no names in the manual.

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace {

using Tokens = std::vector<std::string>;

struct Parameter {
    char kind;  // text, whole number, number, boolean, list, function; '?' for all else
    std::string name;
};
struct Function {
    std::string scope;  // its class
    std::string name;
    std::vector<Parameter> parameters;
    // Index of the source in main's list of paths. FindFunctions compares it with Site::file to
    // prefer free functions of the same source.
    size_t file;
    bool is_maker = false;  // returns the function that scripts call; the parameters are those of the result
};
// Where a call of the scripts is tied to its function.
struct Site {
    std::string type;
    std::string name;
    bool takes_object = false;        // a free function that stands for a method
    std::vector<Parameter> own = {};  // of a function written on the spot
    bool is_own = false;
    std::string scope = {};
    std::string function = {};
    std::string wrapper = {};  // a template around it, which may have parameters of its own
    bool is_made = false;      // by a call of the wrapper
    size_t file = 0;
    std::string describer = {};  // the function it stands in
};

// FindFunctions hands out pointers into this list, so it must not grow once main has begun to
// resolve sites.
std::vector<Function> s_functions;
std::vector<Site> s_sites;
// From a class to the names in its base clause. Words such as "public" get in as well but lead
// nowhere, since no function has them as its scope.
std::map<std::string, std::set<std::string>> s_bases;
// Functions that describe what several classes share, and those classes.
std::map<std::string, std::set<std::string>> s_shared;

// An empty token gives false, because token[0] is then the null character; so what Next and Before
// return past the ends can be passed in. Keywords count as names too.
bool IsName(const std::string& token) {
    return std::isalpha(static_cast<unsigned char>(token[0])) || token[0] == '_';
}

// A file that can't be opened gives an empty string. main relies on this when the result doesn't
// exist yet: the new text is never empty, so the two differ and the file is written.
std::string Read(const std::filesystem::path& path) {
    std::ifstream file(path);
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
}

// Without comments and lines of the preprocessor.
Tokens Split(const std::string& text) {
    Tokens tokens;
    // A "#" starts a directive only where no token precedes it on its line.
    bool is_line_empty = true;
    for (size_t i = 0; i < text.size();) {
        const char c = text[i];
        const std::string_view rest = std::string_view(text).substr(i);
        if (c == '\n') is_line_empty = true;
        if (std::isspace(static_cast<unsigned char>(c))) {
            ++i;
        } else if (rest.starts_with("//") || (c == '#' && is_line_empty)) {
            // A backslash takes the next character with it, so a directive continued on the next
            // line is skipped to its real end.
            while (i < text.size() && text[i] != '\n')
                i += text[i] == '\\' ? 2 : 1;
        } else if (rest.starts_with("/*")) {
            // If the comment is never closed, find gives npos, the minimum is size - 2, and adding
            // 2 puts i at the end of the text.
            i = std::min(text.find("*/", i), text.size() - 2) + 2;
        } else if (rest.starts_with("R\"")) {
            // The delimiter stands between the quote and the bracket: R"x(a)x" gives the end mark
            // )x". An empty literal replaces the content, so quotes and brackets inside can't
            // upset the later steps.
            const std::string end = ")" + text.substr(i + 2, text.find('(', i) - i - 2) + "\"";
            i = std::min(text.find(end, i), text.size()) + end.size();
            tokens.emplace_back("\"\"");
        } else if (c == '"' || c == '\'') {
            size_t end = i + 1;
            while (end < text.size() && text[end] != c)
                end += text[end] == '\\' ? 2 : 1;
            // The quotes stay on the token: a leading double quote is how later steps tell a
            // literal from a name.
            tokens.push_back(text.substr(i, end + 1 - i));
            i = end + 1;
        } else if (std::isalnum(static_cast<unsigned char>(c)) || c == '_') {
            size_t end = i;
            // A digit may be followed by a separator.
            while (end < text.size() &&
                   (std::isalnum(static_cast<unsigned char>(text[end])) || text[end] == '_' ||
                    (text[end] == '\'' && std::isdigit(static_cast<unsigned char>(c)))))
                ++end;
            tokens.push_back(text.substr(i, end - i));
            i = end;
        } else {
            // Other operators fall apart into single characters: ">>" closes two templates in
            // Items, and "..." becomes the three dots that Parameters counts. "->" stays whole, so
            // that its ">" isn't taken for a closing bracket.
            const size_t length = rest.starts_with("::") || rest.starts_with("->") ? 2 : 1;
            tokens.push_back(text.substr(i, length));
            i += length;
        }
        if (!tokens.empty() && !std::isspace(static_cast<unsigned char>(c))) is_line_empty = false;
    }
    return tokens;
}

// The place of the bracket that closes the one at the place.
size_t Closing(const Tokens& tokens, size_t at) {
    // One counter serves the three kinds of brackets, which is enough where brackets match. Angle
    // brackets don't count here.
    int depth = 0;
    for (; at < tokens.size(); ++at) {
        const std::string& token = tokens[at];
        if (token == "(" || token == "[" || token == "{") ++depth;
        if ((token == ")" || token == "]" || token == "}") && --depth == 0) return at;
    }
    // A bracket that is never closed gives a place past the end, for which Next returns an empty
    // token.
    return tokens.size();
}

// Between the commas of a list.
std::vector<Tokens> Items(const Tokens& tokens, size_t from, size_t to) {
    std::vector<Tokens> items;
    int depth = 0;
    // Set by "=" until the next comma: in a default value "<" and ">" are taken for comparisons,
    // so "int a = b < c, int d" still splits in two.
    bool is_value = false;
    for (size_t i = from; i < to; ++i) {
        const std::string& token = tokens[i];
        // Created on the first token, so an empty range gives no items rather than one empty item.
        if (items.empty()) items.emplace_back();
        if (token == "=" && depth == 0) is_value = true;
        if (token == "(" || token == "[" || token == "{" || (token == "<" && !is_value)) ++depth;
        if (token == ")" || token == "]" || token == "}" || (token == ">" && !is_value)) --depth;
        if (token == "," && depth == 0) {
            items.emplace_back();
            is_value = false;
        } else {
            items.back().push_back(token);
        }
    }
    return items;
}

// The first telling token decides, so the order matters: "std::vector<int>" is a list because
// "vector" comes before "int", while "std::optional<int>" ends at "<" as '?'.
char KindOf(const Tokens& type) {
    for (const std::string& token : type) {
        if (token == "vector") return 'l';
        if (token == "Function" || token == "function") return 'f';
        if (token == "<" || token == "map") return '?';
        if (token == "bool") return 'b';
        if (token == "float" || token == "double") return 'n';
        // The endings cover the unsigned types too, such as uint32_t.
        if (token == "int" || token.ends_with("int32_t") || token.ends_with("int64_t") || token == "size_t")
            return 'w';
        if (token == "string" || token == "string_view" || token == "char") return 't';
    }
    return '?';
}

// The place must be that of the opening bracket. Each item loses its default value, then its name,
// and what remains is the type for KindOf: "const std::string& text = x" becomes 't' with the name
// "text".
std::vector<Parameter> Parameters(const Tokens& tokens, size_t open) {
    std::vector<Parameter> parameters;
    for (Tokens item : Items(tokens, open + 1, Closing(tokens, open))) {
        // A parameter pack has no names.
        if (std::count(item.begin(), item.end(), ".") >= 3) return {};
        for (size_t i = 0; i < item.size(); ++i)
            if (item[i] == "=") item.resize(i);
        if (item.empty() || (item.size() == 1 && item[0] == "void")) continue;
        std::string name;
        static const std::set<std::string> no_names = {"int",  "bool",  "float", "double",
                                                       "char", "const", "auto"};
        // The last word is a name only if a type can stand before it. "std::string", "const Item"
        // and "unsigned int" are types without a name, and so is an item of a single word.
        if (item.size() > 1 && IsName(item.back()) && !no_names.contains(item.back()) &&
            item[item.size() - 2] != "::" && item[item.size() - 2] != "const") {
            name = item.back();
            item.pop_back();
        }
        parameters.push_back({KindOf(item), name});
    }
    return parameters;
}

// Cuts the first and last character without checking that they are quotes. Escapes stay as they
// are in the source.
std::string Unquoted(const std::string& token) {
    return token.substr(1, token.size() - 2);
}

// Goes through the tokens of one source once and adds what it finds to the global lists. The
// current type, describer and loop names carry over from token to token, so a site gets the values
// set most recently before it.
class File {
  public:
    File(Tokens tokens, size_t number) : m_tokens(std::move(tokens)), m_number(number) {}

    void ReadAll() {
        std::vector<std::string> scopes;  // the name of a class, "" for a namespace, "{" for all else
        // What the next "{" will push on the scopes. A class or namespace sets it ahead of its
        // bracket, and taking it resets it, so that the brackets of functions and blocks count as
        // "{".
        std::string opening = "{";
        for (size_t i = 0; i < m_tokens.size(); ++i) {
            const std::string& token = m_tokens[i];
            if (token == "{") {
                scopes.push_back(std::exchange(opening, "{"));
            } else if (token == "}") {
                if (!scopes.empty()) scopes.pop_back();
            } else if (token == ";") {
                // A forward declaration such as "class Item;" has no bracket, and its name must
                // not pass to the next one.
                opening = "{";
            } else if (token == "namespace") {
                // Functions in a namespace get an empty scope, just like those outside of one.
                opening = "";
            } else if ((token == "class" || token == "struct") && Next(i) != "" && IsName(Next(i)) &&
                       Before(i) != "<" && Before(i) != "," && Before(i) != "enum") {
                // The conditions above keep out "template <class A, class B>" and "enum class",
                // which open no class scope.
                opening = Next(i);
                ReadBases(i + 1);
            } else if (token == "for" && Next(i) == "(") {
                m_names.clear();  // "for (const char* name : {"a", "b"}) c.Method(name, ..."
                // Collects the literals in the head of the loop. A loop without literals leaves
                // the list empty, and ReadSite then writes "*" for a name that isn't a literal.
                for (size_t at = i, end = Closing(m_tokens, i + 1); at < end; ++at)
                    if (m_tokens[at][0] == '"') m_names.push_back(Unquoted(m_tokens[at]));
            } else if (token == "using" && Next(i + 1) == "=") {
                size_t end = i;
                while (end < m_tokens.size() && m_tokens[end] != ";")
                    ++end;
                // Only the last word of the target is kept: "using A = b::Item;" maps A to Item. A
                // target that ends in ">" is not recorded.
                if (IsName(m_tokens[end - 1])) m_other_names[Next(i)] = m_tokens[end - 1];
            } else if (token == "Class" && Next(i) == "<") {
                size_t end = i;
                while (end < m_tokens.size() && m_tokens[end] != ">")
                    ++end;
                // The word before the first ">" is the class without its namespace. Real knows
                // only the aliases that came earlier in the same source.
                m_type = Real(m_tokens[end - 1]);
            } else if (Next(i) == "(" && IsName(token)) {
                // Directly in a class, a namespace or the file, a name before "(" is taken for a
                // function. Inside other brackets it is a call, and only one after a dot can be a
                // site.
                if (scopes.empty() || scopes.back() != "{")
                    ReadFunction(i, scopes.empty() ? "" : scopes.back());
                else if (Before(i) == ".")
                    ReadSite(i);
                else if (token.starts_with("Describe") && Next(i + 1) == "c")
                    s_shared[token].insert(m_type);
            }
        }
    }

  private:
    // Returns an empty token past the end, so callers can look ahead without checking the size.
    const std::string& Next(size_t at) const { return at + 1 < m_tokens.size() ? m_tokens[at + 1] : m_none; }
    const std::string& Before(size_t at) const { return at > 0 ? m_tokens[at - 1] : m_none; }
    std::string Real(const std::string& name) const {
        auto found = m_other_names.find(name);
        return found == m_other_names.end() ? name : found->second;
    }

    // "class Name : public Base {"
    void ReadBases(size_t at) {
        // The place is that of the class name. Without ":" or "final" after it the loop doesn't
        // start, and it stops at the bracket, a semicolon or the end.
        for (size_t i = at + 1; Next(at) == ":" || Next(at) == "final"; ++i) {
            const std::string& token = i < m_tokens.size() ? m_tokens[i] : m_none;
            if (token == "" || token == "{" || token == ";") break;
            // A specialisation may inherit from its own template.
            if (IsName(token) && token != m_tokens[at]) s_bases[m_tokens[at]].insert(token);
        }
    }

    void ReadFunction(size_t at, std::string scope) {
        // For a definition outside its class, "Item::Move(" has the scope Item.
        if (Before(at) == "::" && at > 1) scope = m_tokens[at - 2];
        Function function{scope, m_tokens[at], Parameters(m_tokens, at + 1), m_number};
        // The place just after the parameter list. Only a "{" right there counts as a body below;
        // a word such as "const" in between means that the describer stays as it was.
        const size_t body = Closing(m_tokens, at + 1) + 1;
        if (Next(body - 1) == "{") {
            m_describer = m_tokens[at];
            // Names from a loop in the previous function must not reach the sites of this one.
            m_names.clear();
        }
        if (Next(body - 1) == "{" && Next(body) == "return" && IsOnTarget(Next(body + 1))) {
            const size_t end = Closing(m_tokens, body);
            for (size_t i = body; i < end && !function.is_maker; ++i) {
                // "](" is where the parameters of a lambda begin. The first lambda is the one that
                // counts, since is_maker ends the loop.
                if (m_tokens[i] != "]" || Next(i) != "(") continue;
                function.parameters = OnTarget(Parameters(m_tokens, i + 1));
                function.is_maker = true;
            }
        }
        s_functions.push_back(std::move(function));
    }

    // These take their target last, by an object and a path below it.
    static bool IsOnTarget(const std::string& token) { return token == "OnTarget" || token == "OnComponent"; }
    // The first parameter is the object that the target stands for, so scripts don't pass it.
    // (Light& light, float range) becomes (range, trans, path).
    static std::vector<Parameter> OnTarget(std::vector<Parameter> parameters) {
        if (!parameters.empty()) parameters.erase(parameters.begin());
        parameters.insert(parameters.end(), {{'?', "trans"}, {'?', "path"}});
        return parameters;
    }

    void ReadSite(size_t at) {
        const std::string& call = m_tokens[at];
        // Replaces the type taken from "Class<...>" for the sites that follow.
        if (call == "Named") m_type = Unquoted(Next(at + 1));
        const bool makes = call == "ConstructorBy";
        if (call != "Method" && call != "Static" && !makes) return;
        const std::vector<Tokens> given = Items(m_tokens, at + 2, Closing(m_tokens, at + 1));
        // "Method" and "Static" need a name and a target, "ConstructorBy" only a target.
        if (given.size() < (makes ? 1 : 2)) return;
        // If the name is a variable, Unquoted yields a useless piece of it here, which the end of
        // this method replaces.
        Site site{
            .type = m_type, .name = makes ? "new" : Unquoted(given[0][0]), .takes_object = call == "Method"};
        site.file = m_number;
        site.describer = m_describer;
        const Tokens& target = given[makes ? 0 : 1];
        // For "Wrap<&Item::Move>" the first turn sets function and wrapper to Wrap, and a later
        // one sets function to Move and scope to Item. A lambda ends the search, since its own
        // parameters are what counts.
        for (size_t i = 0; i < target.size() && !site.is_own; ++i) {
            if (target[i] == "]" && i + 1 < target.size() && target[i + 1] == "(") {
                site.own = Parameters(target, i + 1);
                site.is_own = true;
                if (IsOnTarget(target[0])) site.own = OnTarget(std::move(site.own));
            } else if (IsName(target[i]) && (i == 0 || target[i - 1] == "&")) {
                // The last one that is pointed at: what stands before may wrap it.
                size_t last = i;
                // Steps over "::" and the word behind it, so "a::Item::Move" ends at Move, with
                // Item as its scope.
                while (last + 2 < target.size() && target[last + 1] == "::")
                    last += 2;
                site.function = target[last];
                site.scope = last > i ? Real(target[last - 2]) : "";
                if (site.wrapper.empty() && last == i && last + 1 < target.size() &&
                    target[last + 1] == "<") {
                    site.wrapper = site.function;
                    // "Wrap<&F>()" is a call whose result is the function for scripts, so only
                    // makers are searched later; "Wrap<&F>" is that function itself.
                    site.is_made = target.back() == ")";
                }
            }
        }
        if (makes || given[0][0][0] == '"') return s_sites.push_back(std::move(site));
        if (m_names.empty()) {  // a name that only the running client knows
            site.name = "*";
            s_sites.push_back(site);
        }
        // One site for each literal of the loop, with the same target.
        for (const std::string& name : m_names) {
            site.name = name;
            s_sites.push_back(site);
        }
    }

    Tokens m_tokens;
    size_t m_number;
    std::string m_none;
    std::string m_type;  // whose description is being read
    std::string m_describer;
    std::vector<std::string> m_names;  // that a loop goes through
    std::map<std::string, std::string> m_other_names;
};

// Adds a line such as "Item.Move n? speed -": type and name, a letter per parameter, then the
// names. The parameters are a copy because the object is removed from it. The set drops repeated
// lines.
void Write(std::set<std::string>& lines, const std::string& type, const std::string& name,
           std::vector<Parameter> parameters, bool takes_object) {
    if (takes_object && !parameters.empty()) parameters.erase(parameters.begin());
    std::string kinds, names;
    for (const Parameter& parameter : parameters) {
        kinds += parameter.kind;
        // The dash holds the place of a missing name, so that letters and names still pair up.
        names += " " + (parameter.name.empty() ? "-" : parameter.name);
    }
    // Without a single known name the line would tell nothing, so it is left out.
    if (names.find_first_not_of(" -") != std::string::npos)
        lines.insert(type + "." + name + " " + kinds + names);
}

// The functions that the name can refer to at this site: free functions of its own file first, members of the
// class before inherited ones.
std::vector<const Function*> FindFunctions(const Site& site, const std::string& name, std::string scope,
                                           bool is_maker) {
    std::vector<const Function*> here, elsewhere;
    for (const Function& function : s_functions) {
        // The scope and is_maker must match as well, or a maker's parameters could be taken for
        // those of a plain function.
        if (function.name != name || function.scope != scope || function.is_maker != is_maker) continue;
        (function.file == site.file ? here : elsewhere).push_back(&function);
    }
    // A free function of the same name in another source may be a different one, so it is used
    // only if this source has none.
    if (!here.empty() && scope.empty()) return here;
    here.insert(here.end(), elsewhere.begin(), elsewhere.end());
    if (!here.empty()) return here;
    // Bases are searched only when the class itself has no match, and the first base with a result
    // ends the search.
    if (const auto bases = s_bases.find(scope); bases != s_bases.end())
        for (const std::string& base : bases->second)
            if (auto found = FindFunctions(site, name, base, is_maker); !found.empty()) return found;
    return {};
}

// False when the sources don't tell.
bool WriteSite(std::set<std::string>& lines, const Site& site) {
    // Tries the closest source of names first: the lambda on the spot, then the wrapper, then the
    // function pointed at.
    if (site.is_own) {
        Write(lines, site.type, site.name, site.own, site.takes_object);
        return true;
    }
    if (!site.wrapper.empty()) {
        bool is_written = false;
        for (const Function* function : FindFunctions(site, site.wrapper, "", site.is_made)) {
            // A wrapper without parameters, or with a pack, tells nothing; the function it wraps
            // is used then.
            if (function->parameters.empty()) continue;
            Write(lines, site.type, site.name, function->parameters, site.takes_object);
            is_written = true;
        }
        if (is_written) return true;
    }
    // A namespace is no scope here.
    bool is_member = true;
    std::vector<const Function*> functions = FindFunctions(site, site.function, site.scope, false);
    if (functions.empty()) {
        // The scope may have been a namespace, and functions declared in one are stored with an
        // empty scope.
        functions = FindFunctions(site, site.function, "", false);
        is_member = false;
    }
    // Overloads each add a line of their own.
    for (const Function* function : functions) {
        Write(lines, site.type, site.name, function->parameters,
              site.takes_object && (site.scope.empty() || !is_member));
        // A static member of another class may take the object too.
        if (is_member && site.takes_object && site.scope != site.type && function->parameters.size() > 1)
            Write(lines, site.type, site.name, function->parameters, true);
    }
    // True even if Write left the lines out for lack of names: the function was found, so main
    // doesn't look for it again.
    return !functions.empty();
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 3) return 2;
    std::vector<std::filesystem::path> paths;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(argv[1]))
        if (entry.path().extension() == ".h" || entry.path().extension() == ".cpp")
            paths.push_back(entry.path());
    // Reads every source before a site is resolved, because a function may stand in a later source
    // than its site.
    for (size_t i = 0; i < paths.size(); ++i)
        File(Split(Read(paths[i])), i).ReadAll();

    // Sorted, so the result doesn't depend on the order in which the folders are read, which is
    // unspecified.
    std::set<std::string> lines;
    std::set<std::string> types;
    std::set<std::pair<std::string, std::string>> described;
    for (const Site& site : s_sites) {
        const auto shared = s_shared.find(site.describer);
        // A site in a shared describer is repeated for each class that calls it; others keep their
        // own type.
        for (const std::string& type : shared == s_shared.end() ? std::set{site.type} : shared->second) {
            Site of_type = site;
            of_type.type = type;
            // A scope equal to the described type moves along with it, so each class is searched
            // for its own member before its bases.
            if (site.scope == site.type) of_type.scope = type;
            types.insert(type);
            if (WriteSite(lines, of_type)) described.emplace(type, site.name);
        }
    }
    // Constructors, and what is described without being named.
    for (const Function& function : s_functions) {
        // Constructors are stored under the name of their class, but scripts know them as "new".
        const std::string name = function.name == function.scope ? "new" : function.name;
        if (types.contains(function.scope) && !described.contains({function.scope, name}))
            Write(lines, function.scope, name, function.parameters, false);
    }

    // The extern line is needed because a const at namespace scope is otherwise visible only in
    // its own source.
    std::string result =
        "// Written by the build.\nextern const char* const kArgumentNames;\n"
        "const char* const kArgumentNames =\n";
    for (const std::string& line : lines)
        result += "    \"" + line + "\\n\"\n";
    // The empty literal ends the row of literals, which the compiler joins, and keeps the code
    // valid when there are no lines.
    result += "    \"\";\n";
    // An unchanged file keeps its date, so that nothing is built again.
    if (Read(argv[2]) != result) std::ofstream(argv[2]) << result;
    return 0;
}
