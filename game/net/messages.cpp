#include "game/net/messages.h"

namespace kav {

std::vector<std::uint8_t> write_message(const Message& message) {
  std::vector<std::uint8_t> bytes = engine::to_bytes(message.value);
  bytes.insert(bytes.begin(), {static_cast<std::uint8_t>(message.kind), message.what});
  return bytes;
}

std::optional<Message> read_message(std::span<const std::uint8_t> bytes) {
  if (bytes.size() < 2) return std::nullopt;
  std::optional<engine::Value> value = engine::parse_bytes(bytes.subspan(2));
  if (!value) return std::nullopt;
  return Message{static_cast<MessageKind>(bytes[0]), bytes[1], std::move(*value)};
}

std::string sanitize_name(std::string_view name, std::string_view otherwise) {
  const std::string legible = engine::legible(engine::composed(name.substr(0, LONGEST_TYPED_NAME)));
  const std::u32string characters = engine::decode_utf8(engine::trimmed(legible));
  const std::string kept = engine::encode_utf8(characters.substr(0, LONGEST_NAME));
  return std::string(kept.empty() ? otherwise : engine::trimmed(kept));
}

}  // namespace kav
