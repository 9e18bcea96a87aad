// Whether what lies about is worth a captain's way.
#pragma once

#include "game/loot/loot_store.h"
#include "game/naval/kav_ship.h"

namespace kav {

enum class BeaconView {
  NORMAL,  // something in it would do his ship good; or nobody is there whom it could
  FADED,   // nothing would
  HIDDEN,  // he has just thrown it away himself
};
BeaconView beacon_view(const LootEntity& entity, const Ship* captain);

}  // namespace kav
