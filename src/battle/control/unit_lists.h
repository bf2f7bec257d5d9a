#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <vector>

#include "platform/engine/reference.h"

namespace game {

class AICharacterBase;
enum class EnumAICharacterType : int32_t;

// Units may die, leave their list or be destroyed in any call that reaches them: a loop that calls units
// walks a copy of their list.
template <class Unit>
using UnitList = std::vector<engine::Ref<Unit>>;
using TypeSet = std::set<EnumAICharacterType>;
using UnitsByRange = std::map<int, UnitList<AICharacterBase>>;  // by attack range
using UnitsByType = std::map<EnumAICharacterType, UnitList<AICharacterBase>>;

}  // namespace game
