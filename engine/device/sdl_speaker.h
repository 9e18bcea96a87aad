// Plays a mixer's sound on the machine's loudspeakers, as soon as there are some. When they are lost, since the sound
// server starts anew or somebody has pulled the plug, it goes on once there are others.
#pragma once

#include <future>
#include <memory>

#include "engine/show/mixer.h"

namespace engine {

class SdlSpeaker {
 public:
  explicit SdlSpeaker(std::shared_ptr<Mixer> mixer);
  ~SdlSpeaker();

 private:
  // A sound server may take its time to answer, so a thread of its own talks to it. It may even hang for longer than
  // anybody waits: then the thread is left behind, with all that it uses.
  std::promise<void> _leaves;
  std::future<void> _has_ended;  // the thread
};

}  // namespace engine
