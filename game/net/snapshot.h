// The parts of a snapshot, in which a server shows a viewer the ships of his room, 15 times a second.
//
// A snapshot builds on an earlier one that the viewer has said he holds, its base: SnapshotFeed writes them, for one
// viewer, and SnapshotBook reads them. The bytes are described in docs/protocol.md.
#pragma once

#include "game/net/own_record.h"
#include "game/net/ship_record.h"

namespace kav::wire {

inline constexpr std::uint16_t NO_BASE = 65535;  // builds on nothing

struct SnapshotHeader {
  std::uint16_t seq = 0;  // this viewer's snapshots are counted
  std::uint32_t step = 0;
  std::uint16_t base = NO_BASE;
  std::uint16_t input_ack = 0;  // the newest frame of input that has arrived
  std::uint8_t action_ack = 0;  // the newest action, see H_NOACT
  std::uint16_t time_echo = 0;  // the viewer's clock at his last packet, and how long ago that came; 0: none came
  std::uint8_t alive = 0;       // ships afloat in the match
  std::uint8_t flags = 0;       // of SnapshotFlag
  std::uint8_t epoch = 0;       // the room, in its lowest eight bits
  int own_id = -1;
};
enum SnapshotFlag : std::uint8_t {
  H_OWN = 1,
  H_LINES = 2,
  H_PAIRS = 4,
  H_CRATES = 16,
  H_SUM = 32,
  H_SPECT = 64,  // the own record is of a ship that the viewer only watches
  H_NOACT = 128,
};
inline constexpr std::size_t SNAPSHOT_HEADER = 18;  // bytes

constexpr void fields(auto& io, engine::Either<SnapshotHeader> auto& header) {
  io("kind", header, MT_SNAP);
  io("seq", header.seq, engine::U16);
  io("step", header.step, engine::U32);
  io("base", header.base, engine::U16);
  io("input_ack", header.input_ack, engine::U16);
  io("action_ack", header.action_ack, engine::U8);
  io("time_echo", header.time_echo, engine::U16);
  io("alive", header.alive, engine::U8);
  io("flags", header.flags, engine::U8);
  io("epoch", header.epoch, engine::U8);
  io("own_id", header.own_id, SHIP);
}

// Made of all that a viewer holds: his ships in ascending number, then his own record. Both ends work it out.
class HeldSum {
 public:
  std::uint32_t value() const { return _sum; }
  void add(int ship, const ShipRecord& record);
  void add(const OwnRecord& own);

 private:
  void add(const void* memory, std::size_t size);

  std::uint32_t _sum = engine::FNV_START;
};

// --- short lists that are sent whole ----------------------------------------------------------------------------
struct HookLine {
  int attacker = -1, victim = -1;
  int launcher = 0, level = 1;
  double hp = 0.0, length = 0.0;
};
struct TowedPair {
  int attacker = -1, victim = -1;
  double tension = 0.0;    // 0 to 1
  double reel_base = 0.0;  // m/s, but for a stall
  double stall = 0.0;      // seconds left
  unsigned flags = 0;      // of PairFlag
};
enum PairFlag : unsigned { FLEEING = 1, REELING = 2 };
struct CrateSpot {
  int id = 0;
  engine::Vec2 pos{0.0f};
};

inline constexpr auto HOOK_LINES = engine::ListOf(engine::Group([](auto& io, auto& line) {
  io("attacker", line.attacker, SHIP);
  io("victim", line.victim, SHIP);
  io("launcher", line.launcher, LAUNCHER);
  io("level", line.level, LEVEL);
  io("hp", line.hp, TENTHS);
  io("length", line.length, engine::Scaled<std::uint16_t>{100.0});
}));
inline constexpr auto TOWED_PAIRS = engine::ListOf(engine::Group([](auto& io, auto& pair) {
  constexpr engine::Scaled<std::uint8_t> SMALL{10.0};
  io("attacker", pair.attacker, SHIP);
  io("victim", pair.victim, SHIP);
  io("tension", pair.tension, SHARE);
  io("reel_base", pair.reel_base, SMALL);
  io("stall", pair.stall, SMALL);
  io("flags", pair.flags, engine::U8);
}));
inline constexpr auto CRATE_SPOTS = engine::ListOf(engine::Group([](auto& io, auto& crate) {
  io("id", crate.id, engine::U16);
  io("pos", crate.pos, SPOT);
}));

// All of them in their order, each with the flag by which a reader knows that it is there.
void short_lists(auto&& io, auto&& snapshot) {
  io(H_LINES, "lines", snapshot.lines, HOOK_LINES);
  io(H_PAIRS, "pairs", snapshot.pairs, TOWED_PAIRS);
  io(H_CRATES, "crates", snapshot.crates, CRATE_SPOTS);
}

}  // namespace kav::wire
