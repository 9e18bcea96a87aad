// Plays a mixer's sound on the machine's loudspeakers, as soon as there are some. When they are lost, since the sound
// server starts anew or somebody has pulled the plug, it goes on once there are others.
#pragma once

#include <semaphore>
#include <thread>

#include "engine/show/mixer.h"

namespace engine {

class SdlSpeaker {
 public:
  explicit SdlSpeaker(Mixer& mixer) : _thread([this, &mixer] { play(mixer); }) {}  // the mixer must outlive it
  ~SdlSpeaker() { _ends.release(); }

 private:
  void play(Mixer& mixer);

  std::binary_semaphore _ends{0};
  std::jthread _thread;  // a sound server that is just starting may take its time to answer
};

}  // namespace engine
