// Which crates and barrels one viewer has been told of.
//
// He is told of each once, when it comes near, and of its end wherever he is then. Where the drifting crates are by now
// travels in his snapshots.
#pragma once

#include "game/loot/kav_loot.h"
#include "game/net/event_batch.h"
#include "game/net/snapshot.h"

namespace kav {

class LootSight {
 public:
  explicit LootSight(int first_step) : _look_at(first_step), _crates_at(first_step) {}

  bool forget(int id);  // false: he never knew of it

  // Once a second: what is new near him and what is gone.
  void look(const Loot& loot, std::span<const wire::CrateSpot> afloat, const engine::Vec2& from, int step,
            wire::EventQueue& news);
  // Every few seconds the places of the crates that he knows; else nothing.
  std::span<const wire::CrateSpot> crates(const Loot& loot, const engine::Vec2& from, int step);

 private:
  std::vector<int> _known;  // ids, ascending
  std::vector<wire::CrateSpot> _crates;
  int _look_at, _crates_at;  // steps at which he next looks, and hears of the crates' places
};

}  // namespace kav
