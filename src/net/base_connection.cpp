/*
 * Turns a connection kind into its short name; unlisted values fall past the switch.
 */
#include "net/base_connection.h"

namespace game {

const char* NameOf(EConnType type) {
    switch (type) {
        case EConnType::TCP:
            return "TCP";
        case EConnType::UDP:
            return "UDP";
        case EConnType::KCP:
            return "KCP";
    }
    return "";
}

}  // namespace game
