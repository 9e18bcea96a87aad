#include "game/net/snapshot_feed.h"

namespace kav::wire {
namespace {

constexpr std::size_t SPARE = 8;  // bytes that the short lists leave
constexpr std::size_t SUM_SIZE = 4;
constexpr int NEVER = -100000;            // step
constexpr float STEPS_FOR_TWICE = 30.0f;  // after which a ship is twice as urgent

// One ship's bytes in the packet.
struct Piece {
  std::uint8_t ship;
  bool is_new;
  float urgency;
  std::uint16_t at, size;
};

class ShipList {
 public:
  void add_if(bool belongs, std::size_t ship) {  // each ship at most once
    _ships[_count] = static_cast<std::uint8_t>(ship);
    _count += belongs;
  }
  std::span<const std::uint8_t> ships() const { return std::span(_ships).first(_count); }

 private:
  std::array<std::uint8_t, MAX_SHIPS + 1> _ships;  // the last one is only ever written over
  std::size_t _count = 0;
};

struct Choice {
  ShipList forgotten;  // that the viewer is to forget
  ShipList due;        // of which he can be told now
};

// Looks at every ship, for every viewer, in every snapshot: so it decides without branches, since none could be
// foretold. Who holds a ship from before the oldest picture forgets it too, and gets it anew.
Choice choose(std::span<const std::uint32_t> held, std::uint32_t oldest, std::span<const float> urgency) {
  Choice choice;
  for (std::size_t ship = 0; ship < held.size(); ++ship) {
    const int is_held = held[ship] != 0, is_lost = held[ship] < oldest, is_out = urgency[ship] <= OUT_OF_SIGHT;
    choice.forgotten.add_if((is_held & (is_lost | is_out)) != 0, ship);
    choice.due.add_if(urgency[ship] > 0.0f, ship);
  }
  return choice;
}

// Leaves out what has no room, ships that the viewer already holds and that can wait first. Returns the new size.
std::size_t keep_most_urgent(std::span<std::uint8_t> bytes, std::size_t limit, std::span<Piece>& pieces) {
  std::array<std::uint8_t, MAX_SHIPS * MAX_CHANGES> all;
  std::ranges::copy(bytes, all.begin());
  std::ranges::sort(pieces, [](const Piece& a, const Piece& b) {
    if (a.is_new != b.is_new) return a.is_new;
    return a.urgency != b.urgency ? a.urgency > b.urgency : a.ship < b.ship;
  });
  std::size_t size = 0, kept = 0;
  for (const Piece piece : pieces) {
    if (size + piece.size > limit) continue;
    std::copy_n(&all[piece.at], piece.size, &bytes[size]);
    size += piece.size;
    pieces[kept++] = piece;
  }
  pieces = pieces.first(kept);
  return size;
}

}  // namespace

SnapshotFeed::SnapshotFeed(int ships, std::uint16_t first_seq)
    : _ships(ships),
      _next_seq(first_seq),
      _pictures(static_cast<std::size_t>(BASES * ships)),
      _bases(BASES),
      _told_at(ships, NEVER) {}

std::span<const std::uint8_t> SnapshotFeed::write(const FleetLog& fleet, const SnapshotNews& news, Room& room) {
  SnapshotHeader header{.seq = _next_seq,
                        .step = news.step,
                        .input_ack = news.input_ack,
                        .action_ack = static_cast<std::uint8_t>(std::max(news.action_ack, 0)),
                        .time_echo = news.time_echo,
                        .alive = static_cast<std::uint8_t>(std::min(news.alive, 255)),
                        .epoch = static_cast<std::uint8_t>(news.room),
                        .own_id = news.own ? news.own_id : -1};
  const auto flag = [&](SnapshotFlag which, bool on) { header.flags |= on ? which : 0; };
  flag(H_NOACT, news.action_ack < 0);
  if (build_on(news.acked)) header.base = static_cast<std::uint16_t>(news.acked);

  engine::ByteWriter out(room);
  out.put(std::span(room).first(SNAPSHOT_HEADER));  // written last, when its flags are known
  const std::span<std::uint32_t> pictures = pictures_after(_next_seq);
  const Choice choice = choose(pictures, fleet.oldest(), news.urgency);
  for (const std::uint8_t ship : choice.forgotten.ships()) pictures[ship] = 0;
  out.put<std::uint8_t>(static_cast<std::uint8_t>(choice.forgotten.ships().size()));
  out.put(choice.forgotten.ships());
  flag(H_OWN, news.own);
  flag(H_SPECT, news.own && news.watching);
  if (news.own) write_own(out, news);

  const auto write_list = [&](SnapshotFlag which, std::string_view /*name*/, const auto& list, const auto& kind) {
    const std::size_t before = out.size();
    if (!list.empty()) kind.write(out, list);
    const bool fits = out.size() + SPARE < news.cap;
    if (!fits) out.take_back(before);
    flag(which, fits && !list.empty());
  };
  short_lists(write_list, news);

  std::size_t size = out.size();
  const std::size_t limit = std::max(news.cap - (news.sum ? SUM_SIZE : 0), size + 1);  // there is always their number
  size += write_ships(std::span(room).subspan(size), limit - size, fleet, news, choice.due.ships());
  flag(H_SUM, news.sum);
  if (news.sum) {
    engine::ByteWriter end{std::span(room).subspan(size, SUM_SIZE)};
    end.put<std::uint32_t>(sum(fleet));
    size += SUM_SIZE;
  }

  engine::ByteWriter start(room);
  engine::FieldWriter io(start);
  fields(io, header);
  ++_next_seq;
  return std::span(room).first(size);
}

// The next snapshot's state begins as what the viewer says he has, or as nothing when that is too long ago.
bool SnapshotFeed::build_on(int acked) {
  Base& next = _bases[_next_seq % BASES];
  const std::span<std::uint32_t> pictures = pictures_after(_next_seq);
  const bool known = acked >= 0 && acked % BASES != _next_seq % BASES && _bases[acked % BASES].seq == acked;
  if (known) {
    next = _bases[acked % BASES];
    std::ranges::copy(pictures_after(acked), pictures.begin());
  } else {
    next = {};
    std::ranges::fill(pictures, 0);
  }
  next.seq = _next_seq;
  return known;
}

void SnapshotFeed::write_own(engine::ByteWriter& out, const SnapshotNews& news) {
  Base& next = _bases[_next_seq % BASES];
  if (next.own_id != news.own_id) next.own = {};
  next.own_id = news.own_id;
  write_own_changes(out, *news.own, next.own, news.watching);
}

// Their number and what has changed about them. Returns the size, which is within the limit.
std::size_t SnapshotFeed::write_ships(std::span<std::uint8_t> to, std::size_t limit, const FleetLog& fleet,
                                      const SnapshotNews& news, std::span<const std::uint8_t> due) {
  const std::span<std::uint32_t> pictures = pictures_after(_next_seq);
  const std::uint32_t newest = fleet.newest();
  const auto step = static_cast<int>(news.step);
  std::array<Piece, MAX_SHIPS> all;
  std::size_t count = 0, size = 1;
  for (const std::uint8_t ship : due) {
    const std::uint32_t held = pictures[ship];
    std::size_t changes = 0;
    if (held < fleet.unchanged_since(ship)) {
      const ShipRecord* const before = held > 0 ? &fleet.record(ship, held) : nullptr;
      changes = write_changes(&to[size], ship, fleet.record(ship, newest), before);
    }
    if (changes == 0) {
      pictures[ship] = newest;
      continue;
    }
    const auto waited = static_cast<float>(step - _told_at[ship]);
    all[count++] = {ship, held == 0, news.urgency[ship] * (STEPS_FOR_TWICE + waited),
                    static_cast<std::uint16_t>(size - 1), static_cast<std::uint16_t>(changes)};
    size += changes;
  }
  std::span<Piece> pieces = std::span(all).first(count);
  if (size > limit) size = 1 + keep_most_urgent(to.subspan(1, size - 1), limit - 1, pieces);
  to[0] = static_cast<std::uint8_t>(pieces.size());
  for (const Piece& piece : pieces) {
    pictures[piece.ship] = newest;
    _told_at[piece.ship] = step;
  }
  return size;
}

std::uint32_t SnapshotFeed::sum(const FleetLog& fleet) {
  HeldSum sum;
  const std::span<const std::uint32_t> pictures = pictures_after(_next_seq);
  for (int ship = 0; ship < _ships; ++ship) {
    if (pictures[ship] > 0) sum.add(ship, fleet.record(ship, pictures[ship]));
  }
  sum.add(_bases[_next_seq % BASES].own);
  return sum.value();
}

}  // namespace kav::wire
