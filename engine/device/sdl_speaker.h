// Plays a mixer's sound on the machine's loudspeakers.
#pragma once

#include <SDL.h>

#include <memory>

#include "engine/show/mixer.h"

namespace engine {

class SdlSpeaker {
 public:
  static std::unique_ptr<SdlSpeaker> open(
      Mixer& mixer);  // none: there is nothing to play on. The mixer must outlive it
  ~SdlSpeaker();
  SdlSpeaker(const SdlSpeaker&) = delete;

 private:
  explicit SdlSpeaker(SDL_AudioDeviceID device) : _device(device) {}
  const SDL_AudioDeviceID _device;
};

}  // namespace engine
