/*
 * Turns the recorded begin and end of a load into whole milliseconds, dropping fractions; an end
 * before the begin means still loading.
 */
#include "services/stat_model.h"

#include "platform/system/clock.h"

namespace game {

int32_t StatModel::GetLoadTotalTime() {
    const float now = static_cast<float>(engine::Time::RealSinceStart());
    const float end = m_end_time < m_begin_time ? now : m_end_time;
    const float seconds = m_is_valid_load ? end - m_begin_time : m_begin_time - m_end_time;
    return static_cast<int32_t>(seconds * 1000);
}

}  // namespace game
