#include "game/hud/show/hints.h"

#include <filesystem>

#include "tests/game/hud/show/bridge.h"

namespace kav {
namespace {

struct HintsTest : testing::Test {
  HintsTest() { std::filesystem::remove(path); }
  ~HintsTest() override { std::filesystem::remove(path); }

  const std::string path = testing::TempDir() + testing::UnitTest::GetInstance()->current_test_info()->name() + ".cfg";
};

TEST_F(HintsTest, TeachSailingFirstUntilItIsDone) {
  Bridge bridge(Mode::PRACTICE);
  const double begun = bridge.sea.sim.match_time();
  bridge.run(1.9 - begun);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "");
  bridge.run(0.4);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "W | S | Sails up / down  · | A | D | Steer");
  bridge.ship.throttle = 2;
  bridge.ship.rudder = 0.5;
  bridge.run(0.6);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "");
  bridge.run(11.0);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "") << "a while of quiet";
}

TEST_F(HintsTest, KnowWhatThePlayerHasLearned) {
  for (const bool told : {true, true, false}) {
    Bridge bridge(Mode::PRACTICE, path);
    bridge.run(0.5);
    EXPECT_EQ(bridge.words("P5_WeaponBar").find("LMB") != std::string::npos, told) << "the keys";
    bridge.run(2.0);
    EXPECT_EQ(bridge.words("C1_StatusPill").starts_with("W | S"), told);
  }
  HintBook book(path);
  EXPECT_EQ(book.count("matches"), 3);
  EXPECT_EQ(book.count("H1_shows"), 2);
}

TEST_F(HintsTest, ABookKeepsWhatOthersWroteMeanwhile) {
  HintBook book(path);
  book.add("loots");
  {
    HintBook other(path);
    other.add("loots");
    other.add("matches");
  }
  book.add("loots");
  book.save();
  EXPECT_EQ(book.count("loots"), 3);
  EXPECT_EQ(HintBook(path).count("loots"), 3);
  EXPECT_EQ(HintBook(path).count("matches"), 1);
}

TEST_F(HintsTest, ACollisionIsExplainedAtOnce) {
  Bridge bridge(Mode::PRACTICE);
  bridge.run(2.5);
  bridge.sea.events.collided.emit({.ship = bridge.ship, .other = nullptr, .speed = 9.0, .damage = 12.0});
  bridge.look(0.2);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "Hit the rocks: −12 hull");
  bridge.look(1.6);
  EXPECT_EQ(bridge.words("C1_StatusPill"), "S | Ease off the sails near islands — ramming hurts!");
}

}  // namespace
}  // namespace kav
