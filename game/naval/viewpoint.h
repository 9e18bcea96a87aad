// From where the match is seen: the ship that is followed, what it has spotted and may look at.
#pragma once

#include <vector>

#include "engine/signal.h"
#include "game/naval/kav_ship.h"

namespace kav {

class Sim;

class Viewpoint {
 public:
  explicit Viewpoint(const Sim& sim);

  // The player's ship while it floats, then its killer, then whoever has sunk most.
  Ship* focus_ship() const { return _focus; }
  const engine::Vec2& focus_pos() const { return _focus_pos; }
  void update();
  void follow(Ship& ship);        // at once, and heard by focus_changed
  void set_spectate(Ship& ship);  // ignored while the player floats

  bool mark_spotted(Ship& ship);
  bool can_inspect(const Ship& viewer, const Ship& target) const;
  bool is_marked(const Ship& ship) const;   // since it was spotted through a spyglass
  bool is_spotted(const Ship& ship) const;  // marked, or near; in a harbour everybody, so that friends find each other
  void spotted_ships(std::vector<Ship*>& out) const;
  void nameplate_ships(std::vector<Ship*>& out) const;
  bool in_storm() const;
  double minimap_radius() const;
  double nameplate_radius() const;

  engine::Signal<Ship&> focus_changed;

 private:
  Ship* pick() const;

  const Sim& _sim;
  Ship* _focus;
  engine::Vec2 _focus_pos;
  std::vector<double> _spotted_until;  // match seconds, by ship id
};

}  // namespace kav
