// Cannonballs and harpoons in flight, and what they meet.
//
// Knows ships only as things to strike: what a strike does is Combat's business. A step costs one query of the
// sim's grid for each projectile, and nothing when none flies.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "game/naval/kav_ship.h"

namespace kav {

class Sim;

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

// The end of a flight.
struct Landing {
  Projectile projectile;      // where it ended
  Ship* ship = nullptr;       // that it struck; none: it is lost in the sea
  engine::Vec3 normal{0.0f};  // out of the struck hull
};

class Projectiles {
 public:
  Projectiles();

  const std::vector<Projectile>& flying() const { return _flying; }  // oldest first
  unsigned launchers_in_use(const Ship& owner) const;                // a bit for each with a harpoon in flight

  const Projectile& launch(Projectile projectile);  // under the next id
  // One step for all. What landed has left the list; the result is good until the next call. Without a sim they meet
  // nothing but the sea: on a replica, whose server tells what they strike.
  std::span<const Landing> fly(double dt, const Sim* sim);
  void remove_owner(const Ship& owner);  // its harpoons go, its balls fly on

  // --- on a replica
  const Projectile* net_launch(const Projectile& projectile);  // under its own id; nothing when it flies already
  std::optional<Projectile> take(int id);
  void remove_harpoon(const Ship& owner, int launcher);

 private:
  std::optional<Landing> strike(const Projectile& projectile, const engine::Vec3& from, const Sim& sim);

  std::vector<Projectile> _flying;
  std::vector<Landing> _landed;
  std::vector<Ship*> _near;
  int _next_id = 0;
};

}  // namespace kav
