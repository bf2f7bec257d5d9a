/*
 * Compares the client's JSON class with nlohmann and RapidJSON on one generated list of 20,000
 * files. The text is parsed and printed by all three; then the parsed tree is written in the
 * binary form, and reading and merging that is set against nlohmann reading the same data as
 * msgpack. What the later steps need is built outside the measured functions.
 */
#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#include <nlohmann/json.hpp>

#include <cstdio>
#include <random>
#include <string>
#include <vector>

#include "core/json/json.h"
#include "ratio.h"

namespace {

// The file list of a large package: what the client reads at every start.
std::string FileList() {
    // The fixed seed gives the same sequence of numbers at each start, so runs stay comparable.
    std::mt19937 random(7);
    std::string text = R"({"url":"http://content.example/","file_list":{)";
    for (int i = 0; i < 20000; ++i) {
        char line[200];
        // File 301 becomes ui/icon/group_1/icon_00301---.force. The comma goes before each entry
        // but the first, and the two braces added at the end close the list and the whole object.
        std::snprintf(
            line, sizeof line,
            R"(%s"ui/icon/group_%d/icon_%05d---.force":{"md5":"%08x%08x%08x%08x","size":%u,"ts":%u})",
            i ? "," : "", i / 300, i, static_cast<unsigned>(random()), static_cast<unsigned>(random()),
            static_cast<unsigned>(random()), static_cast<unsigned>(random()),
            static_cast<unsigned>(random() % 900000),
            1500000000u + static_cast<unsigned>(random() % 90000000));
        text += line;
    }
    return text + "}}";
}

// Writes a type byte and then the value as it lies in memory, in the machine's byte order. The
// width comes from T, which is why the callers cast sizes to uint32_t.
template <class T>
void Append(std::string& bytes, char type, T value) {
    bytes += type;
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// The binary form, as the server writes it.
void AppendBinary(std::string& bytes, const engine::TinyJSON::Node& node) {
    // A table is its count followed by keys and values, which recurse; a key has the same form as
    // a string. The key md5 becomes the byte 13, the number 3 in four bytes and three letters.
    // Whatever is neither table nor string is written as an unsigned number, which is enough for
    // this list.
    if (node.IsTable()) {
        Append(bytes, 15, static_cast<uint32_t>(node.Count()));
        for (const auto& [key, value] : node.AsTable()) {
            Append(bytes, 13, static_cast<uint32_t>(key.size()));
            bytes += key;
            AppendBinary(bytes, value);
        }
    } else if (node.IsString()) {
        Append(bytes, 13, static_cast<uint32_t>(node.Text().size()));
        bytes += node.Text();
    } else {
        Append(bytes, 5, node.AsUInt());
    }
}

void CompareJson() {
    const std::string text = FileList();
    // The object dies within each run, so freeing the tree is part of the time, as it is for the
    // other libraries.
    const auto parse = [&] { game::JSONObject json(text); };
    bench::Speed("json parse, nlohmann", 3, parse, [&] { auto json = nlohmann::json::parse(text); });
    bench::Speed("json parse, RapidJSON", 0.7, parse, [&] {
        rapidjson::Document document;
        document.Parse(text.data(), text.size());
    });

    const game::JSONObject json(text);
    const auto other = nlohmann::json::parse(text);
    rapidjson::Document document;
    document.Parse(text.data(), text.size());
    size_t printed = 0;
    const auto print = [&] { printed = json.ToString().size(); };
    bench::Speed("json print, nlohmann", 3, print, [&] { printed = other.dump().size(); });
    bench::Speed("json print, RapidJSON", 0.7, print, [&] {
        rapidjson::StringBuffer buffer;
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        document.Accept(writer);
        // The copy makes RapidJSON end with a std::string too, as dump does.
        printed = std::string(buffer.GetString(), buffer.GetSize()).size();
    });

    std::string binary;
    AppendBinary(binary, json.node());
    const std::vector<uint8_t> message = nlohmann::json::to_msgpack(other);
    // Kept between runs: the first merge fills it, and later ones meet keys that are already
    // there.
    game::JSONObject target("{}");
    bench::Speed(
        "json binary read, nlohmann msgpack", 3, [&] { game::JSONObject read(binary, true); },
        [&] { auto read = nlohmann::json::from_msgpack(message); });
    bench::Speed(
        "json binary merge, nlohmann msgpack", 3, [&] { target.Merge(binary); },
        [&] { auto read = nlohmann::json::from_msgpack(message); });
}

const bench::Suite s_json(CompareJson);

}  // namespace
