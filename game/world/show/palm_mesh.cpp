/*
 * Builds the meshes of palms and ferns at a chosen level of detail. Both are rings of fronds made
 * by add_frond; a palm adds a bent trunk and perhaps nuts, all placed along the curve of trunk_at.
 * The texture coordinates hold no picture position: the first grows with how far a point may sway,
 * and the second is 0 for wood and nuts and 1 for leaves.
 */
#include "game/world/show/palm_mesh.h"

#include "engine/random.h"
#include "game/world/island.h"

namespace kav {
namespace {

using engine::lerp;
using engine::PI;
using engine::Random;
using engine::TAU;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr double PALM_HEIGHT = 8.0, PALM_BEND = 1.6;
constexpr int FRONDS = 12, FERN_FRONDS = 9;

// t runs from 0 at the ground to 1 at the crown. The square keeps the foot upright: halfway up, at
// 4 m, the trunk is only 0.4 m off.
Vec3 trunk_at(double t) { return {0.0f, static_cast<float>(PALM_HEIGHT * t), static_cast<float>(PALM_BEND * t * t)}; }

void add_trunk(engine::Surface& surface, const PalmDetail& detail) {
  constexpr Vec4 LIGHT{0.66f, 0.52f, 0.36f, 1.0f}, DARK{0.47f, 0.35f, 0.23f, 1.0f};
  const auto sides = static_cast<std::uint32_t>(detail.trunk_sides);
  for (int ring = 0; ring <= detail.trunk_rings; ++ring) {
    const double t = static_cast<double>(ring) / detail.trunk_rings;
    // About 0.53 m at the foot, where the last term makes it flare, and 0.21 m at the top.
    const double radius = 0.31 - 0.1 * t + 0.22 * std::exp(-9.0 * t);
    const Vec3 center = trunk_at(ring == 0 ? -0.15 : t);  // rooted a little below the ground
    // With fewer than four rings the stripes would be too broad, so the bark takes their mean
    // colour.
    const Vec4 bark = detail.trunk_rings < 4 ? 0.5f * (LIGHT + DARK) : ring % 2 ? LIGHT : DARK;
    for (std::uint32_t side = 0; side < sides; ++side) {
      const Vec3 out = engine::on_sea(polar(TAU * side / sides, 1.0));
      const auto here = static_cast<std::uint32_t>(surface.vertices.size());
      // t * t follows the bend, so the foot stays still and the top has a sway of 1.
      surface.vertices.push_back({center + out * static_cast<float>(radius), out, {t * t, 0.0f}, bark});
      if (ring == 0) continue;
      // The last side wraps round to the first vertex of its ring: with five sides, side 4 gives
      // here - 4.
      const std::uint32_t next = here - side + (side + 1) % sides;
      surface.indices.insert(surface.indices.end(), {here - sides, next - sides, here, next - sides, next, here});
    }
  }
}

struct Frond {
  Vec3 from;
  double yaw, rise, bend, length;  // `rise` is the angle at which it leaves its foot
  double width;                    // of a leaflet, m
};

// A spine that arches over, with a row of pointed leaflets to either side. However many, they cover as much.
void add_frond(engine::Surface& surface, const Frond& frond, int leaflets) {
  constexpr Vec4 SPINE{0.2f, 0.42f, 0.1f, 1.0f}, TIP{0.52f, 0.7f, 0.2f, 1.0f}, YOUNG{0.12f, 0.06f, 0.0f, 0.0f};
  const Vec3 out = engine::on_sea(polar(frond.yaw, 1.0)), side(-out.z, 0.0f, out.x);
  // Fronds that start above 1 m carry on from the trunk's sway of 1, so they stay joined to its
  // top. Ferns start from 0 at the ground.
  const float step = frond.length / leaflets, sway = frond.from.y > 1.0f ? 1.0f : 0.0f;
  Vec3 from = frond.from;
  for (int i = 0; i < leaflets; ++i) {
    // Taken at the middle of each piece. A frond that leaves at 0.5 with a bend of 1.75 points
    // down by nearly 1.25 at its tip.
    const float t = (i + 0.5f) / leaflets, rise = frond.rise - frond.bend * t;
    const Vec3 along = out * std::cos(rise) + Vec3(0.0f, std::sin(rise), 0.0f), up = glm::cross(side, along);
    const Vec3 to = from + along * step;
    // Widest a little before the middle. The sine's range stops short of 0 and PI, so the leaflets
    // at both ends keep some width.
    const float width = frond.width * std::pow(std::sin(PI * lerp(0.12, 0.97, t)), 0.6);
    // The two leaflets have normals of their own, so they share no vertices. They mirror each
    // other with the same index order, so one faces away and the material must be two-sided.
    for (const float hand : {-1.0f, 1.0f}) {
      const Vec3 tip = to + width * (side * (0.92f * hand) + along * 0.55f - up * 0.42f);
      const Vec3 normal = glm::normalize(up + side * (0.35f * hand));
      const auto first = static_cast<std::uint32_t>(surface.vertices.size());
      surface.vertices.push_back({from, normal, {sway + t, 1.0f}, SPINE + YOUNG * t});
      surface.vertices.push_back({to, normal, {sway + t, 1.0f}, SPINE + YOUNG * t});
      surface.vertices.push_back({tip, normal, {sway + 0.3f + t, 1.0f}, TIP + YOUNG * t});
      surface.indices.insert(surface.indices.end(), {first, first + 1, first + 2});
    }
    from = to;
  }
}

void add_nuts(engine::Surface& surface) {
  engine::MeshBuilder nuts;
  for (int i = 0; i < 3; ++i) {
    nuts.color = i % 2 ? Vec4(0.50f, 0.36f, 0.16f, 1.0f) : Vec4(0.42f, 0.46f, 0.14f, 1.0f);
    nuts.sphere(trunk_at(0.96) + engine::on_sea(polar(TAU * i / 3, 0.34)), Vec3(0.24f, 0.28f, 0.24f), 5, 3);
  }
  // The same sway as the top of the trunk, so the nuts move along with it.
  for (engine::Vertex& vertex : nuts.vertices()) vertex.uv = {1.0f, 0.0f};
  const auto first = static_cast<std::uint32_t>(surface.vertices.size());
  surface.vertices.insert(surface.vertices.end(), nuts.vertices().begin(), nuts.vertices().end());
  // The builder counts its vertices from 0, so the indices shift past those already in the
  // surface.
  for (const std::uint32_t index : nuts.indices()) surface.indices.push_back(first + index);
}

}  // namespace

engine::MeshRef palm_mesh(const PalmDetail& detail) {
  engine::Surface surface;
  add_trunk(surface, detail);
  if (detail.nuts) add_nuts(surface);
  // A fixed seed, and no draw depends on the detail, so each level has its fronds in the same
  // places and a change of mesh shows little.
  Random random(3);
  for (int i = 0; i < FRONDS; ++i) {
    const double yaw = TAU * (i + random.real(-0.25, 0.25)) / FRONDS, bend = random.real(1.5, 2.0);
    const double rise = random.real(0.35, 0.75), length = random.real(4.0, 4.8);
    // Every third frond is short and steep. Its rise and length are drawn all the same, which
    // keeps the others in place.
    const bool young = i % 3 == 0;
    add_frond(surface, {trunk_at(1.0), yaw, young ? 1.15 : rise, bend, young ? 3.4 : length, 1.25}, detail.leaflets);
  }
  return std::make_shared<engine::Mesh>(std::vector{std::move(surface)});
}

engine::MeshRef fern_mesh(int leaflets) {
  engine::Surface surface;
  // Fixed, as for palms, so near and far ferns have the same fronds.
  Random random(4);
  for (int i = 0; i < FERN_FRONDS; ++i) {
    const double yaw = TAU * (i + random.real(-0.3, 0.3)) / FERN_FRONDS, bend = random.real(1.6, 2.1);
    const double rise = random.real(0.95, 1.3), length = random.real(1.2, 1.6);
    add_frond(surface, {Vec3(0.0f), yaw, rise, bend, length, 0.5}, leaflets);
  }
  return std::make_shared<engine::Mesh>(std::vector{std::move(surface)});
}

}  // namespace kav
