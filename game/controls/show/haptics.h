// What the player feels in his hands: a phone that trembles, or a gamepad.
//
// Of two things at once he feels the one that matters more. Nothing reaches him when somebody else sails his ship, nor
// once it is lost.
#pragma once

#include "engine/platform.h"
#include "game/controls/show/kav_input.h"
#include "game/controls/show/touch_settings.h"

namespace kav {

enum class Buzz {
  TAP,
  SAIL,    // the lever passes a notch
  ASTERN,  // and goes past STOP
  LOCK,
  UNLOCK,
  REFUSED,
  BROADSIDE,
  HARPOON,
  OUR_HIT,
  HIT_TAKEN,
  COLLISION,
  HARPOONED,
  FREE,  // of the last line
  BOARDING,
  BOARDING_WON,
  BOARDING_LOST,
  SANK_SHIP,
  LEVEL_UP,
  UPGRADE,
  STORM,
  TICK,    // of a harbour's countdown
  LAUNCH,  // out of it: nothing is stronger
};

// His device, as long as the game runs.
class Buzzer {
 public:
  explicit Buzzer(engine::Platform& platform) : _platform(platform) {}

  TouchSettings::Haptics strength = TouchSettings::Haptics::OFF;  // as it has to be while he doesn't hold it

  void play(Buzz buzz, double heft = 0.0);  // of a hit: 0 a scratch, 1 a heavy one
  void frame(double dt);                    // real seconds

 private:
  engine::Platform& _platform;
  struct Pulse {
    double at, ms, strength;
  };
  engine::FixedList<Pulse, 3> _pulses;  // still to come, the next one first
  double _now = 0.0;                    // seconds
  double _last_at = -engine::INF;
  int _last_rank = 0;
};

// What it tells him of a match.
class Haptics : public engine::Listener {
 public:
  Haptics(Buzzer& buzzer, const Match& match);
  void listen(MatchEvents& events, Input& input, Camera& camera);

  void play(Buzz buzz, double heft = 0.0);
  void frame(double dt);

 private:
  bool is_mine(const Ship* ship) const { return ship == &_player; }
  void on_hit(const Hit& hit);

  Buzzer& _buzzer;
  const Match& _match;
  const Ship& _player;

  double _now = 0.0;  // seconds
  double _blow_at = -engine::INF;
  engine::FixedList<double, 4> _hits;  // when his shots struck, in the last second
  bool _held = false, _in_storm = false;
};

}  // namespace kav
