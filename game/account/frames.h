// How game and account service talk over a stream: records as JSON, each after its length in four bytes, high one
// first.
#pragma once

#include <span>

#include "engine/value_fields.h"

namespace kav {

inline constexpr std::size_t LONGEST_FRAME = 65536, LONGEST_REQUEST_FRAME = 2048;  // without the length

// What is none or an empty text stays out. Empty when it is longer than allowed.
std::vector<std::uint8_t> write_frame(const engine::Value& record, std::size_t longest);

class FrameReader {
 public:
  explicit FrameReader(std::size_t longest) : _longest(longest) {}

  void add(std::span<const std::uint8_t> bytes) { _bytes.insert(_bytes.end(), bytes.begin(), bytes.end()); }
  std::optional<engine::Value> next();           // nothing: the next one hasn't come whole
  bool is_broken() const { return _is_broken; }  // what came is no frame, and nothing more will be one

 private:
  std::size_t _longest;
  std::vector<std::uint8_t> _bytes;
  std::size_t _at = 0;  // up to here they have been read
  bool _is_broken = false;
};

}  // namespace kav
