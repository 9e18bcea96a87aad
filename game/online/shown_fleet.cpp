#include "game/online/shown_fleet.h"

#include "engine/exact.h"
#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr unsigned TIED = wire::F_HARPOONED | wire::F_TOWING | wire::F_LOCKED | wire::F_BOARDING;
constexpr double SHARING_S = 2.0;    // from one time to the other, which lie up to half a second apart
constexpr double GRID_LAG_M = 20.0;  // by which the sim's grid may be late

// A snapshot knows what the one that it builds on knew, which is some snapshots old. So a ship that has come in sight
// since is missing from the next ones until it is due again, and of others they know less than we. Gone is what none
// has known for this long; and after a while without news all know the same.
constexpr double GONE_AFTER_STEPS = 45.0;
constexpr double SETTLED_AFTER_STEPS = 90.0;

// Where a newer snapshot has a ship elsewhere than it is shown, it gets there little by little.
constexpr double FADE = 0.15;    // of the way, in a step
constexpr double SNAP_M = 12.0;  // too far for that

// Of ships far away there is news only now and then. They are shown so much later that it has mostly come.
constexpr double LAG_EASE = 0.2;
constexpr double USUAL_STEPS = 4.0;   // between news for which the timeline allows
constexpr double LONGEST_LAG = 14.0;  // there is no news of a ship that lies still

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
  static_cast<Gear&>(s) = loadout.gear;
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
  s.use_s = SUPPLIES[use->kind].use_s;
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
  for (Ship& ship : _match.sim.ships()) {
    Shown& shown = _shown[ship.id()];
    if (!shown.in_sight) continue;
    const SailingPose pose = pose_of(ship);
    shown.seen = {pose.pos + shown.off.pos, pose.yaw + shown.off.yaw};
  }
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

  if (shown.in_sight) {
    const double wanted = engine::clamp(step - shown.told_step - USUAL_STEPS, 0.0, LONGEST_LAG);
    shown.lag += (wanted - shown.lag) * LAG_EASE;
  }
  shown.told_step = step;
  if (std::exchange(shown.record, record).loadout != record.loadout) {
    load(ship.state, wire::loadout_from_bytes(record.loadout));
    ship.refresh();
  }
  sim.net_set_ship(ship, sight.level, sight.hull, sight.shield, shown.in_sight);
  set_use(ship.state, sight.use);
  ship.locked = (sight.flags & wire::F_LOCKED) != 0;
  ship.cutting = (sight.flags & wire::F_CUTTING) != 0;
  if (&ship == sim.player()) _own_flags = sight.flags;
  if (&ship != sim.player() || !_steers) {  // else his helm is in his own hands
    ship.throttle = sight.helm.throttle;
    ship.rudder = sight.helm.rudder;
  }
  if (!std::exchange(shown.in_sight, true)) sim.seats.set_known(ship, true);
  // In a harbour captains come and go; a match is left only once, and an event tells it.
  if (sim.is_lobby() && (sight.flags & wire::F_ALIVE) != 0 && !ship.afloat()) sim.seats.activate(ship, ship.state.name);
}

void ShownFleet::hide(Ship& ship) {
  Shown& shown = _shown[ship.id()];
  shown.in_sight = false;
  shown.lag = 0.0;
  shown.seen.reset();
  shown.off = {};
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

void ShownFleet::steer(const wire::Helm& helm) {
  std::shift_right(_helm.begin(), _helm.end(), 1);
  _helm[0] = wire::dq_helm(wire::q_helm(helm));  // as it is sent
}

void ShownFleet::move() {
  const Ship& own = *_match.sim.player();
  if (_shown[own.id()].in_sight && own.id() == _own_id) share_time(own);
  for (Ship& ship : _match.sim.ships()) {
    Shown& shown = _shown[ship.id()];
    if (!shown.in_sight) continue;
    const SailingPose pose = pose_of(ship);
    if (const auto seen = std::exchange(shown.seen, std::nullopt)) {
      shown.off = {seen->pos - pose.pos, engine::wrap_angle(seen->yaw - pose.yaw)};
      if (glm::length(shown.off.pos) > SNAP_M) shown.off = {};
    }
    shown.off.pos *= static_cast<float>(1.0 - FADE);
    shown.off.yaw *= 1.0 - FADE;
    _match.sim.net_place(ship, pose.pos + shown.off.pos, pose.yaw + shown.off.yaw, pose.speed, pose.drift);
  }
}

SailingPose ShownFleet::pose_of(Ship& ship) {
  if (&ship == _match.sim.player() && ship.id() == _own_id) return own_pose(ship);
  return *_poses.pose_at(ship.id(), _timeline.render_step() - _shown[ship.id()].lag);
}

// Sails the ship on from where the newest snapshot has it, as the captain has held the helm since.
SailingPose ShownFleet::own_pose(Ship& ship) {
  const auto at_others_time = [&] { return *_poses.pose_at(_own_id, _timeline.render_step()); };
  if (ship.locked || !_steers) return at_others_time();
  ship.apply_net_pose(_own.pos, _own.yaw, _own.speed, _own.drift);
  const double from = std::max(_own_step, _timeline.start_step() - 1.0);  // no ship moves before
  const double ahead = _timeline.start_step() < 0 ? 0.0 : _timeline.helm_step() - from;
  for (double left = std::min(ahead, static_cast<double>(_helm.size())); left > 0.0; left -= 1.0) {
    const wire::Helm& helm = _helm[static_cast<std::size_t>(std::max(0.0, std::ceil(left - 1.0)))];
    ship.throttle = helm.throttle;
    ship.rudder = helm.rudder;
    ship.tick(std::min(left, 1.0) * STEP);
  }
  SailingPose pose{ship.pos2(), ship.yaw(), ship.speed,
                   ship.velocity() - ship.heading() * static_cast<float>(ship.speed)};
  if (_shared_time > 0.0) pose = blend(pose, at_others_time(), _shared_time);
  pose.yaw = ship.yaw();  // it answers the helm all the same
  return pose;
}

engine::Vec3 ShownFleet::where_shown(const Ship& ship, const engine::Vec3& pos) const {
  const auto then = _poses.pose_at(ship.id(), _timeline.render_step());
  if (!then) return pos;
  const engine::Vec2 off = engine::flat(pos) - then->pos, ahead = engine::exact::heading(then->yaw);
  return ship.to_world({glm::dot(off, engine::Vec2(ahead.y, -ahead.x)), pos.y, glm::dot(off, ahead)});
}

void ShownFleet::share_time(const Ship& own) {
  _match.sim.ships_near_into(own.pos2(), NET.own_coupled_m + GRID_LAG_M, _near);
  const bool is_coupled = (_own_flags & TIED) != 0 || std::ranges::any_of(_near, [&](const Ship* ship) {
                            return ship != &own && engine::distance(ship->pos2(), own.pos2()) <= NET.own_coupled_m;
                          });
  _shared_time = engine::move_toward(_shared_time, is_coupled ? 1.0 : 0.0, STEP / SHARING_S);
}

}  // namespace kav
