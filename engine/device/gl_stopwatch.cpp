#include "engine/device/gl_stopwatch.h"

namespace engine::gl {

void Stopwatch::start() {
  if (!_runs) return;
  const GLuint query = _queries[_frame % _queries.size()].id();
  if (_frame >= _queries.size()) {  // it is the oldest one's turn again
    GLuint known = 0, nanoseconds = 0;
    glGetQueryObjectuiv(query, GL_QUERY_RESULT_AVAILABLE, &known);
    if (known) {
      glGetQueryObjectuiv(query, GL_QUERY_RESULT, &nanoseconds);
      _ms = nanoseconds / 1e6;
    }
  }
  glBeginQuery(GL_TIME_ELAPSED, query);
}

void Stopwatch::stop() {
  if (!_runs) return;
  glEndQuery(GL_TIME_ELAPSED);
  ++_frame;
}

}  // namespace engine::gl
