/*
 * Chooses each island's cover and colours from its index and the props seed. What should differ
 * between neighbours goes by turn, and the rest is drawn at random.
 */
#include "game/world/show/island_style.h"

namespace kav {
namespace {

using Cover = IslandStyle::Cover;

// Islands that follow each other get different ones, and all come equally often.
template <class T, std::size_t N>
T pick(const std::array<T, N>& choices, int turn) {
  // The turn must not be negative, or the cast would break the cycle.
  return choices[static_cast<std::size_t>(turn) % N];
}

Cover cover_of(const IslandInfo& island, int turn) {
  if (island.kind != IslandKind::PALM) return Cover::BARE;
  if (island.large) return pick(std::array{Cover::JUNGLE, Cover::BLOSSOMS}, turn);
  return pick(std::array{Cover::JUNGLE, Cover::GROVE, Cover::BLOSSOMS, Cover::JUNGLE, Cover::OLD_TREE}, turn);
}

}  // namespace

IslandStyle style_of(const World& world, const IslandInfo& island) {
  engine::Random random = engine::Random(world.props_seed()).fork(~island.index);
  // Choices by turn repeat after 2, 3, 5 or 6, all of which divide 30, so these starts reach each
  // combination.
  const int turn = island.index + static_cast<int>(world.props_seed() % 30);
  IslandStyle style;
  style.cover = cover_of(island, turn);
  style.stone = pick(std::array{0.5, 0.0, 1.0}, turn);
  style.yellow = random.real(-0.5, 0.5);
  style.blossoms = pick(std::array{0.05, 0.5, 1.0}, random.whole(0, 2));
  if (style.cover != Cover::BLOSSOMS) style.blossoms = 0.0;
  // Changes after each round of three stones: turns 0 to 2 have boulders, 3 to 5 stacks.
  style.stacks = pick(std::array{false, true}, turn / 3);
  return style;
}

}  // namespace kav
