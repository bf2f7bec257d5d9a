/*
 * Finds the text of a script by its name, first in the downloaded package and then among the
 * application's resources. Each source tries up to two spellings of the file name, and an empty
 * result passes the search on to the next. A separate method builds the message for a script that
 * was not found.
 */
#include "resources/lua_res_loader.h"

#include <algorithm>
#include <string_view>

#include "platform/engine/asset.h"
#include "platform/engine/assets.h"
#include "platform/system/device.h"
#include "resources/load.h"

namespace game {
namespace {

constexpr const char* kPackage = "lua";
constexpr std::string_view kExtension = ".lua";

std::string FilePath(std::string name) {
    // The extension goes before the dots are replaced; otherwise "shop.prices.lua" would become
    // "shop/prices/lua.lua".
    if (name.ends_with(kExtension)) name.resize(name.size() - kExtension.size());
    std::ranges::replace(name, '.', '/');
    return name.append(kExtension);
}

// "shop.prices" is the file "shop/prices.lua" or, where there is none, "shop.prices.lua".
template <class Read>
std::optional<std::string> ReadEither(const std::string& name, Read read) {
    const std::string usual = FilePath(name);
    std::optional<std::string> text = read(usual);
    const std::string dotted = name.ends_with(kExtension) ? name : name + std::string(kExtension);
    // For "main" both spellings are "main.lua", so a second read is spared.
    return text || dotted == usual ? text : read(dotted);
}

}  // namespace

std::optional<std::string> LuaResLoader::ReadFile(const std::string& name) {
    std::optional<std::string> text = ReadDownLoadFile(name);
    return text ? text : ReadResourceFile(name);
}

std::optional<std::string> LuaResLoader::ReadDownLoadFile(const std::string& name) {
    return ReadEither(name, [](std::string file) -> std::optional<std::string> {
        // The package is asked for flat names: "shop/prices.lua" becomes "shop%prices.lua".
        std::ranges::replace(file, '/', '%');
        const Load load(kPackage, file);
        std::optional<std::string> text = load.Bytes();
        // An archive that could not be unpacked comes back as it is.
        if (!text || !text->starts_with("PK\x03\x04")) return text;
        // The bad copy counts as absent, so the search goes on to the built-in script while a new
        // copy may be on its way.
        BadCopies::FetchAgain(kPackage, load.AssetName());
        return std::nullopt;
    });
}

std::optional<std::string> LuaResLoader::ReadResourceFile(const std::string& name) {
    return ReadEither(name, [](const std::string& file) -> std::optional<std::string> {
        auto* asset = engine::Assets::Load<engine::TextAsset>("Lua/" + file);
        if (!asset) return std::nullopt;
        std::string text = asset->Text();
        engine::Assets::Release(asset);
        return text;
    });
}

std::string LuaResLoader::FindFileError(const std::string& name) {
    // Such a name is returned unchanged. For others the message lists the slashed spelling only.
    if (name.starts_with('/')) return name;
    const std::string file = FilePath(name);
    std::string places;
    for (const std::string& place : {kPackage + std::string("/"), std::string("./Resources/"),
                                     engine::Device::Facts()->builtin_folder + "/Lua/"})
        places.append("\n\tno file '").append(place).append(file).append("'");
    return places;
}

}  // namespace game
