#pragma once

// What the parts of the resource manager tell each other at its start.
namespace game {

void ClearAtlases();
void AnswerAtlasRequests();
void ClearPreDownload();

}  // namespace game
