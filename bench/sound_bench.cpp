// What sound costs a core when all voices are busy, each with a place and a pitch of its own.
#include <fmt/format.h>

#include "bench/measure.h"
#include "engine/show/mixer.h"

int main() {
  using namespace engine;
  auto sound = std::make_shared<Sound>();
  sound->channels = 2;
  for (int i = 0; i < 2 * Mixer::RATE; ++i) sound->samples.push_back(static_cast<std::int16_t>(i % 1000));
  Mixer mixer;
  int voices = 0;
  while (mixer.start({.sound = sound,
                      .loop = true,
                      .db = -30.0,
                      .pitch = 0.9 + 0.003 * voices,
                      .pos = Vec3(3.0f * static_cast<float>(voices) - 100.0f, 0.0f, -30.0f)}) != 0)
    ++voices;
  std::vector<float> stereo(2 * 1024);
  const double ms = time_of(400, [&] { mixer.mix(stereo); });
  fmt::print("mixer_voices {} voices\nmixer_all_busy {:.2f} % of a core\n", voices,
             100.0 * ms * Mixer::RATE / 1024.0 / 1000.0);
}
