#include "game/presentation/show/kav_audio.h"

#include <gtest/gtest.h>

#include "engine/log.h"
#include "game/stage/show/match_sounds.h"
#include "tests/game/presentation/show/heard.h"

namespace kav {
namespace {

TEST(AudioTest, EveryNameOfTheBankHasItsFilesAndAWholeMatchIsHeardWithoutAComplaint) {
  FlowState flow;
  flow.set(Flow::PLAYING);
  std::string log;
  engine::set_log_sink([&](engine::LogTo, std::string_view line) { log += line; });
  const engine::Files files;
  engine::Mixer mixer;
  Audio audio(mixer, files, engine::Random(1));
  const Models models = Models::load(files).value();
  Match match({.mode = Mode::QUICK, .seed = 7, .ships = 30}, models);
  MatchSounds sounds(audio, match, flow);
  match.storm.start();
  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  std::vector<float> stereo(2 * 1600);
  double loud = 0.0;
  for (int step = 0; step < 30 * 60 * 8 && !match.sim.referee.match_over(); ++step) {
    match.step();
    sounds.frame(4);
    const engine::Vec2 ears = match.sim.view.focus_pos();
    const engine::CameraView view{.pos = engine::on_sea(ears, 20.0)};
    audio.ambience(match.storm.storm_factor_at(ears));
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

TEST(AudioTest, ALoopComesAndGoesInItsOwnTime) {
  SoundFolder folder(R"({"sounds": {"hum": {"files": ["hum.wav"], "loop": true}}})");
  folder.add("hum.wav", 30.0, 0.5, 0.5);
  const auto falls_for = [&](std::optional<double> fade_s) {
    Heard heard(folder);
    for (int i = 0; i < 200; ++i) heard.audio.keep("key", "hum", {}, 0.0, 1.0, fade_s), heard.after(0.01);
    double seconds = 0.0;
    while (heard.after(0.01) > 1e-3) seconds += 0.01;
    return seconds;
  };
  EXPECT_NEAR(falls_for({}), 0.3 + 0.22, 0.05);
  EXPECT_NEAR(falls_for(1.2), 0.3 + 1.08, 0.05);
}

TEST(AudioTest, ALoopIsWhereTheNearestIsThatAsksForIt) {
  SoundFolder folder(R"({"sounds": {"hum": {"files": ["hum.wav"], "loop": true}}})");
  folder.add("hum.wav", 30.0, 0.5, 0.5);
  Heard heard(folder);
  const engine::Vec3 left(-20.0f, 0.0f, 0.0f), right(15.0f, 0.0f, 0.0f);
  const auto in_right_ear = [&](std::initializer_list<engine::Vec3> places) {
    double level = 0.0;
    for (int i = 0; i < 100; ++i) {
      for (const engine::Vec3& pos : places) heard.audio.keep("key", "hum", pos);
      level = heard.after(0.01);
    }
    return level;
  };
  const double near = in_right_ear({left, right, left});
  EXPECT_GT(near, 2.0 * in_right_ear({left})) << "and it moves";
}

// A number that nobody should have set silences a sound at worst.
TEST(AudioTest, SurvivesABankOfNonsense) {
  SoundFolder folder(R"({"settings": {"pool_2d": -3, "pool_3d": 1, "queue_max": -1, "loop_fade_s": 0}, "sounds": {
      "none": {"files": ["hum.wav"], "max_instances": 0, "pitch": [0, 0]}, "hum": {"files": ["hum.wav"], "loop": true}}})");
  folder.add("hum.wav", 30.0, 0.5, 0.5);
  Heard heard(folder);
  for (int i = 0; i < 3; ++i) {
    heard.audio.play("none");
    heard.audio.play("none", engine::Vec3(0.0f, 0.0f, 1.0f));
    heard.audio.play("hum");
    EXPECT_GT(heard.after(0.05), 0.1);
  }
}

TEST(AudioTest, VolumesAreFactorsOnTopOfWhatTheBankSays) {
  SoundFolder folder(R"({"settings": {"bus_db": {"SFX": -6.0206}}, "sounds": {"hum": {"files": ["hum.wav"]}}})");
  folder.add("hum.wav", 30.0, 0.2, 0.2);
  Heard heard(folder);
  heard.audio.play("hum");
  EXPECT_NEAR(heard.after(0.1), 0.1, 1e-3);
  heard.audio.set_volumes(1.0, 1.0, 5.0);
  EXPECT_NEAR(heard.after(0.1), 0.2, 1e-3) << "twice as loud at most";
  heard.audio.set_volumes(0.5, 1.0, 0.5);
  EXPECT_NEAR(heard.after(0.1), 0.025, 1e-3);
  heard.audio.set_volumes(1.0, 1.0, 0.0005);
  EXPECT_EQ(heard.after(0.1), 0.0);
}

TEST(AudioTest, WhoComesTooOftenWaitsAndWhoIsTooManyMakesRoom) {
  SoundFolder folder(R"({"settings": {"pool_2d": 3, "pool_3d": 2}, "sounds": {
      "often": {"files": ["long.wav"], "min_interval": 0.5, "max_instances": 2},
      "plain": {"files": ["long.wav"], "priority": 3}, "grand": {"files": ["long.wav"], "priority": 5},
      "near": {"files": ["silence.wav"], "priority": 6, "max_distance": 100, "far": {"distance": 50, "name": "lost"}},
      "never": {"files": ["long.wav"], "max_instances": 0}}})");
  folder.add("long.wav", 20.0, 0.01, 0.01);
  folder.add("silence.wav", 20.0, 0.0, 0.0);
  Heard heard(folder);
  Audio& audio = heard.audio;
  const Audio::Counts& counts = audio.counts();

