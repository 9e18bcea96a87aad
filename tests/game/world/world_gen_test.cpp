#include "game/world/world_gen.h"

#include <gtest/gtest.h>

#include <set>

#include "game/world/island_grid.h"
#include "game/world/island_names.h"
#include "game/world/map_digest.h"

namespace kav {
namespace {

constexpr Mode ALL_MODES[] = {Mode::BR, Mode::QUICK, Mode::PRACTICE, Mode::HARBOR, Mode::TUTORIAL};

double from_middle(const IslandInfo& island) { return glm::length(island.pos); }

// Servers and clients of different builds meet. When this fails, the change parts them: it needs a new
// protocol version, and new numbers here.
TEST(WorldGen, MapsStayTheSameForEver) {
  struct Row {
    Mode mode;
    std::array<std::uint32_t, 3> digests;  // of the seeds 1, 2 and 3
  };
  for (const Row& row :
       {Row{Mode::BR, {403107676, 991340807, 1537764925}}, Row{Mode::QUICK, {2115882293, 1531587191, 1285934401}},
        Row{Mode::PRACTICE, {602650472, 1642993422, 203140335}}, Row{Mode::HARBOR, {996827232, 1777717129, 1303566156}},
        Row{Mode::TUTORIAL, {1949232091, 541433843, 377830708}}}) {
    for (int seed = 1; seed <= 3; ++seed) {
      EXPECT_EQ(map_digest(generate_map(row.mode, engine::Random(seed))), row.digests[seed - 1])
          << word(row.mode) << " " << seed;
    }
  }
}

TEST(WorldGen, EveryModeHasItsMeasure) {
  struct Row {
    Mode mode;
    std::size_t islands, anchors;
    int grid_side;
  };
  for (const Row& row : {Row{Mode::BR, 265, 840, 46}, Row{Mode::QUICK, 73, 240, 21}, Row{Mode::PRACTICE, 25, 82, 13},
                         Row{Mode::HARBOR, 21, 0, 14}, Row{Mode::TUTORIAL, 7, 1, 12}}) {
    const WorldMap map = generate_map(row.mode, engine::Random(1));
    EXPECT_EQ(map.islands.size(), row.islands) << word(row.mode);
    EXPECT_EQ(map.anchors.size(), row.anchors) << word(row.mode);
    EXPECT_EQ(IslandGrid(map.radius, map.islands).side(), row.grid_side) << word(row.mode);
  }
}

TEST(WorldGen, IslandsKeepTheirDistanceAndTheirShoresInside) {
  for (const Mode mode : ALL_MODES) {
    const WorldMap map = generate_map(mode, engine::Random(4));
    std::set<std::string> names;
    for (const IslandInfo& island : map.islands) {
      EXPECT_EQ(&map.islands[island.index], &island);
      EXPECT_TRUE(names.insert(island.name).second) << island.name;
      EXPECT_LE(from_middle(island) + island.radius, map.radius - 89.0);
      EXPECT_EQ(island.outline.size(), island.large ? 48u : 24u);
      for (const engine::Vec2& point : island.outline) {
        EXPECT_LE(engine::distance(point, island.pos), 0.9751 * island.radius);
      }
      for (const IslandInfo& other : map.islands) {
        if (other.index >= island.index) break;
        EXPECT_GE(engine::distance(island.pos, other.pos), island.radius + other.radius + 35.9);
      }
    }
  }
}

TEST(WorldGen, AllLargeIslandsStandInTheirRings) {
  struct Row {
    Mode mode;
    double central, ring_from, ring_to;  // metres from the middle; a central island lies within the first
  };
  for (const Row& row : {Row{Mode::BR, 294, 1092, 1680}, Row{Mode::QUICK, 119, 442, 680},
                         Row{Mode::PRACTICE, 0, 108, 270}, Row{Mode::TUTORIAL, 0, 96, 240}}) {
    for (int seed = 0; seed < 20; ++seed) {
      const WorldMap map = generate_map(row.mode, engine::Random(seed));
      EXPECT_EQ(std::ranges::count(map.islands, true, &IslandInfo::large), mode_row(row.mode).large_islands)
          << word(row.mode) << seed;
      for (const IslandInfo& island : map.islands) {
        if (!island.large || from_middle(island) <= row.central) continue;
        EXPECT_GE(from_middle(island), row.ring_from - 0.01) << word(row.mode) << seed;
        EXPECT_LE(from_middle(island), row.ring_to + 0.01) << word(row.mode) << seed;
      }
    }
  }
}

TEST(WorldGen, TheHarbourIsOpenInTheMiddleAndHasALandmark) {
  for (int seed = 0; seed < 20; ++seed) {
    const WorldMap map = generate_map(Mode::HARBOR, engine::Random(seed));
    EXPECT_TRUE(map.islands[0].large);
    EXPECT_EQ(map.islands[0].village, 5);
    EXPECT_TRUE(map.islands[0].name.ends_with(" Harbour")) << map.islands[0].name;
    for (const IslandInfo& island : map.islands) EXPECT_GE(from_middle(island) - island.radius, 724.99);
  }
}

// The largest islands have bays deeper than the distance that a cache may have from the circle around them.
TEST(WorldGen, CachesStandOnDryLandWithinAShipsReach) {
  for (int seed = 0; seed < 100; ++seed) {
    const WorldMap map = generate_map(Mode::BR, engine::Random(seed));
    for (const LootAnchor& anchor : map.anchors) {
      const IslandInfo& island = map.islands[anchor.island];
      const engine::Vec2 local = engine::flat(anchor.pos) - island.pos;
      const double distance = glm::length(local), shore = island.shore_r(engine::exact::atan2(local.y, local.x));
      ASSERT_GT(anchor.pos.y, 0.0);
      ASSERT_LE(distance, shore - 2.49);
      ASSERT_GE(distance, std::min(island.radius - 33.01, shore - 2.51));
    }
  }
}

TEST(WorldGen, LanesRunFromRimToRim) {
  const WorldMap map = generate_map(Mode::QUICK, engine::Random(1));
  ASSERT_EQ(map.lanes.size(), 3u);
  for (const SeaLane& lane : map.lanes) {
    EXPECT_NEAR(glm::length(lane.from), map.radius, 0.01);
    EXPECT_NEAR(glm::length(lane.to), map.radius, 0.01);
    EXPECT_NEAR(engine::cross(lane.to - lane.point, lane.direction), 0.0, 0.01);
    EXPECT_GT(glm::dot(lane.to - lane.from, lane.direction), 0.0f);
  }
}

TEST(IslandNames, NoneIsGivenTwiceEvenWhenTheWordsRunOut) {
  IslandNames names;
  engine::Random rng(1);
  std::set<std::string> given;
  for (int i = 0; i < 200; ++i) EXPECT_TRUE(given.insert(names.next(true, rng)).second);
  EXPECT_TRUE(given.contains("Nameless Rock 200"));
}

}  // namespace
}  // namespace kav
