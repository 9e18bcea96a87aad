// Writes the snapshots for one viewer of a room, each as short as what he holds already allows.
//
// It remembers what its last 32 snapshots have told him. He names the newest that he has, and the next one builds on
// that. When not everything fits, the most urgent ships go first and the others wait. Writing costs about as much as
// looking at every ship once, and allocates nothing.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "game/net/fleet_log.h"
#include "game/net/ship_changes.h"
#include "game/net/snapshot.h"

namespace kav::wire {

// How badly a viewer needs to hear of a ship: more than 0, or one of these. It counts for more the longer he waits.
inline constexpr float NOT_NOW = -1.0f;       // he keeps what he holds of it
inline constexpr float OUT_OF_SIGHT = -2.0f;  // he is to forget it

struct SnapshotNews {
  std::uint32_t step = 0;
  int acked = -1;  // the newest snapshot that the viewer has; −1: none
  std::uint16_t input_ack = 0;
  int action_ack = -1;  // −1: no action has come yet
  std::uint16_t time_echo = 0;
  int alive = 0;
  int room = 0;

  std::span<const float> urgency;  // of every ship of the room
  int own_id = -1;                 // the ship that he sails or watches
  const OwnRecord* own = nullptr;  // none: he isn't told of it now
  bool watching = false;           // it isn't his
  std::span<const HookLine> lines;
  std::span<const TowedPair> pairs;
  std::span<const CrateSpot> crates;

  std::size_t cap = 1000;  // bytes
  bool sum = false;        // end with the sum by which the viewer checks what he then holds
};

class SnapshotFeed {
 public:
  explicit SnapshotFeed(int ships, std::uint16_t first_seq = 0);

  // What write() works in. Viewers that take turns can share it.
  using Room = std::array<std::uint8_t, 12 * 1024>;
  // The result lies in `room`.
  std::span<const std::uint8_t> write(const FleetLog& fleet, const SnapshotNews& news, Room& room);
  std::uint16_t next_seq() const { return _next_seq; }

  // Whether the last snapshot left the viewer with a picture of the ship.
  bool shows(int ship) const { return _pictures[(_next_seq + BASES - 1) % BASES * _ships + ship] > 0; }

 private:
  static constexpr int BASES = 32;  // divides 65536, so that a snapshot's number is its place in the ring

  // What the viewer holds after a snapshot, but for the ships.
  struct Base {
    int seq = -1;
    int own_id = -1;
    OwnRecord own{};
  };

  std::span<std::uint32_t> pictures_after(int seq) {
    return std::span(_pictures).subspan(static_cast<std::size_t>(seq % BASES * _ships),
                                        static_cast<std::size_t>(_ships));
  }
  bool build_on(int acked);
  void write_own(engine::ByteWriter& out, const SnapshotNews& news);
  std::size_t write_ships(std::span<std::uint8_t> to, std::size_t limit, const FleetLog& fleet,
                          const SnapshotNews& news, std::span<const std::uint8_t> due);
  std::uint32_t sum(const FleetLog& fleet);

  const int _ships;
  std::uint16_t _next_seq;
  // Rings over the last snapshots. By ship, the picture that the viewer has it from; 0: he doesn't hold it.
  std::vector<std::uint32_t> _pictures;
  std::vector<Base> _bases;
  std::vector<int> _told_at;  // by ship: the step of the last snapshot that told of it
};

}  // namespace kav::wire
