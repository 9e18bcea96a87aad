#include "game/net/ship_record.h"

#include "game/rules/kav_config.h"

namespace kav::wire {
namespace {

constexpr double SPEED_Q = 0.125;  // m/s
constexpr double DRIFT_Q = 0.1;    // m/s
constexpr double HP_Q = 0.1;
constexpr int PROGRESS_STEPS = 63;
constexpr int LEVEL_SHIFT = 5, SUPPLY_SHIFT = 6;

class HalfBytes {
 public:
  void put(int number) {
    const int half = engine::clamp(number, 0, 15);
    _packed.bytes[_at / 2] |= static_cast<std::uint8_t>(_at % 2 == 0 ? half << 4 : half);
    ++_at;
    _packed.size = static_cast<std::uint8_t>((_at + 1) / 2);
  }
  void put(std::span<const int> numbers) {
    for (const int number : numbers) put(number);
  }
  const LoadoutBytes& packed() const { return _packed; }

 private:
  LoadoutBytes _packed;
  std::size_t _at = 0;
};

class HalfByteReader {
 public:
  explicit HalfByteReader(const LoadoutBytes& packed) : _packed(packed) {}

  int take() {  // 0 beyond the end
    const std::size_t at = _at++;
    if (at / 2 >= std::min<std::size_t>(_packed.size, LoadoutBytes::ROOM)) return 0;
    return at % 2 == 0 ? _packed.bytes[at / 2] >> 4 : _packed.bytes[at / 2] & 15;
  }
  int take_gear() { return std::min(take(), MAX_LEVEL); }
  void take_levels(int count, engine::FixedList<int, 4>& levels) {
    for (int i = 0; i < count; ++i) {
      const int level = clamp_level(take());
      if (!levels.full()) levels.push_back(level);
    }
  }

 private:
  const LoadoutBytes& _packed;
  std::size_t _at = 0;
};

std::int8_t q_drift(double v) { return engine::nearest<std::int8_t>(v / DRIFT_Q, -127); }

}  // namespace

LoadoutBytes loadout_bytes(const Loadout& loadout) {
  HalfBytes out;
  out.put(static_cast<int>(loadout.port.size()));
  out.put(static_cast<int>(loadout.starboard.size()));
  out.put(loadout.port);
  out.put(loadout.starboard);
  out.put(static_cast<int>(loadout.harpoons.size()));
  out.put(loadout.harpoons);
  out.put(loadout.gear.plating);
  out.put(static_cast<int>(loadout.crew_guns.size()));
  out.put(loadout.gear.crew_armor);
  out.put(loadout.gear.captain_armor);
  out.put(loadout.captain_gun);
  out.put(loadout.gear.spyglass);
  if (loadout.supplies == engine::ByKind<Supply, int>() && loadout.crew_guns.empty()) return out.packed();
  out.put(loadout.supplies);
  out.put(loadout.crew_guns);
  return out.packed();
}

Loadout loadout_from_bytes(const LoadoutBytes& packed) {
  HalfByteReader in(packed);
  Loadout loadout;
  const int port = in.take(), starboard = in.take();
  in.take_levels(port, loadout.port);
  in.take_levels(starboard, loadout.starboard);
  in.take_levels(in.take(), loadout.harpoons);
  loadout.gear.plating = in.take_gear();
  const int crew = in.take();
  loadout.gear.crew_armor = in.take_gear();
  loadout.gear.captain_armor = in.take_gear();
  loadout.captain_gun = clamp_level(in.take());
  loadout.gear.spyglass = in.take_gear();
  for (std::size_t kind = 0; kind < loadout.supplies.size(); ++kind) {
    loadout.supplies[kind] = std::min(in.take(), SUPPLIES[kind].stack);
  }
  for (int i = 0; i < crew && !loadout.crew_guns.full(); ++i) loadout.crew_guns.push_back(clamp_level(in.take()));
  return loadout;
}

ShipRecord q_ship(const ShipSight& sight, const LoadoutBytes& loadout) {
  ShipRecord record;
  record.x = q_pos(sight.pos.x);
  record.z = q_pos(sight.pos.y);
  record.yaw = q_yaw(sight.yaw);
  record.hull = engine::nearest<std::uint16_t>(sight.hull / HP_Q);
  record.shield = engine::nearest<std::uint16_t>(sight.shield / HP_Q);
  record.flags = static_cast<std::uint16_t>((sight.flags & ~unsigned{F_USING}) | (sight.use ? F_USING : 0));
  record.speed = engine::nearest<std::int8_t>(sight.speed / SPEED_Q);
  record.helm = q_helm(sight.helm);
  record.level = static_cast<std::uint8_t>(engine::clamp(sight.level, 0, 7) << LEVEL_SHIFT);
  record.drift = {q_drift(sight.drift.x), q_drift(sight.drift.y)};
  if (sight.use) {
    const int progress = engine::nearest<int>(sight.use->progress * PROGRESS_STEPS, 0, PROGRESS_STEPS);
    record.supply = static_cast<std::uint8_t>(index_of(sight.use->kind) << SUPPLY_SHIFT | progress);
  }
  record.loadout = loadout;
  return record;
}

ShipSight dq_ship(const ShipRecord& record) {
  ShipSight sight;
  sight.pos = {dq_pos(record.x), dq_pos(record.z)};
  sight.yaw = dq_yaw(record.yaw);
  sight.speed = record.speed * SPEED_Q;
  sight.helm = dq_helm(record.helm);
  sight.hull = record.hull * HP_Q;
  sight.shield = record.shield * HP_Q;
  sight.flags = record.flags;
  sight.level = clamp_level(record.level >> LEVEL_SHIFT);
  sight.drift = {record.drift[0] * DRIFT_Q, record.drift[1] * DRIFT_Q};
  if (record.flags & F_USING) {
    sight.use = {static_cast<Supply>(record.supply >> SUPPLY_SHIFT),
                 static_cast<double>(record.supply & PROGRESS_STEPS) / PROGRESS_STEPS};
  }
  return sight;
}

}  // namespace kav::wire
