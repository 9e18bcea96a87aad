#include "game/net/own_record.h"

#include <algorithm>

#include "game/net/quantise.h"

namespace kav::wire {
namespace {

struct OwnPlace {
  void write(engine::ByteWriter& out, double v) const {
    const std::uint32_t q = q_own(v);
    out.put<std::uint8_t>(static_cast<std::uint8_t>(q));
    out.put<std::uint16_t>(static_cast<std::uint16_t>(q >> 8));
  }
  bool read(engine::ByteReader& in, float& v) const {
    const std::uint32_t low = in.take<std::uint8_t>();
    v = static_cast<float>(dq_own(low | std::uint32_t{in.take<std::uint16_t>()} << 8));
    return true;
  }
};

struct Yaw {
  void write(engine::ByteWriter& out, double yaw) const { out.put<std::uint16_t>(q_yaw(yaw)); }
  bool read(engine::ByteReader& in, double& yaw) const {
    yaw = dq_yaw(in.take<std::uint16_t>());
    return true;
  }
};

// Two counts in a byte each.
struct Supplies {
  void write(engine::ByteWriter& out, const engine::ByKind<Supply, int>& counts) const {
    const auto half = [&](int kind) { return engine::clamp(counts[kind], 0, 15); };
    out.put<std::uint8_t>(static_cast<std::uint8_t>(half(0) << 4 | half(1)));
    out.put<std::uint8_t>(static_cast<std::uint8_t>(half(2) << 4 | half(3)));
  }
  bool read(engine::ByteReader& in, engine::ByKind<Supply, int>& counts) const {
    for (std::size_t i = 0; i < 4; i += 2) {
      const auto byte = in.take<std::uint8_t>();
      counts[i] = byte >> 4;
      counts[i + 1] = byte & 15;
    }
    return true;
  }
};

struct UseKind {  // 0: none
  void write(engine::ByteWriter& out, std::optional<Supply> kind) const {
    out.put<std::uint8_t>(static_cast<std::uint8_t>(kind ? index_of(*kind) + 1 : 0));
  }
  bool read(engine::ByteReader& in, std::optional<Supply>& kind) const {
    const auto byte = in.take<std::uint8_t>();
    if (byte > 0) kind = static_cast<Supply>(byte - 1);
    return byte <= SUPPLY_WORDS.size();
  }
};

// Rounded up: what still runs never reads as done.
struct Reload {
  static constexpr double STEP_S = 0.05, EXACT = 0.001;  // EXACT keeps two whole steps from becoming three

  void write(engine::ByteWriter& out, double seconds) const {
    out.put<std::uint8_t>(static_cast<std::uint8_t>(engine::clamp(std::ceil(seconds / STEP_S - EXACT), 0.0, 255.0)));
  }
  bool read(engine::ByteReader& in, double& seconds) const {
    seconds = in.take<std::uint8_t>() * STEP_S;
    return true;
  }
};
struct Reloads {
  void write(engine::ByteWriter& out, const std::array<double, 4>& slots) const {
    for (const double seconds : slots) Reload().write(out, seconds);
  }
  bool read(engine::ByteReader& in, std::array<double, 4>& slots) const {
    for (double& seconds : slots) Reload().read(in, seconds);
    return true;
  }
};

// Rounded down: a fight never seems longer ago than it is.
struct CombatTimer {
  static constexpr double STEP_S = 0.25;

  void write(engine::ByteWriter& out, double seconds) const {
    out.put<std::uint8_t>(static_cast<std::uint8_t>(engine::clamp(seconds / STEP_S, 0.0, 255.0)));
  }
  bool read(engine::ByteReader& in, double& seconds) const {
    seconds = in.take<std::uint8_t>() * STEP_S;
    return true;
  }
};

constexpr engine::Scaled<std::uint8_t> WHOLE_HP{1.0};

// Always as long as the largest crew, so that every record has the same length.
struct CrewHp {
  using Crew = engine::FixedList<double, 10>;