  for (int i = 0; i < 4; ++i) audio.play("often");
  EXPECT_EQ(std::tuple(counts.played, counts.queued, counts.throttled), std::tuple(1, 2, 1));
  heard.after(0.5);
  EXPECT_EQ(counts.played, 1);
  heard.after(0.2);
  EXPECT_EQ(counts.played, 2);
  heard.after(0.7);
  EXPECT_EQ(std::tuple(counts.played, counts.stolen), std::tuple(3, 1)) << "of two at once the first ends";

  audio.play("grand");
  audio.play("grand");  // in place of one that is less important
  audio.play("plain");  // too
  EXPECT_EQ(std::tuple(counts.played, counts.stolen, counts.dropped), std::tuple(6, 3, 0));
  audio.play("grand");
  audio.play("plain");
  EXPECT_EQ(std::tuple(counts.stolen, counts.dropped), std::tuple(4, 1));
  for (const float away : {20.0f, 60.0f, 90.0f}) audio.play("near", engine::Vec3(away, 0.0f, 0.0f));
  EXPECT_EQ(std::tuple(counts.stolen, counts.dropped), std::tuple(5, 1));
  EXPECT_NEAR(heard.after(0.05), 0.03, 1e-3) << "those in the world leave the others alone";
  audio.play("near", engine::Vec3(101.0f, 0.0f, 0.0f));
  EXPECT_EQ(counts.culled, 1);
  audio.play("never");
  EXPECT_EQ(counts.dropped, 2);
}

TEST(AudioTest, TheRightEarIsAtTheRight) {
  SoundFolder folder(R"({"sounds": {"hum": {"files": ["hum.wav"]}}})");
  folder.add("hum.wav", 30.0, 0.5, 0.5);
  for (const float ahead : {-1.0f, 1.0f}) {
    Heard heard(folder);
    const engine::CameraView ears{.forward = {0.0f, 0.0f, ahead}};
    heard.audio.frame(0.01, &ears);
    heard.audio.play("hum", engine::Vec3(-20.0f * ahead, 0.0f, 0.0f));
    std::array<float, 2> stereo{};
    heard.mixer.mix(stereo);
    EXPECT_GT(stereo[1], 2.0f * stereo[0]) << ahead;
  }
}

TEST(AudioTest, VariantsTakeTurns) {
  SoundFolder folder(R"({"sounds": {"gun": {"files": ["1.wav", "2.wav", "3.wav"]}}})");
  for (const int i : {1, 2, 3}) folder.add(fmt::format("{}.wav", i), 0.05, 0.1 * i, 0.1 * i);
  Heard heard(folder);
  std::array<int, 4> times{};
  for (long before = 0, i = 0; i < 30; ++i) {
    heard.audio.play("gun");
    const long now = std::lround(10.0 * heard.after(0.01));
    heard.after(0.1);
    EXPECT_NE(now, before);
    ++times[static_cast<std::size_t>(before = now)];
  }
  for (const int i : {1, 2, 3}) EXPECT_GT(times[static_cast<std::size_t>(i)], 4);
}

