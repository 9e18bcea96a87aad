#include "game/world/show/rock_mesh.h"

#include "engine/random.h"
#include "game/world/island.h"

namespace kav {
namespace {

using engine::MeshBuilder;
using engine::Random;
using engine::TAU;
using engine::Vec2;
using engine::Vec3;

constexpr engine::Vec4 ROCK{0.0f, 0.0f, 1.0f, 0.0f};  // nothing but rock, to the ground's program

}  // namespace

// A ball, cut flat on many sides.
engine::MeshRef boulder_mesh(bool simple) {
  MeshBuilder ball;
  ball.sphere(Vec3(0.0f), Vec3(1.0f), simple ? 8 : 12, simple ? 6 : 8);
  constexpr int CUTS = 15;
  Random random(8);
  for (int cut = 0; cut < CUTS; ++cut) {
    const double height = engine::lerp(0.97, -0.5, static_cast<double>(cut) / CUTS);
    const Vec2 around = polar(GOLDEN_ANGLE * cut + random.real(-0.4, 0.4), std::sqrt(1.0 - height * height));
    const Vec3 out = engine::on_sea(around, height);
    const float distance = random.real(0.68, 0.84);
    for (engine::Vertex& vertex : ball.vertices()) {
      vertex.pos -= out * std::max(glm::dot(vertex.pos, out) - distance, 0.0f);
    }
  }
  MeshBuilder faces;
  faces.color = ROCK;
  const auto corner = [&](std::size_t i) { return ball.vertices()[ball.indices()[i]].pos; };
  for (std::size_t i = 0; i < ball.indices().size(); i += 3) faces.triangle(corner(i), corner(i + 1), corner(i + 2));
  return std::make_shared<engine::Mesh>(std::vector{faces.take(nullptr)});
}

// Pillars that lean on each other, the tallest in the middle. Simple ones have sharp edges.
engine::MeshRef stack_mesh(bool simple) {
  constexpr int PILLARS = 8, SIDES = 6;
  Random random(12);
  MeshBuilder faces;
  faces.color = ROCK;
  const auto connect = [&](const std::array<Vec3, SIDES>& low, const std::array<Vec3, SIDES>& high) {
    for (int i = 0; i < SIDES; ++i) {
      const int next = (i + 1) % SIDES;
      faces.triangle(low[i], low[next], high[i]);
      faces.triangle(low[next], high[next], high[i]);
    }
  };
  for (int pillar = 0; pillar < PILLARS; ++pillar) {
    const double outward = pillar == 0 ? 0.0 : random.real(0.4, 0.68), radius = random.real(0.3, 0.42);
    const double height = pillar == 0 ? 0.94 : random.real(0.2, 0.84), turn = random.real(0.0, TAU);
    const Vec2 center = polar(GOLDEN_ANGLE * pillar, outward), tilt = polar(turn, random.real(0.04, 0.14));
    std::array<Vec3, SIDES> foot, edge, top;
    for (int i = 0; i < SIDES; ++i) {
      const Vec2 out = polar(turn + TAU * (i + random.real(-0.22, 0.22)) / SIDES, radius);
      foot[i] = engine::on_sea(center + out * 1.2f, -0.5);
      edge[i] = engine::on_sea(center * 0.8f + out * 0.9f, height + glm::dot(out, tilt));
      top[i] = engine::on_sea(center * 0.8f + out * 0.6f, height + 0.06 + glm::dot(out, tilt));
    }
    connect(foot, edge);
    if (!simple) connect(edge, top);
    const auto& end = simple ? edge : top;
    for (int i = 2; i < SIDES; ++i) faces.triangle(end[0], end[i - 1], end[i]);
  }
  return std::make_shared<engine::Mesh>(std::vector{faces.take(nullptr)});
}

}  // namespace kav
