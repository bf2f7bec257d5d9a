#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "resources/res_mgr.h"

namespace game {

// The ticket of a load whose handler can be taken back. The load itself goes on and fills the pool.
class ResMgr::SafeLoadParam {
  public:
    enum class SafeLoadStatus : int32_t { Loading = 0, Interrupted = 1, Finished = 2, Failed = 3 };

    SafeLoadParam(std::string_view type, std::string_view path, ObjectHandler handler);
    ~SafeLoadParam() { SetStatus(SafeLoadStatus::Interrupted); }
    SafeLoadParam(const SafeLoadParam&) = delete;
    SafeLoadParam& operator=(const SafeLoadParam&) = delete;

    // Each has an effect only while the load is on its way.
    void Finish(engine::Object* object);
    void Cancel() { SetStatus(SafeLoadStatus::Interrupted); }

    bool IsDone() const { return m_status == SafeLoadStatus::Finished; }
    SafeLoadStatus Status() const { return m_status; }
    int32_t Sequence() const { return m_seq; }  // one more for each ticket

    // All that are on their way to one asset.
    static void CancelAll(std::string_view type, std::string_view path);

  private:
    void SetStatus(SafeLoadStatus status);

    int32_t m_seq;
    std::string m_type;
    std::string m_path;
    ObjectHandler m_handler;
    SafeLoadStatus m_status = SafeLoadStatus::Loading;
};

}  // namespace game
