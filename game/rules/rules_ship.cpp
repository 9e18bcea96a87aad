// The record of a ship and how it grows.

#include "game/rules/kav_rules.h"

#include <atomic>

namespace kav::Rules {

static constinit Overrides tuned;
static constinit std::atomic<int> matches = 0;
constinit const Overrides& overrides = tuned;

Fixed::Fixed() { ++matches; }
Fixed::~Fixed() { --matches; }

bool set_overrides(const Overrides& tuning) {
  if (matches > 0) return false;
  tuned = tuning;
  return true;
}

ShipState new_ship(int id, std::string name, Controller controller) {
  ShipState s;
  s.id = id;
  s.name = std::move(name);
  s.controller = controller;
  s.hull_hp = s.hull_max = caps(1).hull_hp;
  s.shield_max = shield_max_for(1);
  s.shield = s.shield_max * SHIELD.start;
  s.cannons_port.push_back({});
  s.captain.hp = DECK.captain_hp;
  return s;
}

ShipCaps caps(int level) {
  const ShipLevel& row = at_level(SHIP_LEVELS, level);
  return {row, clamp_level(level), 2 * row.cannons_per_side};
}

double shield_max_for(int level) {
  return caps(level).hull_hp * std::max(0.0, overrides.shield_frac.value_or(SHIELD.max_frac));
}

bool is_afloat(const ShipState& s) { return s.alive && s.hull_hp > 0.0; }

// --- supplies aboard ------------------------------------------------------------------------------

int add_supply(ShipState& s, Supply kind, int n) {
  int& held = s.supplies[kind];
  const int added = std::max(0, std::min(n, SUPPLIES[kind].stack - held));
  held += added;
  return added;
}

int supplies_total(const ShipState& s) {
  return supplies_total(s, SupplyAction::SHIELD) + supplies_total(s, SupplyAction::REPAIR);
}

int supplies_total(const ShipState& s, SupplyAction action) {
  int total = 0;
  for (const Supply kind : SUPPLY_ACTIONS[action]) total += s.supplies[kind];
  return total;
}

// --- fighters -------------------------------------------------------------------------------------

Fighter& fighter(ShipState& s, int who) { return who == CAPTAIN ? s.captain : s.crew[who]; }
const Fighter& fighter(const ShipState& s, int who) { return who == CAPTAIN ? s.captain : s.crew[who]; }

int living_crew(const ShipState& s) {
  return static_cast<int>(std::ranges::count_if(s.crew, [](const Fighter& mate) { return mate.hp > 0.0; }));
}

bool loses_unfought(const ShipState& s, const ShipState& to) { return living_crew(s) == 0 && living_crew(to) > 0; }

void remove_dead_crew(ShipState& s) {
  if (s.in_battle) return;  // the battle knows its fighters by their places
  for (std::size_t i = s.crew.size(); i-- > 0;) {
    if (s.crew[i].hp <= 0.0) s.crew.remove(i);
  }
  recompute_best_level(s);
}

int weapon_level(Weapon weapon) { return GUN_LEVEL[weapon]; }

Weapon weapon_for_level(int level) {
  constexpr std::array BY_LEVEL{Weapon::SWORD, Weapon::REVOLVER, Weapon::RIFLE, Weapon::GOLD_RIFLE};
  return BY_LEVEL[clamp_level(level) - 1];
}

// --- levels ---------------------------------------------------------------------------------------

L4Rule l4_rule_of(const ShipState& s) {
  return overrides.l4_rule ? *overrides.l4_rule : s.l4_rule.value_or(L4Rule::STRICT);
}

LevelUpProgress level_up_progress(const ShipState& s) {
  LevelUpProgress p;
  p.max = s.level >= MAX_LEVEL;
  p.next_level = std::min(s.level + 1, MAX_LEVEL);
  p.need_cannon = p.need_harpoon = p.next_level;
  if (p.next_level == MAX_LEVEL && l4_rule_of(s) == L4Rule::CANNONS) p.need_harpoon = MAX_LEVEL - 1;

  const auto missing = [](std::span<const WeaponSlot> slots, int room) {
    return std::max(0, room - static_cast<int>(slots.size()));
  };
  const auto below = [](std::span<const WeaponSlot> slots, int level) {
    return static_cast<int>(std::ranges::count_if(slots, [=](const WeaponSlot& slot) { return slot.level < level; }));
  };
  const ShipCaps room = caps(s.level);
  p.cannons_missing =
      missing(s.cannons_port, room.cannons_per_side) + missing(s.cannons_starboard, room.cannons_per_side);
  p.harpoons_missing = missing(s.harpoons, room.harpoons);
  p.below_level = below(s.cannons_port, p.need_cannon) + below(s.cannons_starboard, p.need_cannon) +
                  below(s.harpoons, p.need_harpoon);
  p.ready = !p.max && p.cannons_missing == 0 && p.harpoons_missing == 0 && p.below_level == 0;
  return p;
}

bool check_level_up(ShipState& s) {
  const int old_level = s.level;
  while (level_up_progress(s).ready) {
    ++s.level;
    const double hull_max = caps(s.level).hull_hp;
    s.hull_hp += hull_max - s.hull_max;
    s.hull_max = hull_max;
    s.shield_max = shield_max_for(s.level);
  }
  return s.level > old_level;
}

void recompute_best_level(ShipState& s) {
  s.best_level = 1;
  for (const SlotLevel& slot : level_slots(s)) s.best_level = std::max(s.best_level, slot.level);
}

// --- what a ship carries --------------------------------------------------------------------------

namespace {

// Each gun item arms as many fighters as its level: three revolvers are one for two and one for one.
void add_guns(ItemList& items, const ShipState& s) {
  engine::FixedList<Weapon, 4> kinds;  // in the order in which they are met
  engine::ByKind<Weapon, int> count;
  for (int who = CAPTAIN; who < std::ssize(s.crew); ++who) {
    const Fighter& f = fighter(s, who);
    if (f.hp > 0.0 && f.weapon != Weapon::SWORD && count[f.weapon]++ == 0) kinds.push_back(f.weapon);
  }
  for (const Weapon gun : kinds) {
    const int level = weapon_level(gun);
    for (int left = count[gun]; left > 0; left -= level) {
      items.push_back(Items::make_gun(gun, level, std::min(left, level)));
    }
  }
}

}  // namespace

ItemList all_items(const ShipState& s) {
  ItemList items;
  for (const auto* side : {&s.cannons_port, &s.cannons_starboard}) {
    for (const WeaponSlot& cannon : *side) items.push_back(Items::make(ItemType::CANNON, 0, cannon.level));
  }
  for (const WeaponSlot& harpoon : s.harpoons) items.push_back(Items::make(ItemType::HARPOON, 0, harpoon.level));
  for (int i = living_crew(s); i > 0; --i) items.push_back(Items::make(ItemType::CREWMATE, 0, 1));
  add_guns(items, s);
  for (const GearSlot& gear : GEAR) {
    if (s.*gear.level > 0) items.push_back(Items::make(gear.item, 0, s.*gear.level));
  }
  for (std::size_t kind = 0; kind < s.supplies.size(); ++kind) {
    for (int i = s.supplies[kind]; i > 0; --i) items.push_back(Items::make(item_of(static_cast<Supply>(kind)), 0, 1));
  }
  return items;
}

// The order is that in which upgrades are reported.
LevelSlots level_slots(const ShipState& s) {
  LevelSlots slots;
  const auto add_weapons = [&](SlotKind kind, std::span<const WeaponSlot> weapons) {
    for (int i = 0; i < std::ssize(weapons); ++i) slots.push_back({{kind, i}, weapons[i].level});
  };
  add_weapons(SlotKind::PORT, s.cannons_port);
  add_weapons(SlotKind::STARBOARD, s.cannons_starboard);
  add_weapons(SlotKind::HARPOON, s.harpoons);
  for (const GearSlot& gear : GEAR) slots.push_back({{gear.slot}, s.*gear.level});
  slots.push_back({{SlotKind::CAPTAIN_WEAPON}, weapon_level(s.captain.weapon)});
  for (int i = 0; i < std::ssize(s.crew); ++i) {
    if (s.crew[i].hp <= 0.0) continue;
    slots.push_back({{SlotKind::CREW, i}, std::max(1, s.crew_armor)});
    slots.push_back({{SlotKind::CREW_WEAPON, i}, weapon_level(s.crew[i].weapon)});
  }
  return slots;
}

LevelChanges level_changes(const LevelSlots& before, const LevelSlots& after) {
  LevelChanges changes;
  for (const SlotLevel& now : after) {
    const auto* old = std::ranges::find(before, now.slot, &SlotLevel::slot);
    const bool is_new = old == before.end();
    const int old_level = is_new ? 0 : old->level;
    if (now.level <= old_level) continue;
    // A crewmate counts when he joins, without his sword. Better armour for all of them is the armour's change.
    if (now.slot.kind == SlotKind::CREW && !is_new) continue;
    if (now.slot.kind == SlotKind::CREW_WEAPON && is_new) continue;
    changes.push_back({now.slot, old_level, now.level});
  }
  return changes;
}

}  // namespace kav::Rules
