#include "game/appearance/show/deck_plan.h"

#include <gtest/gtest.h>

#include "engine/files.h"
#include "game/appearance/show/ship_parts.h"

namespace kav {
namespace {

using engine::Vec3;

struct Decks : testing::Test {
  static const Models& models() {
    static const Models models = Models::load(engine::Files(".")).value();
    return models;
  }
  static const engine::TriangleTree& hull(int level) {
    static const ShipParts parts(models());
    return parts.body(level);
  }

  // Somebody stands there with his feet on planks, and nothing runs through him.
  static void expect_room(int level, const Vec3& feet, const char* who) {
    const float planks = 2.0f * hull(level).free_way(feet + Vec3(0, 1, 0), feet - Vec3(0, 1, 0)) - 1.0f;
    EXPECT_NEAR(planks, 0.0, 0.25) << who << " on level " << level << " at " << feet.x << ", " << feet.z;
    for (const float height : {0.7f, 1.2f, 1.8f}) {
      const Vec3 body = feet + Vec3(0, height, 0);
      for (const Vec3& way : {Vec3(0.3f, 0, 0), Vec3(0, 0, 0.3f)}) {
        EXPECT_EQ(hull(level).free_way(body - way, body + way), 1.0f)
            << who << " on level " << level << " at " << feet.x << ", " << feet.z;
      }
    }
  }
};

TEST_F(Decks, HaveRoomForEverybodyAtHisPostAndAtTheRail) {
  for (int level = 1; level <= MAX_LEVEL; ++level) {
    const DeckPlan plan(models(), level);
    const auto people = static_cast<std::size_t>(at_level(SHIP_LEVELS, level).crew) + 1;
    ASSERT_EQ(plan.crew().size() + 1, people);
    expect_room(level, plan.captain().pos, "the captain");
    for (const DeckPlace& post : plan.crew()) expect_room(level, post.pos, "a sailor");
    for (const Side side : {Side::PORT, Side::STARBOARD}) {
      for (std::size_t i = 0; i < people; ++i) {
        const Vec3& place = plan.at_rail(side, i).pos;
        expect_room(level, place, "a fighter");
        EXPECT_EQ(place.x > 0.0f, side == Side::PORT);
        for (std::size_t k = 0; k < i; ++k) EXPECT_GT(glm::distance(place, plan.at_rail(side, k).pos), 0.9f) << level;
        const auto& guns = side == Side::PORT ? models().hull_mounts(level).cannons_port
                                              : models().hull_mounts(level).cannons_starboard;
        for (const Mount& gun : guns) EXPECT_GT(glm::distance(place, gun.position), 0.9f) << level;
      }
    }
  }
}

TEST_F(Decks, StairsLeadFromDeckToDeck) {
  const DeckPlan plan(models(), 4);
  EXPECT_NEAR(plan.floor_at(plan.captain().pos.z), plan.captain().pos.y, 0.01);
  EXPECT_NEAR(plan.floor_at(0.0), models().hull_info(4).deck_y, 0.01);
  for (double z = -13.0; z < 12.0; z += 0.1) {
    EXPECT_LT(std::abs(plan.floor_at(z + 0.1) - plan.floor_at(z)), 0.1) << z << ": nobody jumps from deck to deck";
  }
}

}  // namespace
}  // namespace kav
