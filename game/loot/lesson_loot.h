// What a newcomer finds on the lesson sea. It comes lesson by lesson, and nobody but he can take it.
#pragma once

#include "game/loot/kav_loot.h"

namespace kav {

enum class LessonPrize { FIRST_GEAR, CANNON, LEVEL_UP, CREW, SUPPLIES };

class LessonLoot {
 public:
  // Fills the caches of the islands: the first with his first gear, the others with a patch kit each.
  LessonLoot(Loot& loot, const World& world, Ship& player);

  void lay_out(LessonPrize prize);  // ahead of him, once
  void give(LessonPrize prize);     // as if he had fetched it, once

  const LootEntity* find(LessonPrize prize) const;  // none: it isn't laid out, or he has it
  bool taken(LessonPrize prize) const { return id_of(prize) > 0 && !find(prize); }

 private:
  int id_of(LessonPrize prize) const { return _ids[prize]; }  // 0: not laid out yet
  void put(LessonPrize prize, const engine::Vec2& pos);
  engine::Vec2 open_way() const;
  engine::Vec2 clear_of_islands(engine::Vec2 pos) const;

  Loot& _loot;
  const World& _world;
  Ship& _player;
  engine::ByKind<LessonPrize, int> _ids;
};

}  // namespace kav
