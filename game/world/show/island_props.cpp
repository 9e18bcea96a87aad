/*
 * Places palms, rocks, barrels, crates and village huts, and hands them to PropBatches as
 * transforms of shared meshes. For each island a short-lived Props works out positions from the
 * props seed, the island's shape and its style, and drops what the clearings refuse; scatter_props
 * then adds its lists to the batches. furnish_huts goes through the huts that find_huts listed and
 * sets things beside them. Kinds are defined before anything is added to them, and the random
 * draws come in a fixed order, so a world looks the same each time it is built.
 */
#include "game/world/show/island_props.h"

#include <glm/gtc/matrix_transform.hpp>

#include "game/world/show/palm_mesh.h"
#include "game/world/show/rock_mesh.h"

namespace kav {
namespace {

using engine::Mat4;
using engine::PI;
using engine::Random;
using engine::TAU;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using Cover = IslandStyle::Cover;
using Thing = PropBatches::Thing;

constexpr double CLOSEST_PALMS_M = 3.2;
constexpr Range PALM_GROUND_M{0.3, 24.0};
// Subtracted from the beach's distance, so the negative end puts a palm up to 1.5 m on the seaward
// side.
constexpr Range INLAND_M{-1.5, 7.0};  // of the beach
constexpr double GROUP_M = 18.0;
constexpr int TRIES = 12;  // for each palm

Mat4 stand(const Vec2& pos, double height, double yaw) {
  engine::Node3 node;
  node.place(engine::on_sea(pos, height), yaw);
  return node.local;
}

// Palms and rocks of one island.
class Props {
 public:
  Props(const World& world, const IslandInfo& island, const IslandStyle& style, const Clearings& clearings)
      : _island(island),
        _style(style),
        _clearings(clearings),
        _random(Random(world.props_seed()).fork(-1 - island.index)) {
    // The three steps share one random stream, so one more draw in a step moves what the later
    // steps place.
    grow_palms();
    strew_rocks();
    pile_up_crags();
  }

  std::vector<Thing> palms, boulders, stacks;

 private:
  std::size_t count_palms();
  void grow_palms();
  void strew_rocks();
  void pile_up_crags();
  void add_palm(const Vec2& local, double angle);
  void add_rock(const Vec2& local, double radius, double height);

  double in(const Range& range) { return _random.real(range[0], range[1]); }
  bool is_rocky() const { return _island.kind == IslandKind::ROCKY; }
  bool is_sandbar() const { return _island.kind == IslandKind::SANDBAR; }

