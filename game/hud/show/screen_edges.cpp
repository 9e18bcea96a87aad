#include "game/hud/show/screen_edges.h"

#include "game/hud/show/hud_controls.h"
#include "game/ui_kits/show/shapes.h"

namespace kav {
namespace {

constexpr double STORM = 0.75, STORM_PER_S = 0.8;
constexpr double HULL_PER_S = 1.6, SHIELD_PER_S = 1.3, PULL_PER_S = 2.0;
constexpr double STAYS_S = 0.35;
constexpr double SHIELD_MOST = 0.4, SHIELD_BREAK = 0.9;
constexpr double PULL_LEAST = 0.12, PULL_SWING = 0.18;
constexpr double SEEN = 0.001;

engine::MaterialRef edges_material() {
  auto material = std::make_shared<engine::Material>("canvas/screen_edges");
  material->params.set("shield_color", SHIELD.color);
  return material;
}

}  // namespace

ScreenEdges::ScreenEdges(const HudBase& base)
    : _base(base),
      _player(*base.match.sim.player()),
      _material(edges_material()),
      _edges(base.root.make<engine::Control>("ScreenEdges")) {
  _edges.fill_parent();
  _edges.painter = [this](engine::Control& control, engine::Canvas& canvas) {
    const engine::Rect all{engine::Vec2(0.0f), control.size()};
    canvas.use(_material, all);
    canvas.draw_rect(all, {});
  };
}

void ScreenEdges::listen(MatchEvents& events) {
  events.ship_hit.connect<&ScreenEdges::on_hit>(*this);
  events.collided.connect<&ScreenEdges::on_collided>(*this);
  events.shield_broke.connect<&ScreenEdges::on_shield_broke>(*this);
}

void ScreenEdges::on_hit(const Hit& hit) {
  if (&hit.target != &_player) return;
  const double hull = hit.damage - hit.shield;
  if (hull > 0.0) _hull.strike(_hull.strength + 0.35 * hull / hit.damage + hull / 120.0);
  if (hit.shield > 0.0) _shield.strike(std::min(SHIELD_MOST, 0.2 + hit.shield / 150.0));
}

void ScreenEdges::on_collided(const Impact& impact) {
  if (&impact.ship != &_player) return;
  const double strength = engine::clamp(impact.damage / 60.0, 0.2, 1.0);
  _hull.strike(_hull.strength + 0.25 + 0.55 * strength);
  _pull = 0.2 + 0.25 * strength;
  point_to(engine::flat(impact.pos));
}

void ScreenEdges::on_shield_broke(Ship& ship) {
  if (&ship == &_player) _shield.strike(SHIELD_BREAK);
}

void ScreenEdges::Stain::strike(double by_now) {
  strength = std::max(strength, std::min(by_now, 1.0));
  age = 0.0;
}

void ScreenEdges::Stain::frame(double dt, double fades_per_s) {
  age += dt;
  if (age > STAYS_S) strength = engine::move_toward(strength, 0.0, fades_per_s * dt);
}

void ScreenEdges::point_to(const engine::Vec2& place) {
  _material->params.set("pull_way", pointing(screen_bearing(_base.view, _player.pos2(), place)));
}

void ScreenEdges::frame(const HudFrame& frame) {
  _storm = engine::move_toward(_storm, frame.afloat && frame.in_storm ? STORM : 0.0, STORM_PER_S * frame.dt);
  _hull.frame(frame.dt, HULL_PER_S);
  _shield.frame(frame.dt, SHIELD_PER_S);
  pull(frame);
  _edges.set_visible(!frame.chart_open && std::max({_storm, _hull.strength, _shield.strength, _pull}) > SEEN);
  for (const auto& [name, strength] :
       {std::pair("storm", _storm), {"hull", _hull.strength}, {"shield", _shield.strength}, {"pull", _pull}}) {
    _material->params.set(name, strength);
  }
}

// A line pulls in waves.
void ScreenEdges::pull(const HudFrame& frame) {
  if (frame.captor) point_to(frame.captor->pos2());
  const double wanted = frame.captor ? PULL_LEAST + PULL_SWING * wave(frame.now, 1.0) : 0.0;
  _pull = engine::move_toward(_pull, wanted, PULL_PER_S * frame.dt);
}

}  // namespace kav
