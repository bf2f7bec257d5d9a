#pragma once

#include <string>
#include <vector>

#include "platform/engine/component.h"
#include "resources/download_waits.h"

namespace game {

// Carries the loads of all pools on, frame by frame.
class DynamicLoadHelp : public engine::Component {
  public:
    // Forgets what waits. Then the helper takes its turns.
    static void Init();

    static void DownLoadPrefabPath(const std::string& package, const std::string& file,
                                   DownloadWaits::Callback callback);
    static void AddUnloadIcon(const std::string& icon);

    void Update() override;
};

}  // namespace game
