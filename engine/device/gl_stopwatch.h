// How long the graphics card takes for a frame. It answers some frames later, and nobody waits for it.
#pragma once

#include <array>

#include "engine/device/gl.h"

namespace engine::gl {

class Stopwatch {
 public:
  explicit Stopwatch(const Card& card) : _runs(!card.software && (!card.mobile || has_mobile_timer())) {}

  void start();
  void stop();
  double ms() const { return _ms; }  // of the last frame that is known; 0: the card doesn't tell

 private:
  static bool has_mobile_timer() { return epoxy_has_gl_extension("GL_EXT_disjoint_timer_query"); }
  using QueryId = Owned<glGenQueries, glDeleteQueries>;

  const bool _runs;
  std::array<QueryId, 4> _queries;  // of the last frames, in turn
  std::size_t _frame = 0;
  double _ms = 0.0;
};

}  // namespace engine::gl