  void write(engine::ByteWriter& out, const Crew& crew) const {
    out.put<std::uint8_t>(static_cast<std::uint8_t>(crew.size()));
    for (std::size_t i = 0; i < Crew::room(); ++i) WHOLE_HP.write(out, i < crew.size() ? crew[i] : 0.0);
  }
  bool read(engine::ByteReader& in, Crew& crew) const {
    const auto size = in.take<std::uint8_t>();
    for (std::size_t i = 0; i < Crew::room(); ++i) {
      double hp = 0.0;
      WHOLE_HP.read(in, hp);
      if (i < size) crew.push_back(hp);
    }
    return size <= Crew::room();
  }
};

constexpr auto OWN_SPOT = engine::Group([](auto& io, auto& pos) {
  io("x", pos.x, OwnPlace());
  io("z", pos.y, OwnPlace());
});
constexpr auto DRIFT = engine::Group([](auto& io, auto& drift) {
  io("x", drift.x, HUNDREDTHS);
  io("z", drift.y, HUNDREDTHS);
});

}  // namespace

constexpr void fields(auto& io, engine::Either<OwnShip> auto& ship) {
  io("pos", ship.pos, OWN_SPOT);
  io("yaw", ship.yaw, Yaw());
  io("speed", ship.speed, HUNDREDTHS);
  io("drift", ship.drift, DRIFT);
  io("supplies", ship.supplies, Supplies());
  io("use_kind", ship.use_kind, UseKind());
  io("use_t", ship.use_t, engine::Scaled<std::uint16_t>{100.0});
  io("loot_progress", ship.loot_progress, SHARE);
  io("port_reload", ship.port_reload, Reloads());
  io("starboard_reload", ship.starboard_reload, Reloads());
  io("harpoon_reload", ship.harpoon_reload, Reloads());
  io("harpoon_shot_timer", ship.harpoon_shot_timer, Reload());
  io("combat_timer", ship.combat_timer, CombatTimer());
  io("captain_hp", ship.captain_hp, WHOLE_HP);
  io("crew_hp", ship.crew_hp, CrewHp());
  io("eliminations", ship.eliminations, engine::U8);
  io("items_collected", ship.items_collected, engine::U16);
}

namespace {

struct Part {
  std::size_t offset, length;
};
constexpr Part POSE{0, 14};
constexpr std::array<Part, 10> GROUPS{{
    {14, 2},   // supplies
    {16, 3},   // the supply in use
    {19, 1},   // looting
    {20, 8},   // cannons
    {28, 5},   // harpoons
    {33, 1},   // combat timer
    {34, 1},   // captain
    {35, 11},  // crew
    {46, 1},   // eliminations
    {47, 2},   // items
}};
constexpr unsigned RELOADS = 1 << 3 | 1 << 4;  // groups

auto part_of(auto& record, const Part& part) { return std::span(record).subspan(part.offset, part.length); }

}  // namespace

OwnRecord q_own_ship(const OwnShip& ship) {
  OwnRecord record{};
  engine::ByteWriter out(record);
  engine::FieldWriter io(out);
  fields(io, ship);
  return record;
}

std::optional<OwnShip> dq_own_ship(const OwnRecord& record) {
  OwnShip ship;
  engine::ByteReader in(record);
  engine::FieldReader io(in);
  fields(io, ship);
  return io.failed().empty() ? std::optional(ship) : std::nullopt;
}

void write_own_changes(engine::ByteWriter& out, const OwnRecord& now, OwnRecord& held, bool watching) {
  unsigned changed = 0;
  for (std::size_t i = 0; i < GROUPS.size(); ++i) {
    if (!std::ranges::equal(part_of(now, GROUPS[i]), part_of(held, GROUPS[i]))) changed |= 1u << i;
  }
  if (watching) changed &= ~RELOADS;
  const auto send = [&](const Part& part) {
    out.put(part_of(now, part));
    std::ranges::copy(part_of(now, part), part_of(held, part).begin());
  };
  send(POSE);
  out.put<std::uint16_t>(static_cast<std::uint16_t>(changed));
  for (std::size_t i = 0; i < GROUPS.size(); ++i) {
    if (changed & 1u << i) send(GROUPS[i]);
  }
}

void read_own_changes(engine::ByteReader& in, OwnRecord& held) {
  const auto receive = [&](const Part& part) { std::ranges::copy(in.take(part.length), part_of(held, part).begin()); };
  receive(POSE);
  const auto changed = in.take<std::uint16_t>();
  for (std::size_t i = 0; i < GROUPS.size(); ++i) {
    if (changed & 1u << i) receive(GROUPS[i]);
  }
}

void describe_own_ship(engine::FieldForm& form) { form.add_fields(OwnShip()); }

}  // namespace kav::wire
