#include "game/bots/character.h"

#include <gtest/gtest.h>

#include "game/bots/tuning.h"

namespace kav::bots {
namespace {

TEST(Character, CaptainsAreAsSkilledAndAsGreedyAsTheyMayBe) {
  ByPersonality<int> personalities;
  double skill = 0.0;
  engine::Random rng(1);
  constexpr int DRAWS = 4000;
  for (int i = 0; i < DRAWS; ++i) {
    const Character c = draw_character(TUNING, rng);
    ++personalities[c.personality];
    skill += c.skill / DRAWS;
    // The best aim at 0.6° and react in 0.25 s.
    EXPECT_NEAR(c.aim_error_deg, 4.0 - 3.4 * (c.skill - 0.35) / 0.65, 1e-9);
    EXPECT_NEAR(c.reaction_s, 1.2 - 0.95 * (c.skill - 0.35) / 0.65, 1e-9);
    EXPECT_GE(c.greed, c.personality == Personality::HUNTER ? 0.05 : 0.25);
    EXPECT_LE(c.greed, 1.0);
  }
  for (std::size_t i = 0; i < 4; ++i) EXPECT_NEAR(personalities[i], DRAWS * BOT.personalities[i] / 100.0, 120.0);
  EXPECT_NEAR(skill, 0.675, 0.02);
}

}  // namespace
}  // namespace kav::bots
