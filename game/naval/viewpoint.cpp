#include "game/naval/viewpoint.h"

#include "game/naval/kav_sim.h"

namespace kav {

namespace {

bool within(const Ship& a, const Ship& b, double r) { return engine::length_squared(a.pos2() - b.pos2()) <= r * r; }

}  // namespace

Viewpoint::Viewpoint(const Sim& sim)
    : _sim(sim), _focus(sim.player()), _focus_pos(_focus->pos2()), _spotted_until(sim.ships().size()) {}

void Viewpoint::follow(Ship& ship) {
  _focus = &ship;
  _focus_pos = ship.pos2();
  focus_changed.emit(ship);
}

void Viewpoint::update() {
  Ship* wanted = _sim.player();
  if (!wanted->afloat()) wanted = _focus->afloat() ? _focus : pick();
  if (wanted != _focus) follow(*wanted);
  _focus_pos = _focus->pos2();
}

Ship* Viewpoint::pick() const {
  const auto& alive = _sim.alive_ships();
  if (alive.empty()) return _focus;
  const int killer = _sim.referee.stats(*_sim.player()).killer_id;
  const auto found = std::ranges::find(alive, killer, &Ship::id);
  if (found != alive.end()) return *found;
  return *std::max_element(alive.begin(), alive.end(),
                           [](const Ship* a, const Ship* b) { return a->state.eliminations < b->state.eliminations; });
}

void Viewpoint::set_spectate(Ship& ship) {
  if (_sim.player()->afloat() || !ship.afloat() || &ship == _focus) return;
  follow(ship);
}

bool Viewpoint::mark_spotted(Ship& ship) {
  if (!ship.afloat() || (_focus != &ship && !can_inspect(*_focus, ship))) return false;
  _spotted_until[ship.id()] = _sim.match_time() + SPOT.spotted_s;
  return true;
}

bool Viewpoint::can_inspect(const Ship& viewer, const Ship& target) const {
  if (!within(viewer, target, Rules::spot_range(viewer.state.spyglass))) return false;
  const bool viewer_in = _sim.is_in_storm(viewer), target_in = _sim.is_in_storm(target);
  if (viewer_in != target_in) return false;
  return !viewer_in || within(viewer, target, STORM_FRACTION.visibility_m);
}

bool Viewpoint::is_marked(const Ship& ship) const {
  return ship.afloat() && _spotted_until[ship.id()] > _sim.match_time();
}

bool Viewpoint::is_spotted(const Ship& ship) const {
  if (!ship.afloat()) return false;
  return _sim.is_lobby() || is_marked(ship) || within(*_focus, ship, minimap_radius());
}

void Viewpoint::spotted_ships(std::vector<Ship*>& out) const {
  out.clear();
  for (Ship* ship : _sim.alive_ships()) {
    if (ship != _focus && is_spotted(*ship)) out.push_back(ship);
  }
}

void Viewpoint::nameplate_ships(std::vector<Ship*>& out) const {
  _sim.ships_near_into(_focus->pos2(), nameplate_radius(), out);
  std::erase(out, _focus);
}

bool Viewpoint::in_storm() const { return _sim.is_in_storm(*_focus); }
double Viewpoint::minimap_radius() const { return in_storm() ? SPOT.storm_minimap_r : SPOT.minimap_r; }
double Viewpoint::nameplate_radius() const { return in_storm() ? SPOT.storm_nameplate_r : SPOT.nameplate_r; }

}  // namespace kav