TEST(AudioTest, NoTwoShotsHaveOnePitch) {
  SoundFolder folder(R"({"sounds": {"gun": {"files": ["rising.wav"], "pitch": [0.5, 1.5]}}})");
  folder.add("rising.wav", 2.0, 0.0, 0.8);
  double least = 1.0, most = 0.0;
  Heard heard(folder);
  for (int i = 0; i < 12; ++i) {
    heard.audio.play("gun");
    const double now = heard.after(1.0);
    least = std::min(least, now), most = std::max(most, now);
    heard.after(4.0);
  }
  EXPECT_NEAR(least, 0.25, 0.06);
  EXPECT_NEAR(most, 0.55, 0.06);
}

TEST(AudioTest, TellsWhyThereIsNoSound) {
  std::string said;
  engine::set_log_sink([&](engine::LogTo, std::string_view line) { said = line; });
  for (const std::string_view text : {"", "{", "[]"}) {
    said.clear();
    SoundFolder folder(text);
    Heard heard(folder);
    EXPECT_EQ(said, "kav_audio: bank.json unreadable — audio disabled") << text;
  }
  const engine::Files nothing("/nowhere");
  SoundBank bank(nothing);
  EXPECT_EQ(said, "kav_audio: bank.json not found — audio disabled");
  engine::set_log_sink({});
}

TEST(AudioTest, AHeavyStormThundersByItself) {
  SoundFolder folder(R"({"settings": {"thunder_interval_s": [5, 5]}, "ambience": {"sea": {}},
      "sounds": {"sea": {"files": ["silence.wav"]}, "thunder": {"files": ["thunder.wav"]}}})");
  folder.add("silence.wav", 9.0, 0.0, 0.0);
  folder.add("thunder.wav", 1.0, 0.5, 0.5);
  Heard heard(folder);
  heard.audio.ambience(0.54);
  EXPECT_EQ(heard.after(20.0), 0.0);
  heard.audio.ambience(1.0);
  EXPECT_EQ(heard.after(5.9), 0.0);
  EXPECT_NEAR(heard.after(0.5), 0.5 * engine::factor(-4.0), 0.001);
  EXPECT_EQ(heard.after(3.0), 0.0);
  EXPECT_GT(heard.after(2.0), 0.1);
}

TEST(AudioTest, TheSeaRisesWithTheStorm) {
  SoundFolder folder(
      R"({"settings": {"auto_thunder": false, "bus_db": {"Ambience": -4}}, "sounds": {"sea": {"files": ["hum.wav"], "volume_db": -2}},
      "ambience": {"sea": {"curve": 2, "calm_db": -20, "storm_db": 0}}})");
  folder.add("hum.wav", 30.0, 0.5, 0.5);
  Heard heard(folder);
  for (const auto& [storm, db] : {std::pair(0.0, -26.0), std::pair(0.5, -21.0), std::pair(1.0, -6.0)}) {
    heard.audio.ambience(storm);
    EXPECT_NEAR(heard.after(10.0), 0.5 * engine::factor(db), 0.002) << storm;
  }
  heard.audio.set_volumes(1.0, 1.0, 0.5);
  EXPECT_NEAR(heard.after(0.1), 0.25 * engine::factor(-6.0), 0.002) << "it belongs to the effects";
  heard.audio.ambience({});
  EXPECT_LT(heard.after(10.0), 0.001);
}

TEST(AudioTest, WhatComesALongWayIsNeverPutOff) {
  SoundFolder folder(R"({"sounds": {"thunder": {"files": ["long.wav"], "min_interval": 5, "late_from": 100}}})");
  folder.add("long.wav", 1.0, 0.5, 0.5);
  Heard heard(folder);
  for (const float away : {50.0f, 60.0f, 200.0f}) heard.audio.play("thunder", engine::Vec3(away, 0.0f, 0.0f));
  const Audio::Counts& counts = heard.audio.counts();
  EXPECT_EQ(std::tuple(counts.played, counts.queued, counts.throttled), std::tuple(1, 1, 1));
}

}  // namespace
}  // namespace kav
