// Reads the snapshots of one room, and remembers what the last 40 have told, since the next one will build on one of
// them: a few more than the server remembers.
//
// What comes out has been checked: ships that the room has, levels, kinds and numbers that exist. Nothing that arrives
// can change the book unless it is sound to its last byte.
#pragma once

#include <string_view>
#include <tl/expected.hpp>
#include <vector>

#include "game/net/snapshot.h"

namespace kav::wire {

// What the viewer knows after a snapshot.
struct Sight {
  std::vector<ShipRecord> ships;   // by number
  std::vector<std::uint8_t> seen;  // by number: 1 for those that he holds a record of
  OwnRecord own{};
  int own_id = -1;

  bool sees(int ship) const { return ship >= 0 && ship < std::ssize(seen) && seen[ship] != 0; }
};

struct Snapshot {
  SnapshotHeader header;
  std::vector<std::uint8_t> told;  // the ships of which it brings news
  std::optional<OwnShip> own;      // of ship header.own_id
  std::vector<HookLine> lines;     // between ships of this room; so are the pairs
  std::vector<TowedPair> pairs;
  std::vector<CrateSpot> crates;
};

enum class SnapshotFault {
  NO_BASE,    // it builds on one that the book doesn't hold, or no longer
  MALFORMED,  // the bytes are none of a snapshot
  SUM,        // the two ends don't hold the same
};
struct SnapshotError {
  SnapshotFault fault;
  std::string_view field;  // that was wrong
};

class SnapshotBook {
 public:
  explicit SnapshotBook(int ships);

  // Good until the next call, like sight().
  tl::expected<const Snapshot*, SnapshotError> read(std::span<const std::uint8_t> packet);
  const Sight& sight() const { return *_newest; }  // as of the last snapshot that was sound

 private:
  struct Page {
    int seq = -1;
    Sight sight;
  };

  const Sight* find(int seq) const;
  bool read_own(engine::ByteReader& in);
  void read_lists(engine::FieldReader& io);
  void drop_unseen_ends();
  void store();

  const Sight _nothing;
  std::vector<Page> _pages;  // a ring
  std::size_t _next_page = 0;
  const Sight* _newest = &_nothing;
  Sight _draft;
  Snapshot _snapshot;
};

void describe_snapshots(engine::FieldForm& form);

}  // namespace kav::wire
