#include <thread>

#include "tests/game/stage/show/started_game.h"

namespace kav {
namespace {

using engine::Bus;

class GameSound : public StartedGame {
 protected:
  GameSound() { mixer = &ears; }
  static void SetUpTestSuite() {
    StartedGame::SetUpTestSuite();
    hear();
  }

  // The next frame, as far as it comes over one bus.
  double loudest(Bus only) {
    game->frame(FRAME);
    for (const Bus bus : {Bus::MUSIC, Bus::SFX, Bus::AMBIENCE}) {
      if (bus != only) ears.set_bus(bus, -80.0);
    }
    std::vector<float> piece(2 * 800);
    ears.mix(piece);
    double most = 0.0;
    for (const float sample : piece) most = std::max(most, std::abs(static_cast<double>(sample)));
    return most;
  }
  double loudest_second(Bus only) {
    double most = 0.0;
    for (int i = 0; i < 60; ++i) most = std::max(most, loudest(only));
    return most;
  }
  engine::Mixer ears;
};

TEST_F(GameSound, EachSliderMovesItsOwnVolume) {
  std::filesystem::create_directories(folder);
  const std::string path = folder + "/settings.cfg";
  ASSERT_TRUE(save_settings({.sfx = 0.0}, path));
  start({"--kav-ships=1", "--kav-settings_path=" + path});
  run_until(Flow::PLAYING);
  for (const Bus silent : {Bus::SFX, Bus::AMBIENCE}) EXPECT_EQ(loudest_second(silent), 0.0);
  double music = 0.0;
  for (int i = 0; i < 4000 && music < 0.01; ++i) {  // while the track is read
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    music = loudest(Bus::MUSIC);
  }
  EXPECT_GE(music, 0.01);
}

TEST_F(GameSound, LightningThunders) {
  start({"--kav-ships=1"});
  run_until(Flow::PLAYING);
  loudest_second(Bus::SFX);
  const double before = loudest_second(Bus::SFX);
  game->shown()->show.lightning().emit(game->show()->scene().camera.pos);
  EXPECT_GT(loudest_second(Bus::SFX), 3.0 * before);
}

TEST_F(GameSound, NoSeaIsHeardInTheMenus) {
  start({"--kav-ships=1"});
  run_until(Flow::PLAYING);
  run(10.0);
  EXPECT_GT(loudest_second(Bus::AMBIENCE), 0.001);
  game->go_to_title();
  run(20.0);
  loudest_second(Bus::AMBIENCE);  // what was begun before ends
  EXPECT_LT(loudest_second(Bus::AMBIENCE), 0.001);
}

TEST_F(GameSound, TheNextLessonIsHeard) {
  start({"--kav-tutorial=0"});
  run_until(Flow::PLAYING);
  for (int i = 0; i < 3; ++i) loudest_second(Bus::SFX);  // of the first
  const double before = loudest_second(Bus::SFX);
  press(engine::Key::BACKSPACE);
  EXPECT_GT(loudest_second(Bus::SFX), 3.0 * before);
}

TEST_F(GameSound, TheCountdownIsHeard) {
  game.emplace(parse_args({"--kav-mode=practice", "--kav-settings_path=" + folder, "--kav-hints_path=" + folder}),
               *assets, *menu_assets, Machine{display, renderer, clock, online, account, platform, {}, true, mixer});
  run_until(Flow::COUNTDOWN);
  for (int second = 3; second >= 0; --second) EXPECT_GT(loudest_second(Bus::SFX), 0.2) << second;
}

TEST_F(GameSound, ShipsGoOnCreakingInAPause) {
  start({"--kav-ships=1"});
  run_until(Flow::PLAYING);
  loudest_second(Bus::SFX);
  const double before = loudest_second(Bus::SFX);
  EXPECT_GT(before, 0.001);
  press(engine::Key::ESCAPE);
  loudest_second(Bus::SFX);
  EXPECT_GT(std::max(loudest_second(Bus::SFX), loudest_second(Bus::SFX)), 0.2 * before);
}

}  // namespace
}  // namespace kav
