#include "game/loot/lesson_loot.h"

#include <gtest/gtest.h>

#include "engine/exact.h"
#include "tests/game/naval/sea.h"
#include "tests/game/world/maps.h"

namespace kav {
namespace {

using engine::Vec2;
using enum LessonPrize;

// Two caches far off, and the player in the middle, who looks along +z.
struct LessonSeaLoot : Sea {
  using Islands = std::vector<std::pair<Vec2, double>>;
  explicit LessonSeaLoot(const Islands& islands = {}) : Sea(Mode::TUTORIAL, 2, World(map_of(islands))) {
    player.teleport({0.0f, 0.0f}, 0.0);
    rival.teleport({0.0f, -500.0f}, 0.0);
  }
  static WorldMap map_of(const Islands& islands) {
    WorldMap map = map_with(Mode::TUTORIAL, islands);
    map.anchors = {{.pos = {600.0f, 0.0f, 0.0f}, .index = 0}, {.pos = {-600.0f, 0.0f, 0.0f}, .index = 1}};
    return map;
  }
  Vec2 place(LessonPrize prize) { return prizes.find(prize)->pos2(); }

  Ship& player = *sim.player();
  Ship& rival = *sim.ship_by_id(1);
  LessonLoot prizes{loot, world, player};
};

TEST(LessonLoot, EachPrizeHasItsItemsAndIsTakenOnce) {
  for (const auto& [prize, items] :
       {std::pair{FIRST_GEAR, 5u}, {CREW, 4u}, {SUPPLIES, 4u}, {CANNON, 1u}, {LEVEL_UP, 2u}}) {
    LessonSeaLoot sea;
    std::size_t given = 0;
    sea.events.looted.connect([&](const Looted& news) { given += news.items.size(); });
    EXPECT_FALSE(sea.prizes.taken(prize));
    for (int i = 0; i < 2; ++i) sea.prizes.give(prize);
    sea.prizes.lay_out(prize);
    EXPECT_TRUE(sea.prizes.taken(prize));
    EXPECT_FALSE(sea.prizes.find(prize));
    EXPECT_EQ(given, items);
  }
}

TEST(LessonLoot, TheFirstCacheHoldsTheFirstGearAndTheOthersAPatchKit) {
  LessonSeaLoot sea;
  EXPECT_EQ(sea.prizes.find(FIRST_GEAR), sea.loot.entity(1));
  EXPECT_EQ(sea.loot.entity(2)->items, CacheItems{Items::make(ItemType::REPAIR_SMALL, 0, 1)});
}

TEST(LessonLoot, OnlyThePlayerTakesIt) {
  LessonSeaLoot sea;
  sea.prizes.lay_out(SUPPLIES);
  for (const auto& [prize, seconds] : {std::pair{SUPPLIES, 0.1}, {FIRST_GEAR, 4.0}}) {
    const Vec2 pos = sea.place(prize);
    sea.rival.teleport(pos, 0.0);
    sea.run(seconds);
    EXPECT_FALSE(sea.prizes.taken(prize));
    sea.rival.teleport({0.0f, -500.0f}, 0.0);
    sea.player.teleport(pos, 0.0);
    sea.run(seconds);
    EXPECT_TRUE(sea.prizes.taken(prize));
  }
}

TEST(LessonLoot, CratesLieSideBySideAheadWhereTheWayIsOpen) {
  struct Case {
    LessonSeaLoot::Islands islands;
    double turn_deg;  // to starboard
  };
  for (const Case& c : {Case{{}, 0.0}, Case{{{{0.0f, 90.0f}, 20.0}}, -40.0},
                        Case{{{{0.0f, 90.0f}, 20.0}, {{60.0f, 70.0f}, 20.0}}, 40.0}}) {
    LessonSeaLoot sea(c.islands);
    sea.prizes.lay_out(CANNON);
    sea.prizes.lay_out(LEVEL_UP);
    const Vec2 way = engine::exact::turned({0.0f, 1.0f}, engine::radians(c.turn_deg)), starboard{-way.y, way.x};
    EXPECT_LT(engine::distance(sea.place(CANNON), way * 120.0f - starboard * 22.0f), 0.01) << c.turn_deg;
    EXPECT_LT(engine::distance(sea.place(LEVEL_UP), way * 120.0f + starboard * 22.0f), 0.01) << c.turn_deg;

    const Vec2 before = sea.place(CANNON);
    sea.prizes.lay_out(CANNON);
    sea.run(5.0);
    EXPECT_EQ(sea.place(CANNON), before) << "one crate, and it doesn't drift";
  }
}

}  // namespace
}  // namespace kav
