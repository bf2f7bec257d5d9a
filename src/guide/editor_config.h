/*
 * Holds constant tables that pair a readable name with the number stored for it. Every table is a
 * plain array of Member, so code can take any of them as a Members span without copying. The value
 * alone identifies an entry: tables have gaps, some start at 1, and the same number means
 * different things in different tables. A number therefore makes sense only together with the
 * table its field belongs to. Changing a value changes what existing guide data means, while the
 * order of entries carries no meaning for the data.
 */
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// The numbers that whole-number fields of guides hold, under the names that authors see.
namespace game::BTGuide::Editor::Config {

// The name views a string literal, which lives as long as the program, so a Member can be copied
// freely.
struct Member {
    std::string_view name;
    int32_t value;
};
using Members = std::span<const Member>;

// The position is not the value: Dungeon stands at index 2 but has the value 12. Look entries up
// by comparing values.
inline constexpr Member SceneType[] = {
    {"None", 0},  {"MainScene", 2}, {"Dungeon", 12}, {"BattleMapFirst", 14}, {"BattleMapSecond", 15},
    {"Test", 99},
};

// Shares 0 to 2 with PlotForceType below, but 3 exists only here.
inline constexpr Member ForceType[] = {
    {"Interruptible", 0},
    {"Forced", 1},
    {"Hint", 2},
    {"InterruptOnOtherResponse", 3},
};

// Has Default at 100 in place of the 3 above, so a number from one table cannot simply be carried
// over to the other.
inline constexpr Member PlotForceType[] = {
    {"Interruptible", 0},
    {"Forced", 1},
    {"Hint", 2},
    {"Default", 100},
};

// Starts at 1: a field left at zero matches no entry, and a lookup has to cope with finding
// nothing.
inline constexpr Member StartOperationType[] = {
    {"StartDirectly", 1},
    {"CloseAllWindowsThenStart", 2},
    {"WaitAllWindowsClosed", 3},
};

// Here zero has a name, so a field that was never set reads as None.
inline constexpr Member MaskType[] = {
    {"None", 0},
    {"Focus", 1},
    {"BlackScreen", 2},
};

// No entry for zero. The 1 means Frame here but Focus in MaskType, though the two tables sound
// alike.
inline constexpr Member FocusType[] = {
    {"Frame", 1},
    {"Ripple", 2},
};

inline constexpr Member ClickType[] = {
    {"ClickFocusArea", 1},
    {"ClickAnywhere", 2},
};

// Numbered like HintPositionType below, direction for direction: 3 is Left and 4 is Right in both,
// and 0 leaves the choice open.
inline constexpr Member ArrowTowardsType[] = {
    {"Auto", 0}, {"Up", 1}, {"Down", 2}, {"Left", 3}, {"Right", 4},
};

inline constexpr Member HintPositionType[] = {
    {"Auto", 0}, {"Top", 1}, {"Bottom", 2}, {"Left", 3}, {"Right", 4},
};

// Left is 1 and Right is 2 here, not 3 and 4 as in the two tables above.
inline constexpr Member DialogCharacterStyle[] = {
    {"NoCharacter", 0},
    {"Left", 1},
    {"Right", 2},
    {"Center", 3},
};

// Starts at 1, so zero is neither of the two.
inline constexpr Member PlotFinishType[] = {
    {"Immediate", 1},
    {"Manual", 2},
};

// None is 1 here, not 0 as in MaskType, so a test against zero does not find it.
inline constexpr Member DialogButtonStatus[] = {
    {"None", 1}, {"Continue", 2}, {"ConfirmOrCancel", 3}, {"Confirm", 4}, {"Battle", 5},
};

// Matches ModelHideRhythm for 0 and 1 only in kind: SlideInFromEdge faces SlideOutToEdge. The 2
// differs, with FadeIn here and Vanish there, so showing and hiding need separate lookups.
inline constexpr Member ModelShowRhythm[] = {
    {"NoRhythm", 0},
    {"SlideInFromEdge", 1},
    {"FadeIn", 2},
};

inline constexpr Member ModelHideRhythm[] = {
    {"NoRhythm", 0},
    {"SlideOutToEdge", 1},
    {"Vanish", 2},
};

// The numbers come in blocks at 0, 100, 200, 300 and 400, and a block may have holes: 406 has no
// entry between BuildingBuilt and PlayerJoinedAlliance. A new entry needs a number that no other
// entry in this table uses, because a lookup by value could not tell the two apart.
inline constexpr Member ActionType[] = {
    {"DirectTrigger", 0},
    {"NewbieAction", 1},
    {"GuideCompleted", 2},
    {"GuideInterrupted", 3},
    {"MainCityOpened", 100},
    {"MainSceneOpened", 101},
    {"DungeonVictoryWindowOpened", 200},
    {"DungeonDefeatWindowOpened", 201},
    {"RewardCollectConfirmOpened", 202},
    {"JoinAlliancePageOpened", 203},
    {"BagPageOpened", 204},
    {"HospitalViewOpened", 205},
    {"WallGuardPageOpened", 206},
    {"DrillGroundPageOpened", 207},
    {"EmpireBlueprintPageOpened", 208},
    {"MonumentViewOpened", 209},
    {"RallyPointViewOpened", 210},
    {"LevelSelectViewOpened", 211},
    {"MainViewOpened", 212},
    {"FogExploreViewOpened", 213},
    {"SpeedUpPageOpened", 214},
    {"EraUpgradePopupClosed", 300},
    {"ChapterIntroWindowClosed", 301},
    {"ChapterTaskWindowOpened", 302},
    {"BuildingMenuViewOpened", 303},
    {"BuildingSpeedUpViewOpened", 304},
    {"Guide634Completed", 305},
    {"IdleGuideTriggered", 400},
    {"TaskClaimed", 401},
    {"TasksRefreshedClaimable", 402},
    {"EraChanged", 403},
    {"EraChangeFinished", 404},
    {"BuildingBuilt", 405},
    {"PlayerJoinedAlliance", 407},
    {"InCity", 408},
    {"FodderBuildingClicked", 409},
    {"MainTaskNodeAnimFinished", 410},
    {"SideTaskRefreshed", 411},
    {"BarbarianChestAppeared", 412},
    {"WindowClosed", 413},
    {"AllianceHelpPageOpened", 414},
    {"TrainTroopsPageOpened", 415},
    {"PromotionPageOpened", 416},
    {"GeneralTrainingPageOpened", 417},
    {"TaskBarSwitchAnimFinished", 418},
    {"ChoiceTokenChestClaimed", 419},
    {"BackInCity", 420},
    {"NewTileUnlockAnimFinished", 421},
    {"TimeUpgradeBuildingClicked", 422},
    {"FirstBarbarianAttack", 423},
    {"GeneralCollectionGuide", 424},
    {"TileGiftGeneralClaimed", 425},
};

// Overlaps with ActionType in its numbers but not in their meaning: 300 is MysteryMerchantPresent
// here and EraUpgradePopupClosed there, and GuideCompleted is 1 here but 2 there. The numbering
// has holes, among them 206, 207, 209 and the range from 314 to 329, so the values cannot serve as
// indices or be counted through. Names such as HasXGeneralsOfLevelY speak of further amounts,
// which a Member does not hold; it gives only the kind of condition.
inline constexpr Member ConditionType[] = {
    {"NoLimit", 0},
    {"GuideCompleted", 1},
    {"WindowOpen", 2},
    {"OnlyMainSceneOpen", 3},
    {"AccountCreatedAfter", 4},
    {"PlotEnabled", 100},
    {"LordLevelAtLeast", 200},
    {"BuildingBubbleStateEquals", 201},
    {"ListHasBuildableBuilding", 202},
    {"IsEmptyTile", 203},
    {"MainCityLevelEquals", 204},
    {"ChapterEntryClaimable", 205},
    {"BuildingCountAtLeast", 208},
    {"HasIdleOutput", 210},
    {"HasIdleItemOutput", 211},
    {"HasPromotableBelowLevel", 213},
    {"DungeonCleared", 214},
    {"GeneralFirstMergeLevelBelow", 215},
    {"HasRewardTileOfType", 216},
    {"GuideInProgress", 217},
    {"GoToGuideCityLevelMet", 218},
    {"HasUnclaimedMainTask", 219},
    {"HasUnclaimedSideTask", 220},
    {"HasUnclaimedDailyTask", 221},
    {"AllChapterTasksDone", 222},
    {"HasUnexploredReport", 223},
    {"CurrentChapterIs", 224},
    {"HasAlliance", 225},
    {"BuildingUnlocked", 226},
    {"CameraBelowLeaveCityHeight", 227},
    {"CurrentEraEquals", 228},
    {"HasWoundedOfType", 229},
    {"OutsideMapUnlocked", 230},
    {"HighestSoldierTierAtLeast", 231},
    {"SoldiersOutside", 232},
    {"HasFreeGoldChest", 234},
    {"IsAllianceLeader", 235},
    {"HasItem", 236},
    {"WorldMapLevelIs", 237},
    {"ListedMainTaskUnclaimed", 238},
    {"ListedSideTaskUnclaimed", 239},
    {"HeroesInCityAtLeast", 240},
    {"GeneralCollectionUnlocked", 241},
    {"RewardChestHasItems", 242},
    {"RewardChestGuideCityLevelMet", 243},
    {"MaxBarbarianLevelEquals", 244},
    {"InMainCity", 245},
    {"AllianceHasHelpEntry", 246},
    {"HasPromotableSoldier", 247},
    {"TrainQueueFull", 248},
    {"CategoryHasResearch", 249},
    {"AllFogCleared", 250},
    {"HasIdleScout", 251},
    {"HasAvailableResearch", 252},
    {"TargetResearchInEconomy", 253},
    {"GeneralOnScreen", 254},
    {"GeneralOfficeHasSlot", 255},
    {"GeneralOfficeNoMergeable", 256},
    {"NewbieSpecialLevelExists", 258},
    {"TrainRequirementsMet", 259},
    {"PromoteRequirementsMet", 260},
    {"SelectedResearchTabIs", 261},
    {"HasXGeneralsOfLevelY", 262},
    {"TileHasMergeableGenerals", 263},
    {"GeneralOfficeHasMergeable", 264},
    {"HasMaxLevelResearch", 265},
    {"SmallestResearchInEconomy", 266},
    {"HasStorableGeneral", 267},
    {"TaskBarStyleIs", 270},
    {"PlayerCanLevelUp", 272},
    {"HasMonsterChestReward", 273},
    {"HasFirstKillTokenChest", 274},
    {"GeneralsOfLevelXAtLeast", 275},
    {"OnlyLeftTaskBarShown", 276},
    {"HasSpecifiedHero", 277},
    {"HasIdleHero", 278},
    {"HasClaimableChapterTask", 288},
    {"HasEmptyLandToBuild", 289},
    {"BuildingDependencyMet", 290},
    {"HasBuildUpgradeQueue", 291},
    {"BuildingCompleted", 292},
    {"HasDispatchedScout", 293},
    {"HasXGeneralsAboveLevelY", 294},
    {"CanMergeXGeneralsAboveLevelY", 295},
    {"HasBarbarianChest", 296},
    {"MonsterVillageAttackEnded", 297},
    {"TokensEnoughToUpgrade", 298},
    {"BuildingInState", 299},
    {"MysteryMerchantPresent", 300},
    {"HasIdleGeneral", 301},
    {"HasBuildingOfTypeInState", 302},
    {"VipPointsChestClaimable", 303},
    {"VipExclusiveChestClaimable", 304},
    {"BarracksClickable", 305},
    {"BuildingMenuHasButton", 306},
    {"BuildHasFreeUse", 307},
    {"ChapterFinalRewardClaimable", 308},
    {"ScenePressed", 309},
    {"MarchBattleTypeIs", 310},
    {"HasSpecifiedChapterTask", 311},
    {"SpecifiedChapterTaskClaimed", 312},
    {"BuildingVisibleInWindow", 313},
    {"IsTypeAUser", 330},
    {"HasNewlyUnlockedGeneral", 331},
    {"EquipmentChestUnlocked", 332},
    {"EraUpgradeInProgress", 333},
};

}  // namespace game::BTGuide::Editor::Config
