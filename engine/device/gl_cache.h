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
    entry->second.last_used = _frame;
    return {entry->second.thing, made};
  }

  // Once a frame. Frees what was not drawn for a while; whoever draws it again pays for filling it once more.
  void next_frame() {
    if (++_frame % FRAMES_BETWEEN_LOOKS != 0) return;
    std::erase_if(_entries, [this](const auto& entry) { return entry.second.last_used + KEPT_FRAMES < _frame; });
  }

 private:
  static constexpr int KEPT_FRAMES = 900, FRAMES_BETWEEN_LOOKS = 60;

  struct Entry {
    T thing;
    std::int64_t last_used = 0;
  };
  std::unordered_map<std::uint32_t, Entry> _entries;
  std::int64_t _frame = 0;
};

}  // namespace engine::gl
