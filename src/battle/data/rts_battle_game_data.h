#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "battle/units/unit_kinds.h"
#include "game_main.pb.h"
#include "platform/engine/math.h"

namespace game {

// The battle's tables, as the game server sends them. Each is decoded when first asked for, once in the
// life of the process: a reload of the client, or a newer table, changes nothing.
class RTSBattleGameData {
  public:
    using BuildingRow = game_main::game_building_rpg::BuildingRPG;
    using TroopRow = game_main::game_troop_rpg::TroopRPG;
    template <class Row>
    using Index = std::map<int32_t, const Row*>;

    // The stats that every commander is built from. Its lists have the meaning of a troop row's.
    struct FakeRpg {
        std::vector<int32_t> a;
        std::vector<int32_t> troop_counter;
        std::vector<int32_t> building_counter;
    };

    // None while the server has not sent the table, or something else.
    static const game_main::game_building_rpg* GetBuildingRPG();
    static const game_main::game_troop_rpg* GetTroopRPG();
    static const game_main::game_battle_const* GetBattleConst();
    static const BuildingRow* GetBuildingRPGById(int id);
    static const TroopRow* GetTroopRPGById(int id);

    static int GetBuildingTypeByBuildingId(int id);              // 0 for no such building
    static engine::Vector2 GetBuildingSizeByBuildingId(int id);  // cells; 1 x 1 for no such building
    static bool IsBuildingBaseNeedHide(int id);
    static EnumAICharacterType GetTroopTypeByTroopId(int id) { return EnumAICharacterType::Rider; }
    static EnumAICharacterType GetTroopTypeByCommanderType(EnumCommanderType type);
    static int GetSendTroopMaxNumById(int id) { return 100; }
    static FakeRpg GetTroopFakeRPGById(int id);

    // Fills an empty slot with the table of that name.
    template <class Table>
    static void InitPBTable(const std::string& name, std::unique_ptr<Table>& slot) {
        if (slot) return;
        auto table = std::make_unique<Table>();
        if (Decode(name, *table)) slot = std::move(table);
    }
    // Among rows with the same id the last one counts.
    template <class Rows, class Row>
    static void InitDictionary(std::unique_ptr<Index<Row>>& index, const Rows& rows) {
        if (index) return;
        index = std::make_unique<Index<Row>>();
        for (const Row& row : rows) {
            const int32_t id = GetIntProperty(row, "id");
            if (!index->insert_or_assign(id, &row).second) WarnRepeated(id);
        }
    }
    // Raises an error when the row has no such property, or one of another kind.
    static int32_t GetIntProperty(const google::protobuf::Message& row, const std::string& property);

    // Position in a row's list; 0 beyond its end.
    static int32_t At(const google::protobuf::RepeatedField<int32_t>& list, int position) {
        return position >= 0 && position < list.size() ? list.Get(position) : 0;
    }

  private:
    static bool Decode(const std::string& name, google::protobuf::MessageLite& table);
    static void WarnRepeated(int id);
};

}  // namespace game
