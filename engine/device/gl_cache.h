// What the graphics card holds of things in memory, by their ids.
#pragma once

#include <cstdint>
#include <unordered_map>

namespace engine::gl {

template <class T>
class Cache {
 public:
  // The second is true when it was made just now and needs filling.
  std::pair<T&, bool> at(std::uint32_t id) {
    auto [entry, made] = _entries.try_emplace(id);
    entry->second.last_used = _now;
    return {entry->second.thing, made};
  }

  // Once a frame, with the seconds since the last one. Frees what was not drawn for a while; whoever draws it again
  // pays for filling it once more.
  void next_frame(double seconds) {
    _now += std::min(seconds, LONGEST_FRAME_S);
    if (_now < _next_look) return;
    _next_look = _now + BETWEEN_LOOKS_S;
    std::erase_if(_entries, [this](const auto& entry) { return entry.second.last_used + KEPT_S < _now; });
  }

 private:
  static constexpr double KEPT_S = 15.0, BETWEEN_LOOKS_S = 1.0;
  static constexpr double LONGEST_FRAME_S = 0.1;  // while nothing is drawn, nothing goes out of use

  struct Entry {
    T thing;
    double last_used = 0.0;
  };
  std::unordered_map<std::uint32_t, Entry> _entries;
  double _now = 0.0, _next_look = 0.0;
};

}  // namespace engine::gl
