// The last seconds of a harbour's countdown, and its launch, as the captains hear them.
#pragma once

#include "game/online/online_status.h"
#include "game/presentation/show/kav_audio.h"

namespace kav {

class HarbourTicks {
 public:
  explicit HarbourTicks(Audio& audio) : _audio(audio) {}
  void frame(const OnlineStatus& status);
  engine::Signal<> ticked, launched;

 private:
  void tick(int seconds_left);

  Audio& _audio;
  OnlineState _state = OnlineState::TITLE;  // when it looked last
  std::optional<int> _second;               // and how many were left; none: nobody counted down
};

}  // namespace kav