  // Kept as references: the world's island, the style and the clearings must outlive this object.
  const IslandInfo& _island;
  const IslandStyle& _style;
  const Clearings& _clearings;
  Random _random;
};

std::size_t Props::count_palms() {
  if (is_sandbar()) return static_cast<std::size_t>(_random.whole(1, 2));
  // With an rv of 50, a small island asks for 16 palms, or 48 as a grove.
  const double usual = _island.large ? 0.7 * _island.rv : 6.0 + 0.2 * _island.rv;
  return static_cast<std::size_t>(usual * (_style.cover == Cover::GROVE ? 3.0 : 1.0));
}

// In small groups, most of them along the beach. In a grove they stand all over the island.
void Props::grow_palms() {
  const std::size_t count = count_palms();
  const double inland = is_sandbar() ? 1.0 : _style.cover == Cover::GROVE ? 0.75 : 0.3;
  double group = 0.0;
  // The tries are limited, since clearings, ground and neighbours may refuse most places: for 16
  // palms it gives up after 192 and leaves the island with fewer.
  for (std::size_t tries = TRIES * count; tries > 0 && palms.size() < count; --tries) {
    // A new group starts at about three tries in ten; until then the palms gather round the same
    // bearing.
    if (_random.chance(0.3)) group = _random.real(0.0, TAU);
    // Dividing by rv turns metres along the shore into radians: with an rv of 60 a group spans 18
    // / 60 = 0.3, or 0.15 to either side.
    const double angle = group + _random.real(-0.5, 0.5) * GROUP_M / _island.rv, shore = _island.shore_r(angle);
    const double middle = 0.5 * _random.unit() * shore, beach = _island.beach_u * shore - in(INLAND_M);
    add_palm(polar(angle, _random.chance(inland) ? middle : beach), angle);
  }
}

// Leaning out to sea.
void Props::add_palm(const Vec2& local, double angle) {
  // The yaw turns the mesh's z axis outward, which is the way its trunk bends. All draws come
  // before the tests below, so a refused palm uses up as many as one that is planted.
  const double yaw = PI / 2.0 - angle + _random.real(-0.7, 0.7),
               lean = _random.real(0.0, 0.3) + (is_sandbar() ? 0.25 : 0.0);
  const double size = _random.real(0.85, 1.35), yellow = _random.real(-1.0, 1.0);
  const double ground = _island.height_local(local);
  const Vec2 pos = _island.pos + local;
  const auto is_close = [&](const Thing& other) {
    return engine::distance(engine::flat(Vec3(other.transform[3])), pos) < CLOSEST_PALMS_M;
  };
  // The ground must lie between the two heights, which keeps palms off the wet sand and the high
  // slopes. Distances are taken only to palms of this island, from the last column of their
  // transforms, which holds the position.
  if (ground < PALM_GROUND_M[0] || ground > PALM_GROUND_M[1] || !_clearings.allow(_island, pos, 0.5) ||
      std::ranges::any_of(palms, is_close)) {
    return;
  }
  // The turn about x tips y toward z, so the lean adds to the bend of the trunk. The size is
  // applied first, then the lean, then yaw and place.
  const Mat4 leaning = glm::rotate(stand(pos, ground, yaw), static_cast<float>(lean), Vec3(1, 0, 0));
  palms.push_back({glm::scale(leaning, Vec3(size)), Vec4(_style.yellow + yellow, 0.0f, 0.0f, 0.0f)});
}

// Along the waterline; on rocky and large islands anywhere.
void Props::strew_rocks() {
  const bool stony = _island.large || is_rocky();
  // A small rocky island gets eight rocks more than other small ones.
  const int count = _island.large ? _random.whole(18, 28) : _random.whole(2, 5) + (is_rocky() ? 8 : 0);
  for (int i = 0; i < count; ++i) {
    const double angle = _random.real(0.0, TAU), waterline = _random.real(0.94, 1.08);
    const double inland = _random.real(0.15, _island.beach_u), radius = _random.real(1.2, 3.2) * (stony ? 1.5 : 1.0);
    // A share of the shore's distance: values above 1 lie in the water. On stony islands a little
    // under half the rocks move inland.
    const double u = stony && _random.chance(0.45) ? inland : waterline;
    add_rock(polar(angle, u * _island.shore_r(angle)), radius, radius * _random.real(0.6, 1.1));
  }
}

// Around the highest place.
void Props::pile_up_crags() {
  // Small islands that are not rocky get none, and the loop does not run.
  const int count = _island.large ? 22 : is_rocky() ? 9 : 0;
  const double reach = _island.large ? 1.1 * _island.peak_r : 0.33 * _island.rv;
  for (int i = 0; i < count; ++i) {
    // Drawn evenly by distance and not by area, so the crags crowd toward the peak.
    const double angle = _random.real(0.0, TAU), away = reach * _random.real(0.1, 1.0);
    const double radius = _island.large ? _random.real(4.0, 9.0) : _random.real(2.5, 5.5);
    add_rock(_island.peak_off + polar(angle, away), radius, radius * _random.real(0.8, 1.2));
  }
}

// Ships come up to the island's circle, so no rock reaches beyond it.
void Props::add_rock(const Vec2& wanted, double radius, double height) {
  const double yaw = _random.real(0.0, TAU), taller = _random.real(1.4, 2.4);
  // The chance is drawn only where the style has stacks and the rock is large enough. No draw
  // follows the clearing test, so a refused rock leaves the later ones where they were.
  const bool stack = _style.stacks && radius > 2.0 && _random.chance(0.7);
  // A rock that would stick out is pulled in along its bearing: on a circle of 50 m, one of radius
  // 4 wanted at 49 m lands at 46.
  const double away = engine::distance(wanted, Vec2(0.0f)), most = _island.radius - radius;
  const Vec2 local = away > most ? wanted * static_cast<float>(most / away) : wanted;
  if (!_clearings.allow(_island, _island.pos + local, radius)) return;
  const double ground = _island.height_local(local);
  const Vec4 extra(_style.stone, 0.0f, 0.0f, 0.0f);
  if (stack) {
    // Slimmer than a boulder of the same radius, and 1.4 to 2.4 times as high.
    const Vec3 size(0.8 * radius, taller * height, 0.8 * radius);
    stacks.push_back({glm::scale(stand(_island.pos + local, ground, yaw), size), extra});
  } else {
    const Mat4 place = stand(_island.pos + local, ground + 0.1 * radius, yaw);
    boulders.push_back({glm::scale(place, Vec3(radius, height, radius)), extra});
  }
}

// Metres for each time that a palm is larger than the mesh, or for each metre of a rock's radius.
constexpr double FINE_PALM = 100.0, PALM = 420.0, FAR_PALM = 4000.0;
constexpr double ROCK = 700.0;

// Each call makes its own material, so a change to one detail's leaves does not reach the others.
PropBatches::Detail palm_detail(const PalmDetail& detail, double from, double to, bool casts_shadow) {
  const auto leaves = std::make_shared<engine::Material>("kav_palm");
  leaves->two_sided = true;
  leaves->priority = -1;  // before the ground, much of which they hide
  return {palm_mesh(detail), leaves, from, to, casts_shadow};
}

}  // namespace

void scatter_props(PropBatches& batches, const World& world, std::span<const IslandStyle> styles,
                   const Clearings& clearings, const IslandTextures& textures) {
  // The three ranges meet end to end, so a palm of size 1 changes mesh at 100 and 420 m and is
  // gone at 4000. Each simple mesh is a coarser one for the same range, used when the quality
  // setting turns fine leaves off.
  PropBatches::Detail fine = palm_detail({9, 7, 9, true}, 0.0, FINE_PALM, false);
  fine.simple = palm_mesh({5, 5, 5});
  PropBatches::Detail middle = palm_detail({4, 4, 4}, FINE_PALM, PALM, true);
  middle.simple = palm_mesh({2, 3, 3});
  PropBatches::Detail far = palm_detail({1, 3, 2}, PALM, FAR_PALM, false);
  far.simple = palm_mesh({1, 3, 1});
  // The references from define are still used after further kinds are defined, so PropBatches must
  // not move its kinds. The last true marks a kind that prop density thins out; the stacks go
  // without it.
  const PropBatches::Kind& palms = batches.define({"Palms", {fine, middle, far}, true});
  const auto stone = std::make_shared<engine::Material>("kav_terrain");
  stone->params.set("noise_tex", textures.noise);
  const PropBatches::Kind& boulders =
      batches.define({"Rocks", {{boulder_mesh(), stone, 0.0, ROCK, true, boulder_mesh(true)}}, true});
  const PropBatches::Kind& stacks =
      batches.define({"Stacks", {{stack_mesh(), stone, 0.0, ROCK, true, stack_mesh(true)}}});
  for (const IslandInfo& island : world.islands()) {
    // Styles are looked up by island index, so the span needs one for each island, in index order.
    const Props props(world, island, styles[island.index], clearings);
    batches.add(palms, island, props.palms);
    batches.add(boulders, island, props.boulders);
    batches.add(stacks, island, props.stacks);
  }
}

void furnish_huts(PropBatches& batches, const World& world, std::span<const Hut> huts, const LootMeshes& meshes) {
  constexpr double HUTS_M = 1700.0, SMALL_M = 500.0, DRY_M = 0.2;
  constexpr float BARREL_SIZE = 0.7f, CRATE_SIZE = 0.62f, BARREL_FOOT = -0.7f;
  const PropBatches::Kind& houses = batches.define({"Village", {{meshes.hut, nullptr, 0.0, HUTS_M, true}}});
  const PropBatches::Kind& doors = batches.define({"VillageDoors", {{meshes.door, nullptr, 0.0, HUTS_M, true}}});
  const PropBatches::Kind& barrels = batches.define({"HutBarrels", {{meshes.barrel, nullptr, 0.0, SMALL_M, true}}});
  const PropBatches::Kind& crates = batches.define({"HutCrates", {{meshes.crate, nullptr, 0.0, SMALL_M, true}}});

  Random random(world.props_seed());
  for (const Hut& hut : huts) {
    const IslandInfo& island = world.islands()[hut.island];
    // The facing turned by a quarter: (1, 0) gives (0, 1). Offsets aside and ahead thus turn with
    // the hut.
    const Vec2 side(-hut.facing.y, hut.facing.x);
    const auto put = [&](const PropBatches::Kind& kind, float aside, float ahead, float size, float foot) {
      const Vec2 pos = hut.pos + side * aside + hut.facing * ahead;
      // The yaw is drawn before the test for dry ground, so a thing left out over water does not
      // alter those after it.
      const double ground = world.height_at(pos), yaw = random.real(0.0, TAU);
      if (ground < DRY_M) return;
      // foot is the mesh's lowest point before scaling. For a barrel, 0.7 * 0.7 - 0.05 lifts the
      // origin 0.44 m above the ground, and its foot sinks 5 cm in.
      const Mat4 place = stand(pos, ground - 0.05 - size * foot, yaw);
      batches.add(kind, island, std::array{Thing{glm::scale(place, Vec3(size)), {}}});
    };
    put(barrels, 3.6f, 1.6f, BARREL_SIZE, BARREL_FOOT);
    if (random.chance(0.6)) put(barrels, 4.7f, 1.0f, BARREL_SIZE, BARREL_FOOT);
    put(crates, -3.4f, 1.6f, CRATE_SIZE, 0.0f);
    // A hut with a cache is drawn with that cache, so it gets the barrels and crates but no second
    // house.
    if (hut.has_cache) continue;
    const Mat4 place = stand(hut.pos, hut_height(world, hut.pos), engine::exact::yaw_of(hut.facing));
    batches.add(houses, island, std::array{Thing{place, {}}});
    // Multiplied on the right, so the hinge is an offset in the hut's own frame and turns with it.
    batches.add(doors, island, std::array{Thing{glm::translate(place, LootMeshes::HUT_HINGE), {}}});
  }
}

}  // namespace kav
