// What an item does to a ship: planned first, so that anyone can ask beforehand, then carried out.

#include "game/rules/kav_rules.h"

namespace kav::Rules {
namespace {

auto& weapons_in(ShipState& s, SlotKind kind) {
  return kind == SlotKind::PORT ? s.cannons_port : kind == SlotKind::STARBOARD ? s.cannons_starboard : s.harpoons;
}

// The level that stands in a slot of a weapon or of gear.
int& level_in(ShipState& s, SlotKey slot) {
  const auto* const gear = std::ranges::find(GEAR, slot.kind, &GearSlot::slot);
  return gear == GEAR.end() ? weapons_in(s, slot.kind)[slot.index].level : s.*gear->level;
}

Weapon weapon_of(const ItemRecord& gun) {
  if (gun.type == ItemType::REVOLVER) return Weapon::REVOLVER;
  return gun.level >= MAX_LEVEL ? Weapon::GOLD_RIFLE : Weapon::RIFLE;
}

int rank_of(Weapon weapon) { return DECK.weapon_rank[weapon]; }

// --- plans ----------------------------------------------------------------------------------------

ItemPlan reject(const ItemRecord& item, ItemWhy why, int have_level = 0) {
  return {.action = ItemAction::REJECT, .why = why, .old_level = have_level, .dropped = {item}};
}

// Cannons fill the emptier side first, port when both are alike.
SlotKey free_weapon_slot(const ShipState& s, ItemType type) {
  const ShipCaps room = caps(s.level);
  const int port = std::ssize(s.cannons_port), starboard = std::ssize(s.cannons_starboard);
  const int harpoons = std::ssize(s.harpoons);
  if (type == ItemType::HARPOON) return harpoons < room.harpoons ? SlotKey{SlotKind::HARPOON, harpoons} : SlotKey{};
  if (std::min(port, starboard) >= room.cannons_per_side) return {};
  return port <= starboard ? SlotKey{SlotKind::PORT, port} : SlotKey{SlotKind::STARBOARD, starboard};
}

// The first of the slots that hold the least of a type; none when the ship has no such slot.
SlotLevel lowest_slot(const ShipState& s, ItemType type) {
  SlotLevel lowest;
  for (const SlotLevel& slot : level_slots(s)) {
    if (Items::type_in(slot.slot.kind) == type && (lowest.slot == SlotKey{} || slot.level < lowest.level))
      lowest = slot;
  }
  return lowest;
}

// A better item takes the place of the old one, an equal one merges with it into the next level.
ItemPlan plan_improvement(const ItemRecord& item, SlotLevel have, ItemAction better, ItemAction equal) {
  if (item.level > have.level) {
    return {.action = better, .slot = have.slot, .new_level = item.level, .old_level = have.level};
  }
  if (item.level == have.level && have.level < MAX_LEVEL) {
    return {.action = equal, .slot = have.slot, .new_level = have.level + 1, .old_level = have.level};
  }
  return reject(item, ItemWhy::ALREADY_BETTER, have.level);
}

ItemPlan plan_weapon(const ShipState& s, const ItemRecord& item) {
  const SlotKey free = free_weapon_slot(s, item.type);
  if (free != SlotKey{}) return {.action = ItemAction::INSTALL, .slot = free, .new_level = item.level};
  const SlotLevel lowest = lowest_slot(s, item.type);
  if (lowest.slot == SlotKey{}) return reject(item, ItemWhy::NO_SLOT);
  ItemPlan plan = plan_improvement(item, lowest, ItemAction::REPLACE, ItemAction::UPGRADE);
  if (plan.action == ItemAction::REPLACE) plan.dropped = {Items::make(item.type, 0, lowest.level)};
  return plan;
}

ItemPlan plan_gear(const ShipState& s, const ItemRecord& item) {
  return plan_improvement(item, lowest_slot(s, item.type), ItemAction::SET, ItemAction::RAISE);
}

// Those whom a gun would arm better: the captain first, then the crew from the worst weapon up.
engine::FixedList<int, 4> gun_targets(const ShipState& s, const ItemRecord& gun) {
  engine::FixedList<int, 4> targets;
  const int arms = Items::gun_arms(gun), rank = rank_of(weapon_of(gun));
  if (rank_of(s.captain.weapon) < rank) targets.push_back(CAPTAIN);
  for (int r = 0; r < rank; ++r) {
    for (int i = 0; i < std::ssize(s.crew) && std::ssize(targets) < arms; ++i) {
      if (s.crew[i].hp > 0.0 && rank_of(s.crew[i].weapon) == r) targets.push_back(i);
    }
  }
  return targets;
}

// The guns that the targets held go to crewmates who still have a sword, as far as there are any.
void pass_on_guns(const ShipState& s, ItemPlan& plan) {
  int taker = 0;
  const auto takes_gun = [&](int i) {
    return s.crew[i].hp > 0.0 && s.crew[i].weapon == Weapon::SWORD && std::ranges::count(plan.targets, i) == 0;
  };
  for (const int who : plan.targets) {
    const Weapon held = fighter(s, who).weapon;
    if (held == Weapon::SWORD) continue;
    while (taker < std::ssize(s.crew) && !takes_gun(taker)) ++taker;
    if (taker < std::ssize(s.crew)) {
      plan.cascade.push_back({taker++, held});
    } else {
      plan.dropped.push_back(Items::make_gun(held, weapon_level(held), 1));
    }
  }
}

ItemPlan plan_gun(const ShipState& s, const ItemRecord& item) {
  ItemPlan plan{.action = ItemAction::ARM, .new_level = item.level, .targets = gun_targets(s, item)};
  if (plan.targets.empty()) return reject(item, ItemWhy::NOBODY_NEEDS_IT);
  const int first = plan.targets[0];
  plan.slot = first == CAPTAIN ? SlotKey{SlotKind::CAPTAIN_WEAPON} : SlotKey{SlotKind::CREW_WEAPON, first};
  for (const int who : plan.targets) {
    plan.old_level = std::max(plan.old_level, weapon_level(fighter(s, who).weapon));
  }
  pass_on_guns(s, plan);
  return plan;
}

ItemPlan plan_crewmate(const ShipState& s, const ItemRecord& item) {
  const int count = std::ssize(s.crew);
  if (count >= caps(s.level).crew) return reject(item, ItemWhy::CREW_FULL);
  return {.action = ItemAction::CREW, .slot = {SlotKind::CREW, count}};
}

// What doesn't fit stays where it lies; a rejected item of another kind comes off the ship again.
ItemPlan plan_supply(const ShipState& s, Supply kind) {
  const SlotKey slot{SlotKind::SUPPLY, static_cast<int>(kind)};
  if (s.supplies[kind] < SUPPLIES[kind].stack) return {.action = ItemAction::SUPPLY, .slot = slot};
  return {.action = ItemAction::LEAVE, .why = ItemWhy::SUPPLIES_FULL, .slot = slot};
}

bool changes_ship(ItemAction action) { return action != ItemAction::REJECT && action != ItemAction::LEAVE; }

// What a text tells of the item's kind, before the item changes the ship's level.
void count_aboard(const ShipState& s, LootResult& result) {
  if (result.item.type == ItemType::CREWMATE) {
    result.count = std::ssize(s.crew);
    result.room = caps(s.level).crew;
  } else if (is_supply(result.item.type)) {
    result.count = s.supplies[result.slot.index];
  } else {
    for (const auto& [slot, level] : level_slots(s)) {
      if (Items::type_in(slot.kind) != result.item.type) continue;
      ++result.count;
      result.mixed |= level != result.old_level;
    }
  }
}

}  // namespace

ItemPlan preview_item(const ShipState& s, const ItemRecord& item) {
  switch (item.type) {
    case ItemType::CANNON:
    case ItemType::HARPOON:
      return plan_weapon(s, item);
    case ItemType::CREWMATE:
      return plan_crewmate(s, item);
    case ItemType::REVOLVER:
    case ItemType::RIFLE:
      return plan_gun(s, item);
    case ItemType::HULL_PLATING:
    case ItemType::CREW_ARMOR:
    case ItemType::CAPTAIN_ARMOR:
    case ItemType::SPYGLASS:
      return plan_gear(s, item);
    case ItemType::SHIELD_SMALL:
    case ItemType::SHIELD_BIG:
    case ItemType::REPAIR_SMALL:
    case ItemType::REPAIR_BIG:
      break;
  }
  return plan_supply(s, supply_of(item.type));
}

bool would_apply(const ShipState& s, const ItemRecord& item) { return changes_ship(preview_item(s, item).action); }

// --- carrying out ---------------------------------------------------------------------------------

LootResult apply_item(ShipState& s, const ItemRecord& item) {
  const ItemPlan plan = preview_item(s, item);
  LootResult result{.item = item,
                    .action = plan.action,
                    .why = plan.why,
                    .slot = plan.slot,
                    .level = s.level,
                    .old_level = plan.old_level,
                    .result_level = plan.new_level,
                    .dropped = plan.dropped};
  switch (plan.action) {
    case ItemAction::INSTALL:
      weapons_in(s, plan.slot.kind).push_back({.level = plan.new_level});
      break;
    case ItemAction::REPLACE:
    case ItemAction::UPGRADE:
    case ItemAction::SET:
    case ItemAction::RAISE:
      level_in(s, plan.slot) = plan.new_level;  // a weapon goes on reloading
      break;
    case ItemAction::ARM:
      for (const int who : plan.targets) fighter(s, who).weapon = weapon_of(item);
      for (const GunMove& move : plan.cascade) fighter(s, move.to).weapon = move.weapon;
      break;
    case ItemAction::CREW:
      s.crew.push_back({.hp = DECK.crew_hp});
      break;
    case ItemAction::SUPPLY:
      add_supply(s, supply_of(item.type));
      ++s.supply_stats.found[plan.slot.index];
      break;
    case ItemAction::LEAVE:
      result.left_behind = true;
      break;
    default:
      if (Items::is_leveled(item.type)) result.result_level = item.level;
  }
  count_aboard(s, result);
  if (!changes_ship(plan.action)) return result;

  result.applied = true;
  result.is_new = Items::is_leveled(item.type) && (plan.action == ItemAction::ARM || plan.old_level == 0);
  ++s.items_collected;
  result.leveled_up = check_level_up(s);
  result.level = s.level;
  recompute_best_level(s);
  return result;
}

}  // namespace kav::Rules
