#include "game/loot/beacon_view.h"

#include "game/rules/kav_rules.h"

namespace kav {

BeaconView beacon_view(const LootEntity& entity, const Ship* captain) {
  if (!captain || !captain->afloat()) return BeaconView::NORMAL;
  if (entity.ignores(captain->id())) return BeaconView::HIDDEN;
  const auto serves = [&](const ItemRecord& item) { return Rules::would_apply(captain->state, item); };
  if (std::ranges::any_of(entity.items, serves)) return BeaconView::NORMAL;
  return entity.dropper == captain->id() ? BeaconView::HIDDEN : BeaconView::FADED;
}

}  // namespace kav
