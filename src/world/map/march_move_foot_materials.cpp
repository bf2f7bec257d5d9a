/*
 * Picks a shared footprint material from the list of the current instance.
 */
#include "world/map/march_move_foot_materials.h"

namespace game {

engine::Material* MarchMoveFootMaterials::GetMoveFootMaterial(bool single, int speed, int fade_dir) {
    if (!Instance || (speed != -1 && speed != -3) || (!single && fade_dir != 0 && fade_dir != 1))
        return nullptr;
    // Single strips use 0 and 1, whatever the fade direction. Direction 1 at speed -3 gives 2 + 2
    // + 1 = 5.
    size_t index = (single ? 0 : 2 + 2 * static_cast<size_t>(fade_dir)) + (speed == -3);
    return index < Instance->Materials.size() ? Instance->Materials[index].Get() : nullptr;
}

}  // namespace game
