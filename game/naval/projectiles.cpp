#include "game/naval/projectiles.h"

#include "game/naval/kav_sim.h"
#include "game/rules/kav_rules.h"

namespace kav {

using engine::Vec2;
using engine::Vec3;

namespace {

constexpr double SEA_Y = 0.0;
constexpr double HIT_LOW = -1.4;  // m; a ball still strikes the hull just below the waterline
constexpr double HIT_HIGH = 4.2;  // m, and more for each level of the ship
constexpr double HIT_HIGH_PER_LEVEL = 0.8;
constexpr double SHIP_REACH = 40.0;        // m from a ship's centre that its hull can't exceed
constexpr double BALL_MAX_AGE = 9.0;       // s, then it is simply gone; no aimed ball stays up for so long
constexpr double HARPOON_OVERSHOOT = 1.4;  // a harpoon flies this many times its range
constexpr float NORMAL_RISE = 0.35f;

// Where on the way from a to b (0 to 1) a circle is entered.
std::optional<double> entry(const Vec2& a, const Vec2& b, const Vec2& center, double r) {
  const Vec2 way = b - a, out = a - center;
  const double c = engine::length_squared(out) - r * r;
  if (c <= 0.0) return 0.0;
  const double len2 = engine::length_squared(way);
  const double half_b = glm::dot(out, way);
  const double disc = half_b * half_b - len2 * c;
  if (len2 < 1e-9 || disc < 0.0) return std::nullopt;
  const double t = (-half_b - std::sqrt(disc)) / len2;
  return t >= 0.0 && t <= 1.0 ? std::optional(t) : std::nullopt;
}

bool in_reach_of_hull(const Ship& ship, double height) {
  return height >= HIT_LOW && height <= HIT_HIGH + HIT_HIGH_PER_LEVEL * ship.level();
}

Vec3 normal_at(const Vec3& pos, const Vec2& center) {
  const Vec2 out = engine::normalized(engine::flat(pos) - center);
  return engine::normalized(Vec3{out.x, NORMAL_RISE, out.y});
}

void advance(Projectile& p, double dt) {
  const bool ball = p.kind == ProjectileKind::BALL;
  if (ball) p.vel.y -= static_cast<float>(CANNON.gravity * dt);  // harpoons fly straight
  p.pos += p.vel * static_cast<float>(dt);
  p.flown += ball ? dt : glm::length(p.vel) * dt;
}

}  // namespace

Projectiles::Projectiles() {
  _flying.reserve(512);
  _landed.reserve(64);
  _near.reserve(128);
}

unsigned Projectiles::launchers_in_use(const Ship& owner) const {
  unsigned used = 0;
  for (const Projectile& p : _flying) {
    if (p.owner == &owner && p.kind == ProjectileKind::HARPOON) used |= 1u << p.launcher;
  }
  return used;
}

const Projectile& Projectiles::launch(Projectile projectile) {
  projectile.id = _next_id;
  _next_id = (_next_id + 1) & 0xFFFF;
  return _flying.emplace_back(projectile);
}

const Projectile* Projectiles::net_launch(const Projectile& projectile) {
  const bool flies = std::ranges::count(_flying, projectile.id, &Projectile::id) > 0;
  return flies ? nullptr : &_flying.emplace_back(projectile);
}

std::optional<Projectile> Projectiles::take(int id) {
  const auto found = std::ranges::find(_flying, id, &Projectile::id);
  if (found == _flying.end()) return std::nullopt;
  const Projectile taken = *found;
  _flying.erase(found);
  return taken;
}

void Projectiles::remove_harpoon(const Ship& owner, int launcher) {
  std::erase_if(_flying, [&](const Projectile& p) {
    return p.owner == &owner && p.kind == ProjectileKind::HARPOON && p.launcher == launcher;
  });
}

std::span<const Landing> Projectiles::fly(double dt, const Sim* sim) {
  _landed.clear();
  std::size_t kept = 0;
  for (Projectile& p : _flying) {
    const Vec3 from = p.pos;
    advance(p, dt);
    const bool ball = p.kind == ProjectileKind::BALL;
    const bool spent = p.flown > (ball ? BALL_MAX_AGE : Rules::harpoon().range * HARPOON_OVERSHOOT);
    if (const auto hit = sim ? strike(p, from, *sim) : std::nullopt) {
      _landed.push_back(*hit);
    } else if (p.pos.y <= SEA_Y || (spent && !ball)) {
      _landed.push_back({.projectile = p});
    } else if (!spent) {
      _flying[kept++] = p;
    }
  }
  _flying.resize(kept);
  return _landed;
}

std::optional<Landing> Projectiles::strike(const Projectile& p, const Vec3& from, const Sim& sim) {
  const Vec2 a = engine::flat(from), b = engine::flat(p.pos);
  sim.ships_near_into((a + b) * 0.5f, engine::distance(a, b) * 0.5 + SHIP_REACH, _near);

  std::optional<Landing> first;
  double first_t = engine::INF;
  for (Ship* ship : _near) {
    if (ship == p.owner) continue;
    for (const Vec2& center : ship->keel_circles()) {
      const auto t = entry(a, b, center, ship->radius() + CANNON.hit_radius_pad);
      if (!t || *t >= first_t) continue;
      const Vec3 pos = from + (p.pos - from) * static_cast<float>(*t);
      if (!in_reach_of_hull(*ship, pos.y)) continue;
      first_t = *t;
      first = Landing{p, ship, normal_at(pos, center)};
      first->projectile.pos = pos;
    }
  }
  return first;
}

void Projectiles::remove_owner(const Ship& owner) {
  std::erase_if(_flying, [&](const Projectile& p) { return p.owner == &owner && p.kind == ProjectileKind::HARPOON; });
  for (Projectile& p : _flying) {
    if (p.owner == &owner) p.owner = nullptr;
  }
}

}  // namespace kav
