#include "game/net/snapshot_book.h"

#include "game/net/ship_changes.h"

namespace kav::wire {
namespace {

constexpr std::size_t PAGES = 40;

Sight nothing(int ships) { return {std::vector<ShipRecord>(ships), std::vector<std::uint8_t>(ships)}; }

void read_removed(engine::ByteReader& in, Sight& sight) {
  for (const std::uint8_t ship : in.take(in.take<std::uint8_t>())) {
    if (ship < sight.seen.size()) sight.seen[ship] = 0;
  }
}

void read_ships(engine::ByteReader& in, Sight& sight, std::vector<std::uint8_t>& told) {
  told.clear();
  const auto count = in.take<std::uint8_t>();
  for (int i = 0; i < count && in.ok(); ++i) {
    const auto ship = in.take<std::uint8_t>();
    if (ship >= sight.seen.size()) return in.fail();
    if (!sight.sees(ship)) sight.ships[ship] = {};
    sight.seen[ship] = 1;
    if (!read_changes(in, sight.ships[ship])) return in.fail();
    told.push_back(ship);
  }
}

std::uint32_t sum(const Sight& sight) {
  HeldSum sum;
  for (std::size_t ship = 0; ship < sight.seen.size(); ++ship) {
    if (sight.seen[ship] == 1) sum.add(static_cast<int>(ship), sight.ships[ship]);
  }
  sum.add(sight.own);
  return sum.value();
}

}  // namespace

SnapshotBook::SnapshotBook(int ships) : _nothing(nothing(ships)), _pages(PAGES, Page{-1, _nothing}), _draft(_nothing) {}

tl::expected<const Snapshot*, SnapshotError> SnapshotBook::read(std::span<const std::uint8_t> packet) {
  engine::ByteReader in(packet);
  const auto malformed = [](std::string_view field) {
    return tl::unexpected(SnapshotError{SnapshotFault::MALFORMED, field});
  };
  SnapshotHeader& header = _snapshot.header;
  engine::FieldReader io(in);
  fields(io, header);
  if (!io.failed().empty()) return malformed(io.failed());

  const Sight* const base = header.base == NO_BASE ? &_nothing : find(header.base);
  if (!base) return tl::unexpected(SnapshotError{SnapshotFault::NO_BASE, "base"});
  _draft = *base;
  read_removed(in, _draft);
  if (!in.ok()) return malformed("removed");
  if (!read_own(in)) return malformed("own");
  read_lists(io);
  if (!io.failed().empty()) return malformed(io.failed());
  read_ships(in, _draft, _snapshot.told);
  if (!in.ok()) return malformed("ships");
  const std::uint32_t their_sum = header.flags & H_SUM ? in.take<std::uint32_t>() : 0;
  io.end();
  if (!io.failed().empty()) return malformed(io.failed());
  if (header.flags & H_SUM && their_sum != sum(_draft)) {
    return tl::unexpected(SnapshotError{SnapshotFault::SUM, "sum"});
  }
  drop_unseen_ends();
  store();
  return &_snapshot;
}

const Sight* SnapshotBook::find(int seq) const {
  const auto page = std::ranges::find(_pages, seq, &Page::seq);
  return page == _pages.end() ? nullptr : &page->sight;
}

bool SnapshotBook::read_own(engine::ByteReader& in) {
  _snapshot.own.reset();
  if (!(_snapshot.header.flags & H_OWN)) return true;
  const int id = _snapshot.header.own_id;
  if (id < 0 || id >= std::ssize(_draft.ships)) return false;
  if (_draft.own_id != id) _draft.own = {};
  _draft.own_id = id;
  read_own_changes(in, _draft.own);
  if (in.ok()) _snapshot.own = dq_own_ship(_draft.own);
  return _snapshot.own.has_value();
}

void SnapshotBook::read_lists(engine::FieldReader& io) {
  const auto read = [&](SnapshotFlag which, std::string_view name, auto& list, const auto& kind) {
    list.clear();
    if (_snapshot.header.flags & which) io(name, list, kind);
  };
  short_lists(read, _snapshot);
}

// A line is good for nothing unless both its ships are in sight.
void SnapshotBook::drop_unseen_ends() {
  const auto unseen = [&](const auto& line) { return !_draft.sees(line.attacker) || !_draft.sees(line.victim); };
  std::erase_if(_snapshot.lines, unseen);
  std::erase_if(_snapshot.pairs, unseen);
}

void SnapshotBook::store() {
  const int seq = _snapshot.header.seq;
  auto page = std::ranges::find(_pages, seq, &Page::seq);
  if (page == _pages.end()) {
    page = _pages.begin() + static_cast<std::ptrdiff_t>(_next_page);
    _next_page = (_next_page + 1) % PAGES;
  }
  page->seq = seq;
  std::swap(page->sight, _draft);
  _newest = &page->sight;
}

// A ship's record has no list of fields with kinds, since thousands are written in a step. Two ships stand in for it:
// one as it may be seen, and one that has a value wherever there is room for one.
void describe_snapshots(engine::FieldForm& form) {
  const ShipSight sight{.pos = {100.0f, -400.0f},
                        .yaw = 1.0,
                        .speed = 9.5,
                        .helm = {2, -1.0},
                        .hull = 123.5,
                        .shield = 50.0,
                        .flags = F_ALIVE,
                        .level = 3,
                        .drift = {-1.5f, 0.5f},
                        .use = SupplyUse{Supply::REPAIR_BIG, 0.5}};
  const Loadout loadout{.port = {1, 2},
                        .starboard = {3},
                        .harpoons = {4},
                        .gear = {1, 2, 3, 4},
                        .captain_gun = 2,
                        .supplies = {1, 2, 3, 4},
                        .crew_guns = {3, 4}};
  std::array<std::uint8_t, sizeof(ShipRecord)> ones;
  ones.fill(1);
  const auto add = [&](std::string_view what, const ShipRecord& ship) {
    std::array<std::uint8_t, MAX_CHANGES> bytes;
    const std::size_t size = write_changes(bytes.data(), 0, ship, nullptr);
    form.add(what, std::span(bytes).first(size));
  };
  add("seen", q_ship(sight, loadout_bytes(loadout)));
  add("full", std::bit_cast<ShipRecord>(ones));
  form.add_fields(SnapshotHeader());
  describe_own_ship(form);
  const auto describe = [&](SnapshotFlag which, std::string_view name, const auto& list, const auto& kind) {
    form.add(std::to_string(which));
    form(name, list, kind);
  };
  short_lists(describe, Snapshot());
}

}  // namespace kav::wire
