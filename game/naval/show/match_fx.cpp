#include "game/naval/show/match_fx.h"

#include "engine/show/color.h"
#include "game/loot/loot_store.h"
#include "game/naval/projectiles.h"
#include "game/presentation/show/fx_recipes.h"
#include "game/presentation/show/kav_ocean.h"

namespace kav {
namespace {

using engine::clamp;
using engine::Color;
using engine::lerp;
using engine::Vec3;

constexpr Color CREAM = engine::rgb(0xfff8ea);
constexpr Vec3 UP{0.0f, 1.0f, 0.0f};
const engine::Mat4 SEA{1.0f};             // for what stays where it is
constexpr double SPLASHING_IMPACT = 6.0;  // m/s

// Out of a hull where it was struck; up when nobody knows.
Vec3 outward(const Vec3& normal) { return glm::dot(normal, normal) > 0.001f ? normal : UP; }

Color color_of(int level) { return level > 0 ? level_color(level) : CREAM; }

// Light of a colour, as many times as bright.
Color brighter(const Color& color, double by) {
  const auto times = [by](float part) { return static_cast<float>(part * by); };
  return {times(color.r), times(color.g), times(color.b), 1.0f};
}

}  // namespace

MatchFx::MatchFx(Fx& fx, const FleetShow& fleet, const Ocean& ocean)
    : _fleet(fleet),
      _ocean(ocean),
      _muzzles(fx, fx_recipes::muzzle(), 72),
      _twangs(fx, fx_recipes::twang(), 8),
      _splashes(fx, fx_recipes::splash(), 48),
      _hull_hits(fx, fx_recipes::hull_hit(), 32),
      _sparks(fx, fx_recipes::spark(), 12),
      _deck_hits(fx, fx_recipes::deck_hit(), 14),
      _pickups(fx, fx_recipes::pickup(), 10),
      _level_ups(fx, fx_recipes::level_up(), 4),
      _sinkings(fx, fx_recipes::sinking(), 6),
      _collisions(fx, fx_recipes::collision(), 10),
      _upgrades(fx, fx_recipes::upgrade(), 8),
      _shield_hits(fx, fx_recipes::shield_hit(), 12),
      _shield_breaks(fx, fx_recipes::shield_break(), 4),
      _lobby_hits(fx, fx_recipes::lobby_hit(), 8) {}

void MatchFx::listen(MatchEvents& events) {
  events.projectile_spawned.connect<&MatchFx::on_shot>(*this);
  events.splashed.connect<&MatchFx::on_splashed>(*this);
  events.ship_hit.connect<&MatchFx::on_hit>(*this);
  events.lobby_hit.connect<&MatchFx::on_lobby_hit>(*this);
  events.shield_broke.connect<&MatchFx::on_shield_broke>(*this);
  events.harpooned.connect<&MatchFx::on_harpooned>(*this);
  events.harpoon_glanced.connect(*this, [this](const Hit& hit) { _sparks.play(hit.pos); });
  events.collided.connect<&MatchFx::on_collided>(*this);
  events.eliminated.connect<&MatchFx::on_eliminated>(*this);
  events.entity_looted.connect<&MatchFx::on_looted>(*this);
}

// --- fights -----------------------------------------------------------------------------------------------

void MatchFx::on_shot(const Shot& shot) {
  const Projectile& projectile = shot.projectile;
  const Vec3 mouth = _fleet.drawn_ship(shot.ship.id()).drawn(projectile.pos);
  (projectile.kind == ProjectileKind::HARPOON ? _twangs : _muzzles).play(mouth, projectile.vel);
}

void MatchFx::on_splashed(const Splash& splash) {
  const Vec3& pos = splash.pos;
  _splashes.play({pos.x, _ocean.height_at(pos.x, pos.z), pos.z});
}

void MatchFx::on_hit(const Hit& hit) {
  const Vec3 out = outward(hit.normal), pos = _fleet.drawn_ship(hit.target.id()).drawn(hit.pos);
  if (hit.shield > 0.0) _shield_hits.play(pos + 0.35f * out, out);
  if (hit.hull > 0.0) splinter(pos, out, 0.8 + 0.2 * hit.level);
}

void MatchFx::on_lobby_hit(const Hit& hit) {
  _lobby_hits.play(_fleet.drawn_ship(hit.target.id()).drawn(hit.pos) + 0.5f * UP);
}

void MatchFx::splinter(const Vec3& pos, const Vec3& outward, double flash) {
  FxEffect* const burst = _hull_hits.take(pos, outward);
  if (!burst) return;
  burst->set_scale(flash);
  burst->start();
}

void MatchFx::on_shield_broke(Ship& ship) {
  const DrawnShip& drawn = _fleet.drawn_ship(ship.id());
  const Vec3 middle{0.0f, 2.0f, 0.0f};
  FxEffect* const burst = _shield_breaks.take(drawn.at(middle));
  if (!burst) return;
  burst->set_place(lying_along(drawn.pose(), middle));
  const double length = ship.hull_length();
  for (const std::size_t part : {1, 2, 5}) burst->part(part).extent.y = static_cast<float>(0.45 * length);
  burst->part(3).scale = 1.4 * length;
  burst->part(4).scale = 2.2 * length;
  burst->start();
}

void MatchFx::on_harpooned(const Harpooned& news) {
  const Vec3 pos = _fleet.drawn_ship(news.victim.id()).drawn(news.pos);
  _sparks.play(pos);
  splinter(pos, outward(news.normal), 0.6);
}

// A ram is told for each of the two ships and shown once. Against an island the splinters fly outward, between ships
// rather up.
void MatchFx::on_collided(const Impact& impact) {
  if (impact.other && impact.ship.id() > impact.other->id()) return;
  const bool island = !impact.other;
  const Vec3 away = impact.ship.position() - (island ? impact.pos : impact.other->position());
  const Vec3 normal = engine::normalized(Vec3(away.x, 0.0f, away.z));
  FxEffect* const burst = _collisions.take({impact.pos.x, std::max(1.5f, impact.pos.y), impact.pos.z},
                                           normal * (island ? 0.9f : 0.35f) + UP);
  if (!burst) return;
  const double force = clamp((impact.speed - 4.0) / 10.0, 0.2, 1.0);
  const bool splashing = impact.speed >= SPLASHING_IMPACT;
  burst->send(0, island ? 0.6 + 0.3 * force : 0.75 + 0.25 * force);
  burst->send(1, 0.6 + 0.4 * force);
  burst->part(1).color = island ? Color{0.76f, 0.68f, 0.54f} : Color{0.62f, 0.56f, 0.5f};
  burst->send(2, 0.35 + 0.35 * force);
  burst->part(3).color = island ? Color{1.0f, 0.86f, 0.62f} : Color{1.0f, 0.62f, 0.22f};
  burst->send(5, island || splashing ? 0.5 + 0.5 * force : 0.0);
  burst->start();

  if (!splashing) return;
  if (FxEffect* const spray =
          _splashes.take(Vec3(impact.pos.x, 0.0f, impact.pos.z) + normal * (island ? 1.2f : 0.0f))) {
    spray->send(0, island ? 0.45 : 0.3);
    spray->show_part(1, false);
    spray->start();
  }
}

// --- ships ------------------------------------------------------------------------------------------------

void MatchFx::on_eliminated(const Elimination& news) {
  const DrawnShip& ship = _fleet.drawn_ship(news.victim.id());
  if (!ship.sinking()) return;
  const Vec3 pos = engine::on_sea(ship.pos2());
  const auto around = static_cast<float>(0.5 * news.victim.hull_length());
  _splashes.play(pos - around * engine::on_sea(news.victim.heading()));  // astern: not through the deck
  FxEffect* const water = _sinkings.take(pos);
  if (!water) return;
  for (const std::size_t part : {0, 3}) water->part(part).extent.x = around;
  water->start();
  water->follow(SEA, ship.seconds_sinking());
}

void MatchFx::level_up(const Ship& ship) {
  const int level = ship.level();
  const Color color = level_color(level);
  FxEffect* const burst = _level_ups.take(ship.position());
  if (!burst) return;
  burst->part(0).color = brighter(engine::lightened(color, 0.2), 1.5);
  burst->part(1).color = brighter(color, 1.3);
  burst->show_part(2, level >= MAX_LEVEL);
  burst->part(3).color = brighter(color, 1.1);
  burst->part(3).scale = 0.65 + 0.35 * level;
  burst->start();
  burst->follow(_fleet.drawn_ship(ship.id()).pose(), 2.5);
}

void MatchFx::upgrade_burst(const Vec3& pos, int level, const engine::Mat4& frame, double size) {
  FxEffect* const burst = _upgrades.take(pos);
  if (!burst) return;
  constexpr std::array<double, 5> SPARKS{0.45, 0.45, 0.7, 1.0, 1.0}, JETS{0.5, 0.5, 0.75, 1.0, 1.0};
  const auto row = static_cast<std::size_t>(clamp_style(level));
  const Color color = color_of(level);
  const bool high = level >= 3, highest = level >= MAX_LEVEL;
  burst->part(0).color = brighter(engine::lightened(color, 0.55), high ? 1.6 : 1.25);
  burst->part(1).color = brighter(color, high ? 1.5 : 1.2);
  burst->send(1, SPARKS[row]);
  burst->part(2).color = brighter(color, high ? 1.4 : 1.1);
  burst->show_part(3, high);
  burst->part(3).color = brighter(engine::lightened(color, 0.3), 1.5);
  burst->part(4).color = brighter(color, high ? 1.5 : 1.2);
  burst->send(4, JETS[row]);
  burst->show_part(5, highest);
  burst->show_part(6, highest);
  burst->set_scale(clamp(size * (highest ? 1.25 : 1.0), 0.5, 3.0));
  burst->start();
  burst->follow(frame, highest ? 1.9 : 1.6);
}

// --- loot -------------------------------------------------------------------------------------------------

void MatchFx::on_looted(const LootEntity& entity, Ship*) {
  FxEffect* const stars = _pickups.take(entity.pos + UP);
  if (!stars) return;
  stars->part(0).color = loot_color(entity.best_level, entity.supply);
  stars->start();
}

}  // namespace kav
