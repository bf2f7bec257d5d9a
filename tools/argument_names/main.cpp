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
    char kind;  // text, whole number, number, boolean; '?' for all else
    std::string name;
};
struct Function {
    std::string scope;  // its class
    std::string name;
    std::vector<Parameter> parameters;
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
};

std::vector<Function> s_functions;
std::vector<Site> s_sites;

bool IsName(const std::string& token) {
    return std::isalpha(static_cast<unsigned char>(token[0])) || token[0] == '_';
}

std::string Read(const std::filesystem::path& path) {
    std::ifstream file(path);
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
}

// Without comments and lines of the preprocessor.
Tokens Split(const std::string& text) {
    Tokens tokens;
    bool is_line_empty = true;
    for (size_t i = 0; i < text.size();) {
        const char c = text[i];
        const std::string_view rest = std::string_view(text).substr(i);
        if (c == '\n') is_line_empty = true;
        if (std::isspace(static_cast<unsigned char>(c))) {
            ++i;
        } else if (rest.starts_with("//") || (c == '#' && is_line_empty)) {
            while (i < text.size() && text[i] != '\n')
                i += text[i] == '\\' ? 2 : 1;
        } else if (rest.starts_with("/*")) {
            i = std::min(text.find("*/", i), text.size() - 2) + 2;
        } else if (rest.starts_with("R\"")) {
            const std::string end = ")" + text.substr(i + 2, text.find('(', i) - i - 2) + "\"";
            i = std::min(text.find(end, i), text.size()) + end.size();
            tokens.emplace_back("\"\"");
        } else if (c == '"' || c == '\'') {
            size_t end = i + 1;
            while (end < text.size() && text[end] != c)
                end += text[end] == '\\' ? 2 : 1;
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
    int depth = 0;
    for (; at < tokens.size(); ++at) {
        const std::string& token = tokens[at];
        if (token == "(" || token == "[" || token == "{") ++depth;
        if ((token == ")" || token == "]" || token == "}") && --depth == 0) return at;
    }
    return tokens.size();
}

// Between the commas of a list.
std::vector<Tokens> Items(const Tokens& tokens, size_t from, size_t to) {
    std::vector<Tokens> items;
    int depth = 0;
    bool is_value = false;
    for (size_t i = from; i < to; ++i) {
        const std::string& token = tokens[i];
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

char KindOf(const Tokens& type) {
    for (const std::string& token : type) {
        if (token == "<" || token == "Function" || token == "vector" || token == "map") return '?';
        if (token == "bool") return 'b';
        if (token == "float" || token == "double") return 'n';
        if (token == "int" || token.ends_with("int32_t") || token.ends_with("int64_t") || token == "size_t")
            return 'w';
        if (token == "string" || token == "string_view" || token == "char") return 't';
    }
    return '?';
}

std::vector<Parameter> Parameters(const Tokens& tokens, size_t open) {
    std::vector<Parameter> parameters;
    for (Tokens item : Items(tokens, open + 1, Closing(tokens, open))) {
        for (size_t i = 0; i < item.size(); ++i)
            if (item[i] == "=") item.resize(i);
        if (item.empty() || (item.size() == 1 && item[0] == "void")) continue;
        std::string name;
        static const std::set<std::string> no_names = {"int",  "bool",  "float", "double",
                                                       "char", "const", "auto"};
        if (item.size() > 1 && IsName(item.back()) && !no_names.contains(item.back()) &&
            item[item.size() - 2] != "::" && item[item.size() - 2] != "const") {
            name = item.back();
            item.pop_back();
        }
        parameters.push_back({KindOf(item), name});
    }
    return parameters;
}

std::string Unquoted(const std::string& token) {
    return token.substr(1, token.size() - 2);
}

class File {
  public:
    explicit File(Tokens tokens) : m_tokens(std::move(tokens)) {}

    void ReadAll() {
        std::vector<std::string> scopes;  // the name of a class, "" for a namespace, "{" for all else
        std::string opening = "{";
        for (size_t i = 0; i < m_tokens.size(); ++i) {
            const std::string& token = m_tokens[i];
            if (token == "{") {
                scopes.push_back(std::exchange(opening, "{"));
            } else if (token == "}") {
                if (!scopes.empty()) scopes.pop_back();
            } else if (token == ";") {
                opening = "{";
            } else if (token == "namespace") {
                opening = "";
            } else if ((token == "class" || token == "struct") && Next(i) != "" && IsName(Next(i)) &&
                       Before(i) != "<" && Before(i) != "," && Before(i) != "enum") {
                opening = Next(i);
            } else if (token == "using" && Next(i + 1) == "=") {
                size_t end = i;
                while (end < m_tokens.size() && m_tokens[end] != ";")
                    ++end;
                if (IsName(m_tokens[end - 1])) m_other_names[Next(i)] = m_tokens[end - 1];
            } else if (token == "Class" && Next(i) == "<") {
                size_t end = i;
                while (end < m_tokens.size() && m_tokens[end] != ">")
                    ++end;
                m_type = Real(m_tokens[end - 1]);
            } else if (Next(i) == "(" && IsName(token)) {
                if (scopes.empty() || scopes.back() != "{")
                    ReadFunction(i, scopes.empty() ? "" : scopes.back());
                else if (Before(i) == ".")
                    ReadSite(i);
            }
        }
    }

  private:
    const std::string& Next(size_t at) const { return at + 1 < m_tokens.size() ? m_tokens[at + 1] : m_none; }
    const std::string& Before(size_t at) const { return at > 0 ? m_tokens[at - 1] : m_none; }
    std::string Real(const std::string& name) const {
        auto found = m_other_names.find(name);
        return found == m_other_names.end() ? name : found->second;
    }

    void ReadFunction(size_t at, std::string scope) {
        if (Before(at) == "::" && at > 1) scope = m_tokens[at - 2];
        s_functions.push_back({scope, m_tokens[at], Parameters(m_tokens, at + 1)});
    }

    void ReadSite(size_t at) {
        const std::string& call = m_tokens[at];
        if (call == "Named") m_type = Unquoted(Next(at + 1));
        const bool makes = call == "ConstructorBy";
        if (call != "Method" && call != "Static" && !makes) return;
        const std::vector<Tokens> given = Items(m_tokens, at + 2, Closing(m_tokens, at + 1));
        if (given.size() < (makes ? 1 : 2)) return;
        Site site{
            .type = m_type, .name = makes ? "new" : Unquoted(given[0][0]), .takes_object = call == "Method"};
        const Tokens& target = given[makes ? 0 : 1];
        for (size_t i = 0; i < target.size() && !site.is_own; ++i) {
            if (target[i] == "]" && i + 1 < target.size() && target[i + 1] == "(") {
                site.own = Parameters(target, i + 1);
                site.is_own = true;
                // These take their target last, by an object and a path below it.
                if (target[0] == "OnTarget" || target[0] == "OnComponent") {
                    site.own.erase(site.own.begin());
                    site.own.insert(site.own.end(), {{'?', "trans"}, {'?', "path"}});
                }
            } else if (IsName(target[i]) && (i == 0 || target[i - 1] == "&")) {
                // The last one that is pointed at: what stands before may wrap it.
                size_t last = i;
                while (last + 2 < target.size() && target[last + 1] == "::")
                    last += 2;
                site.function = target[last];
                site.scope = last > i ? Real(target[last - 2]) : "";
            }
        }
        s_sites.push_back(std::move(site));
    }

    Tokens m_tokens;
    std::string m_none;
    std::string m_type;  // whose description is being read
    std::map<std::string, std::string> m_other_names;
};

void Write(std::set<std::string>& lines, const std::string& type, const std::string& name,
           std::vector<Parameter> parameters, bool takes_object) {
    if (takes_object && !parameters.empty()) parameters.erase(parameters.begin());
    std::string kinds, names;
    for (const Parameter& parameter : parameters) {
        kinds += parameter.kind;
        names += " " + (parameter.name.empty() ? "-" : parameter.name);
    }
    if (names.find_first_not_of(" -") != std::string::npos)
        lines.insert(type + "." + name + " " + kinds + names);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 3) return 2;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(argv[1]))
        if (entry.path().extension() == ".h" || entry.path().extension() == ".cpp")
            File(Split(Read(entry.path()))).ReadAll();
    std::multimap<std::string, const Function*> by_name;
    for (const Function& function : s_functions)
        by_name.emplace(function.name, &function);
    std::set<std::string> lines;
    std::set<std::string> types;
    for (const Site& site : s_sites) {
        types.insert(site.type);
        if (site.is_own) Write(lines, site.type, site.name, site.own, site.takes_object);
        const auto [first, end] = by_name.equal_range(site.function);
        // A member may be inherited, and a namespace is no scope here.
        const bool is_exact =
            std::any_of(first, end, [&](const auto& one) { return one.second->scope == site.scope; });
        for (auto at = first; at != end; ++at)
            if (at->second->scope == site.scope || !is_exact)
                Write(lines, site.type, site.name, at->second->parameters,
                      site.takes_object && site.scope.empty());
    }
    // Constructors, and what is described without being named.
    for (const Function& function : s_functions)
        if (types.contains(function.scope))
            Write(lines, function.scope, function.name == function.scope ? "new" : function.name,
                  function.parameters, false);

    std::string result =
        "// Written by the build.\nextern const char* const kArgumentNames;\n"
        "const char* const kArgumentNames =\n";
    for (const std::string& line : lines)
        result += "    \"" + line + "\\n\"\n";
    result += "    \"\";\n";
    // An unchanged file keeps its date, so that nothing is built again.
    if (Read(argv[2]) != result) std::ofstream(argv[2]) << result;
    return 0;
}
