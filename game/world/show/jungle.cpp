#include "game/world/show/jungle.h"

#include <glm/gtc/matrix_transform.hpp>

#include "game/world/show/region_meshes.h"

namespace kav {
namespace {

using engine::lerp;
using engine::Random;
using engine::TAU;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr double FAR_RANGE_M = 4000.0;  // beyond, the green of the ground will do

// --- the meshes, of 1 m radius. uv: how high on the treetop, and how far toward a leaf's tip -----------------------

constexpr double GOLDEN_ANGLE = 2.39996;
constexpr float DOME = 0.82f;  // of the radius, inside the leaves

// The upper part of a ball, down to an angle from its top.
engine::Surface dome(int sides, int rings, double reach_deg = 105.0) {
  engine::Surface surface;
  const auto add = [&](const Vec3& pos) {
    surface.vertices.push_back({.pos = pos, .normal = pos, .uv = {pos.y, 0.0f}, .color = Vec4(0.0f)});
  };
  const auto index = [&](int ring, int side) { return static_cast<std::uint32_t>(1 + ring * sides + side % sides); };
  add({0.0f, 1.0f, 0.0f});
  for (int ring = 0; ring < rings; ++ring) {
    const double down = engine::radians(reach_deg) * (ring + 1) / rings;
    for (int side = 0; side < sides; ++side) {
      const Vec2 out = polar(TAU * (side + 0.5 * ring) / sides, std::sin(down));
      add(engine::on_sea(out, std::cos(down)));
      const std::uint32_t here = index(ring, side), next = index(ring, side + 1);
      if (ring == 0) {
        surface.indices.insert(surface.indices.end(), {0, here, next});
      } else {
        const std::uint32_t above = index(ring - 1, side), next_above = index(ring - 1, side + 1);
        surface.indices.insert(surface.indices.end(), {above, here, next_above, next_above, here, next});
      }
    }
  }
  return surface;
}

// A pointed leaf, folded along its middle. `out` is where its treetop faces there.
void add_leaf(engine::Surface& surface, const Vec3& out, const Vec3& along, float length, float height) {
  constexpr float HALF_WIDTH = 0.22f, ARCH = 0.14f, DROOP = 0.08f;  // of the length
  const Vec3 side = glm::normalize(glm::cross(along, out)), up = glm::cross(side, along);
  const Vec3 base = out * 0.8f, middle = base + length * (0.45f * along + ARCH * up);
  const auto first = static_cast<std::uint32_t>(surface.vertices.size());
  const auto add = [&](const Vec3& pos, const Vec3& normal, float toward_tip) {
    surface.vertices.push_back(
        {.pos = pos, .normal = glm::normalize(normal), .uv = {height, toward_tip}, .color = Vec4(0.0f)});
  };
  add(base, out, 0.0f);
  add(middle + side * (HALF_WIDTH * length), out + side * 0.6f, 0.6f);
  add(base + length * (along - DROOP * up), out, 1.0f);
  add(middle - side * (HALF_WIDTH * length), out - side * 0.6f, 0.6f);
  surface.indices.insert(surface.indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

// A dome, in the shade of leaves that hang outward and down.
engine::MeshRef leafy_top(int leaves, double leaf_length) {
  engine::Surface surface = dome(6, 2);
  for (engine::Vertex& vertex : surface.vertices) {
    vertex.pos *= DOME;
    vertex.uv.x -= 0.45f;
  }
  Random random(5);
  const auto jitter = [&](double by) {
    const float x = random.real(-by, by), y = random.real(-by, by), z = random.real(-by, by);
    return Vec3(x, y, z);
  };
  for (int i = 0; i < leaves; ++i) {
    const double height = lerp(1.0, -0.3, (i + 0.5) / leaves);
    const Vec2 around = polar(GOLDEN_ANGLE * i, std::sqrt(1.0 - height * height));
    const Vec3 out = glm::normalize(engine::on_sea(around, height) + jitter(0.12));
    const Vec3 away = glm::normalize(Vec3(out.x, 0.0f, out.z) + jitter(0.3));
    const Vec3 along = away * (0.5f + 0.5f * out.y) + Vec3(0.0f, 0.75f * out.y - 0.86f, 0.0f) + jitter(0.25);
    const double length = leaf_length * random.real(0.8, 1.2), brightness = random.real(-0.2, 0.2);
    add_leaf(surface, out, glm::normalize(along), length, out.y + brightness);
  }
  return std::make_shared<engine::Mesh>(std::vector{std::move(surface)});
}

// --- where they stand ------------------------------------------------------------------------------------------------

constexpr Range HIGHEST_GROUND_M{24.0, 40.0};  // of large islands, by how well things grow there
constexpr double ROCKY_HIGHEST_M = 6.0;

// Treetops and bushes of one island.
class Plants {
 public:
  Plants(const World& world, const IslandInfo& island, const Clearings& clearings)
      : _island(island), _clearings(clearings), _random(Random(world.props_seed()).fork(island.index)) {
    if (island.kind == IslandKind::SANDBAR) return;
    cover_hills();
    line_beach();
  }

  std::vector<PropBatches::Thing> treetops, bushes;

 private:
  void cover_hills();
  void line_beach();
  void add(std::vector<PropBatches::Thing>& things, const Vec2& local, double ground, double radius, double height,
           double yellow);

  bool is_rocky() const { return _island.kind == IslandKind::ROCKY; }
  // How well things grow at a place, −1 to 1.
  double growth_at(const Vec2& local) const {
    const Vec2 pos = _island.pos + local;
    return _island.bumps.at(0.6 * pos.x, 0.6 * pos.y);
  }
  bool is_too_high(double ground, double growth) const {
    if (_island.large) return ground > lerp(HIGHEST_GROUND_M[0], HIGHEST_GROUND_M[1], 0.5 + 0.5 * growth);
    return is_rocky() && ground > ROCKY_HIGHEST_M;
  }

  const IslandInfo& _island;
  const Clearings& _clearings;
  Random _random;
  const double _yellow = _random.real(-0.5, 0.5);
  const double _least_growth = is_rocky() ? 0.45 : _random.real(-0.5, 0.0);  // the rest is meadow
};

// In rows, each treetop a little off its place. They stand lower toward the beach.
void Plants::cover_hills() {
  const double gap = _island.large ? 8.5 : 5.4, row_gap = 0.866 * gap, margin = _island.large ? 4.0 : 2.0;
  const int reach = static_cast<int>(_island.radius / row_gap) + 1;
  for (int row = -reach; row <= reach; ++row) {
    for (int column = -reach; column <= reach; ++column) {
      const double x = column + 0.5 * (row & 1) + _random.real(-0.32, 0.32), z = row + _random.real(-0.35, 0.35);
      const bool giant = _random.chance(0.09);
      const double radius = gap * _random.real(0.6, 0.9) * (giant ? 1.2 : 1.0);
      const double lift = _random.real(0.25, 0.85) + (giant ? 0.7 : 0.0), tone = _random.real(-0.5, 0.5);
      const Vec2 local(gap * x, row_gap * z);
      const double shore = _island.shore_r(engine::exact::atan2(local.y, local.x));
      const double u = engine::distance(local, Vec2(0.0f)) / shore;
      const double inland = (_island.beach_u - u) * shore - 0.8 * radius - margin;
      const double growth = growth_at(local), ground = _island.height_u(u, local);
      if (inland < 0.0 || growth + 0.05 * inland < _least_growth || is_too_high(ground, growth)) continue;
      const double grown = engine::smoothstep(0.0, _island.large ? 25.0 : 14.0, inland);
      const double height = radius * lerp(0.65, 1.0, grown);
      add(treetops, local, ground + lift * grown * height, radius, height, tone + 0.8 * growth);
    }
  }
}

// The farther from the sand, the larger.
void Plants::line_beach() {
  for (double angle = 0.0; angle < TAU;) {
    const double shore = _island.shore_r(angle), inland = _random.real(0.0, is_rocky() ? 2.0 : 7.0);
    const double radius = _random.real(0.7, 1.3) * (0.9 + 0.28 * inland), tone = _random.real(-0.3, 0.8);
    const Vec2 local = polar(angle, _island.beach_u * shore - inland - 0.5 * radius);
    angle += _random.real(0.8, 3.2) / shore;
    if (growth_at(4.0f * local) < _least_growth) continue;
    add(bushes, local, _island.height_local(local), radius, 0.8 * radius, tone);
  }
}

void Plants::add(std::vector<PropBatches::Thing>& things, const Vec2& local, double ground, double radius,
                 double height, double yellow) {
  const double yaw = _random.real(0.0, TAU);
  if (!_clearings.allow(_island, _island.pos + local, radius)) return;
  engine::Node3 node;
  node.place(engine::on_sea(_island.pos + local, ground), yaw);
  things.push_back({glm::scale(node.local, Vec3(radius, height, radius)), Vec4(_yellow + yellow, 0.0f, 0.0f, 0.0f)});
}

void add_domes(std::span<const PropBatches::Thing> treetops, const engine::Surface& dome, engine::Surface& surface) {
  for (const PropBatches::Thing& top : treetops) {
    const auto first = static_cast<std::uint32_t>(surface.vertices.size());
    const float radius = glm::length(Vec3(top.transform[0]));
    for (engine::Vertex vertex : dome.vertices) {
      vertex.pos = Vec3(top.transform * Vec4(vertex.pos * DOME, 1.0f));
      vertex.uv.y = 0.05f;
      vertex.color = Vec4(top.extra.x, radius * (1.0f - DOME), 0.0f, 0.0f);
      surface.vertices.push_back(vertex);
    }
    for (const std::uint32_t index : dome.indices) surface.indices.push_back(first + index);
  }
}

}  // namespace

void build_jungle(PropBatches& batches, const World& world, const Clearings& clearings,
                  const IslandTextures& textures) {
  const auto leaves = std::make_shared<engine::Material>("kav_jungle");
  leaves->two_sided = true;
  leaves->params.set("noise_tex", textures.noise);
  const engine::MeshRef fine = leafy_top(120, 0.48), coarse = leafy_top(26, 0.75), simple = leafy_top(44, 0.68),
                        sparse = leafy_top(14, 1.0);
  const std::vector<PropBatches::Detail> treetops{{fine, leaves, 0.0, 120.0, false, simple},
                                                  {coarse, leaves, 120.0, 650.0, false, sparse}};
  const std::vector<PropBatches::Detail> bushes{{fine, leaves, 0.0, 60.0, false, simple},
                                                {coarse, leaves, 60.0, 400.0, false, sparse}};
  const engine::Surface plain = dome(5, 1, 98.0);  // more is never seen of far tops that stand side by side

  RegionMeshes far_tops;
  for (const IslandInfo& island : world.islands()) {
    const Plants plants(world, island, clearings);
    batches.add("Treetops", island, plants.treetops, treetops);
    batches.add("Bushes", island, plants.bushes, bushes);
    if (!plants.treetops.empty()) add_domes(plants.treetops, plain, far_tops.surface_for(island));
  }
  far_tops.build(batches, "Jungle", {{nullptr, leaves, 0.0, FAR_RANGE_M, true}});
}

}  // namespace kav
