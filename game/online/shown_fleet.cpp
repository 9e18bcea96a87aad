#include "game/online/shown_fleet.h"

#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr unsigned TIED = wire::F_HARPOONED | wire::F_TOWING | wire::F_LOCKED | wire::F_BOARDING;
constexpr double SHARING_S = 0.3;    // from one time to the other
constexpr double GRID_LAG_M = 20.0;  // by which the sim's grid may be late

// A snapshot knows what the one that it builds on knew, which is some snapshots old. So a ship that has come in sight
// since is missing from the next ones until it is due again, and of others they know less than we. Gone is what none
// has known for this long; and after a while without news all know the same.
constexpr double GONE_AFTER_STEPS = 45.0;
constexpr double SETTLED_AFTER_STEPS = 90.0;

// --- what is aboard ------------------------------------------------------------------------------------------

template <class List, class Size>
void resize(List& list, Size size) {
  while (std::ssize(list) > std::ssize(size)) list.pop_back();
  while (std::ssize(list) < std::ssize(size)) list.push_back({});
}

void set_weapons(engine::FixedList<WeaponSlot, 4>& slots, const engine::FixedList<int, 4>& levels) {
  resize(slots, levels);
  for (std::size_t i = 0; i < levels.size(); ++i) slots[i].level = levels[i];
}

// Guns are told of the living alone.
void arm_crew(ShipState& s, const engine::FixedList<int, 10>& guns) {
  std::size_t armed = 0;
  for (Fighter& mate : s.crew) {
    if (mate.hp > 0.0 && armed < guns.size()) mate.weapon = Rules::weapon_for_level(guns[armed++]);
  }
}

void load(ShipState& s, const wire::Loadout& loadout) {
  set_weapons(s.cannons_port, loadout.port);
  set_weapons(s.cannons_starboard, loadout.starboard);
  set_weapons(s.harpoons, loadout.harpoons);
  s.plating = loadout.plating;
  s.crew_armor = loadout.crew_armor;
  s.captain_armor = loadout.captain_armor;
  s.spyglass = loadout.spyglass;
  s.supplies = loadout.supplies;
  s.captain.weapon = Rules::weapon_for_level(loadout.captain_gun);
  resize(s.crew, loadout.crew_guns);
  for (Fighter& mate : s.crew) mate.hp = DECK.crew_hp;
  arm_crew(s, loadout.crew_guns);
  Rules::recompute_best_level(s);
}

void set_reloads(engine::FixedList<WeaponSlot, 4>& slots, const std::array<double, 4>& seconds) {
  for (std::size_t i = 0; i < slots.size(); ++i) slots[i].reload = seconds[i];
}

void load_own(ShipState& s, const wire::OwnShip& own, const wire::Loadout& loadout) {
  set_reloads(s.cannons_port, own.port_reload);
  set_reloads(s.cannons_starboard, own.starboard_reload);
  set_reloads(s.harpoons, own.harpoon_reload);
  s.harpoon_shot_timer = own.harpoon_shot_timer;
  s.combat_timer = own.combat_timer;
  s.eliminations = own.eliminations;
  s.items_collected = own.items_collected;
  s.supplies = own.supplies;
  if (s.use_kind) s.use_t = own.use_t;
  s.captain.hp = own.captain_hp;
  resize(s.crew, own.crew_hp);
  for (std::size_t i = 0; i < s.crew.size(); ++i) s.crew[i].hp = own.crew_hp[i];
  arm_crew(s, loadout.crew_guns);
}

void set_use(ShipState& s, const std::optional<wire::SupplyUse>& use) {
  s.use_kind.reset();
  s.use_t = s.use_s = 0.0;
  if (!use) return;
  s.use_kind = use->kind;
  s.use_s = SUPPLIES[index_of(use->kind)].use_s;
  s.use_t = use->progress * s.use_s;
}

}  // namespace

ShownFleet::ShownFleet(Match& match, const Timeline& timeline)
    : _match(match), _timeline(timeline), _poses(match.sim.ships().size()), _shown(match.sim.ships().size()) {
  for (Ship& ship : match.sim.ships()) match.sim.seats.set_known(ship, false);
  _near.reserve(match.sim.ships().size());
  _lines.reserve(255);
  _pairs.reserve(255);
}

// --- what a snapshot tells --------------------------------------------------------------------------------------

void ShownFleet::read(const wire::Snapshot& snapshot, const wire::Sight& sight) {
  const wire::SnapshotHeader& header = snapshot.header;
  for (const std::uint8_t id : snapshot.told) show(_match.sim.ships()[id], sight.ships[id], header.step);
  for (Ship& ship : _match.sim.ships()) {
    Shown& shown = _shown[ship.id()];
    if (sight.sees(ship.id())) {
      const wire::ShipRecord& record = sight.ships[ship.id()];
      const bool is_settled = header.step - shown.told_step > SETTLED_AFTER_STEPS;
      if (!shown.in_sight || (is_settled && record != shown.record)) show(ship, record, header.step);
      _poses.add_nothing(ship.id(), header.step);
      shown.known_step = header.step;
    } else if (shown.in_sight && header.step - shown.known_step > GONE_AFTER_STEPS) {
      hide(ship);
    }
  }

  _own_id = snapshot.own ? header.own_id : -1;
  if (sight.sees(_own_id)) show_own(*snapshot.own, sight.ships[_own_id], header.step);
  show_lines(snapshot);
  for (const wire::CrateSpot& crate : snapshot.crates) _match.loot.net_move(crate.id, crate.pos);
  _match.sim.net_set_alive_count(header.alive);
}

