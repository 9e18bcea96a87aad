#include "game/loot/kav_loot.h"

#include <gtest/gtest.h>

#include "engine/log.h"
#include "tests/game/naval/sea.h"

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;

WorldMap open_sea(std::vector<Vec2> caches = {}) {
  WorldMap map;
  for (const Vec2& pos : caches) {
    const int index = static_cast<int>(map.anchors.size());
    map.anchors.push_back({.pos = engine::on_sea(pos), .island = 7, .index = index});
  }
  return map;
}

// Three ships far from each other, the first the player's. The harbour brings no loot of its own.
struct LootedSea : Sea {
  explicit LootedSea(WorldMap map = open_sea(), Mode mode = Mode::HARBOR, Role role = Role::LOCAL)
      : Sea(mode, 3, World(std::move(map)), role) {
    events.entity_spawned.connect([this](const LootEntity& entity) { spawned.push_back(entity); });
    events.entity_looted.connect([this](const LootEntity& entity, Ship* ship) {
      looted.push_back(entity);
      taker = ship;
    });
    events.loot_progress.connect([this](Ship&, double t) { progress.push_back(t); });
    events.supply_full.connect([this](const LootEntity&, Ship&) { ++full_notices; });
    for (int i = 0; i < 3; ++i) ship(i).teleport({-300.0f * static_cast<float>(i + 1), 600.0f}, 0.0);
  }

  Ship& ship(int id) { return sim.ships()[static_cast<std::size_t>(id)]; }
  void tick(double dt) {  // nothing but the loot
    sim.pass_time(dt);
    loot.tick(dt);
  }
  void run(double seconds) {
    for (int i = 0; i < std::lround(seconds / STEP); ++i) tick(STEP);
  }
  void drop(const Vec2& pos, std::vector<ItemRecord> items, const Ship* dropper = nullptr) {
    loot.spawn_drops(pos, items, dropper);
  }

  std::vector<LootEntity> spawned, looted;
  std::vector<double> progress;
  Ship* taker = nullptr;
  int full_notices = 0;
};

const ItemRecord SPYGLASS = Items::make(ItemType::SPYGLASS, 0, 2);
const ItemRecord KIT = Items::make(ItemType::REPAIR_SMALL, 0, 1);

void fill_with_kits(Ship& ship) { Rules::add_supply(ship.state, Supply::REPAIR_SMALL, 99); }

// --- what there is ------------------------------------------------------------------------------------

TEST(Loot, CachesAreRolledFirstAndAlikeOnAReplica) {
  for (const Role role : {Role::LOCAL, Role::REPLICA}) {
    LootedSea sea(open_sea({{100.0f, 0.0f}, {0.0f, 100.0f}}), Mode::QUICK, role);
    engine::Random rng(sea.setup.seed + MODULE_SEEDS.loot);
    ASSERT_EQ(sea.loot.cache_count(), 2);
    for (int id = 1; id <= 2; ++id) {
      const LootEntity& cache = *sea.loot.entity(id);
      EXPECT_EQ(cache.items, Rules::roll_cache(CacheKind::CHEST, LootTable::SMALL, rng));
      EXPECT_EQ(cache.anchor_index, id - 1);
    }
    EXPECT_EQ(sea.loot.entities().size(), role == Role::REPLICA ? 2u : 10u);
  }
}

TEST(Loot, EachPhaseBringsCratesIntoItsNextCircle) {
  for (const auto& [mode, crates] : {std::pair{Mode::BR, 44u}, {Mode::QUICK, 20u}}) {
    LootedSea sea(generate_map(mode, engine::Random(9)), mode);
    const double map_radius = sea.world.radius();
    for (Ship& ship : sea.sim.ships()) ship.locked = true;  // they take nothing
    std::size_t seen = 0;
    sea.events.phase_changed.connect([&](const Storm& storm) {
      for (; seen < sea.spawned.size(); ++seen) {
        const double from_center = engine::distance(sea.spawned[seen].pos2(), storm.next_center());
        EXPECT_LE(from_center, std::max(40.0, 0.8 * storm.next_radius()) + 1e-3);
      }
    });
    sea.storm.start();
    sea.storm.tick(1e6);
    EXPECT_EQ(sea.loot.entities().size() - static_cast<std::size_t>(sea.loot.cache_count()), crates);

    // An hour later they still drift in open water.
    for (int i = 0; i < 3600; ++i) sea.tick(1.0);
    std::vector<int> afloat;
    sea.loot.dynamic_near({0.0f, 0.0f}, 2.0 * map_radius, afloat);
    EXPECT_EQ(afloat.size(), crates);
    for (const int id : afloat) {
      const Vec2 pos = sea.loot.entity(id)->pos2();
      EXPECT_LE(engine::distance(pos, Vec2(0.0f)), 0.95 * map_radius + 1.0);
      EXPECT_LT(engine::distance(sea.world.collide_circle(pos, 6.0), Vec2(0.0f)), 0.01);
    }
  }
}

