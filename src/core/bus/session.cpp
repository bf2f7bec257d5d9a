#include "core/bus/session.h"

namespace game {

std::vector<Session::Part*>& Session::Parts() {
    static auto* parts = new std::vector<Part*>;  // in the order of their making
    return *parts;
}

void Session::Keep(Part& part) {
    Parts().push_back(&part);
}

void Session::End() {
    while (!Parts().empty()) {
        Part* newest = Parts().back();
        Parts().pop_back();
        newest->Drop();
    }
}

}  // namespace game
