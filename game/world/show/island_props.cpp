#include "game/world/show/island_props.h"

#include <glm/gtc/matrix_transform.hpp>

namespace kav {
namespace {

using engine::lerp;
using engine::Mat4;
using engine::PI;
using engine::Random;
using engine::TAU;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

// --- the palm: foot at the origin, leaning toward +z. uv: how far the wind moves it, and how much light a leaf lets
// through -------------------------------------------------------------------------------------------------------------

constexpr double PALM_HEIGHT = 8.0, PALM_BEND = 1.6;

struct PalmDetail {
  int trunk_rings, trunk_sides, fronds, leaflets;
};

Vec3 trunk_at(double t) { return {0.0f, static_cast<float>(PALM_HEIGHT * t), static_cast<float>(PALM_BEND * t * t)}; }

void add_trunk(engine::Surface& surface, const PalmDetail& detail) {
  constexpr Vec4 LIGHT{0.66f, 0.52f, 0.36f, 1.0f}, DARK{0.47f, 0.35f, 0.23f, 1.0f};
  const auto sides = static_cast<std::uint32_t>(detail.trunk_sides);
  for (int ring = 0; ring <= detail.trunk_rings; ++ring) {
    const double t = static_cast<double>(ring) / detail.trunk_rings;
    const double radius = 0.31 - 0.1 * t + 0.22 * std::exp(-9.0 * t);
    const Vec3 center = trunk_at(ring == 0 ? -0.15 : t);  // rooted a little below the ground
    for (std::uint32_t side = 0; side < sides; ++side) {
      const Vec3 out = engine::on_sea(polar(TAU * side / sides, 1.0));
      const auto here = static_cast<std::uint32_t>(surface.vertices.size());
      surface.vertices.push_back(
          {center + out * static_cast<float>(radius), out, {t * t, 0.0f}, ring % 2 ? LIGHT : DARK});
      if (ring == 0) continue;
      const std::uint32_t next = here - side + (side + 1) % sides;
      surface.indices.insert(surface.indices.end(), {here - sides, next - sides, here, next - sides, next, here});
    }
  }
}

struct Frond {
  double yaw, rise, bend, length;  // `rise` is the angle at which it leaves the trunk
};

// A spine that arches over, with a row of pointed leaflets to either side.
void add_frond(engine::Surface& surface, const Frond& frond, int leaflets) {
  constexpr Vec4 SPINE{0.2f, 0.42f, 0.1f, 1.0f}, TIP{0.52f, 0.7f, 0.2f, 1.0f}, YOUNG{0.12f, 0.06f, 0.0f, 0.0f};
  const Vec3 out = engine::on_sea(polar(frond.yaw, 1.0)), side(-out.z, 0.0f, out.x);
  const float step = frond.length / leaflets;
  Vec3 from = trunk_at(1.0);
  for (int i = 0; i < leaflets; ++i) {
    const float t = (i + 0.5f) / leaflets, rise = frond.rise - frond.bend * t;
    const Vec3 along = out * std::cos(rise) + Vec3(0.0f, std::sin(rise), 0.0f), up = glm::cross(side, along);
    const Vec3 to = from + along * step;
    const float width = 1.25 * std::pow(std::sin(PI * lerp(0.12, 0.97, t)), 0.6);
    for (const float hand : {-1.0f, 1.0f}) {
      const Vec3 tip = to + width * (side * (0.92f * hand) + along * 0.55f - up * 0.42f);
      const Vec3 normal = glm::normalize(up + side * (0.35f * hand));
      const auto first = static_cast<std::uint32_t>(surface.vertices.size());
      surface.vertices.push_back({from, normal, {1.0f + t, 1.0f}, SPINE + YOUNG * t});
      surface.vertices.push_back({to, normal, {1.0f + t, 1.0f}, SPINE + YOUNG * t});
      surface.vertices.push_back({tip, normal, {1.3f + t, 1.0f}, TIP + YOUNG * t});
      surface.indices.insert(surface.indices.end(), {first, first + 1, first + 2});
    }
    from = to;
  }
}

engine::MeshRef palm(const PalmDetail& detail) {
  engine::Surface surface;
  add_trunk(surface, detail);
  Random random(3);
  for (int i = 0; i < detail.fronds; ++i) {
    const double yaw = TAU * (i + random.real(-0.25, 0.25)) / detail.fronds, bend = random.real(1.5, 2.0);
    const double rise = random.real(0.35, 0.75), length = random.real(4.0, 4.8);
    const bool young = i % 3 == 0;
    add_frond(surface, {yaw, young ? 1.15 : rise, bend, young ? 3.4 : length}, detail.leaflets);
  }
  return std::make_shared<engine::Mesh>(std::vector{std::move(surface)});
}

// --- the rock: 1 m radius, about the origin --------------------------------------------------------------------------

// A ball, cut flat on many sides.
engine::MeshRef rock() {
  engine::MeshBuilder ball;
  ball.sphere(Vec3(0.0f), Vec3(1.0f), 9, 6);
  Random random(8);
  for (int cut = 0; cut < 14; ++cut) {
    const float x = random.real(-1.0, 1.0), y = random.real(-0.6, 1.0), z = random.real(-1.0, 1.0);
    const Vec3 out = glm::normalize(Vec3(x, y, z));
    const float distance = random.real(0.62, 0.86);
    for (engine::Vertex& vertex : ball.vertices()) {
      vertex.pos -= out * std::max(glm::dot(vertex.pos, out) - distance, 0.0f);
    }
  }
  engine::MeshBuilder faces;
  faces.color = {0.0f, 0.0f, 1.0f, 0.0f};  // nothing but rock, to the ground's program
  const auto corner = [&](std::size_t i) { return ball.vertices()[ball.indices()[i]].pos; };
  for (std::size_t i = 0; i < ball.indices().size(); i += 3) faces.triangle(corner(i), corner(i + 1), corner(i + 2));
  return std::make_shared<engine::Mesh>(std::vector{faces.take(nullptr)});
}

// --- where they stand ------------------------------------------------------------------------------------------------

constexpr double CLOSEST_PALMS_M = 3.2;
constexpr Range PALM_GROUND_M{0.3, 24.0};
constexpr Range INLAND_M{-1.5, 7.0};  // of the beach
constexpr double GROUP_M = 18.0;
constexpr int TRIES = 12;  // for each palm

// Palms and rocks of one island.
class Props {
 public:
  Props(const World& world, const IslandInfo& island, const Clearings& clearings)
      : _island(island), _clearings(clearings), _random(Random(world.props_seed()).fork(-1 - island.index)) {
    grow_palms();
    strew_rocks();
    pile_up_crags();
  }

