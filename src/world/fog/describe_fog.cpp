/*
 * Tells the engine which members of the fog classes scripts may use. Each Describe overload lists
 * one class, and DescribeFog hands the classes to DescribeAll together. The strings are the
 * registered names and stand apart from the C++ ones, so a member renamed in C++ can keep its name
 * for scripts.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "world/describe_world.h"
#include "world/fog/fog_explore_range.h"
#include "world/fog/fog_near_twinkle.h"
#include "world/fog/rhombus_grid_fog.h"
#include "world/fog/world_map_fog.h"

namespace game {

using engine::Class;
using engine::Defaults;

// A plain value rather than a component: it has no base, but a constructor, so that scripts can
// make one.
void Describe(Class<TwinColor>& c) {
    c.Constructor<>()
        .Field("start_color", &TwinColor::start_color)
        .Field("end_color", &TwinColor::end_color)
        .Field("speed", &TwinColor::speed)
        .ForScripts();
}

void Describe(Class<WorldMapFog>& c) {
    c.Base<engine::Component>()
        .Field("curve", &WorldMapFog::curve)
        .Field("color_list", &WorldMapFog::color_list)
        .StaticField("FogTwinkleCurve", &WorldMapFog::FogTwinkleCurve)
        .StaticField("FogTwinkleColorList", &WorldMapFog::FogTwinkleColorList)
        .Method("Reset", &WorldMapFog::Reset)
        .Method("SetGridXYListVisible", &WorldMapFog::SetGridXYListVisible, Defaults(false, -1))
        .Method("SetGridXYListTwinkle", &WorldMapFog::SetGridXYListTwinkle)
        .Method("ClearTwink", &WorldMapFog::ClearTwink)
        .ForScripts();
}

// The defaults stand for the last two parameters, tween and start_grid_id. A script that gives
// just the lists and the visibility gets a change without a tween.
void Describe(Class<RhombusGridFog>& c) {
    c.Base<engine::Component>()
        .Method("Reset", &RhombusGridFog::Reset)
        .Method("SetGridXYListVisible", &RhombusGridFog::SetGridXYListVisible, Defaults(false, -1))
        .ForScripts();
}

// Has no defaults, so the cell size and both lists must be given.
void Describe(Class<FogExploreRange>& c) {
    c.Base<engine::Component>()
        .Method("SetGridXYListVisible", &FogExploreRange::SetGridXYListVisible)
        .Method("Reset", &FogExploreRange::Reset)
        .ForScripts();
}

// Update and SwitchedOff are not listed, as they are overrides of the component and not meant as
// calls from scripts.
void Describe(Class<FogNearTwinkle>& c) {
    c.Base<engine::Component>()
        .Method("SetGridTwinkle", &FogNearTwinkle::SetGridTwinkle)
        .Method("ClearTwink", &FogNearTwinkle::ClearTwink)
        .Method("Reset", &FogNearTwinkle::Reset)
        .ForScripts();
}

void DescribeFog() {
    engine::DescribeAll<TwinColor, WorldMapFog, RhombusGridFog, FogExploreRange, FogNearTwinkle>();
}

}  // namespace game
