#pragma once

namespace game {

// Sends a request every `interval` seconds while its channel is connected.
class NetSocketHeartbeat {
  public:
    static constexpr double kInterval = 40;
    // So long ago that the next check sends.
    static constexpr double kNever = -2147483648.0;

    virtual ~NetSocketHeartbeat() = default;

    void Init(double interval);
    void UpdateLastSendTime(double seconds) { m_last_send_time = seconds; }
    virtual void CheckSendHeartBeat(double now);

    bool CanSend = false;

  protected:
    bool IsDue(double now);

  private:
    double m_interval = kInterval;
    double m_last_send_time = kNever;
};

class NetSocketPushHeartbeat : public NetSocketHeartbeat {
  public:
    void CheckSendHeartBeat(double now) override;
};

}  // namespace game
