#pragma once

namespace game {

// The numbers stand in tables, messages and scripts.

// From Solider to ArmoredVehicle a troop, from Tower to LandMine a structure. 0 is the decoy of a taunt.
enum class EnumAICharacterType {
    Solider = 1,
    Rider = 2,
    Tank = 3,
    Plane = 4,
    Rocket = 5,
    ArmoredVehicle = 6,
    TroopEnd = 7,
    Tower = 8,
    Building = 9,
    Barrier = 10,
    Wall = 11,
    OilDrum = 12,
    Bush = 13,
    LandMine = 14,
};

enum class EnumAICharacterState {
    Idle = 0,
    Gather = 1,
    Patrol = 2,
    Move = 3,
    Attack = 4,
    Retreat = 5,
    Stop = 6,
    Win = 7,
    Die = 8,
};

enum class EnumCommanderType { Fighter = 0, Ranger = 1, Rider = 2 };
enum class EnumDamageType { Single = 0, Range = 1 };
enum class EnumAttackType { None = 0, Bullet = 1, Cannon = 2, Laser = 3 };
enum class EnumOnattackType { Metal = 1, Soil = 2, Human = 3 };  // what a hit meets
enum class EnumSoliderTinyAdjustPos { NonAdjust = 0, Left = 1, Right = 2, Forward = 3, Backward = 4 };
enum class EnumMoveMode { Straight = 0, Curve = 1 };

// The building ids with rules of their own.
enum class EnumAIBuildingType {
    Warehouse = 2,
    Camp = 4,
    SoliderTower = 8,
    TankTower = 9,
    PlaneTower = 10,
    GeneralTower1 = 11,
    Bush1 = 19,
    Tree1 = 21,
    Bush2 = 22,
    Tree2 = 24,
    GeneralTower2 = 25,
    GeneralTower3 = 26,
    Tree3 = 27,
    Bush4 = 28,
    Tree4 = 30,
    Bush5 = 31,
    Tree5 = 33,
};

}  // namespace game
