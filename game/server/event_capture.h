// What happens in a room's match, written down as it happens: each event once, in the bytes in which it travels, and
// with whom it concerns.
#pragma once

#include "game/net/events.h"
#include "game/server/room.h"

namespace kav {

inline constexpr double EVENT_R = 1500.0;  // m; most of what happens farther away concerns nobody
inline constexpr double NEAR_R = 900.0;

// Who is told of an event. Distances are from where he looks.
struct Audience {
  engine::Vec2 pos{0.0f};               // where it happens
  double within = EVENT_R;              // m; INF: everybody
  int ship = -1, other = -1;            // whose captains are told in any case
  int except = -1;                      // a ship whose captain isn't: he is told in another event
  int loot = 0;                         // only those who know of this crate or barrel
  double matters_within = engine::INF;  // m; beyond, it may get lost when there is much to tell
  bool is_fight = false;                // their captains look out for each other from now on

  static constexpr double NOBODY = -1.0;  // for both distances
};

class EventCapture : public engine::Listener {
 public:
  explicit EventCapture(const Room& room);

  struct Entry : Audience {
    std::uint32_t step = 0;
    std::size_t at = 0, size = 0;
  };
  const std::vector<Entry>& entries() const { return _entries; }  // in the order in which it happened
  std::span<const std::uint8_t> bytes(const Entry& entry) const {
    return std::span(_bytes).subspan(entry.at, entry.size);
  }
  void clear();

 private:
  void note(const wire::Event& event, const Audience& audience);
  void listen_to_guns(MatchEvents& events);
  void listen_to_harpoons(MatchEvents& events);
  void listen_to_battles(MatchEvents& events);
  void listen_to_ships(MatchEvents& events);
  void listen_to_loot(MatchEvents& events);
  void listen_to_supplies(MatchEvents& events);

  const Room& _room;
  std::vector<Entry> _entries;
  std::vector<std::uint8_t> _bytes;      // theirs, one after the other
  wire::Event _looted = wire::Looted();  // kept for its room
};

// The event that tells of a deck battle's beginning, also to those who come later.
wire::BattleStarted battle_news(const Battle& battle);

}  // namespace kav
