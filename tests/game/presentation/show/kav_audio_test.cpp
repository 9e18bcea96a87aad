#include "game/presentation/show/match_sounds.h"

#include <gtest/gtest.h>

#include "engine/log.h"

namespace kav {
namespace {

TEST(AudioTest, EveryNameOfTheBankHasItsFilesAndAWholeMatchIsHeardWithoutAComplaint) {
  std::string log;
  engine::set_log_sink([&](engine::LogTo, std::string_view line) { log += line; });
  const engine::Files files;
  engine::Mixer mixer;
  Audio audio(mixer, files, engine::Random(1));
  const Models models = Models::load(files).value();
  Match match({.mode = Mode::QUICK, .seed = 7, .ships = 30}, models);
  MatchSounds sounds(audio, match);
  match.storm.start();
  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  std::vector<float> stereo(2 * 1600);
  double loud = 0.0;
  for (int step = 0; step < 30 * 60 * 8 && !match.sim.referee.match_over(); ++step) {
    match.step();
    sounds.frame();
    const engine::Vec2 ears = match.sim.view.focus_pos();
    const engine::CameraView view{.pos = engine::on_sea(ears, 20.0)};
    audio.set_ambience(match.storm.storm_factor_at(ears));
    audio.frame(STEP, &view);
    if (step % 30 != 0) continue;  // a part of the time will do
    mixer.mix(stereo);
    for (const float sample : stereo) loud = std::max(loud, std::abs(static_cast<double>(sample)));
  }
  engine::set_log_sink({});
  EXPECT_EQ(log, "");
  EXPECT_GT(loud, 0.1);
}

TEST(AudioTest, ALoopLastsAsLongAsSomebodyAsksForIt) {
  const engine::Files files;
  engine::Mixer mixer;
  Audio audio(mixer, files, engine::Random(1));
  std::vector<float> stereo(2 * 4800);
  const auto loud = [&] {
    mixer.mix(stereo);
    return *std::ranges::max_element(stereo);
  };
  for (int i = 0; i < 30; ++i) {
    audio.keep("reel", "rope_reel");
    audio.frame(0.1, nullptr);
  }
  loud();
  EXPECT_GT(loud(), 0.01f);
  for (int i = 0; i < 12; ++i) audio.frame(0.1, nullptr);
  loud();
  EXPECT_EQ(loud(), 0.0f);
}

}  // namespace
}  // namespace kav