void ShownFleet::show(Ship& ship, const wire::ShipRecord& record, double step) {
  Sim& sim = _match.sim;
  Shown& shown = _shown[ship.id()];
  const wire::ShipSight sight = wire::dq_ship(record);
  _poses.add(ship.id(), step, {sight.pos, sight.yaw, sight.speed, sight.drift});

  shown.told_step = step;
  if (std::exchange(shown.record, record).loadout != record.loadout) {
    load(ship.state, wire::loadout_from_bytes(record.loadout));
    ship.refresh();
  }
  sim.net_set_ship(ship, sight.level, sight.hull, sight.shield, shown.in_sight);
  set_use(ship.state, sight.use);
  ship.locked = (sight.flags & wire::F_LOCKED) != 0;
  ship.cutting = (sight.flags & wire::F_CUTTING) != 0;
  if (&ship == sim.player()) {
    _own_flags = sight.flags;  // his helm is in his own hands
  } else {
    ship.throttle = sight.helm.throttle;
    ship.rudder = sight.helm.rudder;
  }
  if (!std::exchange(shown.in_sight, true)) sim.seats.set_known(ship, true);
  // In a harbour captains come and go; a match is left only once, and an event tells it.
  if (sim.is_lobby() && (sight.flags & wire::F_ALIVE) != 0 && !ship.afloat()) sim.seats.activate(ship, ship.state.name);
}

void ShownFleet::hide(Ship& ship) {
  _shown[ship.id()].in_sight = false;
  _poses.forget(ship.id());
  if (&ship != _match.sim.player()) _match.sim.seats.set_known(ship, false);
}

void ShownFleet::show_own(const wire::OwnShip& own, const wire::ShipRecord& record, double step) {
  Ship& ship = _match.sim.ships()[_own_id];
  load_own(ship.state, own, wire::loadout_from_bytes(record.loadout));
  _match.loot.set_local_progress(ship, own.loot_progress);
  _own = {own.pos, own.yaw, own.speed, own.drift};
  _own_step = step;
}

void ShownFleet::show_lines(const wire::Snapshot& snapshot) {
  std::vector<Ship>& ships = _match.sim.ships();
  _lines.clear();
  for (const wire::HookLine& line : snapshot.lines) {
    _lines.push_back({.attacker = &ships[line.attacker],
                      .victim = &ships[line.victim],
                      .level = line.level,
                      .launcher = line.launcher,
                      .hp = line.hp,
                      .length = line.length});
  }
  _pairs.clear();
  for (const wire::TowedPair& pair : snapshot.pairs) {
    _pairs.push_back({.attacker = &ships[pair.attacker],
                      .victim = &ships[pair.victim],
                      .tension = pair.tension,
                      .reel = (pair.flags & wire::REELING) != 0 ? pair.reel_base : 0.0,
                      .reel_base = pair.reel_base,
                      .stall_until = _match.sim.match_time() + pair.stall,
                      .fleeing = (pair.flags & wire::FLEEING) != 0});
  }
  _match.combat.net_set_lines(_lines, _pairs);
}

// --- where they are ----------------------------------------------------------------------------------------------

void ShownFleet::move() {
  for (Ship& ship : _match.sim.ships()) {
    if (!_shown[ship.id()].in_sight) continue;
    const bool is_own = &ship == _match.sim.player() && ship.id() == _own_id;
    const SailingPose pose = is_own ? own_pose() : *_poses.pose_at(ship.id(), _timeline.render_step());
    ship.apply_net_pose(pose.pos, pose.yaw, pose.speed, pose.drift);
  }
}

SailingPose ShownFleet::own_pose() {
  const double age_s = (_timeline.arriving_step() - _own_step) * STEP;
  const SailingPose newest = _own.after(std::min(age_s, NET.extrap_max_ms / 1000.0));
  _shared_time = engine::move_toward(_shared_time, is_coupled(newest.pos) ? 1.0 : 0.0, STEP / SHARING_S);
  if (_shared_time == 0.0) return newest;
  return blend(newest, *_poses.pose_at(_own_id, _timeline.render_step()), _shared_time);
}

bool ShownFleet::is_coupled(const engine::Vec2& pos) {
  if ((_own_flags & TIED) != 0) return true;
  _match.sim.ships_near_into(pos, NET.own_coupled_m + GRID_LAG_M, _near);
  return std::ranges::any_of(_near, [&](const Ship* ship) {
    return ship->id() != _own_id && engine::distance(ship->pos2(), pos) <= NET.own_coupled_m;
  });
}

}  // namespace kav
