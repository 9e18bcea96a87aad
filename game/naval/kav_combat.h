// Cannons and harpoons: who may fire at what, what the shots do, and how harpoon lines lead to boarding.
//
// Stepped after the ships have moved and before deck battles. Shots in flight and lines between ships are
// classes of their own; this one applies the rules to them and tells the rest of the match.
#pragma once

#include <optional>
#include <vector>

#include "engine/random.h"
#include "game/naval/harpoon_lines.h"
#include "game/naval/kav_ship.h"
#include "game/naval/projectiles.h"
#include "game/rules/match_events.h"

namespace kav {

class Boarding;
class Sim;

// What a server adds to absorb the delay between a captain's view and its own.
struct HarpoonTolerance {
  double degrees = 0.0, metres = 0.0;
};

// A cannon's slot as a number for the wire: its index, and 16 more for starboard.
int slot_code(SlotKey cannon);

class Combat : public engine::Listener {
 public:
  Combat(Sim& sim, HarpoonLines& lines, Boarding& boarding, const Models& models, MatchEvents& events,
         engine::Random rng);

  void tick(double dt);

  // --- cannons -----------------------------------------------------------------------------------
  bool can_fire(const Ship& ship, Side side, const engine::Vec2& point) const;
  // How many cannons fire; 0 when refused. Without an aim error that of the ship's bot counts.
  int fire_broadside(Ship& ship, Side side, const engine::Vec3& aim_point, Ship* target = nullptr,
                     std::optional<double> aim_error_deg = {});
  // For a lesson, which knows beforehand what comes of a shot: the flash and thunder of one gun without a ball, and a
  // ball's blow without a shot.
  void fire_blank(Ship& ship, Side side);
  void hit(Ship& target, Ship& attacker, double damage);
  const std::vector<Projectile>& projectiles() const { return _projectiles.flying(); }

  // --- harpoons ------------------------------------------------------------------------------------
  bool can_harpoon(const Ship& ship, const Ship& target, HarpoonTolerance tolerance = {}) const;
  bool fire_harpoon(Ship& ship, Ship& target, HarpoonTolerance tolerance = {});
  bool harpoon_ready(const Ship& ship) const;  // whatever the target
  void set_cutting(Ship& ship, bool on);       // only a ship that is held can cut

  const std::vector<HarpoonLine>& lines() const { return _lines.lines(); }  // oldest first
  const std::vector<LinePair>& pairs() const { return _lines.pairs(); }
  bool held(const Ship& ship) const { return _lines.held(ship); }  // by any line
  bool held_by(const Ship& ship, const Ship& attacker) const { return _lines.held_by(ship, attacker); }
  // By a line that isn't the other's.
  bool held_by_other(const Ship& ship, const Ship& other) const { return _lines.held_by_other(ship, other); }
  bool linked(const Ship& a, const Ship& b) const { return _lines.linked(a, b); }
  LineStatus line_status(const Ship& ship) const;
  bool hold(Ship& ship, Ship& victim, double line_hp);  // by a line that neither reels nor leads to a boarding
  void release(const Ship& ship);                       // from all lines on it and of it, which nobody has cut

  // --- on a replica: what its server tells, and shots that fly on meanwhile (kav_combat_replica.cpp)
  void replica_tick(double dt);
  void net_spawn(SlotKey slot, const Projectile& projectile);
  void net_hit(Hit hit);        // of a projectile with that id, if one flies
  void net_lobby_hit(Hit hit);  // of the attacker's ball that is nearest
  void net_attach(const HarpoonLine& line);
  void net_cut_line(Ship& victim, Ship& attacker);
  void net_start_boarding(Ship& attacker, Ship& defender);
  void net_set_lines(std::span<const HarpoonLine> lines, std::span<const LinePair> pairs);

 private:
  // One cannon of a broadside, waiting for its turn.
  struct QueuedShot {
    double at = 0.0;  // match seconds
    Ship* ship = nullptr;
    Side side = Side::PORT;
    std::size_t cannon = 0;
    engine::Vec3 aim{0.0f};
    Ship* target = nullptr;
    double aim_error_deg = 0.0;
  };

  void fire_due_shots();
  void fire_cannon(const QueuedShot& shot);
  engine::Vec3 cannon_direction(const QueuedShot& shot, const engine::Vec3& muzzle);
  int launcher_for(const Ship& ship, const Ship& target, HarpoonTolerance tolerance) const;  // −1: none
  int free_launcher(const Ship& ship) const;                                                 // −1: none

  void land(const Landing& landing);
  void ball_strikes(const Landing& landing);
  void strike(Hit hit);
  void harpoon_strikes(const Landing& landing);
  void harpoon_misses(const Projectile& harpoon);
  void tell_bite(const Harpooned& news);

  void step_lines(double dt);
  void start_boarding(Ship& attacker, Ship& defender);
  // The lines, harpoons and queued shots of a lost ship go with it, its balls fly on.
  void on_eliminated(const Elimination& news);

  Sim& _sim;
  HarpoonLines& _lines;
  Boarding& _boarding;
  const Models& _models;
  MatchEvents& _events;
  engine::Random _rng;
  std::vector<QueuedShot> _queued;
  Projectiles _projectiles;
};

}  // namespace kav
