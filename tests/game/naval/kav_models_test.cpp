#include "game/naval/kav_models.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/files.h"

namespace kav {
namespace {

using engine::Vec3;

Models from_json(std::string_view text) { return Models(engine::parse_json(text).value()); }

TEST(Models, WithoutAManifestEverythingFollowsFromTheLength) {
  const Models models{engine::Value()};
  const HullInfo& hull = models.hull_info(1);
  const std::array<double, 8> sizes{hull.length, hull.beam,  hull.waterline_length, hull.keel_center_z,
                                    hull.deck_y, hull.draft, hull.overall_beam,     hull.overall_height};
  const std::array<double, 8> expected{18.0, 4.5, 12.96, 0.0, 1.62, 1.08, 7.2, 12.6};
  for (std::size_t i = 0; i < sizes.size(); ++i) EXPECT_NEAR(sizes[i], expected[i], 1e-9) << i;

  EXPECT_EQ(&models.hull_info(0), &models.hull_info(1));
  EXPECT_EQ(&models.hull_info(9), &models.hull_info(4));
  EXPECT_EQ(models.hull_mounts(4).cannons_port.size(), 3u);
  EXPECT_FALSE(models.has("hull"));
  EXPECT_EQ(models.muzzle("cannon", 2), Vec3(0.0f, 0.75f, 0.8f));
  EXPECT_EQ(models.muzzle("harpoon", 2), Vec3(0.0f, 1.2f, 1.2f));
}

TEST(Models, AGameWithoutHullsDoesNotStart) {
  const std::filesystem::path folder = fmt::format("{}kav_models_{}", testing::TempDir(), getpid());
  std::filesystem::create_directories(folder / "kav/models");
  std::ofstream(folder / Models::PATH) << "{}";
  EXPECT_FALSE(Models::load(engine::Files(folder)));
  std::filesystem::remove_all(folder);
}

TEST(Models, AnEntryServesForTheLevelsThatHaveNone) {
  const Models models = from_json(R"({"cannon": {"2": {"muzzle": [0, 1, 2]}, "3": {"muzzle": [0, 1, 3]}, "x": {}},
                                      "harpoon": {"1": {}}, "palm": {}, "rocks": 7})");
  for (const auto& [level, source] : {std::pair{0, 2}, {1, 2}, {2, 2}, {3, 3}, {4, 3}, {9, 3}}) {
    EXPECT_EQ(models.src_level("cannon", level), source) << level;
    EXPECT_EQ(models.muzzle("cannon", level), Vec3(0, 1, source)) << level;
  }
  EXPECT_EQ(models.level_scale("cannon", 4), 1.0);
  EXPECT_EQ(models.muzzle("harpoon", 2), Vec3(0.0f));
  for (const char* absent : {"palm", "rocks", "hut"}) {
    EXPECT_FALSE(models.has(absent)) << absent;
    EXPECT_TRUE(models.entry(absent, 1).is_none()) << absent;
  }
}

TEST(Models, AFigureNeedsASkeleton) {
  const Models models = from_json(R"({"captain": {"1": {"path": "a"}}, "crew": {"1": {}, "2": {"rigged": true}}})");
  EXPECT_FALSE(models.has("captain"));
  EXPECT_TRUE(models.has("crew"));
}

TEST(Models, AHullAboveTheManifestGrowsAndGetsItsWeapons) {
  const Models models = from_json(R"({"hull": {"3": {"length": 30, "waterline_beam": 8, "keel_center_z": -1, "mounts": {
      "cannons_port": [{"pos": [3, 1, 0], "yaw_deg": 90}, {"pos": [3, 1, 4]}, {"pos": [3, 1, -4], "yaw_deg": 80}],
      "cannons_starboard": [{"pos": [-3, 1, 0]}],
      "harpoons": [{"pos": [0, 2, 9]}, {"pos": [1, 2, 8]}, {"pos": [-1, 2, 8]}]}}}})");
  const HullInfo& hull = models.hull_info(4);
  EXPECT_NEAR(hull.length, 36.0, 1e-9);
  EXPECT_NEAR(hull.beam, 9.6, 1e-9);
  EXPECT_NEAR(hull.keel_center_z, -1.2, 1e-9);
  EXPECT_NEAR(hull.deck_y, 0.09 * 36.0, 1e-9);

  const HullMounts& mounts = models.hull_mounts(4);
  ASSERT_EQ(mounts.cannons_port.size(), 4u);
  EXPECT_NEAR(mounts.cannons_port[3].position.z, -9.6, 1e-5);
  EXPECT_NEAR(mounts.cannons_port[3].position.x, 3.6, 1e-5);
  EXPECT_NEAR(mounts.cannons_port[3].yaw, engine::radians(80.0), 1e-9);
  EXPECT_EQ(mounts.cannons_starboard.size(), 1u);  // one gun tells no spacing
  ASSERT_EQ(mounts.harpoons.size(), 4u);
  EXPECT_NEAR(mounts.harpoons[3].position.z, 9.0, 1e-5);
  EXPECT_EQ(models.hull_info(2).length, 30.0);
}

