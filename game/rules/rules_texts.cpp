// What a player reads about items and supplies.

#include "game/rules/kav_rules.h"

namespace kav::Rules {
namespace {

std::string_view place_name(SlotKind kind) {
  return kind == SlotKind::PORT ? "port" : kind == SlotKind::STARBOARD ? "starboard" : "bow";
}

std::string armed_names(std::span<const int> targets) {
  const bool captain = std::ranges::count(targets, CAPTAIN) > 0;
  const auto crew = std::ssize(targets) - captain;
  if (crew == 0) return "captain";
  return fmt::format("{}{} crew", captain ? "captain + " : "", crew);
}

std::string crew_text(std::string_view what, int count, int room) { return fmt::format("{} {}/{}", what, count, room); }

std::string supplies_full_text(ItemType type, int count) {
  const int room = SUPPLIES[supply_of(type)].stack;
  return fmt::format("Supplies full — {} {}/{}", Items::type_name(type), count, room);
}

// "yours is Lv 2", "yours are all Lv 2", or "yours are Lv 2+" when they differ.
std::string have_text(const LootResult& result) {
  const bool one = result.count == 1;
  return fmt::format("yours {} Lv {}{}",
                     one            ? "is"
                     : result.mixed ? "are"
                                    : "are all",
                     result.old_level, result.mixed ? "+" : "");
}

std::string reject_text(const LootResult& result) {
  const auto left = [&](std::string_view reason) {
    return fmt::format("{} Lv {} — {}, left behind", Items::item_type_name(result.item), result.item.level, reason);
  };
  switch (result.why) {
    case ItemWhy::CREW_FULL:
      return crew_text("Crew full", result.count, result.room);
    case ItemWhy::NO_SLOT:
      return left("no free slot");
    case ItemWhy::NOBODY_NEEDS_IT:
      return left("crew already armed");
    default:
      return left(have_text(result));
  }
}

}  // namespace

std::string plan_text(const ShipState& s, const ItemRecord& item, const ItemPlan& plan) {
  const std::string name = Items::display_name(item);
  const std::string_view type = Items::type_name(item.type);
  const std::string_view place = place_name(plan.slot.kind);
  const int crew = static_cast<int>(s.crew.size()), room = caps(s.level).crew;
  switch (plan.action) {
    case ItemAction::INSTALL:
      return fmt::format("{} installed — {}", name, place);
    case ItemAction::REPLACE:
      return fmt::format("{} replaces Lv {} {} — {}", name, plan.old_level, type, place);
    case ItemAction::UPGRADE:
      return fmt::format("{} → Lv {} — {}", type, plan.new_level, place);
    case ItemAction::CREW:
      return crew_text("Crewmate joined", crew + 1, room);
    case ItemAction::ARM:
      return fmt::format("{} — armed {}", name, armed_names(plan.targets));
    case ItemAction::SET:
      return fmt::format("{} equipped — Lv {}", name, plan.new_level);
    case ItemAction::RAISE:
      return fmt::format("{} → Lv {}", type, plan.new_level);
    case ItemAction::SUPPLY:
      return Items::supply_pickup_text(supply_of(item.type), s.supplies[plan.slot.index] + 1);
    case ItemAction::LEAVE:
      return supplies_full_text(item.type, s.supplies[plan.slot.index]);
    default:
      if (plan.why == ItemWhy::CREW_FULL) return crew_text("Crew full", crew, room);
      return fmt::format("{} — {}", name, ITEM_WHY_WORDS[plan.why]);
  }
}

std::string result_text(const LootResult& result) {
  const ItemRecord& item = result.item;
  switch (result.action) {
    case ItemAction::REJECT:
      return reject_text(result);
    case ItemAction::LEAVE:
      return supplies_full_text(item.type, result.count);
    case ItemAction::SUPPLY:
      return Items::supply_pickup_text(supply_of(item.type), result.count);
    case ItemAction::CREW:
      return crew_text("Crewmate joined", result.count, result.room);
    default:
      return Items::result_line(item.type, result.result_level, result.slot, result.is_new);
  }
}

std::string refusal_text(SupplyAction action, Refusal why) { return refusal_text(SUPPLY_ACTIONS[action][0], why); }

std::string refusal_text(Supply kind, Refusal why) {
  const SupplyRow& row = SUPPLIES[kind];
  const bool shield = row.bar == Bar::SHIELD;
  switch (why) {
    case Refusal::DEAD:
      return "";
    case Refusal::LOBBY:
      return "Supplies ready at launch";
    case Refusal::LOCKED:
      return "Can't use supplies in a deck battle";
    case Refusal::HOOKED:
      return "Can't use supplies while hooked — cut the line";
    case Refusal::STORM:
      return "Can't repair inside the storm";
    case Refusal::NOTHING_HELD:
      return shield ? "No shield kegs" : "No repair kits";
    case Refusal::FULL:
      return shield ? "Shield already full" : "Hull already full";
    case Refusal::CAP:
      return fmt::format("{} — {} already above {:.0f} %", Items::type_name(item_of(kind)), shield ? "shield" : "hull",
                         row.cap_frac * 100.0);
    case Refusal::BUSY:
      return "Already using a supply";
    default:
      return "Can't use that now";
  }
}

std::string use_done_text(const SupplyUseResult& result) {
  return fmt::format("{} +{:.0f}", result.bar == Bar::SHIELD ? "Shield" : "Hull", engine::round_half_away(result.gain));
}

}  // namespace kav::Rules
