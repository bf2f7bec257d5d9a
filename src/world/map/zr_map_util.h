#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/bus/session.h"
#include "platform/drawing/renderer.h"
#include "platform/engine/function.h"
#include "platform/engine/scene_object.h"
#include "platform/tween/tween.h"
#include "resources/res_mgr.h"
#include "world/map/map_samples.h"

namespace game {

// What scripts call to dress the world map: sprites by name, models, roads, and the map's data files.
class ZRMapUtil {
  public:
    using Transform = engine::Transform;
    using SceneObject = engine::SceneObject;
    using Path = std::optional<std::string>;  // left out or empty: the transform itself
    using ModelHandler = engine::Function<void(Transform*)>;
    using Bytes = std::optional<std::string>;

    // The names are those of the animator's states.
    enum class DRAGON_FIGHT_STATUS : int32_t {
        monster_idle,
        monster_injured,
        monster_attack,
        monster_die,
        monster_come_out
    };
    enum class EnumWildArrow : int32_t {
        None,
        Left,
        Right,
        Top,
        Bottom,
        TopLeft,
        TopRight,
        BottomLeft,
        BottomRight
    };

    // Sprites, taken by name from the samples below an object. With a sprite comes the place where the sample
    // stands.
    static void InitMapUnder(Transform* sp_parent);
    static void InitServerUnder(Transform* sp_parent);
    static void UnInit();
    static void SetMapSprite(Transform* trans, const std::string& name, const Path& path);
    static void SetListMapSprite(const std::vector<Transform*>& trans, const std::vector<std::string>& names,
                                 const std::vector<std::string>& paths, bool in_definition);
    static void SetMapSpriteWithOutPosition(Transform* trans, const std::string& name);
    static void SetServerSprite(Transform* trans, const std::string& name);

    // Lines on some of the four edges of a map item.
    static void SetHiveSp(Transform* root, const Path& path, int arrow, const std::string& sp_name);
    static void SetListHiveSp(const std::vector<Transform*>& roots, const std::vector<std::string>& paths,
                              const std::vector<int32_t>& arrows);
    static void SetListHiveSpWithNames(const std::vector<Transform*>& roots,
                                       const std::vector<std::string>& paths,
                                       const std::vector<int32_t>& arrows,
                                       const std::vector<std::string>& names);

    static std::string GetMapDataText(const std::string& path);
    static Bytes GetMapDataByte(const std::string& path);
    static Bytes GetLandData(const std::string& prefix, int id);

    // Samples of map blocks.
    static const Bytes& SampleBytes() { return s_state->sample; }  // of the one that was asked for last
    static void SetSampleBytes(Bytes sample) { s_state->sample = std::move(sample); }
    static void InitSamples(const std::string& dataconfig);
    static int GetSampleBytes(int idx);  // its number, or -1
    static void ReleaseSampleBytes();

    static void InitMapMarchMaterial(Transform* trans);
    static void SetMapMarchMaterial(Transform* trans_root);
    static void SetMonsterStatus(Transform* trans, int status);
    static void SetLayerGrass(Transform* trans);
    static void ShakeCamera(Transform* trans, float duration, float strength_x, float strength_y,
                            float strength_z, int vibrato);
    static SceneObject* CreateSphere();

    // Slots: the first child of an object is the model that it shows. A slot keeps a model that is asked for
    // again.
    static void InitPrefabRoot(Transform* root) { s_state->prefab_root = root; }
    static void SetActionPrefab(Transform* root_trans, const std::string& name,
                                const ModelHandler& loaded_func, const std::string& default_name);
    static void SetWildPrefab(Transform* root_trans, const std::string& name, const ModelHandler& loaded_func,
                              const Path& path);
    static void SetAnimPrefab(Transform* root_trans, const std::string& name, const ModelHandler& loaded_func,
                              const Path& path);
    // Always anew. The callback gets the model's template.
    static void GetPrefab(Transform* root_trans, const std::string& name,
                          const ResMgr::ObjectHandler& load_func, const std::string& assets_name,
                          const std::string& default_name);
    static SceneObject* AddChild(SceneObject* parent, engine::Object* obj, const std::string& path);
    static SceneObject* AddWildChild(SceneObject* parent, engine::Object* obj, const std::string& name);

    // The footprints between two places: one strip, or one at each end of a long road.
    static void SetMoveFootprint(Transform* trans, float source_pos_x, float source_pos_y, float source_pos_z,
                                 float target_pos_x, float target_pos_y, float target_pos_z,
                                 const std::string& sp_name, float rotation_angle, float distance,
                                 float speed, float fade_dis);
    static void SetActionMove(Transform* trans, float source_x, float source_y, float source_z,
                              float target_x, float target_y, float target_z, bool change_pos,
                              float time_left, float cost_time);

  private:
    struct SpriteData {
        engine::Ref<engine::Sprite> sprite;
        engine::Vector3 position;
    };
    using Sprites = std::unordered_map<std::string, SpriteData>;

    // None, with a script warning, when the target is missing.
    static Transform* FindTarget(Transform* root, const Path& path = {});
    static void InitUnder(Transform* sp_parent, Sprites& table);
    static void KeepSamples();
    static void SetSprite(Transform* trans, const std::string& name, const Sprites& table, bool moves);
    static void SetMapSpriteSize(Transform* trans, const std::string& name, bool in_definition,
                                 const Path& path);
    static void SetPrefab(Transform* slot, const std::string& folder, const std::string& name,
                          const ModelHandler& loaded_func, const std::string& default_name);
    static void Leave(Transform* child);

    struct State {
        Sprites map_sprites;
        Sprites server_sprites;
        engine::MaterialUse march_material;  // stays also while no troop marches
        engine::Ref<MapSamples> samples;
        std::vector<std::string> sample_names;
        std::vector<Bytes> sample_bytes;
        Bytes sample;
        // Models that leave a slot are moved below it and destroyed.
        engine::Ref<Transform> prefab_root;
        // Ended ones are swept now and then.
        std::unordered_map<engine::Ref<Transform>, engine::Tween> marches;
        size_t sweep_marches_at = 0;
    };
    static SessionPart<State> s_state;
};

}  // namespace game