TEST(Loot, DropsLieInASpiral) {
  LootedSea sea;
  sea.drop({10.0f, 20.0f}, {SPYGLASS, KIT, SPYGLASS});
  ASSERT_EQ(sea.spawned.size(), 3u);
  const double distances[] = {6.97, 9.14, 10.64};
  double angle = 0.0;
  for (std::size_t i = 0; i < 3; ++i) {
    const LootEntity& barrel = sea.spawned[i];
    const Vec2 offset = barrel.pos2() - Vec2(10.0f, 20.0f);
    EXPECT_EQ(barrel.id, static_cast<int>(i) + 1);
    EXPECT_EQ(barrel.supply, i == 1);
    EXPECT_NEAR(engine::distance(offset, Vec2(0.0f)), distances[i], 0.005);
    const double next = engine::exact::atan2(offset.y, offset.x);
    if (i > 0) {
      EXPECT_NEAR(engine::wrap_angle(next - angle - 2.39996), 0.0, 1e-5);
    }
    angle = next;
  }
}

TEST(Loot, NothingLiesAtAPlaceThatIsNotFinite) {
  LootedSea sea;
  const Vec2 nowhere(std::nanf(""), 0.0f);
  sea.drop(nowhere, {KIT});
  sea.loot.spawn_crate_at(nowhere);
  EXPECT_TRUE(sea.loot.entities().empty());
  sea.drop({0.0f, 0.0f}, {KIT});
  sea.ship(0).teleport(nowhere, 0.0);
  sea.run(0.1);
  EXPECT_EQ(sea.loot.entities().size(), 1u);
}

TEST(Loot, AServerKeepsItsIdsWithinSixteenBits) {
  int lines = 0;
  engine::set_log_sink([&](engine::LogTo, std::string_view) { ++lines; });
  LootedSea sea(open_sea(), Mode::HARBOR, Role::SERVER);
  for (int i = 0; i < 700; ++i) {
    sea.drop({0.0f, 0.0f}, std::vector<ItemRecord>(100, KIT));
    sea.run(STEP);
    sea.tick(90.0);
  }
  engine::set_log_sink({});
  EXPECT_EQ(sea.spawned.back().id, 65534);
  EXPECT_EQ(lines, 1);
}

// --- barrels and crates ----------------------------------------------------------------------------------

TEST(Loot, ABarrelGoesAfterNinetySeconds) {
  LootedSea sea;
  sea.drop({0.0f, 0.0f}, {KIT});
  sea.run(89.9);
  EXPECT_NE(sea.loot.entity(1), nullptr);
  sea.run(0.2);
  EXPECT_EQ(sea.loot.entity(1), nullptr);
  EXPECT_TRUE(sea.looted.empty());
}

TEST(Loot, ADropperMustWaitAndHaveBeenAway) {
  struct Case {
    double away_at, back_at;  // seconds after the drop; 0: it stays
    double taken_at;          // 0: never
  };
  for (const Case& c : {Case{0.0, 0.0, 0.0}, Case{2.0, 5.0, 10.0}, Case{20.0, 25.0, 25.0}}) {
    LootedSea sea;
    Ship& dropper = sea.ship(1);
    dropper.teleport({0.0f, 0.0f}, 0.0);
    sea.drop({0.0f, 0.0f}, {SPYGLASS}, &dropper);
    double taken_at = 0.0;
    for (int step = 0; step < 40.0 / STEP; ++step) {
      const double t = step * STEP;
      const bool away = c.away_at > 0.0 && t >= c.away_at && t < c.back_at;
      dropper.teleport({away ? 50.0f : 0.0f, 0.0f}, 0.0);
      sea.run(STEP);
      if (taken_at == 0.0 && !sea.looted.empty()) taken_at = t;
    }
    EXPECT_NEAR(taken_at, c.taken_at, 2.0 * STEP) << c.away_at;
  }

  LootedSea sea;  // anybody else may have it at once
  sea.drop({0.0f, 0.0f}, {SPYGLASS}, &sea.ship(1));
  sea.ship(2).teleport({0.0f, 0.0f}, 0.0);
  sea.run(STEP);
  EXPECT_EQ(sea.taker, &sea.ship(2));
}

TEST(Loot, TheFirstOfTheShipsThatTouchACrateTakesIt) {
  LootedSea sea;
  Ship &first = sea.ship(1), &second = sea.ship(2);
  const auto put_both = [&](float z) {
    first.teleport({0.0f, z}, 0.0);
    second.teleport({0.0f, z}, 0.0);
    sea.run(STEP);
  };
  put_both(0.0f);
  const double bow = first.keel_circles()[0].y + first.radius();
  sea.loot.spawn_crate_at({0.0f, static_cast<float>(bow + LOOT.pickup_radius + 0.1)});
  put_both(0.0f);
  first.locked = second.locked = true;
  put_both(0.2f);
  EXPECT_TRUE(sea.looted.empty());
  first.locked = second.locked = false;
  put_both(0.2f);
  ASSERT_EQ(sea.looted.size(), 1u);
  EXPECT_EQ(sea.taker, &first);
}

