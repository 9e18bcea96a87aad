#include "game/server/fleet_picture.h"

namespace kav {
namespace {

constexpr double WRECK_S = 30.0;  // for so long a lost ship is shown
constexpr int LOADOUT_TURNS = 4;

wire::Loadout loadout_of(const ShipState& s) {
  wire::Loadout loadout{.gear = s, .captain_gun = Rules::weapon_level(s.captain.weapon), .supplies = s.supplies};
  const auto add_levels = [](const auto& slots, auto& levels) {
    for (const WeaponSlot& slot : slots) levels.push_back(slot.level);
  };
  add_levels(s.cannons_port, loadout.port);
  add_levels(s.cannons_starboard, loadout.starboard);
  add_levels(s.harpoons, loadout.harpoons);
  for (const Fighter& mate : s.crew) {
    if (mate.hp > 0.0) loadout.crew_guns.push_back(Rules::weapon_level(mate.weapon));
  }
  return loadout;
}

// Beyond what the ship sails by itself.
engine::Vec2 drift_of(const Ship& ship) { return ship.velocity() - ship.heading() * static_cast<float>(ship.speed); }

}  // namespace

FleetPicture::FleetPicture(const Match& match)
    : _match(match), _log(static_cast<int>(match.sim.ships().size())), _places(match.sim.ships().size()) {}

void FleetPicture::take() {
  for (Place& place : _places) place.flags = 0;
  take_lines();
  for (const Battle& battle : _match.boarding.battles()) {
    for (const Ship* ship : {battle.attacker, battle.defender}) _places[ship->id()].flags |= wire::F_BOARDING;
  }
  const std::span<wire::ShipRecord> records = _log.open();
  for (const Ship& ship : _match.sim.ships()) {
    Place& place = _places[ship.id()];
    const double lost_at = _match.sim.referee.stats(ship).elim_time;
    place.pos = ship.pos2();
    place.shown = ship.afloat() || (lost_at >= 0.0 && _match.sim.match_time() - lost_at < WRECK_S + STEP / 2);
    wire::ShipRecord& record = records[ship.id()];
    // What is aboard is long to write and seldom changes, so the ships take turns.
    const bool has_turn = _log.newest() == 1 || (_log.newest() + ship.id()) % LOADOUT_TURNS == 0;
    record = wire::q_ship(sight_of(ship), has_turn ? wire::loadout_bytes(loadout_of(ship.state)) : record.loadout);
  }
  _log.close();
  _alive = _match.sim.alive_count();
  _loot.clear();
  for (const int id : _match.loot.dynamic_ids()) _loot.push_back({id, _match.loot.entity(id)->pos2()});
  _shown = static_cast<int>(std::ranges::count(_places, true, &Place::shown));
}

void FleetPicture::take_lines() {
  _lines.clear();
  for (const HarpoonLine& line : _match.combat.lines()) {
    const int attacker = line.attacker->id(), victim = line.victim->id();
    _places[attacker].flags |= wire::F_TOWING;
    _places[victim].flags |= wire::F_HARPOONED;
    _lines.push_back({attacker, victim, line.launcher, line.level, line.hp, line.length});
  }
  _pairs.clear();
  for (const LinePair& pair : _match.combat.pairs()) {
    const unsigned flags = (pair.fleeing ? wire::FLEEING : 0u) | (pair.reel > 0.0 ? wire::REELING : 0u);
    const double stall = std::max(0.0, pair.stall_until - _match.sim.match_time());
    _pairs.push_back({pair.attacker->id(), pair.victim->id(), pair.tension, pair.reel_base, stall, flags});
  }
}

wire::ShipSight FleetPicture::sight_of(const Ship& ship) const {
  const ShipState& s = ship.state;
  unsigned flags = 0;
  const auto flag = [&](unsigned which, bool on) { flags |= on ? which : 0u; };
  flag(wire::F_ALIVE | _places[ship.id()].flags, ship.afloat());
  flag(wire::F_SINKING, !ship.afloat());
  flag(wire::F_LOCKED, ship.locked);
  flag(wire::F_CUTTING, ship.cutting);
  flag(wire::F_IN_STORM, ship.afloat() && _match.sim.is_in_storm(ship));
  flag(wire::F_LOOTING, ship.afloat() && _match.loot.progress_of(ship) > 0.0);

  wire::ShipSight sight{.pos = ship.pos2(),
                        .yaw = ship.yaw(),
                        .speed = ship.speed,
                        .helm = {ship.throttle, ship.rudder},
                        .hull = s.hull_hp,
                        .shield = s.shield,
                        .flags = flags,
                        .level = ship.level()};
  if (flags & (wire::F_HARPOONED | wire::F_TOWING)) sight.drift = drift_of(ship);
  if (s.use_kind) sight.use = {*s.use_kind, Rules::use_progress(s)};
  return sight;
}

wire::OwnRecord own_record(const Match& match, const Ship& ship) {
  const ShipState& s = ship.state;
  wire::OwnShip own{.pos = ship.pos2(),
                    .yaw = ship.yaw(),
                    .speed = ship.speed,
                    .drift = drift_of(ship),
                    .supplies = s.supplies,
                    .use_kind = s.use_kind,
                    .use_t = s.use_t,
                    .loot_progress = match.loot.progress_of(ship),
                    .harpoon_shot_timer = s.harpoon_shot_timer,
                    .combat_timer = s.combat_timer,
                    .captain_hp = s.captain.hp,
                    .eliminations = s.eliminations,
                    .items_collected = s.items_collected};
  const auto copy = [](const auto& slots, std::array<double, 4>& reloads) {
    std::ranges::transform(slots, reloads.begin(), &WeaponSlot::reload);
  };
  copy(s.cannons_port, own.port_reload);
  copy(s.cannons_starboard, own.starboard_reload);
  copy(s.harpoons, own.harpoon_reload);
  for (const Fighter& mate : s.crew) own.crew_hp.push_back(mate.hp);
  return wire::q_own_ship(own);
}

}  // namespace kav
