#include "game/world/show/rock_mesh.h"

#include "engine/random.h"
#include "game/world/island.h"

namespace kav {
namespace {

using engine::MeshBuilder;
using engine::Random;
using engine::TAU;
using engine::Vec3;

constexpr double GOLDEN_ANGLE = 2.39996;
constexpr engine::Vec4 ROCK{0.0f, 0.0f, 1.0f, 0.0f};  // nothing but rock, to the ground's program

}  // namespace

// A ball, cut flat on many sides.
engine::MeshRef boulder_mesh() {
  MeshBuilder ball;
  ball.sphere(Vec3(0.0f), Vec3(1.0f), 12, 8);
  constexpr int CUTS = 15;
  Random random(8);
  for (int cut = 0; cut < CUTS; ++cut) {
    const double height = engine::lerp(0.97, -0.5, static_cast<double>(cut) / CUTS);
    const engine::Vec2 around = polar(GOLDEN_ANGLE * cut + random.real(-0.4, 0.4), std::sqrt(1.0 - height * height));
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

// Steep faces, and between them ledges on which grass can grow.
engine::MeshRef stack_mesh() {
  constexpr int SIDES = 9;
  constexpr std::array<engine::Vec2, 8> PROFILE{{{-0.4f, 1.06f},  // height, radius
                                                 {0.30f, 0.90f},
                                                 {0.34f, 0.74f},
                                                 {0.62f, 0.70f},
                                                 {0.68f, 0.52f},
                                                 {0.90f, 0.47f},
                                                 {0.97f, 0.30f},
                                                 {1.00f, 0.0f}}};
  Random random(5);
  std::array<double, SIDES> yaws, bulges;
  for (int i = 0; i < SIDES; ++i) yaws[i] = TAU * (i + random.real(-0.28, 0.28)) / SIDES;
  for (double& bulge : bulges) bulge = random.real(0.78, 1.12);

  std::array<std::array<Vec3, SIDES>, PROFILE.size()> rings;
  for (std::size_t ring = 0; ring < rings.size(); ++ring) {
    for (int i = 0; i < SIDES; ++i) {
      const double uneven = ring + 1 < rings.size() ? random.real(-0.05, 0.05) : 0.0;
      const engine::Vec2 out = polar(yaws[i], PROFILE[ring].y * (bulges[i] + uneven));
      rings[ring][i] = engine::on_sea(out, PROFILE[ring].x + uneven);
    }
  }
  MeshBuilder faces;
  faces.color = ROCK;
  for (std::size_t ring = 1; ring < rings.size(); ++ring) {
    const auto &low = rings[ring - 1], &high = rings[ring];
    for (int i = 0; i < SIDES; ++i) {
      const int next = (i + 1) % SIDES;
      faces.triangle(low[i], low[next], high[i]);
      if (ring + 1 < rings.size()) faces.triangle(low[next], high[next], high[i]);
    }
  }
  return std::make_shared<engine::Mesh>(std::vector{faces.take(nullptr)});
}

}  // namespace kav
