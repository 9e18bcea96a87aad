#include "game/net/ship_changes.h"

namespace kav::wire {
namespace {

// The first seven stand in the first mask byte. The others need a second one, of which the eighth bit tells.
enum Change : unsigned {
  MOVED = 1 << 0,   // by a step or a few on each axis
  PLACED = 1 << 1,  // anywhere
  YAW = 1 << 2,
  SPEED = 1 << 3,
  HELM = 1 << 4,
  HULL = 1 << 5,
  SHIELD = 1 << 6,
  MORE = 1 << 7,
  FLAGS = 1 << 8,
  LEVEL = 1 << 9,
  LOADOUT = 1 << 10,
  DRIFT = 1 << 11,
  USE = 1 << 13,
};
constexpr unsigned KNOWN = 0x2FFF;

// Every field but the place, in the order of the bytes.
template <class Io>
void fields(Io&& io) {
  io(YAW, &ShipRecord::yaw);
  io(SPEED, &ShipRecord::speed);
  io(HELM, &ShipRecord::helm);
  io(HULL, &ShipRecord::hull);
  io(SHIELD, &ShipRecord::shield);
  io(FLAGS, &ShipRecord::flags);
  io(LEVEL, &ShipRecord::level);
  io(LOADOUT, &ShipRecord::loadout);
  io(DRIFT, &ShipRecord::drift);
  io(USE, &ShipRecord::supply);
}

// The hot half: thousands of ships a step. So it writes without asking for room, and without branches: which fields are
// told can't be foretold. Each is written, and the next one over it if it isn't told.
struct Put {
  std::uint8_t* to;

  void operator()(bool is_told, std::uint8_t byte) {
    *to = byte;
    to += is_told;
  }
  void operator()(bool is_told, std::int8_t byte) { (*this)(is_told, static_cast<std::uint8_t>(byte)); }
  void operator()(bool is_told, std::uint16_t number) {
    to[0] = static_cast<std::uint8_t>(number);
    to[1] = static_cast<std::uint8_t>(number >> 8);
    to += is_told ? 2 : 0;
  }
  void operator()(bool is_told, const std::array<std::int8_t, 2>& pair) {
    to[0] = static_cast<std::uint8_t>(pair[0]);
    to[1] = static_cast<std::uint8_t>(pair[1]);
    to += is_told ? 2 : 0;
  }
  void operator()(bool is_told, const LoadoutBytes& loadout) {  // seldom
    if (!is_told) return;
    *to++ = loadout.size;
    to = std::copy_n(loadout.bytes.begin(), loadout.size, to);
  }
};

struct Take {
  engine::ByteReader& in;

  void operator()(std::uint8_t& byte) { byte = in.take<std::uint8_t>(); }
  void operator()(std::int8_t& byte) { byte = static_cast<std::int8_t>(in.take<std::uint8_t>()); }
  void operator()(std::uint16_t& number) { number = in.take<std::uint16_t>(); }
  void operator()(std::array<std::int8_t, 2>& pair) {
    (*this)(pair[0]);
    (*this)(pair[1]);
  }
  void operator()(LoadoutBytes& loadout) {
    loadout = {in.take<std::uint8_t>()};
    const std::span<const std::uint8_t> bytes = in.take(loadout.size);
    if (bytes.size() > LoadoutBytes::ROOM) return in.fail();
    std::ranges::copy(bytes, loadout.bytes.begin());
  }
};

bool is_small(int steps) { return steps >= -127 && steps <= 127; }

}  // namespace

std::size_t write_changes(std::uint8_t* to, int id, const ShipRecord& now, const ShipRecord* held) {
  static constexpr ShipRecord NOTHING;
  const ShipRecord& before = held ? *held : NOTHING;
  unsigned changes = 0;
  fields([&](Change change, auto field) { changes |= now.*field == before.*field ? 0u : change; });

  const int dx = now.x - before.x, dz = now.z - before.z;
  if (!held) {
    changes |= PLACED;
  } else if (dx != 0 || dz != 0) {
    changes |= is_small(dx) && is_small(dz) ? MOVED : PLACED;
  }
  if (changes == 0) return 0;

  Put put{to};
  put(true, static_cast<std::uint8_t>(id));
  const auto more = static_cast<std::uint8_t>(changes >> 8);
  put(true, static_cast<std::uint8_t>(changes | (more ? unsigned{MORE} : 0u)));
  put(more != 0, more);
  put((changes & MOVED) != 0, std::array{static_cast<std::int8_t>(dx), static_cast<std::int8_t>(dz)});
  put((changes & PLACED) != 0, now.x);
  put((changes & PLACED) != 0, now.z);
  fields([&](Change change, auto field) { put((changes & change) != 0, now.*field); });
  return static_cast<std::size_t>(put.to - to);
}

bool read_changes(engine::ByteReader& in, ShipRecord& held) {
  unsigned changes = in.take<std::uint8_t>();
  if (changes & MORE) changes |= unsigned{in.take<std::uint8_t>()} << 8;
  Take take{in};
  if (changes & MOVED) {
    std::array<std::int8_t, 2> steps{};
    take(steps);
    held.x = static_cast<std::uint16_t>(held.x + steps[0]);
    held.z = static_cast<std::uint16_t>(held.z + steps[1]);
  }
  if (changes & PLACED) {
    take(held.x);
    take(held.z);
  }
  fields([&](Change change, auto field) {
    if (changes & change) take(held.*field);
  });
  return in.ok() && (changes & ~KNOWN) == 0;
}

}  // namespace kav::wire
