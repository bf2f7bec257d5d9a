/*
 * Makes the border component known to the engine under fixed names. DescribeTerritory hands the
 * class to DescribeAll, and the Describe overload supplies its base, members and access for
 * scripts.
 */
#include "platform/engine/class_builder.h"
#include "platform/engine/scene_object.h"
#include "world/describe_world.h"
#include "world/territory/alliance_territory_border_generator.h"

namespace game {

using engine::Class;
using engine::Defaults;

void Describe(Class<AllianceTerritoryBorderGenerator>& c) {
    using Generator = AllianceTerritoryBorderGenerator;
    // Writing LineWidth goes through StoreLineWidth, while SetLineWidth is exposed separately as a
    // method. The two null defaults let callers leave out arguments of SetIncData.
    c.Base<engine::Component>()
        .Field("BlockItemSize", &Generator::BlockItemSize)
        .Field("LineItemSize", &Generator::LineItemSize)
        .Accessor("IsBaseView", &Generator::IsBaseView, &Generator::SetBaseView)
        .Accessor("LineWidth", &Generator::LineWidth, &Generator::StoreLineWidth)
        .Method("SetData", &Generator::SetData)
        .Method("SetIncData", &Generator::SetIncData, Defaults(nullptr, nullptr))
        .Method("SetBuildingData", &Generator::SetBuildingData)
        .Method("SetLineWidth", &Generator::SetLineWidth)
        .Method("SetActive", &Generator::SetActive)
        .ForScripts();
}

void DescribeTerritory() {
    engine::DescribeAll<AllianceTerritoryBorderGenerator>();
}

}  // namespace game
