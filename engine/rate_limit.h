// So many in any one second, and no more.
#pragma once

#include <cstdint>
#include <limits>
#include <vector>

namespace engine {

class RateLimit {
 public:
  explicit RateLimit(int per_second) : _taken_ms(per_second, std::numeric_limits<std::int64_t>::min() / 2) {}

  bool take(std::int64_t now_ms) {  // false: too many
    std::int64_t& oldest = _taken_ms[_next];
    if (now_ms - oldest < 1000) return false;
    oldest = now_ms;
    _next = (_next + 1) % _taken_ms.size();
    return true;
  }

 private:
  std::vector<std::int64_t> _taken_ms;  // when the last ones were, in a ring
  std::size_t _next = 0;
};

}  // namespace engine
