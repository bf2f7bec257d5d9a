/*
 * Tells the engine's class builder about the components of the battle ground. Each Describe
 * overload gives a class its base and, where it has them, the fields and methods registered under
 * a string name. DescribeBattleField then passes the classes to DescribeAll in one go.
 */
#include "battle/describe_battle.h"
#include "battle/field/ai_lerp_custom.h"
#include "battle/field/ai_path_custom.h"
#include "battle/field/begin_fire.h"
#include "battle/reserve/curve_movers.h"
#include "platform/engine/class_builder.h"

namespace game {

using engine::Class;
using engine::Component;

void Describe(Class<AILerpCustom>& c) {
    c.Base<Component>();
}
// AILerpCustom is named as the base, so just the five tuning fields that the path follower adds
// are listed here.
void Describe(Class<AIPathCustom>& c) {
    c.Base<AILerpCustom>()
        .Field("maxSpeed", &AIPathCustom::maxSpeed)
        .Field("maxAcceleration", &AIPathCustom::maxAcceleration)
        .Field("slowdownDistance", &AIPathCustom::slowdownDistance)
        .Field("pickNextWaypointDist", &AIPathCustom::pickNextWaypointDist)
        .Field("endReachedDistance", &AIPathCustom::endReachedDistance);
}
void Describe(Class<RTSBackCarCurveComponent>& c) {
    c.Base<Component>();
}
void Describe(Class<RTSBattleCurveMgr>& c) {
    c.Base<Component>();
}

void Describe(Class<BeginFire>& c) {
    c.Base<Component>()
        .Field("gb", &BeginFire::gb)
        .Field("gbname", &BeginFire::gbname)
        .Method("Fire", &BeginFire::Fire);
}

void DescribeBattleField() {
    // Each class in this list has its Describe overload above.
    engine::DescribeAll<AILerpCustom, AIPathCustom, BeginFire, RTSBackCarCurveComponent, RTSBattleCurveMgr>();
}

}  // namespace game
