// The game's own sounds, as loud as a player hears them, also on a small loudspeaker that knows nothing of lows.
#include <gtest/gtest.h>

#include "art/loudness.h"
#include "game/presentation/show/kav_audio.h"

namespace kav {
namespace {

using engine::Vec3;

constexpr std::size_t PIECE = engine::Mixer::RATE / 60;

struct Lufs {
  double all, small;
};

// The loudest moment of a sound, on average over some of its variants.
Lufs loudest(std::string_view name, const Audio::Place& pos) {
  constexpr int TIMES = 3, APART_S = 3;
  static const engine::Files files;
  static engine::Mixer mixer;
  static Audio audio(mixer, files, engine::Random(1));
  const engine::CameraView ears;
  std::vector<float> stereo(2 * PIECE);
  Lufs sum{0.0, 0.0};
  for (int time = 0; time < TIMES; ++time) {
    art::Loudness all, small;
    art::SmallSpeaker speaker;
    audio.play(name, pos);
    for (int i = 0; i < 60 * APART_S; ++i) {
      audio.frame(1.0 / 60.0, &ears);
      mixer.mix(stereo);
      all.hear(stereo);
      speaker.play(stereo);
      small.hear(stereo);
    }
    sum.all += all.loudest_lufs() / TIMES;
    sum.small += small.loudest_lufs() / TIMES;
  }
  return sum;
}
Vec3 away(float metres) { return {0.0f, 0.0f, -metres}; }

// What came out badly, or lies under another's name, begins late, breaks off or is louder or softer than the rest.
TEST(SoundBalance, EverySoundIsWholeAndAsLoudAsItsVariants) {
  const SoundBank bank{engine::Files()};
  for (const auto& [name, def] : bank.sounds) {
    ASSERT_FALSE(def.files.empty()) << name;
    double first = 0.0;
    for (const engine::SoundRef& file : def.files) {
      const std::size_t mono = file->channels == 1 ? 2 : 1;
      std::vector<float> stereo(mono * file->samples.size());
      for (std::size_t i = 0; i < stereo.size(); ++i)
        stereo[i] = static_cast<float>(file->samples[i / mono]) / 32768.0f;
      const auto begins = std::ranges::find_if(stereo, [](float sample) { return std::abs(sample) > 0.01f; });
      if (!def.loop) {
        EXPECT_LT(begins - stereo.begin(), 2 * engine::Mixer::RATE / 30) << name;
        EXPECT_LT(std::abs(stereo.back()), 0.01f) << name;
      }
      stereo.resize(std::max<std::size_t>(stereo.size(), engine::Mixer::RATE));
      art::Loudness loudness;
      loudness.hear(stereo);
      const double lufs = loudness.loudest_lufs();
      EXPECT_NEAR(lufs, -16.0, 8.0) << name;
      if (first == 0.0) first = lufs;
      EXPECT_NEAR(lufs, first, 3.0) << name;
    }
  }
}

TEST(SoundBalance, AGunGetsEvenlyQuieterWithItsDistance) {
  constexpr std::array DISTANCES{50.0f, 100.0f, 200.0f, 310.0f, 330.0f, 500.0f};
  Lufs before = loudest("cannon_fire", away(DISTANCES[0]));
  for (std::size_t i = 1; i < DISTANCES.size(); ++i) {
    const Lufs now = loudest("cannon_fire", away(DISTANCES[i]));
    const double usual = 20.0 * std::log10(DISTANCES[i] / DISTANCES[i - 1]);
    for (const double less : {before.all - now.all, before.small - now.small}) {
      EXPECT_GT(less, usual - 1.5) << DISTANCES[i];
      EXPECT_LT(less, usual + 2.5) << DISTANCES[i];
    }
    before = now;
  }
}

TEST(SoundBalance, ASmallLoudspeakerTellsWhatCounts) {
  const double gun = loudest("cannon_fire", away(45.0f)).small;
  EXPECT_GT(gun, loudest("pickup_rare", away(45.0f)).small + 1.0);
  EXPECT_GT(gun, loudest("thunder", away(45.0f)).small + 3.0);
  for (const std::string_view name : {"cannon_fire", "hull_hit", "wood_crack", "sink", "collide_ship", "collide_island",
                                      "harpoon_fire", "harpoon_hit", "rope_cut", "storm_warning", "supply_denied"}) {
    const Lufs sound = loudest(name, away(45.0f));
    EXPECT_GT(sound.small, sound.all - 6.0) << name << " is made of lows";
    EXPECT_GT(sound.small, -26.0) << name;
  }
}

}  // namespace
}  // namespace kav
