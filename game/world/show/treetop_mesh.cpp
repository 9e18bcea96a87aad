#include "game/world/show/treetop_mesh.h"

#include "engine/random.h"
#include "game/world/island.h"

namespace kav {
namespace {

using engine::lerp;
using engine::Random;
using engine::TAU;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr float DOME = 0.82f;  // of the radius, inside the leaves
constexpr float BARE = 0.72f;  // the dome of a region's mesh, inside that one
constexpr float ROOTS = 0.6f;  // inside the dome's flat faces, or leaves would hover over them

// The upper part of a ball, as one sees it from far; with a single ring a low tent.
engine::Surface dome(int rings = 2) {
  constexpr int SIDES = 5;
  constexpr double REACH_DEG = 105.0;  // from the top
  constexpr float TENT = 0.75f;
  engine::Surface surface;
  const auto add = [&](const Vec3& pos) {
    surface.vertices.push_back({.pos = pos, .normal = pos, .uv = {pos.y, 0.0f}, .color = Vec4(0.0f)});
  };
  const auto index = [&](int ring, int side) { return static_cast<std::uint32_t>(1 + ring * SIDES + side % SIDES); };
  add({0.0f, rings > 1 ? 1.0f : TENT, 0.0f});
  for (int ring = 0; ring < rings; ++ring) {
    const double down = engine::radians(REACH_DEG) * (ring + 1) / rings;
    for (int side = 0; side < SIDES; ++side) {
      add(engine::on_sea(polar(TAU * (side + 0.5 * ring) / SIDES, std::sin(down)), std::cos(down)));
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

// A pointed leaf, folded along its middle; a flat one is a single triangle, too large to pass for a blossom. `out` is
// where its treetop faces there.
void add_leaf(engine::Surface& surface, const Vec3& out, const Vec3& along, float length, float height, bool flat) {
  constexpr float HALF_WIDTH = 0.22f, ARCH = 0.14f, DROOP = 0.08f;  // of the length
  const Vec3 side = glm::normalize(glm::cross(along, out)), up = glm::cross(side, along);
  const Vec3 root = out * ROOTS, base = out * 0.8f, middle = base + length * (0.45f * along + ARCH * up);
  const auto first = static_cast<std::uint32_t>(surface.vertices.size());
  const auto add = [&](const Vec3& pos, const Vec3& normal, float toward_tip) {
    surface.vertices.push_back(
        {.pos = pos, .normal = glm::normalize(normal), .uv = {height, toward_tip}, .color = Vec4(0.0f)});
  };
  if (flat) {
    const Vec3 widest = root + length * 0.25f * along;
    add(widest + side * (1.2f * HALF_WIDTH * length), out + side * 0.6f, 0.1f);
    add(base + length * (along - DROOP * up), out, 0.7f);
    add(widest - side * (1.2f * HALF_WIDTH * length), out - side * 0.6f, 0.1f);
    surface.indices.insert(surface.indices.end(), {first, first + 1, first + 2});
    return;
  }
  add(root, out, 0.0f);
  add(middle + side * (HALF_WIDTH * length), out + side * 0.6f, 0.6f);
  add(base + length * (along - DROOP * up), out, 1.0f);
  add(middle - side * (HALF_WIDTH * length), out - side * 0.6f, 0.6f);
  surface.indices.insert(surface.indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

}  // namespace

engine::MeshRef leafy_top_mesh(int leaves, double leaf_length, double shade, bool simple) {
  engine::Surface surface = dome();
  for (engine::Vertex& vertex : surface.vertices) {
    vertex.pos *= DOME;
    vertex.uv.x -= static_cast<float>(shade);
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
    add_leaf(surface, out, glm::normalize(along), length, out.y + brightness, simple);
  }
  return std::make_shared<engine::Mesh>(std::vector{std::move(surface)});
}

engine::MeshRef plain_top_mesh() {
  engine::Surface surface = dome();
  for (engine::Vertex& vertex : surface.vertices) vertex.color.y = -1.0f;
  return std::make_shared<engine::Mesh>(std::vector{std::move(surface)});
}

void add_plain_tops(engine::Surface& surface, std::span<const engine::InstancesNode::Instance> tops, bool simple) {
  const engine::Surface plain = dome(simple ? 1 : 2);
  for (const auto& [place, extra] : tops) {
    const auto first = static_cast<std::uint32_t>(surface.vertices.size());
    const float radius = glm::length(Vec3(place[0])), height = glm::length(Vec3(place[1]));
    const Vec3 size(radius, height, radius), steepness(height, radius, height);
    const Vec4 color(extra.x, radius, extra.y, 0.0f);
    for (const engine::Vertex& vertex : plain.vertices) {
      surface.vertices.push_back(
          {Vec3(place[3]) + vertex.pos * size * BARE, glm::normalize(vertex.pos * steepness), vertex.uv, color});
    }
    for (const std::uint32_t index : plain.indices) surface.indices.push_back(first + index);
  }
}

void add_bough(engine::Surface& surface, const Bough& bough) {
  constexpr std::uint32_t SIDES = 5;
  const Vec3 along = engine::normalized(bough.to - bough.from);
  const Vec3 side = engine::normalized(glm::cross(along, Vec3(0.31f, 0.1f, 0.95f))), other = glm::cross(along, side);
  const auto first = static_cast<std::uint32_t>(surface.vertices.size());
  for (std::uint32_t i = 0; i < SIDES; ++i) {
    const Vec2 at = polar(TAU * i / SIDES, 1.0);
    const Vec3 out = side * at.x + other * at.y;
    const Vec4 wood(0.0f, 0.0f, 0.0f, 1.0f);
    surface.vertices.push_back({bough.from + out * bough.thick, out, Vec2(0.0f), wood});
    surface.vertices.push_back({bough.to + out * bough.thin, out, Vec2(0.0f), wood});
    const std::uint32_t here = first + 2 * i, next = first + 2 * ((i + 1) % SIDES);
    surface.indices.insert(surface.indices.end(), {here, next, here + 1, next, next + 1, here + 1});
  }
}

}  // namespace kav
