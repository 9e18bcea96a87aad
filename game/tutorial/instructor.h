// The instructor's helm. He sails beside the player, waits at a place, or lies still.
#pragma once

#include "game/match/match.h"
#include "game/tutorial/open_water.h"

namespace kav {

// From where somebody looks on the sea, and which way.
struct Outlook {
  engine::Vec2 from{0.0f}, way{0.0f, 1.0f};
};

class Instructor {
 public:
  Instructor(Match& match, const OpenWater& water);

  void escort() { _task = Task::ESCORT; }
  void wait_at(const engine::Vec2& pos, const engine::Vec2& heading);
  void lie_alongside(double distance);  // of the player, on the side where he is
  void stop() { _task = Task::STOP; }

  void rejoin();                                          // beside the player, at once
  void rejoin_at(double to_starboard, double astern);     // or there, if there is room
  void tick(const std::optional<Outlook>& player_looks);  // none: along his bow

  double distance() const { return engine::distance(ship.pos2(), _player.pos2()); }
  Side facing_side() const;  // of his ship, toward the player

  Ship& ship;

 private:
  enum class Task { ESCORT, WAIT, STOP };

  engine::Vec2 escort_spot() const;
  bool is_left_behind(const std::optional<Outlook>& player_looks) const;
  void sail();
  int throttle_toward(const engine::Vec2& way, double distance) const;
  engine::Vec2 around_islands(const engine::Vec2& way) const;

  const OpenWater& _water;
  const World& _world;
  const Combat& _combat;
  const Ship& _player;
  Task _task = Task::ESCORT;
  engine::Vec2 _place{0.0f}, _heading{0.0f, 1.0f};  // where he waits
};

}  // namespace kav
