#include "game/world/show/terrain.h"

#include "game/world/show/region_meshes.h"

namespace kav {
namespace {

using engine::clamp;
using engine::TAU;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr double RING_GAP = 0.004;        // of the shore radius: closer rings are left out
constexpr double GRASS_BLEND = 0.05;      // of the shore radius, from sand to grass
constexpr Range JUNGLE_BLEND{0.1, 0.35};  // of the way from the beach to the centre
constexpr Range ROCK_BLEND_M{4.5, 6.5}, LARGE_ROCK_BLEND_M{26.0, 34.0};

constexpr double COARSE_FROM_M = 300.0, DISTANT_FROM_M = 3000.0;

double blend(const Range& range, double x) { return engine::smoothstep(range[0], range[1], x); }

// Grass, rock and jungle; the rest is sand.
Vec3 ground_kinds(const IslandInfo& island, double u, double height) {
  const bool sandbar = island.kind == IslandKind::SANDBAR, rocky = island.kind == IslandKind::ROCKY;
  const double grass = sandbar ? 0.0 : clamp((island.beach_u - u) / GRASS_BLEND + 0.5, 0.0, 1.0);
  const double rock = island.large ? blend(LARGE_ROCK_BLEND_M, height) : rocky ? blend(ROCK_BLEND_M, height) : 0.0;
  const double jungle = island.large ? blend(JUNGLE_BLEND, (island.beach_u - u) / island.beach_u) : 0.0;
  return {grass, rock, jungle};
}

// As few as still show an island's shape from afar.
std::vector<double> coarse_rings(const IslandInfo& island, int coarse) {
  const int inland = (island.large ? 20 : 4) >> coarse;
  std::vector<double> rings;
  for (int i = 0; i <= inland; ++i) rings.push_back(island.beach_u * i / inland);
  rings.insert(rings.end(), {1.0, 1.13});
  return rings;
}

}  // namespace

std::vector<double> terrain_rings(const IslandInfo& island) {
  const double beach = island.beach_u, width = 1.0 - beach;
  std::vector<double> wanted{beach - 0.04, beach - 0.012, beach, beach + 0.35 * width, beach + 0.7 * width, 1.0,
                             1.05,         1.13,          1.3};
  const int inland = island.large ? 16 : 6;
  for (int i = 0; i < inland; ++i) wanted.push_back(beach * i / inland);
  std::sort(wanted.begin(), wanted.end());

  std::vector<double> rings{0.0};
  for (const double u : wanted) {
    if (u - rings.back() > RING_GAP) rings.push_back(u);
  }
  return rings;
}

void add_ground(const IslandInfo& island, const IslandStyle& style, engine::Surface& surface, int coarse) {
  const std::vector<double> rings = coarse > 0 ? coarse_rings(island, coarse) : terrain_rings(island);
  const int last = static_cast<int>(rings.size()) - 1, segments = (island.large ? 72 : 28) >> coarse;
  const auto start = static_cast<std::uint32_t>(surface.vertices.size());
  const auto index = [&](int ring, int segment) {
    return start + static_cast<std::uint32_t>(ring * segments + (segment + segments) % segments);
  };

  std::vector<double> shore;
  for (int i = 0; i < segments; ++i) shore.push_back(island.shore_r(TAU * i / segments));
  for (const double u : rings) {
    for (int i = 0; i < segments; ++i) {
      const Vec2 local = polar(TAU * i / segments, u * shore[i]);
      const double height = island.height_u(u, local);
      surface.vertices.push_back({.pos = engine::on_sea(island.pos + local, height),
                                  .uv = Vec2((1.0 - u) * shore[i], (island.beach_u - u) * shore[i]),
                                  .color = Vec4(style.stone, ground_kinds(island, u, height))});
    }
  }

  const auto pos = [&](int ring, int segment) { return surface.vertices[index(ring, segment)].pos; };
  for (int ring = 1; ring <= last; ++ring) {  // in the very centre, straight up will do
    for (int i = 0; i < segments; ++i) {
      const Vec3 along = pos(ring, i + 1) - pos(ring, i - 1);
      const Vec3 outward = pos(std::min(ring + 1, last), i) - pos(ring - 1, i);
      surface.vertices[index(ring, i)].normal = engine::normalized(glm::cross(along, outward));
    }
  }

  for (int ring = 0; ring < last; ++ring) {
    for (int i = 0; i < segments; ++i) {
      const std::uint32_t a = index(ring, i), b = index(ring, i + 1);
      const std::uint32_t d = index(ring + 1, i), c = index(ring + 1, i + 1);
      if (ring > 0) surface.indices.insert(surface.indices.end(), {a, d, b});
      surface.indices.insert(surface.indices.end(), {b, d, c});
    }
  }
}

void build_terrain(PropBatches& batches, const World& world, std::span<const IslandStyle> styles,
                   const IslandTextures& textures) {
  const auto material = std::make_shared<engine::Material>("kav_terrain");
  material->params.set("noise_tex", textures.noise);
  RegionMeshes meshes;
  for (const IslandInfo& island : world.islands()) {
    const IslandStyle& style = styles[island.index];
    for (const int coarse : {0, 1, 2}) {
      add_ground(island, style, meshes.surface_for(island, static_cast<std::size_t>(coarse)), coarse);
    }
  }
  meshes.build(batches, "Terrain", material,
               {{nullptr, nullptr, 0.0, COARSE_FROM_M, true},
                {nullptr, nullptr, COARSE_FROM_M, DISTANT_FROM_M},
                {nullptr, nullptr, DISTANT_FROM_M, engine::INF}});
}

}  // namespace kav
