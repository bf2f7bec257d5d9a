/*
 * Binds the classes of the world map to the names under which scripts use them. Each Describe
 * overload lists what one class offers, and DescribeWorldMap passes those classes to DescribeAll
 * and then registers two enumerations. Most entries point straight at a C++ member, while a few go
 * through small functions that fix an argument or adapt the call. The quoted names are what
 * scripts depend on, so a C++ member can be renamed without them, but a changed string breaks its
 * callers.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "ui/api/target_call.h"
#include "world/describe_world.h"
#include "world/map/camera_shake.h"
#include "world/map/city_edit_cell.h"
#include "world/map/map_item_pool.h"
#include "world/map/march_move_foot_materials.h"
#include "world/map/mini_map_view_zone_renderer.h"
#include "world/map/resource_richness_renderer.h"
#include "world/map/world_map_camera.h"
#include "world/map/world_march_road_util.h"
#include "world/map/zr_map_util.h"
#include "world/map/zr_svr_map_util.h"

namespace game {

using engine::Class;
using engine::Defaults;

namespace {

// Data files of the map that are known by their numbers.
template <CallText kPrefix>
std::string DataOf(int32_t id) {
    // The prefix is a template argument, so each use is a plain function that takes just the
    // number and can be bound like any other. DataOf<"cave_pos_data_"> with 7 asks GetMapDataText
    // for "cave_pos_data_7".
    return ZRMapUtil::GetMapDataText(kPrefix.value + std::to_string(id));
}

}  // namespace

// The bound name and the data file don't have to match: GetBarrierPosData reads
// "border_checkpoint_pos_data_" and GetProvinceData reads "province_center_". Search for both when
// one of them changes.
void Describe(Class<ZRMapUtil>& c) {
    // Defaults supplies values for arguments that a script leaves out. They must be repeated here,
    // because a pointer to a C++ function doesn't carry its default arguments. SetHiveSp, for
    // example, falls back on "worldmap_hive_line".
    c.Constructor<>()
        .StaticAccessor("bytes", &ZRMapUtil::SampleBytes, &ZRMapUtil::SetSampleBytes)
        .Static("InitMapUnder", &ZRMapUtil::InitMapUnder)
        .Static("InitServerUnder", &ZRMapUtil::InitServerUnder)
        .Static("UnInit", &ZRMapUtil::UnInit)
        .Static("SetMapSprite", &ZRMapUtil::SetMapSprite, Defaults(nullptr))
        .Static("SetListMapSprite", &ZRMapUtil::SetListMapSprite)
        .Static("SetMapSpriteWithOutPosition", &ZRMapUtil::SetMapSpriteWithOutPosition)
        .Static("SetServerSprite", &ZRMapUtil::SetServerSprite)
        .Static("SetHiveSp", &ZRMapUtil::SetHiveSp, Defaults("worldmap_hive_line"))
        .Static("SetListHiveSp", &ZRMapUtil::SetListHiveSp)
        .Static("SetListHiveSpWithNames", &ZRMapUtil::SetListHiveSpWithNames)
        .Static("GetMapDataText", &ZRMapUtil::GetMapDataText)
        .Static("GetMapDataByte", &ZRMapUtil::GetMapDataByte)
        .Static("InitSamples", &ZRMapUtil::InitSamples)
        .Static("GetSampleBytes", &ZRMapUtil::GetSampleBytes)
        .Static("ReleaseSampleBytes", &ZRMapUtil::ReleaseSampleBytes)
        .Static("InitMapMarchMaterial", &ZRMapUtil::InitMapMarchMaterial)
        .Static("SetMapMarchMaterial", &ZRMapUtil::SetMapMarchMaterial)
        .Static("SetMonsterStatus", &ZRMapUtil::SetMonsterStatus)
        .Static("SetLayerGrass", &ZRMapUtil::SetLayerGrass)
        .Static("ShakeCamera", &ZRMapUtil::ShakeCamera)
        .Static("CreateSphere", &ZRMapUtil::CreateSphere)
        .Static("InitPrefabRoot", &ZRMapUtil::InitPrefabRoot)
        .Static("SetActionPrefab", &ZRMapUtil::SetActionPrefab, Defaults(nullptr, ""))
        .Static("SetWildPrefab", &ZRMapUtil::SetWildPrefab, Defaults(nullptr, nullptr))
        .Static("SetAnimPrefab", &ZRMapUtil::SetAnimPrefab, Defaults(nullptr, nullptr))
        .Static("GetPrefab", &ZRMapUtil::GetPrefab, Defaults(nullptr, "", ""))
        .Static("AddChild", &ZRMapUtil::AddChild)
        .Static("AddWildChild", &ZRMapUtil::AddWildChild)
        .Static("SetMoveFootprint", &ZRMapUtil::SetMoveFootprint)
        .Static("SetActionMove", &ZRMapUtil::SetActionMove)
        .Static("GetVillagePosData", DataOf<"village_pos_data_">)
        .Static("GetBarrierPosData", DataOf<"border_checkpoint_pos_data_">)
        .Static("GetHolyLandPosData", DataOf<"holy_land_pos_data_">)
        .Static("GetProvinceData", DataOf<"province_center_">)
        .Static("GetCavePosData", DataOf<"cave_pos_data_">)
        .Static("GetMidAreaData", DataOf<"mid_area_data_">)
        .Static("GetOutAreaData", DataOf<"out_area_data_">)
        .Static("GetMidLandData", [](int32_t id) { return ZRMapUtil::GetLandData("mid_data_", id); })
        .Static("GetOutLandData", [](int32_t id) { return ZRMapUtil::GetLandData("out_data_", id); })
        .Static("GetExpeditionMidLandData",
                [](const std::string& id) {
                    // The id is text here, unlike in the calls that take a number, and is appended
                    // unchanged: "3" asks for "MapData/Expedition/BlockData/mid_data_3". The
                    // result comes from GetMapDataByte, not from GetLandData as for the ordinary
                    // map.
                    return ZRMapUtil::GetMapDataByte("MapData/Expedition/BlockData/mid_data_" + id);
                })
        .Static("GetExpeditionOutLandData",
                [](const std::string& id) {
                    // Differs from the call before in the prefix alone, so a change of the folder
                    // has to be made in both.
                    return ZRMapUtil::GetMapDataByte("MapData/Expedition/BlockData/out_data_" + id);
                })
        .ForScripts();
}

// InitPrefabRoot is also a name in ZRMapUtil. The two are bound to different functions, so a
// script has to pick the right class.
void Describe(Class<ZRSvrMapUtil>& c) {
    c.Constructor<>()
        .Static("InitPrefabRoot", &ZRSvrMapUtil::InitPrefabRoot)
        .Static("SetPrefab", &ZRSvrMapUtil::SetPrefab)
        .ForScripts();
}

// Has no ForScripts at its end, unlike the other classes here. The two fields are described all
// the same.
void Describe(Class<MapSamples>& c) {
    c.Base<engine::Component>()
        .Field("sprites", &MapSamples::sprites)
        .Field("march_material", &MapSamples::march_material);
}

// Neither method has defaults, so a script passes duration, strength and vibrato each time. Shake
// gives nothing back, which leaves StopShake as the bound way to end a shake early.
void Describe(Class<CameraShake>& c) {
    c.Base<engine::Component>()
        .Method("Shake", &CameraShake::Shake)
        .Method("StopShake", &CameraShake::StopShake)
        .ForScripts();
}

// The field pressRoot and the read-only PressRoot differ just in their first letter and are bound
// to different members, so both spellings have to stay. The view zone and the camera's limits are
// bound as ReadOnly, for scripts to look at but not to set.
void Describe(Class<WorldMapCamera>& c) {
    c.Base<engine::Component>()
        .Field("cameraScaleRate", &WorldMapCamera::cameraScaleRate)
        .Field("pressRoot", &WorldMapCamera::pressRoot)
        .ReadOnly("PressRoot", &WorldMapCamera::PressRoot)
        .ReadOnly("Cam", &WorldMapCamera::Cam)
        .ReadOnly("ViewZoneMapCoordsXMin", &WorldMapCamera::ViewZoneMapCoordsXMin)
        .ReadOnly("ViewZoneMapCoordsXMax", &WorldMapCamera::ViewZoneMapCoordsXMax)
        .ReadOnly("ViewZoneMapCoordsYMin", &WorldMapCamera::ViewZoneMapCoordsYMin)
        .ReadOnly("ViewZoneMapCoordsYMax", &WorldMapCamera::ViewZoneMapCoordsYMax)
        .ReadOnly("ViewZoneMapCoordsRect", &WorldMapCamera::ViewZoneMapCoordsRect)
        .ReadOnly("ViewZoneWorldPosRect", &WorldMapCamera::ViewZoneWorldPosRect)
        .ReadOnly("CameraLookingOffset", &WorldMapCamera::CameraLookingOffset)
        .ReadOnly("CameraConstrainOffsetXMin", &WorldMapCamera::CameraConstrainOffsetXMin)
        .ReadOnly("CameraConstrainOffsetXMax", &WorldMapCamera::CameraConstrainOffsetXMax)
        .ReadOnly("CameraConstrainOffsetZMin", &WorldMapCamera::CameraConstrainOffsetZMin)
        .ReadOnly("CameraConstrainOffsetZMax", &WorldMapCamera::CameraConstrainOffsetZMax)
        .Method("GetRayCastHitPos", &WorldMapCamera::GetRayCastHitPos)
        .ForScripts();
}

// Instance is bound as a static field and belongs to the class, while Materials belongs to a
// single component.
void Describe(Class<MarchMoveFootMaterials>& c) {
    c.Base<engine::Component>()
        .Field("Materials", &MarchMoveFootMaterials::Materials)
        .StaticField("Instance", &MarchMoveFootMaterials::Instance)
        .ForScripts();
}

// All five functions are static, so they get no object to work on, even though a constructor is
// described too.
void Describe(Class<WorldMarchRoadUtil>& c) {
    c.Constructor<>()
        .Static("UpdateSoldierPos", &WorldMarchRoadUtil::UpdateSoldierPos)
        .Static("LookRotationBetween", &WorldMarchRoadUtil::LookRotationBetween)
        .Static("LookRotation", &WorldMarchRoadUtil::LookRotation)
        .Static("UpdateBattleAvatarPosition", &WorldMarchRoadUtil::UpdateBattleAvatarPosition)
        .Static("UpdateItem2ScreenPos", &WorldMarchRoadUtil::UpdateItem2ScreenPos)
        .ForScripts();
}

// Not described as a component: a pool is made through its constructor, and its methods work on
// that one pool. AddItem has defaults for two arguments and GetItem for one, and these have to
// agree with what scripts expect when they leave them out.
void Describe(Class<MapItemPool>& c) {
    c.Constructor<>()
        .Method("Init", &MapItemPool::Init)
        .Method("AddTempItem", &MapItemPool::AddTempItem)
        .Method("AddItem", &MapItemPool::AddItem, Defaults(false, 0))
        .Method("HasItem", &MapItemPool::HasItem)
        .Method("GetItem", &MapItemPool::GetItem, Defaults(false))
        .Method("GetParent", &MapItemPool::GetParent)
        .Method("PoolDeleteCallbackRegister", &MapItemPool::PoolDeleteCallbackRegister)
        .Method("TransHasDestroyed", &MapItemPool::TransHasDestroyed)
        .Method("JudgeItemNeedForceDrawCall", &MapItemPool::JudgeItemNeedForceDrawCall)
        .Method("SetOtherDeactive", &MapItemPool::SetOtherDeactive)
        .Method("SetOtherPosition", &MapItemPool::SetOtherPosition)
        .Method("ClearAllItem", &MapItemPool::ClearAllItem)
        .ForScripts();
}

// The corners and the line width are bound as writable fields, and Draw is the one method.
void Describe(Class<MiniMapViewZoneRenderer>& c) {
    c.Base<engine::Component>()
        .Field("TopLeft", &MiniMapViewZoneRenderer::TopLeft)
        .Field("BotLeft", &MiniMapViewZoneRenderer::BotLeft)
        .Field("TopRight", &MiniMapViewZoneRenderer::TopRight)
        .Field("BotRight", &MiniMapViewZoneRenderer::BotRight)
        .Field("LineWidth", &MiniMapViewZoneRenderer::LineWidth)
        .Method("Draw", &MiniMapViewZoneRenderer::Draw)
        .ForScripts();
}

void Describe(Class<ResourceRichnessRenderer>& c) {
    c.Base<engine::Component>()
        .Method("Init", &ResourceRichnessRenderer::Init)
        .Method("Draw", &ResourceRichnessRenderer::Draw)
        .ForScripts();
}

// State isn't among the enumerations registered below, so scripts pass a type or status as a
// number from 0 to 3, and anything else counts as Invalid. GetUvsByType and GetColorByType are
// static in C++. The functions around them take a cell they don't use, so that scripts can call
// them as methods of a component.
void Describe(Class<CityEditCell>& c) {
    c.Base<engine::Component>()
        .State("Vertices", &CityEditCell::Vertices)
        .State("Triangles", &CityEditCell::Triangles)
        .State("UV", &CityEditCell::UV)
        .Method("InitEditCell", &CityEditCell::InitEditCell)
        .Method("UpdateUV", &CityEditCell::UpdateUV)
        .Method("SetUvs", &CityEditCell::SetUvs)
        // Scripts pass copies of the lists, so the cell is also added to the component's own.
        .Method("AddSquare",
                [](CityEditCell& cell, int index, int x_offset, int z_offset, CityEditCell::Vectors& vertices,
                   CityEditCell::Ints& triangles, CityEditCell::Points& uvs) {
                    // The component's own lists get their size from InitEditCell, and an index
                    // beyond it is ignored. The mesh isn't touched here, and a later UpdateUV
                    // hands over the texture coordinates but not the vertices or triangles.
                    cell.AddSquare(index, x_offset, z_offset, cell.Vertices, cell.Triangles, cell.UV);
                    // Checked against the sizes of the lists passed in, so this call may write its
                    // square where the first one didn't, or the other way round. Both use the cell
                    // size and drawn part set last by InitEditCell.
                    cell.AddSquare(index, x_offset, z_offset, vertices, triangles, uvs);
                })
        .Method("GetUvsByType", [](CityEditCell&, int type) { return CityEditCell::GetUvsByType(type); })
        .Method("GetColorByType", [](CityEditCell&, int type) { return CityEditCell::GetColorByType(type); })
        .ForScripts();
}

// A class that gets a Describe overload above needs its place in this list as well.
void DescribeWorldMap() {
    engine::DescribeAll<ZRMapUtil, ZRSvrMapUtil, MapSamples, CameraShake, WorldMapCamera,
                        MarchMoveFootMaterials, WorldMarchRoadUtil, MapItemPool, MiniMapViewZoneRenderer,
                        ResourceRichnessRenderer, CityEditCell>();
    using Status = ZRMapUtil::DRAGON_FIGHT_STATUS;
    // Each name is tied to its enumerator and not to a number, so the order here is free. An
    // enumerator added in C++ needs its own line before scripts can use it by name.
    engine::Enumeration<Status>("DRAGON_FIGHT_STATUS")
        .Name("monster_idle", Status::monster_idle)
        .Name("monster_injured", Status::monster_injured)
        .Name("monster_attack", Status::monster_attack)
        .Name("monster_die", Status::monster_die)
        .Name("monster_come_out", Status::monster_come_out);
    using Arrow = ZRMapUtil::EnumWildArrow;
    // Nine values: none, the four sides and the four corners. Here too the strings equal the C++
    // names, and have to be kept if those are renamed.
    engine::Enumeration<Arrow>("EnumWildArrow")
        .Name("None", Arrow::None)
        .Name("Left", Arrow::Left)
        .Name("Right", Arrow::Right)
        .Name("Top", Arrow::Top)
        .Name("Bottom", Arrow::Bottom)
        .Name("TopLeft", Arrow::TopLeft)
        .Name("TopRight", Arrow::TopRight)
        .Name("BottomLeft", Arrow::BottomLeft)
        .Name("BottomRight", Arrow::BottomRight);
}

}  // namespace game
