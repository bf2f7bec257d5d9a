/*
 * Decodes the battle's protobuf tables on demand and keeps them, with an index by id for buildings
 * and troops, in variables that last as long as the process. A getter first tries to fill its
 * slot, which costs next to nothing once the table is there and is tried again at each call while
 * it isn't. The indexes point into the rows of the kept tables, so a table must not be replaced or
 * changed while its index lives. Building attributes are then read by their position in the row's
 * list.
 */
#include "battle/data/rts_battle_game_data.h"

#include <set>

#include "battle/control/battle_scene_mgr.h"
#include "core/bus/bin_database.h"
#include "core/files/file_util.h"
#include "core/logs/debuger.h"
#include "platform/engine/scene_object.h"
#include "platform/system/device.h"
#include "platform/system/error.h"

namespace game {

using Data = RTSBattleGameData;

namespace {

std::unique_ptr<game_main::game_building_rpg> s_building_rpg;
std::unique_ptr<game_main::game_troop_rpg> s_troop_rpg;
std::unique_ptr<game_main::game_battle_const> s_battle_const;
// The indexes own no rows. They stand below the tables, so they are also destroyed before them.
std::unique_ptr<Data::Index<Data::BuildingRow>> s_building_rows;
std::unique_ptr<Data::Index<Data::TroopRow>> s_troop_rows;
std::set<std::string> s_reported;  // tables that were asked for and not there

// The table is tested before the index is made: an index built without rows would count as done
// and stay empty for good.
template <class Table, class Row>
const Row* FindRow(const Table* table, std::unique_ptr<Data::Index<Row>>& index, int id) {
    if (!table) return nullptr;
    Data::InitDictionary(index, table->list());
    const auto row = index->find(id);
    return row == index->end() ? nullptr : row->second;
}

// An unknown building and a list that is too short both give 0, so callers can't tell them apart.
int32_t BuildingAttribute(int id, int position) {
    const Data::BuildingRow* row = Data::GetBuildingRPGById(id);
    return row ? Data::At(row->a(), position) : 0;
}

}  // namespace

bool Data::Decode(const std::string& name, google::protobuf::MessageLite& table) {
    if (BattleSceneMgr::IsSimulator) {
        const auto bytes = CFileUtil::LoadFileBytes(engine::Device::Facts()->application_folder +
                                                    "/ResourceDev/TestData/ByteData/" + name + ".bytes");
        if (!bytes) return false;
        if (table.ParseFromString(*bytes)) return true;
    } else {
        const std::string& bytes = Database::GetTable(name, true).m_data;
        if (bytes.empty()) {
            // The getters come back here at each call while the table is missing; the set keeps
            // that to one message for each name.
            if (s_reported.insert(name).second) Debuger::LogError("the server has sent no table " + name);
            return false;
        }
        const bool decoded = table.ParseFromString(bytes);
        // Comes after parsing, as bytes may refer to the very data that is dropped here.
        Database::DropData(name);
        if (decoded) return true;
    }
    Debuger::LogError("parse game card data failed:" + name + " is no such table");
    return false;
}

void Data::WarnRepeated(int id) {
    Debuger::LogError("a battle table has two rows with the id " + std::to_string(id));
}

// A field that exists but isn't set gives its default value and raises nothing.
int32_t Data::GetIntProperty(const google::protobuf::Message& row, const std::string& property) {
    const auto* field = row.GetDescriptor()->FindFieldByName(property);
    if (!field) throw engine::ArgumentError(row.GetTypeName() + " has no property " + property);
    // Reflection's GetInt32 is meant for single int32 fields alone, so lists and other types are
    // turned away first.
    if (field->cpp_type() != google::protobuf::FieldDescriptor::CPPTYPE_INT32 || field->is_repeated())
        throw engine::InvalidCastError(row.GetTypeName() + "." + property + " is no whole number");
    return row.GetReflection()->GetInt32(row, field);
}

const game_main::game_building_rpg* Data::GetBuildingRPG() {
    InitPBTable("game_building_rpg", s_building_rpg);
    return s_building_rpg.get();
}

const game_main::game_troop_rpg* Data::GetTroopRPG() {
    InitPBTable("game_troop_rpg", s_troop_rpg);
    return s_troop_rpg.get();
}

const game_main::game_battle_const* Data::GetBattleConst() {
    InitPBTable("game_battle_const", s_battle_const);
    return s_battle_const.get();
}

const Data::BuildingRow* Data::GetBuildingRPGById(int id) {
    return FindRow(GetBuildingRPG(), s_building_rows, id);
}

const Data::TroopRow* Data::GetTroopRPGById(int id) {
    return FindRow(GetTroopRPG(), s_troop_rows, id);
}

int Data::GetBuildingTypeByBuildingId(int id) {
    return BuildingAttribute(id, 0);
}

// A known row whose list is too short gives a size of 0, not the 1 x 1 of an unknown building.
engine::Vector2 Data::GetBuildingSizeByBuildingId(int id) {
    const BuildingRow* row = GetBuildingRPGById(id);
    if (!row) return {1, 1};
    return {static_cast<float>(At(row->a(), 3)), static_cast<float>(At(row->a(), 4))};
}

// Exactly 1 means yes; an unknown building counts as no.
bool Data::IsBuildingBaseNeedHide(int id) {
    return BuildingAttribute(id, 13) == 1;
}

EnumAICharacterType Data::GetTroopTypeByCommanderType(EnumCommanderType type) {
    return type == EnumCommanderType::Rider ? EnumAICharacterType::Rider : EnumAICharacterType::Solider;
}

// The id plays no part: each commander starts from the same numbers. They are found by position,
// so their order matters.
Data::FakeRpg Data::GetTroopFakeRPGById(int) {
    return {
        .a = {0, 8000, 0, 90000, 8000, 40000, 140000, 420000, 1, 3, 15, 3000, 3, 0, 0, 3},
        .troop_counter = {10000, 5000, 20000, 10000},
        .building_counter = {10000, 5000, 20000, 20000},
    };
}

}  // namespace game
