#include "game/menus/show/mode_screen.h"

#include <gtest/gtest.h>

#include <regex>

#include "game/menus/show/tips.h"

namespace kav {
namespace {

TEST(MenuWords, TellHowLongAMatchTakes) {
  EXPECT_EQ(mode_minutes(mode_row(Mode::BR)), 55);
  EXPECT_EQ(mode_minutes(mode_row(Mode::QUICK)), 15);
  EXPECT_EQ(mode_storm_words(mode_row(Mode::BR)), "7 storm phases");
  EXPECT_EQ(mode_storm_words(mode_row(Mode::PRACTICE)), "No storm");
}

TEST(MenuWords, TellWhatACrateHoldsAtBest) {
  const std::pair<LootTable, ByLevel<double>> cases[]{{LootTable::CRATE, {0.0, 0.0, 0.0827, 0.6452, 0.2721}},
                                                      {LootTable::CRATE_START, {0.0, 0.0, 0.1185, 0.6094, 0.2721}},
                                                      {LootTable::CRATE_EARLY, {0.0, 0.0, 0.1624, 0.8376, 0.0}}};
  for (const auto& [table, wanted] : cases) {
    const ByLevel<double> shares = crate_best_shares(table);
    for (std::size_t level = 1; level <= 4; ++level) EXPECT_NEAR(shares[level], wanted[level], 1e-4) << level;
  }
}

TEST(MenuWords, TipsNameNoKeysToWhoPlaysByTouch) {
  const std::vector<std::string> keys = tips_list(Mode::BR, {}), touch = tips_list(Mode::BR, {ControlScheme::TOUCH});
  EXPECT_EQ(keys.size(), touch.size());
  EXPECT_EQ(touch[0], "Pull SAILS to STOP beside an island (under 8 kn) for 2.5 s to loot every chest within 55 m.");
  const auto names_keys = [](const std::string& tip) {
    constexpr std::string_view WORDS[]{"(S)", "Hold C", "hold F", "Tab", "click", "(Q)", "(R)"};
    return std::ranges::any_of(WORDS, [&](std::string_view word) { return tip.find(word) != std::string::npos; });
  };
  EXPECT_EQ(std::ranges::count_if(keys, names_keys), 5);
  EXPECT_EQ(std::ranges::count_if(touch, names_keys), 0);
}

TEST(MenuWords, TipsCallNoKeyByWhatStandsOnAnotherKeyboard) {
  engine::KeyLetters other;
  other.fill(U'#');
  const std::regex letter("\\b[B-Z]\\b");
  for (const std::string& tip : tips_list(Mode::BR, {.letters = other})) {
    EXPECT_FALSE(std::regex_search(tip, letter)) << tip;
  }
}

}  // namespace
}  // namespace kav
