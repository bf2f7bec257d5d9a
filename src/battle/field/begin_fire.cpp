/*
 * Shows the fire on 1 and hides it on 0; another value changes nothing.
 */
#include "battle/field/begin_fire.h"

namespace game {

void BeginFire::Fire(int32_t value) {
    if (value != 0 && value != 1) return;
    gb = gbname;
    if (gbname) gbname->SetActive(value == 1);
}

}  // namespace game
