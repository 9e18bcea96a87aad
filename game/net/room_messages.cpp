#include "game/net/room_messages.h"

#include "game/rules/match_setup.h"

namespace kav {

std::optional<RoomJoined> read_room(const engine::Value& value) {
  RoomJoined room = engine::from_value<RoomJoined>(value);
  const auto has = [&](int ship) { return ship >= 0 && ship < room.cap; };
  const bool looks_fit = room.looks.empty() || room.looks.size() == 3 * static_cast<std::size_t>(room.cap);
  if (room.cap < 1 || room.cap > MAX_SHIPS || !has(room.your_id) || !looks_fit) return std::nullopt;
  if (!std::ranges::all_of(room.roster, has, &RosterEntry::id)) return std::nullopt;
  return room;
}

}  // namespace kav
