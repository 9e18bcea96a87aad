#include "game/menus/show/focus_log.h"

#include "tests/game/stage/show/started_game.h"

namespace kav {
namespace {

struct FocusLogTest : StartedGame {
  std::vector<std::string> lines() const {
    std::vector<std::string> found;
    std::istringstream all(log);
    for (std::string line; std::getline(all, line);) {
      if (line.starts_with("[kbd] ")) found.push_back(line);
    }
    return found;
  }
};

TEST_F(FocusLogTest, TellsWhereTheFocusGoes) {
  game.emplace(parse_args({"--kav-kbd-log", "--kav-tutorial-path="}), *assets, *menu_assets,
               Machine{display, renderer, clock, online, account, platform, {}});
  run(0.1);
  press(engine::Key::TAB);
  ASSERT_EQ(lines().size(), 4u) << log;
  EXPECT_TRUE(lines()[0].ends_with(" ST scr=title fo=SetSail edit=0 touch=0")) << lines()[0];
  EXPECT_TRUE(lines()[1].ends_with("down")) << lines()[1];
  EXPECT_NE(lines()[3].find("fo="), std::string::npos);
  EXPECT_EQ(lines()[3].find("fo=SetSail"), std::string::npos);
}

TEST_F(FocusLogTest, WritesNoMoreThanCanBeRead) {
  start({"--kav-state=mode"});
  FocusLog its(game->menus(), clock);
  for (int i = 0; i < 100; ++i) its.hear({.kind = engine::InputEvent::Kind::KEY, .key = engine::Key::TAB});
  EXPECT_EQ(lines().size(), 80u);
  clock.advance(1.0);
  its.hear({.kind = engine::InputEvent::Kind::KEY, .key = engine::Key::TAB});
  ASSERT_EQ(lines().size(), 82u);
  EXPECT_TRUE(lines()[80].ends_with(".000 f0 EV dropped n=20")) << lines()[80];
}

}  // namespace
}  // namespace kav
