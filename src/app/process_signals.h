#pragma once

namespace game {

// The process's own signals as the game's events. Stopped from the terminal (Ctrl-Z), the game pauses first,
// and it goes on when the process continues. Asked to end (Ctrl-C, kill), it quits in order, with everything
// saved; if that takes too long, or after a crash, at least the terminal is as it was.
class ProcessSignals {
  public:
    static void Install();

  private:
    static void Turn();
};

}  // namespace game