TEST(Models, SizesThatNoHullCanHaveReadAsMissing) {
  const Models models =
      from_json(R"({"hull": {"1": {"length": 0, "waterline_length": -3, "waterline_beam": "wide"}}})");
  EXPECT_EQ(models.hull_info(1).length, 18.0);
  EXPECT_NEAR(models.hull_info(1).waterline_length, 12.96, 1e-9);
  EXPECT_NEAR(models.hull_info(1).beam, 4.5, 1e-9);
}

TEST(Models, EachLauncherHasItsHarpoonMount) {
  struct Case {
    int level, launcher, mount;
  };
  for (const Case& c : {Case{1, 0, 0}, {2, 0, 1}, {2, 1, 2}, {2, 2, 2}, {1, 1, 1}, {1, 5, 3}, {3, -1, 0}, {9, 3, 3}}) {
    EXPECT_EQ(harpoon_mount_index(c.level, c.launcher), c.mount) << c.level << " " << c.launcher;
  }
}

// --- the game's own manifest ----------------------------------------------------------------------------

class OwnHulls : public testing::TestWithParam<int> {
 protected:
  const Models models = Models::load(engine::Files()).value();
  const HullInfo& hull = models.hull_info(GetParam());
  const HullMounts& mounts = models.hull_mounts(GetParam());
};

TEST_P(OwnHulls, HavePlaceForAllThatTheLevelCarries) {
  const ShipLevel& ship = at_level(SHIP_LEVELS, GetParam());
  EXPECT_EQ(hull.length, ship.length);
  EXPECT_EQ(static_cast<int>(mounts.cannons_port.size()), ship.cannons_per_side);
  EXPECT_EQ(static_cast<int>(mounts.crew.size()), ship.crew);
  for (int i = 0; i < ship.harpoons; ++i) {
    EXPECT_LT(harpoon_mount_index(GetParam(), i), static_cast<int>(mounts.harpoons.size()));
  }
}

TEST_P(OwnHulls, FireBothBroadsidesAlikeAndClearOfTheSide) {
  ASSERT_EQ(mounts.cannons_starboard.size(), mounts.cannons_port.size());
  for (std::size_t i = 0; i < mounts.cannons_port.size(); ++i) {
    const Mount &port = mounts.cannons_port[i], &starboard = mounts.cannons_starboard[i];
    EXPECT_EQ(starboard.position, port.position * Vec3(-1, 1, 1));
    EXPECT_EQ(port.yaw, engine::PI / 2.0);
    EXPECT_EQ(starboard.yaw, -port.yaw);
    EXPECT_GT(port.position.x + models.muzzle("cannon", 1).z, hull.beam / 2.0);
  }
}

TEST_P(OwnHulls, LeaveRoomBetweenPeopleAndWeapons) {
  std::vector<Mount> taken{mounts.captain};
  for (const auto* places : {&mounts.crew, &mounts.cannons_port, &mounts.cannons_starboard, &mounts.harpoons}) {
    taken.insert(taken.end(), places->begin(), places->end());
  }
  for (std::size_t i = 0; i < taken.size(); ++i) {
    EXPECT_GE(taken[i].position.y, hull.deck_y - 1e-5);
    EXPECT_LT(std::abs(taken[i].position.z), hull.length / 2.0);
    for (std::size_t k = 0; k < i; ++k) {
      EXPECT_GT(engine::distance(engine::flat(taken[i].position), engine::flat(taken[k].position)), 1.5)
          << i << " " << k;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Levels, OwnHulls, testing::Range(1, 5));

}  // namespace
}  // namespace kav
