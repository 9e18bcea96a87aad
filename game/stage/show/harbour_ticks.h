// The last seconds of a harbour's countdown, and its launch, as the captains hear and feel them.
#pragma once

#include "game/controls/show/haptics.h"
#include "game/online/online_status.h"
#include "game/presentation/show/kav_audio.h"

namespace kav {

class HarbourTicks {
 public:
  HarbourTicks(Audio& audio, Buzzer& buzzer) : _audio(audio), _buzzer(buzzer) {}
  void frame(const OnlineStatus& status);

 private:
  void tick(int seconds_left);

  Audio& _audio;
  Buzzer& _buzzer;
  OnlineState _state = OnlineState::TITLE;  // when it looked last
  std::optional<int> _second;               // and how many were left; none: nobody counted down
};

}  // namespace kav
