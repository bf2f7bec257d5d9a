/*
 * Puts a loader of its own in front of the one LuaManager has so far. A request for "Main.lua"
 * gets a small generated starter, which runs the player's script by its own name; other requests
 * go to the script's folder first and then to the earlier loader.
 */
#include "app/own_script.h"

#include <algorithm>
#include <filesystem>
#include <memory>
#include <optional>
#include <set>
#include <utility>

#include "core/scripts/lua_manager.h"
#include "platform/system/file_reach.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_archive.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// "shop.prices" is "shop/prices.lua" or, where there is none, "shop.prices.lua".
fs::path FileBeside(const fs::path& folder, std::string name) {
    if (name.ends_with(".lua")) name.resize(name.size() - 4);
    const fs::path dotted = folder / (name + ".lua");
    // Asked before the dots are replaced, as the dotted file keeps them. In the usual path no ".."
    // can remain, and relative_path() drops a leading slash, which would otherwise replace the
    // folder.
    const bool may_be_dotted = engine::IsSafeRelativePath(name);
    std::ranges::replace(name, '.', '/');
    const fs::path usual = folder / fs::path(name + ".lua").relative_path();
    return may_be_dotted && !fs::is_regular_file(usual) && fs::is_regular_file(dotted) ? dotted : usual;
}

// Errors name the file as the player does, so the game's first script only calls it.
std::string Starter(const std::string& name) {
    // MainInit is looked for only after the script's own Main has run, so that Main may still
    // define it.
    return "dofile('" + name + "')\n" +
           "local main = Main\n"
           "function Main()\n"
           "    if main then main() end\n"
           "    if not MainInit then error('" +
           name +
           ": there is no function MainInit; the client calls it when everything is there', 0) end\n"
           "end\n";
}

}  // namespace

void PlayOwnScript(const std::string& path) {
    const fs::path folder = fs::path(path).parent_path();
    // The name stands in a text of the starter.
    std::string name = fs::path(path).filename();
    std::erase_if(name, [](char letter) { return letter == '\'' || letter == '\\' || letter == '\n'; });
    // Under its plain name the script would get the starter again from its own dofile, without
    // end.
    if (name == "Main.lua") name = "./Main.lua";
    engine::FileReach::AllowReading(folder);
    const engine::ScriptLoader game = LuaManager::LoaderSource()();
    engine::ScriptLoader loader;
    // Shared, because the loader is copied: what read adds must show up in is_writers of each
    // copy.
    const auto own = std::make_shared<std::set<std::string>>(std::set{name});
    loader.is_writers = [own](const std::string& script) { return own->contains(script); };
    // The main script is read here, once, so an unreadable file raises its error before the loader
    // is replaced. Files beside it are read anew at each request.
    loader.read = [=, text = engine::ReadTextFile(path),
                   read = game.read](const std::string& wanted) -> std::optional<std::string> {
        if (wanted == "Main.lua") return Starter(name);
        if (wanted == name) return text;
        const fs::path file = FileBeside(folder, wanted);
        if (!fs::is_regular_file(file)) return read(wanted);
        own->insert(wanted);
        return engine::ReadTextFile(file);
    };
    loader.not_found = [=, not_found = game.not_found](const std::string& wanted) {
        return "\n\tno file '" + FileBeside(folder, wanted).string() + "'" +
               (not_found ? not_found(wanted) : "");
    };
    LuaManager::SetLoaderSource([loader] { return loader; });
}

}  // namespace game
