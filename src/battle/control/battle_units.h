#pragma once

// All kinds of units.
#include "battle/reserve/ai_character_building.h"
#include "battle/reserve/ai_character_bush.h"
#include "battle/reserve/ai_character_land_mine.h"
#include "battle/reserve/ai_character_oil_drum.h"
#include "battle/reserve/ai_character_tower.h"
#include "battle/reserve/ai_character_wall.h"
#include "battle/units/ai_character_rider.h"
#include "battle/units/ai_character_solider.h"
#include "battle/units/ai_character_troop.h"
#include "platform/engine/scene_object.h"
