#include "game/hud/show/sea_map.h"

#include <gtest/gtest.h>

#include "tests/game/ui_kits/show/shown_kit.h"
#include "tests/game/naval/sea.h"

namespace kav {
namespace {

using engine::Vec2;

struct WatchedSea : Sea {
  explicit WatchedSea(int ships) : Sea(Mode::PRACTICE, ships, World(WorldMap{.radius = 3000.0})) {
    for (Ship& ship : sim.ships()) ship.teleport({2000.0f, 50.0f * static_cast<float>(ship.id())}, 0.0);
    player().teleport({0.0f, 0.0f}, 0.0);
  }
  Ship& player() { return *sim.player(); }
  const MapSight& look(double dt = 1.0) {
    sim.tick(STEP);
    watch.frame(0.0, dt);
    return watch.sight();
  }
  MapWatch watch{sim, world, storm, loot};
};

TEST(MapWatch, CratesAreToldByWhatTheyHoldAndFoundAnewNowAndThen) {
  WatchedSea sea(1);
  for (const float x : {300.0f, 100.0f, 800.0f, 1000.0f}) sea.loot.spawn_crate_at({x, 0.0f});
  sea.loot.spawn_drops({50.0f, 0.0f}, std::vector{Items::make(ItemType::SPYGLASS, 1)});  // a barrel
  const MapSight& sight = sea.look();
  ASSERT_EQ(sight.crates.size(), 3u);
  EXPECT_NEAR(sight.crates[0].pos.x, 100.0f, 1.0f) << "the nearest first";
  EXPECT_NEAR(sight.crates[2].pos.x, 800.0f, 1.0f);
  EXPECT_FALSE(sight.crates[0].symbol.faded);

  sea.loot.spawn_crate_at({200.0f, 0.0f});
  EXPECT_EQ(sea.look(0.1).crates.size(), 3u);
  EXPECT_EQ(sea.look(0.2).crates.size(), 4u);
}

TEST(MapWatch, ShowsWhatIsInSightOfTheShipThatThePlayerWatches) {
  WatchedSea sea(4);
  Ship &near = sea.sim.ships()[1], &other = sea.sim.ships()[2];
  near.teleport({200.0f, 0.0f}, engine::PI / 2.0);
  EXPECT_EQ(sea.look().ships.size(), 1u);
  EXPECT_EQ(sea.watch.sight().here, Vec2(0.0f));

  sea.sim.referee.eliminate(sea.player(), &near, Cause::SUNK);
  sea.sim.referee.end_step();
  near.teleport({1900.0f, 0.0f}, engine::PI / 2.0);
  other.teleport({1900.0f, 300.0f}, 0.0);
  const MapSight& sight = sea.look();
  EXPECT_EQ(sight.here, near.pos2());
  EXPECT_NEAR(sight.heading, engine::PI / 2.0, 1e-3) << "eastward";
  EXPECT_EQ(sight.ships.size(), 2u) << "those around the ship that is watched";
}

MapSight sight_with_crates(int count) {
  MapSight sight{.sea_radius = 1000.0};
  for (int i = 0; i < count; ++i) sight.crates.push_back({{0.0f, 950.0f + 5.0f * static_cast<float>(i)}, {.level = 3}});
  return sight;
}

TEST(SeaMap, TheMinimapShowsTheNearestCratesAtItsRimAndTheChartAll) {
  for (const auto& [kind, more] : {std::pair{SeaMap::Kind::MINIMAP, false}, {SeaMap::Kind::CHART, true}}) {
    std::array<std::size_t, 2> drawn{};
    for (const int crates : {6, 7}) {
      ShownKit shown;
      const MapSight sight = sight_with_crates(crates);
      shown.root.make<SeaMap>(kind, sight).place({0, 0}, {200, 200});
      drawn[static_cast<std::size_t>(crates - 6)] = shown.drawing().indices.size();
      EXPECT_TRUE(more || shown.shows(level_color(3))) << "though they lie beyond it";
    }
    EXPECT_EQ(drawn[1] > drawn[0], more);
  }
}

TEST(SeaMap, OnlyWhatLiesOutsideTheSafeCircleIsStormy) {
  constexpr engine::Color STORM{0.42f, 0.25f, 0.6f, 0.55f};
  for (const auto& [center, radius, storm, stormy] : {std::tuple{Vec2(0.0f), 5000.0, true, false},
                                                      {Vec2(0.0f), 600.0, true, true},
                                                      {Vec2(3000.0f, 0.0f), 3500.0, true, true},
                                                      {Vec2(0.0f), 600.0, false, false}}) {
    ShownKit shown;
    const MapSight sight{.sea_radius = 4000.0, .storm = storm, .safe = {center, radius}};
    shown.root.make<SeaMap>(SeaMap::Kind::MINIMAP, sight).place({0, 0}, {200, 200});
    EXPECT_EQ(shown.shows(STORM), stormy) << radius;
  }
}

}  // namespace
}  // namespace kav
