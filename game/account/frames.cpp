#include "game/account/frames.h"

namespace kav {

constexpr std::size_t LENGTH = 4;  // bytes

std::vector<std::uint8_t> write_frame(const engine::Value& record, std::size_t longest) {
  engine::Value::Map kept = record.map();
  std::erase_if(kept, [](const engine::Value::Entry& entry) {
    return entry.second.is_none() || (entry.second.is_text() && entry.second.text().empty());
  });
  const std::string json = engine::to_json(std::move(kept));
  if (json.size() > longest) return {};
  std::vector<std::uint8_t> frame;
  for (int shift = 24; shift >= 0; shift -= 8) frame.push_back(static_cast<std::uint8_t>(json.size() >> shift));
  frame.insert(frame.end(), json.begin(), json.end());
  return frame;
}

std::optional<engine::Value> FrameReader::next() {
  const std::span<const std::uint8_t> bytes = std::span(_bytes).subspan(_at);
  if (_is_broken || bytes.size() < LENGTH) return std::nullopt;
  std::size_t size = 0;
  for (const std::uint8_t byte : bytes.first(LENGTH)) size = size << 8 | byte;
  _is_broken = size == 0 || size > _longest;
  if (_is_broken || bytes.size() - LENGTH < size) return std::nullopt;

  const auto text = bytes.subspan(LENGTH, size);
  auto record = engine::parse_json({reinterpret_cast<const char*>(text.data()), text.size()});
  _is_broken = !record || !record->is_map();
  _at += LENGTH + size;
  if (_at * 2 > _bytes.size()) {  // not each time: a flood of small ones would be moved over and over
    _bytes.erase(_bytes.begin(), _bytes.begin() + static_cast<std::ptrdiff_t>(_at));
    _at = 0;
  }
  if (_is_broken) return std::nullopt;
  return std::move(*record);
}

}  // namespace kav