  std::vector<PropBatches::Thing> palms, rocks;

 private:
  void grow_palms();
  void strew_rocks();
  void pile_up_crags();
  void add_palm(const Vec2& local, double angle);
  void add_rock(const Vec2& local, double radius, double height);

  double in(const Range& range) { return _random.real(range[0], range[1]); }
  bool is_rocky() const { return _island.kind == IslandKind::ROCKY; }
  Mat4 stand(const Vec2& local, double height, double yaw) const {
    engine::Node3 node;
    node.place(engine::on_sea(_island.pos + local, height), yaw);
    return node.local;
  }

  const IslandInfo& _island;
  const Clearings& _clearings;
  Random _random;
};

// In small groups, most of them along the beach.
void Props::grow_palms() {
  const bool sandbar = _island.kind == IslandKind::SANDBAR;
  const double usual = _island.large ? 0.7 * _island.rv : 6.0 + 0.2 * _island.rv;
  const std::size_t count = sandbar ? _random.whole(1, 2) : static_cast<int>(usual);
  double group = 0.0;
  for (std::size_t tries = TRIES * count; tries > 0 && palms.size() < count; --tries) {
    if (_random.chance(0.3)) group = _random.real(0.0, TAU);
    const double angle = group + _random.real(-0.5, 0.5) * GROUP_M / _island.rv, shore = _island.shore_r(angle);
    const double middle = 0.5 * _random.unit() * shore, beach = _island.beach_u * shore - in(INLAND_M);
    add_palm(polar(angle, sandbar || _random.chance(0.3) ? middle : beach), angle);
  }
}

// Leaning out to sea.
void Props::add_palm(const Vec2& local, double angle) {
  const double yaw = PI / 2.0 - angle + _random.real(-0.7, 0.7), lean = _random.real(0.0, 0.3);
  const double size = _random.real(0.85, 1.35), yellow = _random.real(-1.0, 1.0);
  const double ground = _island.height_local(local);
  const Vec2 pos = _island.pos + local;
  const auto is_close = [&](const PropBatches::Thing& other) {
    return engine::distance(engine::flat(Vec3(other.transform[3])), pos) < CLOSEST_PALMS_M;
  };
  if (ground < PALM_GROUND_M[0] || ground > PALM_GROUND_M[1] || !_clearings.allow(_island, pos, 0.5) ||
      std::ranges::any_of(palms, is_close)) {
    return;
  }
  const Mat4 leaning = glm::rotate(stand(local, ground, yaw), static_cast<float>(lean), Vec3(1, 0, 0));
  palms.push_back({glm::scale(leaning, Vec3(size)), Vec4(yellow, 0.0f, 0.0f, 0.0f)});
}

// Along the waterline; on rocky and large islands anywhere.
void Props::strew_rocks() {
  const bool stony = _island.large || is_rocky();
  const int count = _island.large ? _random.whole(18, 28) : _random.whole(2, 5) + (is_rocky() ? 8 : 0);
  for (int i = 0; i < count; ++i) {
    const double angle = _random.real(0.0, TAU), waterline = _random.real(0.94, 1.08);
    const double inland = _random.real(0.15, _island.beach_u), radius = _random.real(1.2, 3.2) * (stony ? 1.5 : 1.0);
    const double u = stony && _random.chance(0.45) ? inland : waterline;
    add_rock(polar(angle, u * _island.shore_r(angle)), radius, radius * _random.real(0.6, 1.1));
  }
}

// Around the highest place.
void Props::pile_up_crags() {
  const int count = _island.large ? 22 : is_rocky() ? 9 : 0;
  const double reach = _island.large ? 1.1 * _island.peak_r : 0.33 * _island.rv;
  for (int i = 0; i < count; ++i) {
    const double angle = _random.real(0.0, TAU), away = reach * _random.real(0.1, 1.0);
    const double radius = _island.large ? _random.real(4.0, 9.0) : _random.real(2.5, 5.5);
    add_rock(_island.peak_off + polar(angle, away), radius, radius * _random.real(0.8, 1.2));
  }
}

void Props::add_rock(const Vec2& local, double radius, double height) {
  const double yaw = _random.real(0.0, TAU);
  if (!_clearings.allow(_island, _island.pos + local, radius)) return;
  const Mat4 place = stand(local, _island.height_local(local) + 0.1 * radius, yaw);
  rocks.push_back({glm::scale(place, Vec3(radius, height, radius)), Vec4(0.0f)});
}

}  // namespace

void scatter_props(PropBatches& batches, const World& world, const Clearings& clearings,
                   const engine::MaterialRef& ground) {
  const auto leaves = std::make_shared<engine::Material>("kav_palm");
  leaves->two_sided = true;
  const std::vector<PropBatches::Detail> palms{{palm({9, 7, 12, 9}), leaves, 0.0, 160.0, true, palm({5, 5, 10, 5})},
                                               {palm({3, 4, 8, 4}), leaves, 160.0, 600.0},
                                               {palm({1, 3, 6, 2}), leaves, 600.0, 2500.0}};
  const std::vector<PropBatches::Detail> rocks{{rock(), ground, 0.0, 2200.0, true}};
  for (const IslandInfo& island : world.islands()) {
    const Props props(world, island, clearings);
    batches.add("Palms", island, props.palms, palms);
    batches.add("Rocks", island, props.rocks, rocks);
  }
}

}  // namespace kav
