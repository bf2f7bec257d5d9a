/*
 * Dresses map objects with sprites and materials taken from sample objects, and reads the map's
 * data files. InitMapUnder and InitServerUnder fill two tables by sprite name, and the sprite
 * setters look names up there, so they find nothing until the tables are filled. The march
 * material likewise has to be taken from a sample before it can be handed out. Block samples go
 * their own way: InitSamples loads them, GetSampleBytes selects one for SampleBytes, and
 * ReleaseSampleBytes drops the lists. All of this lives in s_state, and most bad input from
 * scripts is logged and skipped.
 */
#include "world/map/zr_map_util.h"

#include <algorithm>
#include <array>

#include "core/json/json.h"
#include "core/scripts/script_mistake.h"
#include "platform/drawing/mesh.h"
#include "platform/engine/animator.h"
#include "platform/engine/collider.h"
#include "platform/engine/scene.h"
#include "platform/system/read_number.h"
#include "platform/toolkit/ui_root.h"
#include "resources/load.h"
#include "ui/api/zrui.h"
#include "world/map/camera_shake.h"

namespace game {
namespace {

constexpr const char* kHiveLine = "worldmap_hive_line";

struct HiveEdges {
    const char* first;
    const char* second;
};
constexpr const char *kLeft = "left_root", *kRight = "right_root", *kTop = "top_root",
                     *kBottom = "bottom_root";
// The index is the arrow given to SetHiveSp, which has a numbering of its own: 1 is top and left
// here, but Left in EnumWildArrow. Row 0 names no edge and also serves unknown arrows.
constexpr std::array<HiveEdges, 9> kHiveEdges{{{nullptr, nullptr},
                                               {kTop, kLeft},
                                               {kBottom, kRight},
                                               {kTop, kRight},
                                               {kBottom, kLeft},
                                               {kTop, nullptr},
                                               {kRight, nullptr},
                                               {kLeft, nullptr},
                                               {kBottom, nullptr}}};

// Indexed by the value of DRAGON_FIGHT_STATUS, so the order has to follow that enum.
constexpr std::array kMonsterStates{"monster_idle", "monster_injured", "monster_attack", "monster_die",
                                    "monster_come_out"};

// Lists that scripts hand over together. The first one sets how many entries count.
template <class First, class... Others>
bool AreLongEnough(const char* caller, const First& first, const Others&... others) {
    // Longer lists pass and their surplus is ignored. With 3 transforms, 4 names pass but 2 paths
    // refuse the whole call, before any entry is touched.
    if (((others.size() >= first.size()) && ...)) return true;
    LogScriptMistake(std::string(caller) + ": lists of different lengths");
    return false;
}

}  // namespace

SessionPart<ZRMapUtil::State> ZRMapUtil::s_state;

// A null root and a path that leads nowhere both end in a log entry and null, so callers can just
// return without a message of their own.
ZRMapUtil::Transform* ZRMapUtil::FindTarget(Transform* root, const Path& path) {
    Transform* target = root && path ? root->Find(*path) : root;
    if (!target) LogScriptMistake("get trans null:" + path.value_or(""));
    return target;
}

void ZRMapUtil::InitUnder(Transform* sp_parent, Sprites& table) {
    // Cleared before the check, so a missing parent leaves an empty table and not the earlier
    // samples.
    table.clear();
    if (!FindTarget(sp_parent)) return;
    for (auto* renderer : sp_parent->Owner().GetAllBelow<engine::SpriteRenderer>(true)) {
        if (!renderer->sprite) {
            LogScriptMistake("srs[i].transform:" + renderer->Name());
            continue;
        }
        const std::string& name = renderer->sprite->name;
        // The first sprite of a name stays. A second one ends the whole search, so samples that
        // come after it are not in the table.
        if (!table.try_emplace(name, renderer->sprite, renderer->GetTransform().LocalPosition()).second) {
            LogScriptMistake("two sample sprites are called " + name);
            return;
        }
    }
}

// Rebuilds the list on the map_samples object from both tables and the march material, making the
// object if there is none. It copies what it finds, so it has to run again after each change to
// one of the three.
void ZRMapUtil::KeepSamples() {
    State& state = *s_state;
    if (!state.samples) state.samples = SceneObject::Create("map_samples")->Add<MapSamples>();
    state.samples->sprites.clear();
    for (const Sprites* table : {&state.map_sprites, &state.server_sprites})
        for (const auto& [name, data] : *table)
            state.samples->sprites.push_back(data.sprite);
    state.samples->march_material = state.march_material.Get();
}

void ZRMapUtil::InitMapUnder(Transform* sp_parent) {
    InitUnder(sp_parent, s_state->map_sprites);
    KeepSamples();
}

void ZRMapUtil::InitServerUnder(Transform* sp_parent) {
    InitUnder(sp_parent, s_state->server_sprites);
    KeepSamples();
}

void ZRMapUtil::UnInit() {
    s_state->map_sprites.clear();
    s_state->server_sprites.clear();
    s_state->march_material = nullptr;
    // The object is reached through the reference, so it is destroyed before the reference is
    // dropped. Block samples are not touched here; ReleaseSampleBytes clears their lists.
    if (s_state->samples) engine::Scene::Destroy(&s_state->samples->Owner());
    s_state->samples = nullptr;
}

// An empty name takes the sprite away, while an unknown name leaves the old sprite and place as
// they were. With moves set, the transform also takes the local position that the sample had under
// its own parent.
void ZRMapUtil::SetSprite(Transform* trans, const std::string& name, const Sprites& table, bool moves) {
    if (!FindTarget(trans)) return;
    auto* renderer = trans->Owner().Get<engine::SpriteRenderer>();
    if (!renderer) return LogScriptMistake("no SpriteRenderer:" + trans->Name());
    if (name.empty()) {
        renderer->sprite = nullptr;
        return;
    }
    auto found = table.find(name);
    if (found == table.end()) {
        // Names that start with this prefix may be missing from the table without a log entry.
        if (!name.starts_with("0-00-10")) LogScriptMistake("SetSprite Error name:" + name);
        return;
    }
    renderer->sprite = found->second.sprite;
    if (moves) trans->SetLocalPosition(found->second.position);
}

void ZRMapUtil::SetMapSprite(Transform* trans, const std::string& name, const Path& path) {
    if (Transform* target = FindTarget(trans, path)) SetSprite(target, name, s_state->map_sprites, true);
}

void ZRMapUtil::SetMapSpriteSize(Transform* trans, const std::string& name, bool in_definition,
                                 const Path& path) {
    Transform* target = FindTarget(trans, path);
    if (!target) return;
    SetSprite(target, name, s_state->map_sprites, true);
    // Outside the definition the sprite is drawn at twice its width and height. The scale is set
    // even when the name was not found.
    target->SetLocalScale(in_definition ? engine::Vector3{1, 1, 1} : engine::Vector3{2, 2, 1});
}

void ZRMapUtil::SetListMapSprite(const std::vector<Transform*>& trans, const std::vector<std::string>& names,
                                 const std::vector<std::string>& paths, bool in_definition) {
    if (!AreLongEnough("SetListMapSprite", trans, names, paths)) return;
    for (size_t i = 0; i < trans.size(); ++i)
        SetMapSpriteSize(trans[i], names[i], in_definition, paths[i]);
}

void ZRMapUtil::SetMapSpriteWithOutPosition(Transform* trans, const std::string& name) {
    SetSprite(trans, name, s_state->map_sprites, false);
}

void ZRMapUtil::SetServerSprite(Transform* trans, const std::string& name) {
    SetSprite(trans, name, s_state->server_sprites, true);
}

void ZRMapUtil::SetHiveSp(Transform* root, const Path& path, int arrow, const std::string& sp_name) {
    Transform* target = FindTarget(root, path);
    if (!target) return;
    bool known = arrow > 0 && arrow < static_cast<int>(kHiveEdges.size());
    // Arrow 3 puts sp_name on top_root and right_root and empties the other two edges. Arrows 0,
    // -1 and 9 all take row 0, which empties all four.
    const HiveEdges& edges = kHiveEdges[known ? static_cast<size_t>(arrow) : 0];
    for (const char* name : {kLeft, kRight, kTop, kBottom}) {
        Transform* edge = FindTarget(target, name);
        if (!edge) continue;
        // An unknown sprite leaves the edge empty, and not with what it showed before.
        SetMapSpriteWithOutPosition(edge, "");
        // This compares pointers, not text. It works because the loop and the table both use the
        // constants kLeft, kRight, kTop and kBottom; a name written out again as a literal might
        // not match.
        if (name == edges.first || name == edges.second) SetMapSpriteWithOutPosition(edge, sp_name);
    }
}

void ZRMapUtil::SetListHiveSp(const std::vector<Transform*>& roots, const std::vector<std::string>& paths,
                              const std::vector<int32_t>& arrows) {
    // One name is made for each root, so the length check can only fail on the paths or the
    // arrows.
    SetListHiveSpWithNames(roots, paths, arrows, std::vector<std::string>(roots.size(), kHiveLine));
}

void ZRMapUtil::SetListHiveSpWithNames(const std::vector<Transform*>& roots,
                                       const std::vector<std::string>& paths,
                                       const std::vector<int32_t>& arrows,
                                       const std::vector<std::string>& names) {
    if (!AreLongEnough("SetListHiveSp", roots, paths, arrows, names)) return;
    for (size_t i = 0; i < roots.size(); ++i)
        SetHiveSp(roots[i], paths[i], arrows[i], names[i]);
}

std::string ZRMapUtil::GetMapDataText(const std::string& path) {
    std::string text = Load::ForceLoadFile("static_files", path + ".txt");
    // An empty file and a missing one look the same here; both are logged and give an empty text.
    if (text.empty()) LogScriptMistake("no map data: " + path + ".txt");
    return text;
}

// The callback writes into a local variable, so this relies on LoadMapData calling it before
// returning. An object that is not a TextAsset leaves the result without a value.
ZRMapUtil::Bytes ZRMapUtil::GetMapDataByte(const std::string& path) {
    Bytes result;
    ResMgr::LoadMapData(
        path,
        [&](engine::Object* loaded) {
            if (auto* text = dynamic_cast<engine::TextAsset*>(loaded)) result = text->bytes;
        },
        "");
    return result;
}

ZRMapUtil::Bytes ZRMapUtil::GetLandData(const std::string& prefix, int id) {
    // Prefix "land_" and id 7 read "land_7.bytes".
    const std::string file = prefix + std::to_string(id) + ".bytes";
    Bytes bytes = Load::ForceLoadBytes("static_files", file);
    if (!bytes) LogScriptMistake("no map data: " + file);
    return bytes;
}

// Adds to the lists without clearing them, so a second call continues the numbering of the first.
// Entries that are not strings take no index: in ["a", 5, "b"], "b" gets index 1.
void ZRMapUtil::InitSamples(const std::string& dataconfig) {
    JSONObject names(dataconfig);
    if (!names.IsArray()) {
        LogScriptMistake("map samples refused: no list of names");
        return;
    }
    for (int i = 0; i < names.list_count(); ++i) {
        if (!names[i].IsString()) continue;
        std::string name = names[i].AsString();
        Bytes bytes = Load("blocksample", name + ".bytes").Bytes();
        if (!bytes) LogScriptMistake("no map sample: " + name);
        // A file that failed to load is stored too, as an entry without a value. Names and bytes
        // share one index, and skipping it would shift the samples that follow.
        s_state->sample_bytes.push_back(std::move(bytes));
        s_state->sample_names.push_back(std::move(name));
    }
}

int ZRMapUtil::GetSampleBytes(int idx) {
    // Reset first, so that after a -1 SampleBytes does not still give the sample of an earlier
    // call.
    s_state->sample.reset();
    if (idx < 0 || idx >= static_cast<int>(s_state->sample_names.size())) return -1;
    std::string number = s_state->sample_names[static_cast<size_t>(idx)];
    constexpr std::string_view kPrefix = "BlockData";
    // "BlockData12" becomes "12", which gives the result 12. The prefix is removed wherever it
    // occurs.
    for (size_t at; (at = number.find(kPrefix)) != std::string::npos;)
        number.erase(at, kPrefix.size());
    const auto result = engine::ReadLeadingNumber<int>(number);
    if (!result) {
        LogScriptMistake("a map sample without a number: " + number);
        return -1;
    }
    // This is a copy, so it outlives ReleaseSampleBytes. If the file was missing, the number is
    // still returned but the sample has no value.
    s_state->sample = s_state->sample_bytes[static_cast<size_t>(idx)];
    return *result;
}

void ZRMapUtil::ReleaseSampleBytes() {
    s_state->sample_names.clear();
    s_state->sample_bytes.clear();
}

// Takes the material from the renderer on the transform itself, where SetMapMarchMaterial gives it
// to the renderers below its root. KeepSamples runs again because the material is part of what it
// copies.
void ZRMapUtil::InitMapMarchMaterial(Transform* trans) {
    if (!FindTarget(trans)) return;
    auto* renderer = trans->Owner().Get<engine::SpriteRenderer>();
    if (!renderer) return LogScriptMistake("no SpriteRenderer:" + trans->Name());
    s_state->march_material = renderer->GetMaterial();
    KeepSamples();
}

void ZRMapUtil::SetMapMarchMaterial(Transform* trans_root) {
    if (!FindTarget(trans_root)) return;
    engine::Material* material = s_state->march_material.Get();
    if (!material) return LogScriptMistake("no march material for " + trans_root->Name());
    for (auto* renderer : trans_root->Owner().GetAllBelow<engine::SpriteRenderer>(true))
        renderer->SetMaterial(material);
}

void ZRMapUtil::SetMonsterStatus(Transform* trans, int status) {
    auto* animator = FindTarget(trans) ? trans->Owner().GetBelow<engine::Animator>() : nullptr;
    if (!animator) return;
    // A status of -1 or 5 is outside the list and plays monster_idle.
    bool known = status >= 0 && status < static_cast<int>(kMonsterStates.size());
    const char* state = kMonsterStates[known ? static_cast<size_t>(status) : 0];
    if (status == static_cast<int>(DRAGON_FIGHT_STATUS::monster_die))
        Debuger::Log(std::string("play ") + state);
    animator->Play(state, 0, 0);
}

void ZRMapUtil::SetLayerGrass(Transform* trans) {
    auto* root = FindTarget(trans) ? trans->Owner().GetAbove<engine::UIRoot>() : nullptr;
    if (!root) return;
    // The scale has to be up to date before the loop, which divides by it.
    root->UpdateScale();
    for (auto* renderer : trans->Owner().GetAllBelow<engine::SpriteRenderer>(true)) {
        engine::Texture* texture = renderer->sprite ? renderer->sprite->texture.Get() : nullptr;
        // A texture without width is passed over, since the width divides below. With a root scale
        // of 0.01 and a width of 200, _TexScale becomes 1 / 0.01 / 200 = 0.5.
        engine::Material* material = texture && texture->width > 0 ? renderer->GetMaterial() : nullptr;
        if (material)
            material->Set("_TexScale",
                          1 / root->GetTransform().LocalScale().x / static_cast<float>(texture->width));
    }
}

void ZRMapUtil::ShakeCamera(Transform* trans, float duration, float strength_x, float strength_y,
                            float strength_z, int vibrato) {
    // The CameraShake has to sit on the transform itself. Without one nothing shakes, and nothing
    // is logged.
    auto* shake = FindTarget(trans) ? trans->Owner().Get<CameraShake>() : nullptr;
    if (shake) shake->Shake(duration, {strength_x, strength_y, strength_z}, vibrato);
}

ZRMapUtil::SceneObject* ZRMapUtil::CreateSphere() {
    SceneObject* sphere = SceneObject::Create("Sphere");
    sphere->Add<engine::MeshFilter>();
    sphere->Add<engine::MeshRenderer>();
    sphere->Add<engine::CapsuleCollider>();  // as high as it is wide
    return sphere;
}

}  // namespace game
