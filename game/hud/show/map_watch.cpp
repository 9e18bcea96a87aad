#include "game/hud/show/map_watch.h"

#include "game/loot/beacon_view.h"

namespace kav {
namespace {

using engine::Vec2;

constexpr double CRATE_SCAN_S = 0.25;
constexpr double LEGEND_NEWS_S = 20.0;
constexpr int LEGENDARY = MAX_LEVEL;

double map_angle(const Vec2& way) { return std::atan2(way.x, -way.y); }

}  // namespace

void MapWatch::frame(double view_angle, double dt) {
  const Viewpoint& view = _sim.view;
  _sight.islands = _world.islands();
  _sight.sea_radius = _world.radius();
  if (const Ship* followed = view.focus_ship()) {
    _sight.here = followed->pos2();
    _sight.heading = map_angle(followed->heading());
  }
  _sight.view = view_angle;
  _sight.spot_radius = view.minimap_radius();
  _sight.storm = _storm.enabled();
  _sight.safe = {_storm.safe_center(), _storm.safe_radius()};
  _sight.next = {_storm.next_center(), _storm.next_radius()};
  find_ships();
  _crates_age += dt;
  if (_crates_age >= CRATE_SCAN_S) find_crates();
}

void MapWatch::find_ships() {
  _sim.view.spotted_ships(_near_ships);
  _sight.ships.clear();
  for (const Ship* ship : _near_ships) _sight.ships.push_back({ship->pos2(), ship->level() >= LEGENDARY});

  _sight.new_legends.clear();
  for (const Ship* ship : _sim.alive_ships()) {
    const double since = _sim.referee.stats(*ship).level_times[LEGENDARY];
    if (since > 0.0 && _sim.match_time() - since <= LEGEND_NEWS_S && ship != _sim.view.focus_ship()) {
      _sight.new_legends.push_back(ship->pos2());
    }
  }
}

void MapWatch::find_crates() {
  _crates_age = 0.0;
  _loot.dynamic_near(_sight.here, LOOT.beam_visible_r, _near_loot);
  _sight.crates.clear();
  for (const int id : _near_loot) {
    const LootEntity& found = *_loot.entity(id);
    if (found.kind != LootKind::CRATE) continue;
    const bool useless = beacon_view(found, _sim.player()) != BeaconView::NORMAL;
    _sight.crates.push_back({found.pos2(), {found.best_level, found.supply, useless}});
  }
  std::ranges::sort(_sight.crates, {}, [&](const MapSight::Crate& crate) {
    return std::tuple(engine::length_squared(crate.pos - _sight.here), crate.pos.x);
  });
}

}  // namespace kav
