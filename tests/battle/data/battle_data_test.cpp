/*
 * Checks how battle tuning, server tables and level files are read, both when they are sound and
 * when they are broken. The fixture's WriteText swaps a built-in text and restarts the loader, and
 * Tuning and Levels use it so that the next read sees the new text. Broken input must lead to a
 * report in the log together with usual values or null, so those tests capture the log before they
 * read. Decoded tables outlast a test, which is why their test runs in its own process.
 */
#include "battle/data/rts_battle_config.h"
#include "battle/data/rts_battle_game_data.h"
#include "battle/data/rts_battle_util.h"
#include "battle/describe_battle.h"
#include "own_process.h"
#include "platform/engine/assets.h"
#include "platform/engine/record.h"
#include "resources/loader_test.h"

namespace game {
namespace {

using engine::LogCapture;
using engine::Vector2;
using engine::Vector3;
using Unit = EnumAICharacterType;
using Tower = EnumAIBuildingType;

// Levels are kept by the static RTSBattleUtil and would pass from one test to the next, so they
// are dropped on construction and again whenever Levels writes a new text.
class BattleData : public LoaderTest {
  protected:
    BattleData() {
        DescribeBattleConfig();
        DescribeBattleLevels();
        RTSBattleUtil::UnInitBattleLevelConfig();
    }
    // A text of that name that was loaded before is forgotten.
    void WriteText(const std::string& path, const std::string& text) const {
        // Both managers are shut down before the file changes and started again after the old
        // asset is released; otherwise the next load could still answer with the earlier text.
        ResMgr::UnInit();
        ResourceManager::UnInit();
        WriteBuiltin(path + ".json", text);
        engine::Assets::Release(engine::Assets::Load(path, engine::ClassOf<engine::TextAsset>()));
        Start();
    }
    std::shared_ptr<RTSBattleConfig> Tuning(const std::string& text) const {
        WriteText("ui/scene/rtsbattle/rtsbattle_battle_config", text);
        return RTSBattleConfig::NewRTSBattleConfig();
    }
    void Levels(const std::string& text) const {
        WriteText("ui/scene/rtsbattle/rts_battle_level_config", text);
        RTSBattleUtil::UnInitBattleLevelConfig();
    }
};

TEST_F(BattleData, TuningSaysWhatItSaysAndTheRestIsUsual) {
    // The text sets a few fields, leaves out the rest, includes a key the config does not know and
    // names commander 2 twice.
    const auto config = Tuning(R"({"signal_range": 8, "solider_attack_point_sparse": 7,
        "armored_astarmap_erode": 3, "solider_astarmap_erode": 2, "tank_tower_bullet_fly_curve_radio": 0.5,
        "hitted_point_offset_limit": [0, 1, 2, 2.5], "simulator_not_die": true, "unheard_of": [1],
        "commander_attack_delay_time": [{"id": 2, "delay_time": 0.25}, {"id": 2, "delay_time": 0.5}]})");
    EXPECT_EQ(config->signal_range, 8);
    EXPECT_EQ(config->search_target_frame_interval, 15);
    EXPECT_EQ(config->tank_tower_degree_for_sky, -40);
    EXPECT_TRUE(config->simulator_not_die);
    // Rows whose key stands in the text expect its value, the others the usual one. For commander
    // 2 the later entry holds, 0.5 and not 0.25, and commander 1 has none and gets 0. Of the four
    // offsets, index 3 is the last; 4 and -1 lie outside and give 0.
    const std::pair<float, float> values[] = {
        {config->GetTroopSparse(Unit::Solider), 7},
        {config->GetTroopSparse(Unit::Rider), 1},
        {config->GetTroopBulletFlyTime(Unit::Rider), 0.2f},
        {config->GetMoveRotateSpeed(Unit::Rider), 360},
        {config->GetMoveRotateSpeed(Unit::Tower), 0},
        {config->GetTowerAttackEffectOffset(Tower::GeneralTower3), 10},
        {config->GetTowerBulletFlyCurveRadio(Tower::TankTower), 0.5f},
        {config->GetTowerBulletFlyCurveRadio(Tower::SoliderTower), 0},
        {config->GetCommanderAttackDelayTime(2), 0.5f},
        {config->GetCommanderAttackDelayTime(1), 0},
        {config->GetHittedPointOffset(3), 2.5f},
        {config->GetHittedPointOffset(4), 0},
        {config->GetHittedPointOffset(-1), 0},
        {static_cast<float>(config->GetAstarmapErode(Unit::Solider)), 2},
        {static_cast<float>(config->GetAstarmapErode(Unit::ArmoredVehicle)), 0},
    };
    for (const auto& [value, expected] : values)
        EXPECT_FLOAT_EQ(value, expected);
}

TEST_F(BattleData, BrokenTuningIsReportedAndHarmsNobody) {
    // Each case pairs a text with a piece of the report it must cause: a number out of range, a
    // wrong type, or JSON that breaks off. The first spoils two fields at once, and neither bad
    // value may remain.
    const struct {
        const char *text, *report;
    } cases[] = {
        {R"({"search_target_frame_interval": 0, "solider_die_dis_upper_limit": 1e300})",
         "solider_die_dis_upper_limit"},
        {R"({"solider_die_dis_upper_limit": "far"})", "battle_config"},
        {R"({"search_target_frame_interval": 1e30})", "battle_config"},
        {R"({"commander_attack_delay_time": [{"id": 1, "delay_time": -1e12}]})", "commander_attack_delay"},
        {"[1, 2", "battle_config"},
    };
    for (const auto& [text, report] : cases) {
        // Made anew for each case, so the report of one case cannot satisfy the next.
        const LogCapture log;
        const auto config = Tuning(text);
        EXPECT_TRUE(log.Contains(report)) << text;
        // The same three usual values are expected whichever field was broken.
        EXPECT_EQ(config->search_target_frame_interval, 15) << text;
        EXPECT_EQ(config->solider_die_dis_upper_limit, 10) << text;
        EXPECT_EQ(config->GetCommanderAttackDelayTime(1), 0) << text;
    }
}

TEST_F(BattleData, TablesAreDecodedOnceAndLookedUpById) {
    if (!IsInOwnProcess()) return;  // tables stay for the life of the process
    const LogCapture log;
    EXPECT_EQ(RTSBattleGameData::GetBuildingRPGById(7), nullptr);
    EXPECT_EQ(RTSBattleGameData::GetBuildingSizeByBuildingId(7), Vector2(1, 1));
    // A missing table is asked for twice but may be reported only once, as the count below checks.
    for (int asked = 0; asked < 2; ++asked)
        EXPECT_EQ(RTSBattleGameData::GetBattleConst(), nullptr);
    EXPECT_EQ(log.Count("the server has sent no table game_battle_const"), 1);
    // These bytes do not parse as the table. The failure is reported and gives null, but it is not
    // remembered: the sound table added further down is still decoded.
    BinDatabase::AddTable("game_building_rpg", 0, "\x0a\xff nothing", 1, 0);
    EXPECT_EQ(RTSBattleGameData::GetBuildingRPG(), nullptr);
    EXPECT_TRUE(log.Contains("parse game card data failed:"));

    game_main::game_building_rpg table;
    // The returned row stays valid while more rows are added, since a repeated message field keeps
    // its elements in place as it grows. The test relies on this when it changes camp later.
    auto add = [&](int id, std::vector<int> attributes) {
        auto* row = table.add_list();
        row->set_id(id);
        for (int value : attributes)
            row->add_a(value);
        return row;
    };
    // The first attribute is read back as the building type, and the 3 and 2 as its size.
    auto* camp = add(7, {8, 0, 0, 3, 2, 0, 1, 0, 1, 0, 0, 0, 0, 1});
    for (int level : {1, 5, 10})
        camp->add_m(level);
    camp->mutable_b()->add_a0(30);
    camp->mutable_b()->add_a2(900);
    // Two rows share the id 9, and the later one wins: the type asked for below is 5, not 4. Both
    // have a single attribute, so questions about the others must cope with a short list.
    add(9, {4});
    add(9, {5});
    BinDatabase::AddTable("game_building_rpg", 0, table.SerializeAsString(), 2, 0);
    ASSERT_NE(RTSBattleGameData::GetBuildingRPGById(7), nullptr);
    EXPECT_EQ(RTSBattleGameData::GetBuildingTypeByBuildingId(7), 8);
    EXPECT_EQ(RTSBattleGameData::GetBuildingTypeByBuildingId(9), 5);
    EXPECT_EQ(RTSBattleGameData::GetBuildingTypeByBuildingId(8), 0);
    EXPECT_TRUE(RTSBattleGameData::IsBuildingBaseNeedHide(7));
    EXPECT_FALSE(RTSBattleGameData::IsBuildingBaseNeedHide(9));
    // Once the table is decoded, the raw bytes are no longer kept in the database.
    EXPECT_TRUE(Database::GetTable("game_building_rpg", false).m_data.empty());
    EXPECT_EQ(RTSBattleGameData::GetIntProperty(*camp, "id"), 7);
    // A field that exists but holds a list is a cast error, while a name the row does not have is
    // an argument error.
    EXPECT_THROW(RTSBattleGameData::GetIntProperty(*camp, "a"), engine::InvalidCastError);
    EXPECT_THROW(RTSBattleGameData::GetIntProperty(*camp, "name"), engine::ArgumentError);

    // What levels make of them.
    RTSBattleBuilding building = RTSBattleUtil::GetTargetLevelBuilding(7, 1);
    EXPECT_EQ(building.attack, 30);
    EXPECT_EQ(building.defence, 0);
    EXPECT_EQ(building.hp, 900);
    // A level beyond those in the table gives zeros rather than failing.
    EXPECT_EQ(RTSBattleUtil::GetTargetLevelBuilding(7, 99).hp, 0);
    building.posId = 32016;
    // The position 32016 means column 32 and row 16, with cells 0.992 wide. Facing forward, the
    // width of 3 centres on the middle of a cell, 32.5 * 0.992 = 32.240, and the depth of 2 on a
    // line, 16 * 0.992 = 15.872. Turned left, the sizes swap and the half cell moves to the other
    // axis: 32 and 16.5 cells. The scale ignores the direction.
    const struct {
        EnumRTSBattleDirection direction;
        Vector2 size;
        Vector3 center;
    } turned[] = {
        {EnumRTSBattleDirection::Forward, {3, 2}, {32.240f, 0, 15.872f}},
        {EnumRTSBattleDirection::Left, {2, 3}, {31.744f, 0, 16.368f}},
    };
    for (const auto& [direction, size, center] : turned) {
        building.direction = direction;
        EXPECT_EQ(building.GetBuildingSizeWithDirection(), size);
        EXPECT_LT(Vector3::Distance(building.GetCenterPosition(), center), 1e-3f);
        EXPECT_EQ(building.GetScale(), Vector3(3, 1, 2));
    }
    // The row's model levels are 1, 5 and 10. Level 7 has passed two of them and gets the second
    // model, 10 already counts for the third, and 0 still gets the first.
    for (auto [level, model] : {std::pair(0, "1"), {7, "2"}, {10, "3"}}) {
        building.level = level;
        EXPECT_EQ(building.GetPrefabModeIdx(), model);
    }

    // Newer ones are not looked at.
    camp->set_a(0, 5);
    BinDatabase::AddTable("game_building_rpg", 0, table.SerializeAsString(), 3, 0);
    EXPECT_EQ(RTSBattleGameData::GetBuildingTypeByBuildingId(7), 8);
}

TEST_F(BattleData, LevelsAreReadAndWrittenAlike) {
    // Written without spaces and in the order the writer uses, because it is compared as text with
    // what is written back.
    const std::string level =
        R"({"terrainId":2,"levelId":1,"battleBuildingList":[{"id":9,"level":2,"posId":32016,"attack":1,)"
        R"("defence":2,"hp":3,"direction":2}],"battleTroopList":[{"id":1,"level":1,"posId":5005,)"
        R"("patrolRoutineId":0,"attack":5,"defence":1,"hp":10}],"patrolRoutineList":[{"points":[5005,6005]}],)"
        R"("dispatchAreaList":[{"id":3,"posId":1001,"direction":0}],)"
        R"("extraItemList":[{"id":4,"posId":2002,"angle":22.5}],"cameraEnterAnimId":3})";
    // A second level 1 follows with another terrain, and the first must win. The last level
    // carries an unknown key, which must not hinder reading.
    Levels("{\"battleLevelList\":[" + level + R"(,{"levelId":1,"terrainId":8},{"levelId":10101,"new":{}}]})");
    const auto first = RTSBattleUtil::ReadBattleLevel(1);
    ASSERT_NE(first, nullptr);
    EXPECT_EQ(engine::ToJson(*first), level);
    // There is no level 7 here, and level 10101 is given in its place.
    EXPECT_EQ(RTSBattleUtil::ReadBattleLevel(7)->levelId, 10101);
    // The area's position 1001 is column 1 and row 1, so its middle lies one and a half cells
    // along both axes.
    const float middle = RTSBattleUtil::GRID_LEN * 1.5f;
    EXPECT_EQ(first->dispatchAreaList[0].GetCenterPosition(), Vector3(middle, 0, middle));

    // The editor's files.
    std::filesystem::create_directories(m_folder / "app/AssetRes/UI/Scene/RTSBattle");
    // Set before the paths below are asked for, so that the editor's files land in the test's own
    // folder.
    engine::Device::Change([this](auto& facts) { facts.application_folder = m_folder / "app"; });
    std::filesystem::create_directories(RTSBattleUtil::LevelConfigPath());
    RTSBattleUtil::WriteBattleLevelConfig({{*first}});
    EXPECT_EQ(engine::ReadWholeFile(RTSBattleUtil::LevelConfigPath() + "/level_1.json"), level);
    std::string saved;
    RTSBattleUtil::SaveLevelConfigToAssetRes([&](const std::string& path) { saved = path; });
    // Three levels are expected, as many as the text loaded above held with its double id,
    // although only one was written in between.
    EXPECT_EQ(engine::FromJson<RTSBattleLevelConfig>(engine::ReadWholeFile(saved)).battleLevelList.size(),
              3u);
}

TEST_F(BattleData, BrokenLevelsAreNone) {
    // A list without level 1, a list that is a number, and text that is not JSON all end alike:
    // null and the same report.
    for (const char* text : {"{\"battleLevelList\": [{\"levelId\": 5}]}", "{\"battleLevelList\": 5}", "x"}) {
        const LogCapture log;
        Levels(text);
        EXPECT_EQ(RTSBattleUtil::ReadBattleLevel(1), nullptr);
        EXPECT_TRUE(log.Contains("there is no battle level 1")) << text;
    }
}

}  // namespace
}  // namespace game
