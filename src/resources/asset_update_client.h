#pragma once

#include <cstdint>
#include <vector>

#include "platform/system/error.h"
#include "resources/asset_download_manager.h"

namespace game {

class SaveStopped : public engine::Error {
  public:
    SaveStopped() : Error(engine::ErrorKind::General, "the save thread ends") {}
};

// What became of one asset on the save thread.
struct DownloadedAssetInfo {
    AssetRecord m_asset_info;
    bool m_is_local = false;  // came out of a package or the application, not by a download of its own
    int64_t m_cost_time = 0;  // milliseconds from the start of its transfer until it was taken up
};

// The save thread: it checks what has been downloaded, puts it into place and writes the manifests, so that
// none of this costs the main thread a frame.
class AssetUpdateClient {
  public:
    static void Init();
    // Ends the thread, also in the middle of a package. What had not been put into place is fetched again.
    static void UnInit();

    static void AddDownloadedList(const std::vector<Transfer>& transfers);
    // There are manifests to write.
    static void WakeUp();

    static void SetSaveDiskCout(int32_t count);
    // More than four transfers are being put into place.
    static bool IsIOBusy();

    // Long work on the save thread asks this between its pieces. Raises SaveStopped when it is to end.
    static void CheckStop();
};

}  // namespace game
