/*
 * Plants treetops, bushes and ferns on each island and readies them for drawing near and far. A
 * short-lived Plants fills its lists in the constructor, from one random stream and the island's
 * growth noise, and asks the clearings before it adds a plant. build_jungle puts the lists into
 * batches of leafy meshes for close by. It also merges treetops and boughs into region meshes of
 * plain domes, which are drawn from close up to far away, so the boughs need no batch of their
 * own.
 */
#include "game/world/show/jungle.h"

#include <glm/gtc/matrix_transform.hpp>

#include "game/world/show/palm_mesh.h"
#include "game/world/show/region_meshes.h"
#include "game/world/show/treetop_mesh.h"

namespace kav {
namespace {

using engine::lerp;
using engine::Random;
using engine::TAU;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using Cover = IslandStyle::Cover;
using Thing = PropBatches::Thing;

constexpr Range HIGHEST_GROUND_M{24.0, 40.0};  // of large islands, by how well things grow there
constexpr double ROCKY_HIGHEST_M = 6.0;
constexpr double HANGING = 0.8;  // of a treetop's height above the ground: from there on one sees its trunk

// What grows on one island, but for the palms.
class Plants {
 public:
  Plants(const World& world, const IslandInfo& island, const IslandStyle& style, const Clearings& clearings)
      : _island(island), _style(style), _clearings(clearings), _random(Random(world.props_seed()).fork(island.index)) {
    if (island.kind == IslandKind::SANDBAR) return;
    // The steps draw from one stream, so their order is part of how an island looks. The sandbar
    // has left already and keeps its lists empty.
    if (style.cover == Cover::OLD_TREE) plant_old_tree();
    if (!is_meadow()) cover_hills();
    line_beach();
    strew_meadows();
  }

  std::vector<Thing> treetops, bushes, ferns;
  std::vector<Bough> boughs;

 private:
  void plant_old_tree();
  void cover_hills();
  void line_beach();
  void strew_meadows();
  bool add_treetop(const Vec2& local, double height, double radius, double tall, double yellow);
  void add_small(const Vec2& local, double radius, double yellow);

  bool is_rocky() const { return _island.kind == IslandKind::ROCKY; }
  bool is_meadow() const { return _style.cover == Cover::GROVE || _style.cover == Cover::OLD_TREE; }
  // How well things grow at a place, −1 to 1.
  double growth_at(const Vec2& local) const {
    const Vec2 pos = _island.pos + local;
    return _island.bumps.at(0.6 * pos.x, 0.6 * pos.y);
  }
  bool is_too_high(double ground, double growth) const {
    // On a large island, growth 0 gives a limit of 32 m, halfway between the two. Small islands
    // that are not rocky have no limit.
    if (_island.large) return ground > lerp(HIGHEST_GROUND_M[0], HIGHEST_GROUND_M[1], 0.5 + 0.5 * growth);
    return is_rocky() && ground > ROCKY_HIGHEST_M;
  }
  Vec4 tone(double yellow, double blossoms) const { return Vec4(_style.yellow + yellow, blossoms, 0.0f, 0.0f); }

