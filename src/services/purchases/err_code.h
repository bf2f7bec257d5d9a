#pragma once

#include <cstdint>

namespace game {

// The client's own error codes; scripts and error texts know these numbers. They are the same for every
// store.
enum class ERR_CODE : int32_t {
    SUCCESS = 0,
    NET_ERROR = 10000,
    DISK_OVERLOAD = 10096,
    APPLE_NOT_INIT = 10102,         // no product list
    APPLE_PURCHASE_FAIL = 10104,    // refused by the store
    SERVER_PURCHASE_FAIL = 10105,   // under way, or not granted
    APPLE_PURCHASE_CANCEL = 10110,  // by the player
    EXIST_UNFINISHED_PURCHASE = 20719,
    EMAIL_FORMAT_ERR = 40015,
    PASSWORD_FORMAT_ERR = 40018,
};

}  // namespace game
