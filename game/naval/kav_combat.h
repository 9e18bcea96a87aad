// Cannonballs and harpoons in flight, and the lines that tie ships together.
#pragma once

#include <limits>
#include <vector>

#include "engine/random.h"
#include "engine/signal.h"
#include "game/core/match_cues.h"
#include "game/naval/kav_ship.h"

namespace kav {

class Boarding;
class Sim;
class World;

enum class ProjectileKind { BALL, HARPOON };

struct Projectile {
  engine::Vec3 pos{0.0f}, vel{0.0f};
  ProjectileKind kind = ProjectileKind::BALL;
  int level = 1;
  int launcher = 0;       // harpoons
  double flown = 0.0;     // seconds for a ball, metres for a harpoon
  Ship* owner = nullptr;  // none once the owner is gone
  int id = 0;             // 16 bits, for the wire
};

struct HarpoonLine {
  Ship* attacker = nullptr;
  Ship* victim = nullptr;
  int level = 1, launcher = 0;
  double hp = 0.0, hp_max = 0.0;
  double length = 0.0;           // m
  double attached_at = 0.0;      // combat clock
  engine::Vec3 hit_local{0.0f};  // where it struck, in the victim's frame
};

// Two ships that at least one line ties.
struct LinePair {
  Ship* a = nullptr;
  Ship* b = nullptr;
  double sep = 0.0;  // the distance of the centres that the reel works toward
  double tension = 0.0;
  double reel = 0.0, reel_base = 0.0;
  bool fleeing = false;
  Ship* attacker = nullptr;  // of the oldest line
  Ship* victim = nullptr;
  double since = 0.0, stall_until = 0.0;
};

// How the lines stand for one ship.
struct LineStatus {
  int count = 0, lines_out = 0;
  double hp = 0.0, hp_max = 0.0;
  bool cutting = false, fleeing = false;
  double reel_speed = 0.0, gap = 0.0, stalled = 0.0;
  Ship* attacker = nullptr;
  double eta_board = engine::INF, eta_cut = engine::INF;
};

// What a server adds to absorb the delay between a captain's view and its own.
struct HarpoonTolerance {
  double degrees = 0.0, metres = 0.0;
};

class Combat {
 public:
  explicit Combat(engine::Random rng);
  void setup(Sim& sim, const World& world, const Models& models, Boarding& boarding, MatchCues& cues);

  void tick(double dt);
  double time() const;  // the combat clock

  // --- cannons -----------------------------------------------------------------------------------
  bool can_fire(const Ship& ship, Side side, const engine::Vec2& point) const;
  // How many cannons fire; 0 when refused. Without an aim error the ship's own counts.
  int fire_broadside(Ship& ship, Side side, const engine::Vec3& aim_point, Ship* target = nullptr,
                     std::optional<double> aim_error_deg = {});

  // --- harpoons ------------------------------------------------------------------------------------
  bool can_harpoon(const Ship& ship, const Ship& target, HarpoonTolerance tolerance = {}) const;
  bool fire_harpoon(Ship& ship, Ship& target, HarpoonTolerance tolerance = {});
  bool harpoon_ready(const Ship& ship) const;
  void set_cutting(Ship& ship, bool on);
  const std::vector<HarpoonLine>& lines() const;  // oldest first
  const std::vector<LinePair>& pairs() const;
  bool held(const Ship& ship) const;                              // by any line
  bool held_by_other(const Ship& ship, const Ship& other) const;  // by a line that isn't the other's
  bool linked(const Ship& a, const Ship& b) const;
  double hull_gap(const Ship& a, const Ship& b) const;
  LineStatus line_status(const Ship& ship) const;

  void remove_ship(Ship& ship);  // its lines and harpoons go, its balls fly on
  const std::vector<Projectile>& projectiles() const;

  struct Hit {
    Ship& target;
    Ship* attacker;  // none when it is gone
    double damage, shield, hull;
    engine::Vec3 pos;
    int projectile;
  };
  engine::Signal<const Hit&> ship_hit;
  engine::Signal<Ship&, Ship&> harpooned;  // victim, attacker; the line stands already
  engine::Signal<Ship&, Ship&> line_cut;   // victim, attacker
  engine::Signal<Ship&, Side, int> fired;  // a broadside, and how many shots
  engine::Signal<Ship&> harpoon_fired;
  engine::Signal<Ship&> harpoon_missed;
  engine::Signal<Ship&, Ship&> boarding_started;      // attacker, defender
  engine::Signal<Ship&, Ship&, double> reel_stalled;  // attacker, victim, seconds left
  engine::Signal<const Projectile&, SlotKey> projectile_spawned;
  engine::Signal<Ship&, Ship*, const engine::Vec3&> lobby_hit;  // a strike that does no damage
};

}  // namespace kav
