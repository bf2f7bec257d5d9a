/*
 * Sorts the names of the scene's panels by whether they are running. Nothing is kept between
 * calls, and panels of the same name each give an entry.
 */
#include "platform/toolkit/draw_calls.h"

#include "platform/engine/scene.h"
#include "platform/toolkit/ui_panel.h"

namespace engine {
namespace {

std::vector<std::string> Names(bool running) {
    std::vector<std::string> names;
    for (const UIPanel* panel : Scene::All<UIPanel>(true))
        if (panel->IsRunning() == running) names.push_back(panel->Name());
    return names;
}

}  // namespace

std::vector<std::string> DrawCalls::Active() {
    return Names(true);
}

std::vector<std::string> DrawCalls::Inactive() {
    return Names(false);
}

}  // namespace engine
