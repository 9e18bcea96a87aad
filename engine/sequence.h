// Things to do one after another, over several frames.
//
//   loading.then(build).wait_frames(8).wait(0.4).then(begin);
//
// It is turned once a frame, with the seconds of whichever clock counts for it. Clearing or destroying it ends
// everything that hasn't been done yet; one of its own steps may clear it or add to it, but not destroy it.
#pragma once

#include <deque>
#include <functional>

namespace engine {

class Sequence {
 public:
  Sequence& then(std::function<void()> call);
  Sequence& wait_frames(int frames);
  Sequence& wait(double seconds);

  void clear() { _steps.clear(); }
  bool running() const { return !_steps.empty(); }
  void frame(double dt);

 private:
  using Step = std::function<bool(double dt)>;  // true once it's over

  std::deque<Step> _steps;
};

}  // namespace engine
