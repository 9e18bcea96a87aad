#include "game/net/events.h"

#include <typeinfo>

#include "game/net/quantise.h"

namespace kav::wire {
namespace {

using engine::Either;
using engine::FLAG;
using engine::one_of;
using engine::U16;
using engine::U8;

// --- kinds of fields that only events have ------------------------------------------------------------------

constexpr engine::Within GEAR{0, 4};
constexpr engine::Within PROJECTILE{0, 1};
constexpr engine::Within LOOT{1, 2};                      // caches are there from the start
constexpr engine::Within PHASE{1, 3}, BATTLE_SIDE{1, 2};  // without their first members, which stand for nothing
constexpr engine::Scaled<std::int8_t> QUARTERS{4.0};      // up to ±32 m
constexpr engine::Scaled<std::uint8_t> ROUNDED{1.0};

struct MaybeSupply {
  void write(engine::ByteWriter& out, std::optional<Supply> kind) const {
    out.put<std::uint8_t>(kind ? static_cast<std::uint8_t>(*kind) : NO_ID);
  }
  bool read(engine::ByteReader& in, std::optional<Supply>& kind) const {
    const auto code = in.take<std::uint8_t>();
    if (code < SUPPLY_WORDS.size()) kind = static_cast<Supply>(code);
    return kind || code == NO_ID;
  }
};

struct Slot {
  void write(engine::ByteWriter& out, SlotKey slot) const {
    out.put<std::uint8_t>(static_cast<std::uint8_t>(slot.kind));
    out.put<std::uint8_t>(static_cast<std::uint8_t>(slot.index));
  }
  bool read(engine::ByteReader& in, SlotKey& slot) const {
    slot.kind = static_cast<SlotKind>(in.take<std::uint8_t>());
    slot.index = in.take<std::uint8_t>();
    return slot == SlotKey{} || !to_text(slot).empty();
  }
};
constexpr Slot SLOT;
struct WeaponSlot : Slot {  // a cannon's or a launcher's
  bool read(engine::ByteReader& in, SlotKey& slot) const {
    return Slot::read(in, slot) && slot.kind >= SlotKind::PORT && slot.kind <= SlotKind::HARPOON;
  }
};

constexpr auto ITEM = engine::Group([](auto& io, auto& item) {
  io("type", item.type, one_of(ITEM_TYPE_WORDS));
  io("level", item.level, LEVEL);
  io("arms", item.arms, GEAR);
});

constexpr auto LOOT_RESULT = engine::Group([](auto& io, auto& result) {
  io("item", result.item, ITEM);
  io("action", result.action, one_of(ITEM_ACTION_WORDS));
  io("why", result.why, one_of(ITEM_WHY_WORDS));
  io("slot", result.slot, SLOT);
  io("applied", result.applied, FLAG);
  io("left_behind", result.left_behind, FLAG);
  io("leveled_up", result.leveled_up, FLAG);
  io("is_new", result.is_new, FLAG);
  io("level", result.level, LEVEL);
  io("old_level", result.old_level, GEAR);
  io("result_level", result.result_level, GEAR);
  io("count", result.count, U8);
  io("room", result.room, U8);
  io("mixed", result.mixed, FLAG);
  io.leave_out(result.dropped);  // that is told when it drifts
});

constexpr auto FIGHTERS = engine::ListOf(engine::Group([](auto& io, auto& fighter) {
  io("who", fighter.who, SHIP);  // the captain is −1 as well
  io("hp", fighter.hp, ROUNDED);
  io("hp_max", fighter.hp_max, ROUNDED);
  io("weapon", fighter.weapon, one_of(WEAPON_WORDS));
  io("armor", fighter.armor, GEAR);
}));

constexpr auto HITS = engine::ListOf(engine::Group([](auto& io, auto& hit) {
  constexpr engine::Within FIGHTER{0, 10};
  io("side", hit.side, BATTLE_SIDE);
  io("from", hit.from, FIGHTER);
  io("to", hit.to, FIGHTER);
  io("dmg", hit.dmg, ROUNDED);
  io("hit", hit.hit, FLAG);
  io("killed", hit.killed, FLAG);
}));

constexpr auto IN_AIR = engine::Group([](auto& io, auto& pos) {
  io("x", pos.x, PLACE);
  io("y", pos.y, HUNDREDTHS);
  io("z", pos.z, PLACE);
});
constexpr auto VELOCITY = engine::Group([](auto& io, auto& vel) {
  io("x", vel.x, HUNDREDTHS);
  io("y", vel.y, HUNDREDTHS);
  io("z", vel.z, HUNDREDTHS);
});
constexpr auto ON_HULL = engine::Group([](auto& io, auto& pos) {
  io("x", pos.x, QUARTERS);
  io("y", pos.y, QUARTERS);
  io("z", pos.z, QUARTERS);
});
constexpr auto BESIDE = engine::Group([](auto& io, auto& offset) {
  io("x", offset.x, QUARTERS);
  io("z", offset.y, QUARTERS);
});

constexpr auto SUPPLY_USE = engine::Group([](auto& io, auto& use) {
  io("kind", use.kind, SUPPLY);
  io("phase", use.phase, PHASE);
  io("bar", use.bar, one_of(BAR_WORDS));
  io("gain", use.gain, TENTHS);
  io("old", use.old_value, TENTHS);
  io("new", use.new_value, TENTHS);
});

constexpr auto LEVEL_CHANGE = engine::Group([](auto& io, auto& change) {
  io("slot", change.slot, SLOT);
  io("old", change.old_level, GEAR);
  io("new", change.new_level, GEAR);
});

}  // namespace

// --- the events ---------------------------------------------------------------------------------------------

constexpr void fields(auto& io, Either<Shot> auto& shot) {
  io("ship", shot.ship, SHIP);
  io("slot", shot.slot, WeaponSlot());
  io("pos", shot.pos, IN_AIR);
  io("vel", shot.vel, VELOCITY);
  io("kind", shot.kind, PROJECTILE);
  io("level", shot.level, LEVEL);
  io("projectile", shot.projectile, U16);
}
constexpr void fields(auto& io, Either<Broadside> auto& broadside) {
  io("ship", broadside.ship, SHIP);
  io("side", broadside.side, one_of(SIDE_WORDS));
  io("shots", broadside.shots, U8);
}
constexpr void fields(auto& io, Either<Hit> auto& hit) {
  io("target", hit.target, SHIP);
  io("attacker", hit.attacker, SHIP);
  io("damage", hit.damage, TENTHS);
  io("shield", hit.shield, TENTHS);
  io("hull", hit.hull, TENTHS);
  io("pos", hit.pos, IN_AIR);
  io("projectile", hit.projectile, U16);
}
constexpr void fields(auto& io, Either<ShieldBroke> auto& event) { io("ship", event.ship, SHIP); }
constexpr void fields(auto& io, Either<SupplyUsed> auto& event) {
  io("ship", event.ship, SHIP);
  io("use", event.use, SUPPLY_USE);
}
constexpr void fields(auto& io, Either<SupplyRefused> auto& event) {
  io("ship", event.ship, SHIP);
  io("kind", event.kind, MaybeSupply());
  io("why", event.why, one_of(REFUSAL_WORDS));
  io("action", event.action, one_of(SUPPLY_ACTION_WORDS));
}
constexpr void fields(auto& io, Either<Harpooned> auto& event) {
  io("victim", event.victim, SHIP);
  io("attacker", event.attacker, SHIP);
  io("level", event.level, LEVEL);
  io("launcher", event.launcher, LAUNCHER);
  io("length", event.length, TENTHS);
  io("hit", event.hit_local, ON_HULL);
}
constexpr void fields(auto& io, Either<LineCut> auto& event) {
  io("victim", event.victim, SHIP);
  io("attacker", event.attacker, SHIP);
}
constexpr void fields(auto& io, Either<HarpoonMissed> auto& event) { io("ship", event.ship, SHIP); }
constexpr void fields(auto& io, Either<ReelStall> auto& event) {
  io("attacker", event.attacker, SHIP);
  io("victim", event.victim, SHIP);
  io("seconds", event.seconds, TENTHS);
}
constexpr void fields(auto& io, Either<BoardingStarted> auto& event) {
  io("attacker", event.attacker, SHIP);
  io("defender", event.defender, SHIP);
}
constexpr void fields(auto& io, Either<BattleStarted> auto& event) {
  io("attacker", event.attacker, SHIP);
  io("defender", event.defender, SHIP);
  io("timed", event.timed, FLAG);
  io("attackers", event.attackers, FIGHTERS);
  io("defenders", event.defenders, FIGHTERS);
}
constexpr void fields(auto& io, Either<BattleRound> auto& event) {
  io("attacker", event.attacker, SHIP);
  io("defender", event.defender, SHIP);
  io("round", event.round, U8);
  io("hits", event.hits, HITS);
}
constexpr void fields(auto& io, Either<BattleFinished> auto& event) {
  io("winner", event.winner, SHIP);
  io("loser", event.loser, SHIP);
}
constexpr void fields(auto& io, Either<Elimination> auto& event) {
  io("victim", event.victim, SHIP);
  io("killer", event.killer, SHIP);
  io("how", event.how, one_of(CAUSE_WORDS));
  io("place", event.place, U8);
}
constexpr void fields(auto& io, Either<MatchWon> auto& event) { io("ship", event.ship, SHIP); }
constexpr void fields(auto& io, Either<LeveledUp> auto& event) {
  io("ship", event.ship, SHIP);
  io("level", event.level, LEVEL);
}
constexpr void fields(auto& io, Either<Upgrade> auto& event) {
  io("ship", event.ship, SHIP);
  io("item", event.item, ITEM);
  io("change", event.change, LEVEL_CHANGE);
}
constexpr void fields(auto& io, Either<Looted> auto& event) {
  io("ship", event.ship, SHIP);
  io("source", event.source, one_of(SOURCE_WORDS));
  io("results", event.results, engine::ListOf(LOOT_RESULT));
}
constexpr void fields(auto& io, Either<Impact> auto& event) {
  io("ship", event.ship, SHIP);
  io("other", event.other, SHIP);
  io("speed", event.speed, ROUNDED);
  io("damage", event.damage, TENTHS);
  io("pos", event.pos, SPOT);
}
constexpr void fields(auto& io, Either<EntityAdded> auto& entity) {
  io("id", entity.id, U16);
  io("kind", entity.kind, LOOT);
  io("pos", entity.pos, SPOT);
  io("items", entity.items, engine::ListOf(ITEM));
  io("dropper", entity.dropper, SHIP);
}
constexpr void fields(auto& io, Either<EntityLooted> auto& event) {
  io("id", event.id, U16);
  io("ship", event.ship, SHIP);
}
constexpr void fields(auto& io, Either<EntityMoved> auto& event) {
  io("id", event.id, U16);
  io("pos", event.pos, SPOT);
}
constexpr void fields(auto& io, Either<EntityGone> auto& event) { io("id", event.id, U16); }
constexpr void fields(auto& io, Either<CacheLooted> auto& event) { io("id", event.id, U16); }
constexpr void fields(auto& io, Either<StormWay> auto& event) { io("way", event.way, engine::ListOf(SPOT)); }
constexpr void fields(auto& io, Either<LobbyHit> auto& event) {
  io("target", event.target, SHIP);
  io("attacker", event.attacker, SHIP);
  io("offset", event.offset, BESIDE);
}
constexpr void fields(auto& io, Either<LootedCaches> auto& event) { io("bits", event.bits, engine::ListOf(U8)); }
constexpr void fields(auto& io, Either<SupplyFull> auto& event) {
  io("ship", event.ship, SHIP);
  io("kind", event.kind, SUPPLY);
}
constexpr auto ELIMINATIONS = engine::ListOf(engine::Group([](auto& io, auto& event) { fields(io, event); }));
constexpr void fields(auto& io, Either<LostBefore> auto& event) { io("ships", event.ships, ELIMINATIONS); }
constexpr void fields(auto& io, Either<CrewLost> auto& event) {
  io("ship", event.ship, SHIP);
  io("left", event.left, U8);
}

// --- by number ------------------------------------------------------------------------------------------------

namespace {

constexpr std::size_t TYPES = std::variant_size_v<Event>;

template <std::size_t TYPE>
std::optional<Event> read_as(engine::ByteReader& in, std::string_view& wrong) {
  std::variant_alternative_t<TYPE, Event> event;
  engine::FieldReader io(in);
  fields(io, event);
  wrong = io.failed();
  return wrong.empty() ? std::optional<Event>(std::move(event)) : std::nullopt;
}

template <std::size_t... TYPE>
constexpr auto readers(std::index_sequence<TYPE...>) {
  return std::array{&read_as<TYPE>...};
}
constexpr auto READERS = readers(std::make_index_sequence<TYPES>());

}  // namespace

void write_event(engine::ByteWriter& out, const Event& event) {
  out.put<std::uint8_t>(static_cast<std::uint8_t>(event.index() + 1));
  engine::FieldWriter io(out);
  std::visit([&](const auto& what) { fields(io, what); }, event);
}

std::optional<Event> read_event(std::size_t type, engine::ByteReader& in, std::string_view& wrong) {
  if (type >= 1 && type <= TYPES) return READERS[type - 1](in, wrong);
  wrong = "type";
  return std::nullopt;
}

void describe_events(engine::FieldForm& form) {
  const auto describe_all = [&]<std::size_t... TYPE>(std::index_sequence<TYPE...>) {
    const auto describe = [&](const auto& event) {
      form.add(typeid(event).name());  // many have the same fields
      form.add_fields(event);
    };
    (describe(std::variant_alternative_t<TYPE, Event>()), ...);
  };
  describe_all(std::make_index_sequence<TYPES>());
}

}  // namespace kav::wire
