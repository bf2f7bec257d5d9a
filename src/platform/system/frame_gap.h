#pragma once

namespace engine {

// Frame times go on from here: what passed since the last frame, while the process stood still, counts for
// none.
void SkipFrameGap();

}  // namespace engine
