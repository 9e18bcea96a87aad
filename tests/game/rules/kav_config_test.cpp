#include "game/rules/kav_config.h"

#include <gtest/gtest.h>

#include "engine/files.h"
#include "game/rules/table.h"

namespace kav {
namespace {

// When each phase of a storm closes in, in seconds since its start.
std::vector<std::pair<double, double>> closings(Mode mode) {
  std::vector<std::pair<double, double>> times;
  double now = 0.0;
  for (const StormPhase& phase : mode_row(mode).phases) {
    times.emplace_back(now + phase.wait, now + phase.wait + phase.shrink);
    now += phase.wait + phase.shrink;
  }
  return times;
}

TEST(Config, StormsCloseOnTime) {
  using Times = std::vector<std::pair<double, double>>;
  EXPECT_EQ(closings(Mode::BR),
            (Times{{600, 840}, {1200, 1410}, {1680, 1860}, {2190, 2340}, {2640, 2760}, {2910, 3030}, {3090, 3240}}));
  EXPECT_EQ(closings(Mode::QUICK), (Times{{120, 210}, {310, 390}, {480, 550}, {630, 690}, {750, 800}, {840, 900}}));
  EXPECT_EQ(storm_seconds(Mode::BR), 3240.0);
  EXPECT_EQ(storm_seconds(Mode::TUTORIAL), 0.0);
}

TEST(Config, AllCratesOfAModeFindAPhase) {
  for (const ModeRow& mode : MODES) {
    EXPECT_EQ(mode.crates_total, mode.crates_start + static_cast<int>(mode.phases.size()) * mode.crates_per_phase)
        << mode.name;
  }
}

// A type that exists at a level no table can roll, or the other way round, would shift every roll.
TEST(Config, WeightsOfferedAtEachLevel) {
  for (const auto& [level, total] : {std::pair{1, 93.0}, {2, 102.0}, {3, 71.0}, {4, 71.0}}) {
    double sum = 0.0;
    for (std::size_t type = 0; type < ITEM_WEIGHTS.size(); ++type) {
      const auto& [lowest, highest] = ITEM_LEVEL_LIMITS[type];
      if (lowest <= level && level <= highest) sum += ITEM_WEIGHTS[type];
    }
    EXPECT_EQ(sum, total) << "level " << level;
  }
}

TEST(Config, LookUpsClampWhatTheyAreAsked) {
  for (const auto& [level, rarity] : {std::pair{0, 0}, {1, 0}, {2, 2}, {3, 3}, {4, 4}, {7, 4}}) {
    EXPECT_EQ(rarity_for_level(level), rarity) << level;
  }
  for (const auto& [rarity, level] : {std::pair{-1, 1}, {0, 1}, {1, 2}, {2, 2}, {3, 3}, {4, 4}, {9, 4}}) {
    EXPECT_EQ(level_for_rarity(rarity), level) << rarity;
  }
  EXPECT_EQ(level_name(-2), "Empty");
  EXPECT_EQ(level_color(9), engine::rgb(0xffb627));
  EXPECT_EQ(level_label(0), "Lv 1");
  EXPECT_EQ(level_label(5), "Lv 4");
}

TEST(Digest, TellsValuesOfDifferentTypesAndShapesApart) {
  const std::vector<Encoded> values{1,
                                    1.0,
                                    true,
                                    "1",
                                    list({1}),
                                    list({1, 1}),
                                    list({list({1}), 1}),
                                    list({1, list({1})}),
                                    map({{1, 1}}),
                                    0xb0d8ff,
                                    engine::rgb(0xb0d8ff),
                                    ""};
  for (std::size_t a = 0; a < values.size(); ++a) {
    for (std::size_t b = 0; b < a; ++b) EXPECT_NE(values[a].bytes(), values[b].bytes()) << a << ", " << b;
  }
}

// Clients and servers with different digests don't play together. When this fails, a rule was changed: if that
// was meant, enter the new digest here.
TEST(Digest, NoRuleChangedUnnoticed) {
  const std::string models = engine::Files().read("kav/models/models.json").value();
  EXPECT_EQ(content_digest(models), "c8e9a7160bdb2de9");
  EXPECT_NE(content_digest(models + " "), content_digest(models));
}

}  // namespace
}  // namespace kav
