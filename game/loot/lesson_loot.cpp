#include "game/loot/lesson_loot.h"

#include "engine/exact.h"
#include "game/naval/kav_ship.h"

namespace kav {

using engine::Vec2;

namespace {

constexpr double AHEAD_M = 120.0;
constexpr double FROM_ISLAND_M = 30.0;
constexpr double MAP_SHARE = 0.9;  // of its radius, within which all of it lies

// Before something is laid out on a way, the water there is looked at in steps.
constexpr double WAY_FROM_M = 30.0, WAY_TO_M = AHEAD_M + 25.0, WAY_STEP_M = 15.0;
constexpr double WAY_WIDTH_M = 10.0;
constexpr std::array WAYS_DEG{0.0, -40.0, 40.0, -80.0, 80.0, -120.0, 120.0, 180.0};

constexpr int CLEARING_PUSHES = 6;
constexpr float PUSH_FACTOR = 1.1f;  // or the next island's push may just lead back

CacheItems items_of(LessonPrize prize) {
  const auto item = [](ItemType type, int level = 1) { return Items::make(type, 0, level); };
  switch (prize) {
    case LessonPrize::FIRST_GEAR:
      return {item(ItemType::CANNON), item(ItemType::HARPOON), item(ItemType::CREWMATE), item(ItemType::SPYGLASS),
              item(ItemType::HULL_PLATING, 2)};
    case LessonPrize::CANNON:
      return {item(ItemType::CANNON, 3)};
    case LessonPrize::LEVEL_UP:
      return {item(ItemType::CANNON, 2), item(ItemType::HARPOON, 2)};
    case LessonPrize::CREW:
      return {item(ItemType::CREWMATE), item(ItemType::CREWMATE), item(ItemType::CREW_ARMOR, 2),
              item(ItemType::REVOLVER, 2)};
    case LessonPrize::SUPPLIES:
      return {item(ItemType::SHIELD_SMALL), item(ItemType::SHIELD_SMALL), item(ItemType::REPAIR_SMALL),
              item(ItemType::REPAIR_SMALL)};
  }
  return {};
}

// To starboard of the middle: two that come together lie side by side.
float across(LessonPrize prize) {
  if (prize == LessonPrize::CANNON) return -22.0f;
  return prize == LessonPrize::LEVEL_UP ? 22.0f : 0.0f;
}

}  // namespace

LessonLoot::LessonLoot(Loot& loot, const World& world, Ship& player) : _loot(loot), _world(world), _player(player) {
  for (int id = 1; id <= loot.cache_count(); ++id) {
    LootEntity cache = *loot.entity(id);
    cache.items = {Items::make(ItemType::REPAIR_SMALL, 0, 1)};
    if (id == 1) {
      cache.items = items_of(LessonPrize::FIRST_GEAR);
      cache.only_for = player.id();
      _ids[LessonPrize::FIRST_GEAR] = id;
    }
    loot.put(cache);
  }
}

const LootEntity* LessonLoot::find(LessonPrize prize) const { return _loot.entity(id_of(prize)); }

void LessonLoot::lay_out(LessonPrize prize) {
  if (id_of(prize) > 0) return;
  const Vec2 way = open_way(), to_starboard{-way.y, way.x};
  put(prize, clear_of_islands(_player.pos2() + way * static_cast<float>(AHEAD_M) + to_starboard * across(prize)));
}

void LessonLoot::give(LessonPrize prize) {
  if (id_of(prize) == 0) put(prize, _player.pos2());
  _loot.fetch(id_of(prize), _player);
}

void LessonLoot::put(LessonPrize prize, const Vec2& pos) {
  LootEntity crate;
  crate.kind = LootKind::CRATE;
  crate.pos = engine::on_sea(pos);
  crate.items = items_of(prize);
  crate.only_for = _player.id();
  _ids[prize] = _loot.put(crate);
}

// The way nearest to the bow on which nothing lies between.
Vec2 LessonLoot::open_way() const {
  const Vec2 from = _player.pos2();
  const auto is_free = [&](const Vec2& pos, double r) { return _world.collide_circle(pos, r) == Vec2(0.0f); };
  for (const double turn : WAYS_DEG) {
    const Vec2 way = engine::exact::turned(_player.heading(), engine::radians(turn));
    const Vec2 tip = from + way * static_cast<float>(AHEAD_M);
    bool open = engine::distance(tip, Vec2(0.0f)) <= MAP_SHARE * _world.radius() && is_free(tip, FROM_ISLAND_M);
    for (double m = WAY_FROM_M; open && m <= WAY_TO_M; m += WAY_STEP_M) {
      open = is_free(from + way * static_cast<float>(m), WAY_WIDTH_M);
    }
    if (open) return way;
  }
  return _player.heading();
}

Vec2 LessonLoot::clear_of_islands(Vec2 pos) const {
  for (int i = 0; i < CLEARING_PUSHES; ++i) pos += _world.collide_circle(pos, FROM_ISLAND_M) * PUSH_FACTOR;
  const double away = engine::distance(pos, Vec2(0.0f)), most = MAP_SHARE * _world.radius();
  return away > most ? pos * static_cast<float>(most / away) : pos;
}

}  // namespace kav
