#include "game/world/map_digest.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(MapDigest, ATextIsFollowedByItsLength) {
  MapHash hash;
  hash.add("abc");
  EXPECT_EQ(hash.value(), 0xFE7F7188);
}

TEST(MapDigest, ACentimetreOrAWordMakesAnotherMap) {
  const WorldMap map = generate_map(Mode::PRACTICE, engine::Random(1));
  using Change = void (*)(WorldMap&);
  const Change changes[] = {
      [](WorldMap& m) { m.mode = Mode::QUICK; },
      [](WorldMap& m) { m.radius += 0.01; },
      [](WorldMap& m) { m.islands.pop_back(); },
      [](WorldMap& m) { m.islands.back().pos.x += 0.011f; },
      [](WorldMap& m) { m.islands.back().pos.y += 0.011f; },
      [](WorldMap& m) { m.islands.back().radius += 0.01; },
      [](WorldMap& m) { m.islands.back().large = true; },
      [](WorldMap& m) { m.anchors.pop_back(); },
      [](WorldMap& m) { m.anchors.back().pos.x += 0.011f; },
      [](WorldMap& m) { m.anchors.back().pos.y += 0.011f; },
      [](WorldMap& m) { m.anchors.back().pos.z += 0.011f; },
      [](WorldMap& m) { m.anchors.back().kind = CacheKind::HUT; },
      [](WorldMap& m) { m.anchors.back().table = LootTable::LARGE; },
  };
  for (const Change& change : changes) {
    WorldMap changed = map;
    change(changed);
    EXPECT_NE(map_digest(changed), map_digest(map)) << "change " << &change - changes;
  }
}

}  // namespace
}  // namespace kav