  const IslandInfo& _island;
  const IslandStyle& _style;
  const Clearings& _clearings;
  Random _random;
  // Drawn while the members are set up, so _island and _random must stay declared above it. It
  // takes the first draw of the stream, except on rocky islands, which draw none.
  const double _least_growth = is_rocky() ? 0.45 : _random.real(-0.5, 0.0);  // the rest is meadow
  const double _flowering = _island.large ? 0.2 : 0.6;  // share of the treetops, where there are blossoms
};

// Near the middle, with a crown as wide as the island allows.
void Plants::plant_old_tree() {
  // With beach_u * rv at 30 m the size is 1.35; from about 38 m on it stays at 1.7.
  const double size = engine::clamp(0.045 * _island.beach_u * _island.rv, 0.8, 1.7);
  const Vec2 foot = 0.5f * _island.peak_off;
  const double ground = _island.height_local(foot), fork = ground + 6.5 * size;
  const Vec3 middle = engine::on_sea(_island.pos + foot, fork);
  // The trunk starts 1 m below the ground, so that no gap shows on a slope, and narrows to half by
  // the fork.
  boughs.push_back({engine::on_sea(_island.pos + foot, ground - 1.0), middle, static_cast<float>(1.7 * size),
                    static_cast<float>(0.85 * size)});
  constexpr int AROUND = 7;
  // One round more than AROUND: seven tops in a ring, and the eighth straight above the fork to
  // close the crown.
  for (int i = 0; i <= AROUND; ++i) {
    const double angle = TAU * (i + _random.real(-0.2, 0.2)) / AROUND, away = size * _random.real(5.2, 6.6);
    const double radius = size * _random.real(3.4, 4.3), rise = size * _random.real(1.2, 2.6);
    const Vec2 local = foot + (i < AROUND ? polar(angle, away) : Vec2(0.0f));
    const double height = fork + (i < AROUND ? rise : 4.0 * size);
    // A refused top gets no bough, which would otherwise end in the air.
    if (!add_treetop(local, height, radius, 0.62 * radius, _random.real(0.3, 0.7))) continue;
    boughs.push_back({middle - Vec3(0.0f, size, 0.0f), engine::on_sea(_island.pos + local, height),
                      static_cast<float>(0.6 * size), static_cast<float>(0.25 * size)});
  }
}

// In rows, each treetop a little off its place. They stand lower toward the beach.
void Plants::cover_hills() {
  // Rows 0.866 of the gap apart, each odd one shifted by half a gap, put neighbours at equal
  // distances, like the corners of equilateral triangles.
  const double gap = _island.large ? 8.5 : 5.4, row_gap = 0.866 * gap, margin = _island.large ? 4.0 : 2.0;
  // Counted by the smaller of the two gaps, so the columns reach far enough as well. For a radius
  // of 60 m and a gap of 5.4 m it is 12 + 1 = 13 to either side.
  const int reach = static_cast<int>(_island.radius / row_gap) + 1;
  for (int row = -reach; row <= reach; ++row) {
    for (int column = -reach; column <= reach; ++column) {
      // The lowest bit is 1 for negative odd rows too, so the shift alternates across the middle.
      const double x = column + 0.5 * (row & 1) + _random.real(-0.32, 0.32), z = row + _random.real(-0.35, 0.35);
      const bool giant = _random.chance(0.09);
      const double radius = gap * _random.real(0.6, 0.9) * (giant ? 1.2 : 1.0);
      const double lift = _random.real(0.25, 0.85) + (giant ? 0.7 : 0.0), tone = _random.real(-0.5, 0.5);
      const Vec2 local(gap * x, row_gap * z);
      const double shore = _island.shore_r(engine::exact::atan2(local.y, local.x));
      const double u = engine::distance(local, Vec2(0.0f)) / shore;
      // Metres from the beach to the crown's edge, less the margin. With the shore at 50 m,
      // beach_u 0.8, u 0.6, a radius of 4 and a margin of 2: 10 - 3.2 - 2 = 4.8.
      const double inland = (_island.beach_u - u) * shore - 0.8 * radius - margin;
      const double growth = growth_at(local), ground = _island.height_u(u, local);
      // Ten metres inland make up for 0.5 of growth, so clearings in the jungle open mostly near
      // the beach.
      if (inland < 0.0 || growth + 0.05 * inland < _least_growth || is_too_high(ground, growth)) continue;
      const double grown = engine::smoothstep(0.0, _island.large ? 25.0 : 14.0, inland);
      // At the edge a top is 0.65 of its radius tall and sits on the ground. Farther in it becomes
      // rounder and rises by its lift.
      const double tall = radius * lerp(0.65, 1.0, grown), height = ground + lift * grown * tall;
      // The top is added first, whatever the lift; the second test only decides on a trunk. An
      // ordinary lift ends at 0.85, so it is mostly giants well inland that get one.
      if (!add_treetop(local, height, radius, tall, tone + 0.8 * growth) || lift * grown < HANGING) continue;
      const Vec2 pos = _island.pos + local;
      boughs.push_back({engine::on_sea(pos, ground - 1.0), engine::on_sea(pos, height),
                        static_cast<float>(0.13 * radius), static_cast<float>(0.08 * radius)});
    }
  }
}

// The farther from the sand, the larger.
void Plants::line_beach() {
  const double least_growth = is_meadow() ? 0.1 : _least_growth;
  for (double angle = 0.0; angle < TAU;) {
    const double shore = _island.shore_r(angle), inland = _random.real(0.0, is_rocky() ? 2.0 : 7.0);
    // The factor goes from 0.9 at the sand to 2.86 at 7 m inland.
    const double radius = _random.real(0.7, 1.3) * (0.9 + 0.28 * inland), tone = _random.real(-0.3, 0.8);
    const Vec2 local = polar(angle, _island.beach_u * shore - inland - 0.5 * radius);
    // Steps of 0.8 to 3.2 m along the shore, turned into radians, so plants stand equally dense on
    // small and large islands. The step comes before the test, so the loop moves on where nothing
    // grows.
    angle += _random.real(0.8, 3.2) / shore;
    // Four times the distance from the middle makes the noise change four times as fast, which
    // breaks the fringe into short stretches.
    if (growth_at(4.0f * local) >= least_growth) add_small(local, radius, tone);
  }
}

// Where no treetops shade the ground.
void Plants::strew_meadows() {
  // With an rv of 50, a small island gets 51 tries as a meadow and 21 otherwise.
  const int count = static_cast<int>(_island.large ? 1.6 * _island.rv : 6.0 + (is_meadow() ? 0.9 : 0.3) * _island.rv);
  for (int i = 0; i < count; ++i) {
    // The root spreads places evenly over the area; without it they would crowd round the middle.
    const double angle = _random.real(0.0, TAU), u = _island.beach_u * std::sqrt(_random.unit());
    const double radius = _random.real(0.9, 1.9), tone = _random.real(-0.3, 0.6);
    const double shore = _island.shore_r(angle), inland = (_island.beach_u - u) * shore;
    const Vec2 local = polar(angle, u * shore);
    const double growth = growth_at(local);
    if (inland < 1.0 || is_too_high(_island.height_u(u, local), growth)) continue;
    // The same measure by which cover_hills leaves ground bare, so small plants fill the gaps
    // between the treetops. A meadow has no such cover and takes them anywhere.
    if (is_meadow() || growth + 0.05 * inland < _least_growth) add_small(local, radius, tone);
  }
}

// Returns whether the top was added, so that callers add no bough for a refused one. Both draws
// come before the clearing test, so a refusal does not shift the plants that follow.
bool Plants::add_treetop(const Vec2& local, double height, double radius, double tall, double yellow) {
  const double yaw = _random.real(0.0, TAU);
  const bool flowers = _random.chance(_flowering);
  if (!_clearings.allow(_island, _island.pos + local, radius)) return false;
  engine::Node3 node;
  node.place(engine::on_sea(_island.pos + local, height), yaw);
  // flowers counts as 0 or 1, so a top without flowers gets blossoms of 0.
  treetops.push_back({glm::scale(node.local, Vec3(radius, tall, radius)), tone(yellow, flowers * _style.blossoms)});
  return true;
}

// Bush or fern.
void Plants::add_small(const Vec2& local, double radius, double yellow) {
  const double yaw = _random.real(0.0, TAU), flat = _random.real(0.65, 0.95);
  const bool fern = _random.chance(0.4), flowers = _random.chance(0.5 * _flowering);
  if (!_clearings.allow(_island, _island.pos + local, radius)) return;
  engine::Node3 node;
  node.place(engine::on_sea(_island.pos + local, _island.height_local(local) - (fern ? 0.1 : 0.0)), yaw);
  // Ferns keep their proportions and grow no larger than 1.8; bushes are pressed flatter than they
  // are wide.
  const Vec3 size = fern ? Vec3(std::min(radius, 1.8)) : Vec3(radius, flat * radius, radius);
  (fern ? ferns : bushes).push_back({glm::scale(node.local, size), tone(yellow, flowers * _style.blossoms)});
}

// Distances are for each metre of a top's radius.
constexpr double FINE = 15.0, COARSE = 90.0, BUSHES = 450.0;
// A fern of size 1.5 changes to the coarse mesh at 90 m and is gone at 480.
constexpr double FERNS = 60.0, FAR_FERNS = 320.0;
constexpr double REGIONS_M = 4000.0;  // beyond, the green of the ground will do

engine::MaterialRef two_sided(const char* program, const engine::TextureRef& noise = nullptr) {
  const auto leaves = std::make_shared<engine::Material>(program);
  leaves->two_sided = true;
  leaves->priority = -1;  // before the ground, much of which they hide
  if (noise) leaves->params.set("noise_tex", noise);
  return leaves;
}

}  // namespace

void build_jungle(PropBatches& batches, const World& world, std::span<const IslandStyle> styles,
                  const Clearings& clearings, const IslandTextures& textures) {
  // Makes a new material at each call, so that shown_m, set below for the far domes, does not
  // reach the leaves near by.
  const auto leaves = [&] { return two_sided("kav_jungle", textures.noise); };
  const std::vector<PropBatches::Detail> leafy{
      {leafy_top_mesh(120, 0.48, 0.45), leaves(), 0.0, FINE, false, leafy_top_mesh(44, 0.68, 0.35)},
      {leafy_top_mesh(26, 0.75, 0.0), leaves(), FINE, COARSE, false, leafy_top_mesh(14, 1.0, 0.0, true)}};
  const PropBatches::Kind& treetops = batches.define({"Treetops", leafy});
  // Bushes are in no region mesh, so they need a plain detail of their own beyond COARSE. Treetops
  // end there, as the domes carry on.
  PropBatches::Kind small{"Bushes", leafy, true};
  small.details.push_back({plain_top_mesh(), leaves(), COARSE, BUSHES});
  const PropBatches::Kind& bushes = batches.define(std::move(small));
  const PropBatches::Kind& ferns = batches.define(
      {"Ferns",
       {{fern_mesh(6), two_sided("kav_palm"), 0.0, FERNS}, {fern_mesh(2), two_sided("kav_palm"), FERNS, FAR_FERNS}},
       true});

  RegionMeshes far_tops;
  for (const IslandInfo& island : world.islands()) {
    const Plants plants(world, island, styles[island.index], clearings);
    batches.add(treetops, island, plants.treetops);
    batches.add(bushes, island, plants.bushes);
    batches.add(ferns, island, plants.ferns);
    // Without treetops an island adds nothing to the far mesh. If the clearings refuse the whole
    // crown of an old tree, its trunk is left out with it.
    if (plants.treetops.empty()) continue;
    // Still used after simple_surface_for is called, so RegionMeshes must not move a surface it
    // has handed out.
    engine::Surface& surface = far_tops.surface_for(island);
    add_plain_tops(surface, plants.treetops);
    engine::Surface& simple = far_tops.simple_surface_for(island);
    add_plain_tops(simple, plants.treetops, true);
    for (const Bough& bough : plants.boughs) {
      add_bough(surface, bough);
      add_bough(simple, bough);
    }
  }
  const engine::MaterialRef plain = leaves();
  // Begins at the distance where the leafy tops end, so that one takes over from the other. Both
  // must go by COARSE.
  plain->params.set("shown_m", Vec4(COARSE, (1.0 + PropBatches::CHANGE) * COARSE, 0.0f, 0.0f));
  far_tops.build(batches, "Jungle", plain, {{nullptr, nullptr, 0.0, REGIONS_M, true}});
}

}  // namespace kav
