#include "game/loot/loot_store.h"

#include <gtest/gtest.h>

#include "engine/random.h"

namespace kav {
namespace {

using engine::Vec2;

std::vector<int> sorted(std::vector<int> ids) {
  std::sort(ids.begin(), ids.end());
  return ids;
}

// Loot comes, goes and moves at random, on the map and beyond it; the store must know what a plain list knows.
TEST(LootStore, KnowsWhatIsThereAndWhatIsNear) {
  engine::Random rng(5);
  const auto place = [&] { return Vec2(rng.real(-700.0, 700.0), rng.real(-700.0, 700.0)); };
  LootStore store(500.0);
  std::vector<LootEntity> live;
  for (int round = 0; round < 3000; ++round) {
    const std::size_t any = live.empty() ? 0 : rng.bits() % live.size();
    if (live.empty() || rng.chance(0.4)) {
      LootEntity entity;
      entity.kind = static_cast<LootKind>(rng.whole(0, 2));
      entity.pos = engine::on_sea(place(), 3.0);
      live.push_back(store.add(entity));
    } else if (rng.chance(0.5)) {
      live[any].pos = engine::on_sea(rng.chance(0.5) ? place() : live[any].pos2() + Vec2(1.0f), 3.0);
      store.move(*store.find(live[any].id), live[any].pos2());
    } else {
      EXPECT_EQ(store.remove(live[any].id).id, live[any].id);
      EXPECT_EQ(store.find(live[any].id), nullptr);
      live.erase(live.begin() + static_cast<std::ptrdiff_t>(any));
    }

    const Vec2 center = place();
    const double r = rng.real(0.0, 600.0);
    std::vector<int> dynamic, near_caches, near_dynamic, found_caches, found_dynamic;
    ASSERT_EQ(store.all().size(), live.size());
    for (std::size_t i = 0; i < live.size(); ++i) {
      const LootEntity& entity = live[i];
      ASSERT_EQ(store.all()[i].id, entity.id);
      ASSERT_EQ(store.find(entity.id)->pos, entity.pos);
      const bool is_cache = entity.kind == LootKind::CACHE;
      if (!is_cache) dynamic.push_back(entity.id);
      if (engine::distance(entity.pos2(), center) <= r) (is_cache ? near_caches : near_dynamic).push_back(entity.id);
    }
    store.caches_near(center, r, found_caches);
    store.dynamic_near(center, r, found_dynamic);
    ASSERT_EQ(store.dynamic_ids(), dynamic);
    ASSERT_EQ(sorted(found_caches), near_caches);
    ASSERT_EQ(sorted(found_dynamic), near_dynamic);
  }
}

TEST(LootStore, KnowsNoOtherIds) {
  LootStore store(500.0);
  store.add({});
  for (const int id : {-1, 0, 2, 1 << 30}) EXPECT_EQ(store.find(id), nullptr) << id;
}

TEST(LootStore, NothingIsNearAPlaceThatIsNotFinite) {
  LootStore store(500.0);
  store.add({});
  std::vector<int> found;
  for (const float x : {std::nanf(""), std::numeric_limits<float>::infinity()}) {
    store.caches_near({x, 0.0f}, engine::INF, found);
    store.caches_near({0.0f, 0.0f}, std::nan(""), found);
  }
  EXPECT_TRUE(found.empty());
  store.caches_near({0.0f, 0.0f}, engine::INF, found);
  EXPECT_EQ(found, std::vector<int>{1});
}

}  // namespace
}  // namespace kav
