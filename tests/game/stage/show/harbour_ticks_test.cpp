#include "game/stage/show/harbour_ticks.h"

#include <gtest/gtest.h>

#include "tests/engine/test_platform.h"
#include "tests/game/presentation/show/heard.h"

namespace kav {
namespace {

// Each of the three has a level of its own and is over after a tenth of a second.
struct HarbourSounds : SoundFolder {
  HarbourSounds()
      : SoundFolder(R"({"sounds": {"lobby_tick": {"files": ["tick.wav"]}, "lobby_launch": {"files": ["launch.wav"]},
                                   "lobby_tick_final": {"files": ["final.wav"]}}})") {
    add("tick.wav", 0.1, 0.01, 0.01);
    add("final.wav", 0.1, 0.02, 0.02);
    add("launch.wav", 0.1, 0.04, 0.04);
  }
};

struct HarbourTicksTest : testing::Test {
  HarbourTicksTest() { status.state = OnlineState::HARBOUR; }
  // What is heard as so much is left: a letter, or nothing.
  std::string at(std::optional<double> seconds) {
    status.harbour.sails_in_s = seconds;
    ticks.frame(status);
    const double level = heard.after(0.05);
    heard.after(0.15);
    return level > 0.03 ? "L" : level > 0.015 ? "F" : level > 0.005 ? "t" : "";
  }
  std::string down(double from, double to) {
    std::string all;
    for (double left = from; left >= to; left -= 0.25) {
      const std::string sound = at(left);
      if (!sound.empty()) all += fmt::format("{}{} ", sound, left);
    }
    return all;
  }

  const HarbourSounds folder;
  Heard heard{folder};
  engine::TestPlatform platform;
  Buzzer buzzer{platform};
  HarbourTicks ticks{heard.audio, buzzer};
  OnlineStatus status;
};

TEST_F(HarbourTicksTest, CountTheLastTenSecondsAndTheLaunch) {
  EXPECT_EQ(down(25.0, 0.0), "t10 t9 t8 t7 t6 t5 t4 F3 F2 F1 ");
  status.state = OnlineState::LOADING;
  EXPECT_EQ(at({}), "L");
  EXPECT_EQ(at({}), "");
}

TEST_F(HarbourTicksTest, HearNoSecondTwice) {
  EXPECT_EQ(at(7.0), "") << "he has just come";
  EXPECT_EQ(at(6.9), "");
  EXPECT_EQ(at(6.0), "t");
  EXPECT_EQ(at(6.1), "") << "it was only measured anew";
  EXPECT_EQ(at(5.9), "");
  EXPECT_EQ(at(4.9), "t");
  EXPECT_EQ(at(30.0), "") << "they wait for more";
  EXPECT_EQ(down(12.0, 8.5), "t10 t9 ");
  status.harbour.waits_for_sea = true;
  EXPECT_EQ(down(8.0, 5.0), "");
  status.harbour.waits_for_sea = false;
  EXPECT_EQ(at({}), "");
  EXPECT_EQ(at(3.0), "F") << "a captain who is here wants to sail at once";
}

}  // namespace
}  // namespace kav
