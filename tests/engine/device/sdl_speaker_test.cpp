#include "engine/device/sdl_speaker.h"

#include <gtest/gtest.h>

#include <thread>

namespace engine {
namespace {

TEST(SdlSpeaker, PlaysWhatTheMixerMixes) {
  SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);  // takes its time, but makes no noise
  auto sound = std::make_shared<Sound>();
  sound->samples.assign(48000, 0);
  Mixer mixer;
  const auto speaker = SdlSpeaker::open(mixer);
  ASSERT_TRUE(speaker) << SDL_GetError();
  const Mixer::Voice voice = mixer.start({.sound = sound});
  for (int i = 0; i < 500 && mixer.playing(voice); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(20));
  EXPECT_FALSE(mixer.playing(voice));
}

}  // namespace
}  // namespace engine
