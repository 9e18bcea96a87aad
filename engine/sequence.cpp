#include "engine/sequence.h"

namespace engine {

Sequence& Sequence::then(std::function<void()> call) {
  _steps.push_back([call = std::move(call)](double) {
    call();
    return true;
  });
  return *this;
}

Sequence& Sequence::wait_frames(int frames) {
  _steps.push_back([frames](double) mutable { return frames-- <= 0; });
  return *this;
}

Sequence& Sequence::wait(double seconds) {
  _steps.push_back([seconds](double dt) mutable { return (seconds -= dt) <= 0.0; });
  return *this;
}

void Sequence::frame(double dt) {
  while (!_steps.empty()) {
    Step step = std::move(_steps.front());  // out of the list, which it may change
    _steps.pop_front();
    if (!step(dt)) {
      _steps.push_front(std::move(step));
      return;
    }
    dt = 0.0;  // this frame's time went before the next step began
  }
}

}  // namespace engine
