#pragma once

// What the parts of the resource manager tell each other at its start.
namespace game {

void AnswerAtlasRequests();

}  // namespace game
