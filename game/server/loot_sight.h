// Which crates and barrels one viewer has been told of, and which caches he knows to be empty.
//
// He is told of each once, when it comes near, and of its end wherever he is then. Where the drifting crates are by now
// travels in his snapshots. Caches he knows all, but of those that were emptied far away he hears as he comes near: by
// their ends he could tell where everybody is.
#pragma once

#include "game/match/match.h"
#include "game/net/event_batch.h"
#include "game/net/snapshot.h"

namespace kav {

class LootSight {
 public:
  explicit LootSight(int first_step) : _look_at(first_step), _crates_at(first_step) {}

  bool forget(int id);  // false: he never knew of it

  // Once a second: what is new near him and what is gone.
  void look(const Match& match, std::span<const wire::CrateSpot> afloat, const engine::Vec2& from, int step,
            wire::EventQueue& news);
  std::span<const int> new_empty_caches(const Match& match, const engine::Vec2& from);  // near him; each only once
  // Every few seconds the places of the crates that he knows; else nothing.
  std::span<const wire::CrateSpot> crates(const Loot& loot, const engine::Vec2& from, int step);

 private:
  std::vector<int> _known;         // ids, ascending
  std::vector<bool> _known_empty;  // by the place of a cache in the world's list
  std::vector<int> _new_empty;
  std::vector<wire::CrateSpot> _crates;
  int _look_at, _crates_at;  // steps at which he next looks, and hears of the crates' places
};

}  // namespace kav