TEST(Loot, WhatAShipCannotUseGoesBackIntoTheWater) {
  std::vector<Vec2> caches;
  for (int i = 0; i < 12; ++i) caches.emplace_back(i, -20.0f);
  LootedSea sea(open_sea(caches));
  Ship& ship = sea.ship(0);
  for (const Supply kind : {Supply::SHIELD_SMALL, Supply::SHIELD_BIG, Supply::REPAIR_SMALL, Supply::REPAIR_BIG}) {
    Rules::add_supply(ship.state, kind, 99);
  }
  ship.state.spyglass = ship.state.plating = ship.state.crew_armor = ship.state.captain_armor = 4;
  ship.teleport({0.0f, 0.0f}, 0.0);
  int left = 0, refused = 0;
  sea.events.looted.connect([&](const Looted& news) {
    for (const LootResult& result : news.results) {
      left += result.left_behind;
      refused += static_cast<int>(result.dropped.size());
    }
  });
  sea.spawned.clear();
  sea.run(2.5);
  EXPECT_GT(left, 0);
  EXPECT_GT(refused, 0);
  EXPECT_EQ(sea.spawned.size(), static_cast<std::size_t>(left + refused));
  for (const LootEntity& barrel : sea.spawned) {
    EXPECT_TRUE(barrel.ignores(ship.id()));
    // A supply stays where its cache lay, the rest goes over board.
    EXPECT_EQ(barrel.thrown_from.y, barrel.supply ? -20.0f : 0.0f);
  }
}

TEST(Loot, AFullShipIsToldNowAndThen) {
  LootedSea sea;
  Ship& player = sea.ship(0);
  fill_with_kits(player);
  player.teleport({0.0f, 0.0f}, 0.0);
  sea.drop({0.0f, 0.0f}, {KIT});
  sea.run(5.9);
  EXPECT_EQ(sea.full_notices, 1);
  sea.run(0.2);
  EXPECT_EQ(sea.full_notices, 2);
  player.state.supplies = {};
  sea.run(STEP);
  EXPECT_EQ(sea.looted.size(), 1u);
}

// --- caches ------------------------------------------------------------------------------------------------

TEST(Loot, AShipLootsTheCachesThatItLiesBeside) {
  struct Case {
    float distance;
    double speed;
    bool locked, looted;
  };
  for (const Case& c : {Case{55.0f, 0.0, false, true},
                        {55.1f, 0.0, false, false},
                        {0.0f, 3.99, false, true},
                        {0.0f, 4.0, false, false},
                        {0.0f, -4.0, false, false},
                        {0.0f, 0.0, true, false}}) {
    LootedSea sea(open_sea({{0.0f, 0.0f}}));
    Ship& ship = sea.ship(1);
    ship.teleport({c.distance, 0.0f}, 0.0);
    ship.speed = c.speed;
    ship.locked = c.locked;
    sea.run(2.5 - STEP);
    EXPECT_TRUE(sea.looted.empty());
    EXPECT_NEAR(sea.loot.progress_of(ship), c.looted ? 1.0 - STEP / 2.5 : 0.0, 1e-9);
    sea.run(STEP);
    EXPECT_EQ(sea.looted.size(), c.looted ? 1u : 0u) << c.distance << " m, " << c.speed << " m/s";
    EXPECT_EQ(sea.loot.entity(1) == nullptr, c.looted);
  }
}

TEST(Loot, CachesWithinReachAreLootedTogether) {
  LootedSea sea(open_sea({{40.0f, 0.0f}, {-40.0f, 0.0f}, {0.0f, 90.0f}}));
  int gifts = 0;
  std::size_t items = 0;
  sea.events.looted.connect([&](const Looted& news) {
    ++gifts;
    items = news.items.size();
    EXPECT_EQ(news.source, Source::CACHE);
  });
  Ship &ship = sea.ship(1), &late = sea.ship(2);
  ship.teleport({0.0f, 0.0f}, 0.0);
  sea.run(1.0);
  late.teleport({0.0f, 0.0f}, 0.0);
  sea.run(1.5);
  EXPECT_EQ(gifts, 1);
  ASSERT_EQ(sea.looted.size(), 2u);
  EXPECT_EQ(items, sea.looted[0].items.size() + sea.looted[1].items.size());
  EXPECT_EQ(std::count(sea.progress.begin(), sea.progress.end(), 1.0), 1);
  EXPECT_EQ(sea.loot.progress_of(late), 0.0);
  EXPECT_EQ(sea.loot.progress_of(ship), 0.0) << "the next cache takes its time again";
  EXPECT_EQ(sea.progress.back(), 0.0);  // the late one is told that there is nothing left
}

TEST(Loot, AnInterruptedLootingStartsAgain) {
  LootedSea sea(open_sea({{0.0f, 0.0f}}));
  Ship& ship = sea.ship(1);
  ship.teleport({0.0f, 0.0f}, 0.0);
  sea.run(2.4);
  ship.speed = 5.0;
  sea.run(STEP);
  EXPECT_EQ(sea.progress.back(), 0.0);
  ship.speed = 0.0;
  sea.run(2.4);
  EXPECT_TRUE(sea.looted.empty());
  sea.run(0.1);
  EXPECT_EQ(sea.looted.size(), 1u);
}

}  // namespace
}  // namespace kav
