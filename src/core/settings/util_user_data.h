#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/bus/session.h"

namespace game {

// Who plays now, and where. The scripts fill it in; requests, logs and settings read it. Nothing of it is
// stored. The place and the alliance belong to the session; the player stays the same over a reload.
class UtilUserData {
  public:
    // The place and the alliance are unknown again.
    static void Init();

    static void SwitchServer(int32_t id) { m_current_server = id; }
    static int32_t GetServerId() { return m_current_server; }
    static void SwitchKindom(int32_t id) { m_current_kindom = id; }
    static int32_t GetKindomId() { return m_current_kindom; }
    static void SetAllianceId(int32_t aid) { m_aid = aid; }
    static int32_t GetAllianceId() { return m_aid; }
    static void SetCurScene(int32_t scene) { m_cur_scene = scene; }
    static int32_t GetCurScene() { return m_cur_scene; }
    static void SetAd(bool has_ad) { m_has_ad = has_ad; }
    static bool HasAd() { return m_has_ad; }

    static void SetUserId(int32_t uid) { m_uid = uid; }
    // Before the first login of this run, the user of the last run.
    static int32_t GetUserId();

    static inline std::string ip;         // the client's public address
    static inline std::string placement;  // the advertisement that brought the player
    static inline bool can_init_audience_network = true;
    static inline bool can_init_google_ad = true;
    static inline SessionVariable<int64_t> LoginTime{0};  // as the server's first response gave it
    static inline int64_t RaidId = 0;
    static inline std::optional<std::string> ChatScene;
    static inline SessionVariable<std::optional<std::string>> ExtraInfo{{}};
    static inline std::optional<std::string> SoctetIp;

  private:
    static inline SessionVariable<int32_t> m_current_server{-1};
    static inline SessionVariable<int32_t> m_current_kindom{-1};
    static inline int32_t m_cur_scene = 0;
    static inline SessionVariable<int32_t> m_aid{0};
    static inline int32_t m_uid = 0;
    static inline bool m_has_ad = false;
};

}  // namespace game
