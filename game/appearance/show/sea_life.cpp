/*
 * Grows limbs, barnacles and weed on one half of the hull, then copies that half to both sides. A
 * limb passes through a chain: its places in shares of the hull become points in the ship's frame,
 * the points become rings with a direction, a belly side and a radius, and the rings are joined
 * into a tube that may carry suckers. From afar the chain takes longer steps and fewer sides, and
 * the small growth is left out. The weed's strands are made by a function that the rigging of
 * wrecks uses too.
 */
#include "game/appearance/show/sea_life.h"

#include "engine/show/color.h"
#include "game/appearance/show/ship_look.h"
#include "game/appearance/show/ship_paint.h"
#include "game/appearance/show/timber.h"

namespace kav {
namespace {

using engine::lerp;
using engine::MeshBuilder;
using engine::normalized;
using engine::PI;
using engine::smoothstep;
using engine::Vec2;
using engine::Vec3;

constexpr double THIN = 0.08;  // a limb's tip, in its thickness

class LifeBuilder {
 public:
  LifeBuilder(const HullShape& shape, int level, const Skin& skin, bool closely)
      : _shape(shape), _look(ship_look(skin.look)), _paint(ship_paint(level, skin)), _level(level), _closely(closely) {}

  void build(MeshBuilder& out) {
    for (const SeaLimb& limb : _look.limbs) {
      // Judged by the last place alone, before any curl: a limb ending at 1.8 rail heights is kept
      // from afar, one ending at 0.4 is not.
      const bool stands_out = _closely || limb.way.back().up > 1.0;  // else it can't be told from the hull
      if (stands_out && _level >= limb.from_level) grow(limb);
    }
    if (_closely) barnacles();
    if (_closely && _look.wrecked) weed();
    add_to_both_sides(out, _half.take(nullptr));
  }

 private:
  struct Ring {
    Vec3 center, ahead;
    // A unit vector at a right angle to `ahead`; grow() and suckers() count on this when they
    // cross the two.
    Vec3 belly{0.0f};  // toward the side with the suckers
    double radius = 0.0;
  };

  Vec3 place(const SeaLimb::Place& at) const;
  std::vector<Vec3> way(const SeaLimb& limb) const;
  std::vector<Ring> rings(const SeaLimb& limb) const;
  void grow(const SeaLimb& limb);
  void suckers(const std::vector<Ring>& rings);
  void barnacles();
  void weed();

  MeshBuilder _half;  // the port side
  const HullShape& _shape;
  const ShipLook& _look;
  const ShipPaint _paint;
  const int _level;
  const bool _closely;
};

// `along` runs from 0 at the stern to 1 at the stem, `up` is in rail heights and `out` in half
// beams from the skin, negative being inside. `along` may pass either end, as limbs reach beyond
// the hull.
Vec3 LifeBuilder::place(const SeaLimb::Place& at) const {
  const double y = at.up * _shape.rail_y(engine::clamp(at.along, 0.0, 1.0));
  const double z = lerp(_shape.stern_z(y), _shape.stem_z(y), at.along);
  // Above the rail there is no skin to measure from, so the rail's own is used.
  const double skin = _shape.skin(engine::clamp(at.along, 0.0, 1.0), std::min(y, _shape.rail_y(at.along))).x;
  return {skin + at.out * _shape.half_beam, y, z};
}

// Points at even distances, first through the places, then rolling in.
std::vector<Vec3> LifeBuilder::way(const SeaLimb& limb) const {
  // With a thickness of 0.18 and a half beam of 5 the points lie about 1.26 apart seen closely,
  // 2.34 from afar.
  const float step = static_cast<float>((_closely ? 1.4 : 2.6) * limb.thick * _shape.half_beam);
  std::vector<Vec3> places;
  for (const SeaLimb::Place& at : limb.way) places.push_back(place(at));
  const auto last = places.size() - 1;
  std::vector<Vec3> points{places.front()};
  for (std::size_t i = 0; i < last; ++i) {
    // A Catmull-Rom curve through the places. At either end the missing neighbour is replaced by
    // the end place itself.
    const Vec3 &a = places[i == 0 ? 0 : i - 1], &b = places[i], &c = places[i + 1], &d = places[std::min(i + 2, last)];
    for (int k = 1; k <= 32; ++k) {
      const float t = static_cast<float>(k) / 32.0f;
      const Vec3 at = 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * (t * t) +
                              (3.0f * b - a - 3.0f * c + d) * (t * t * t));
      // Of the 32 samples in a section only those a full step from the last kept point are taken,
      // whichever section that point came from.
      if (glm::distance(at, points.back()) >= step) points.push_back(at);
    }
  }
  if (limb.curl_deg == 0.0) {
    // The samples may stop short of the end, so the last point is moved onto it.
    points.back() = places.back();
    return points;
  }
  // It goes on bending as it did, ever more closely.
  const std::size_t end = points.size() - 1;
  // Needs three points, so a limb that curls must be longer than two steps, and must bend at its
  // end: a straight one gives `inward` no direction.
  Vec3 ahead = normalized(points[end] - points[end - 1]);
  const Vec3 before = normalized(points[end - 1] - points[end - 2]);
  Vec3 inward = normalized(ahead - before - ahead * glm::dot(ahead - before, ahead));
  for (double turned = 0.0; turned < limb.curl_deg;) {
    // The bend tightens from 4 thicknesses to 1.3, fastest at first because of the root.
    const double share = turned / limb.curl_deg,
                 radius = lerp(4.0, 1.3, std::sqrt(share)) * limb.thick * _shape.half_beam;
    // Seen closely the first turn is 1.4 / 4 = 0.35 radians, or 20 degrees. Near the tip the same
    // step would turn too sharply, so the cap of 0.55 holds it to about 31 degrees.
    const double angle = std::min(_closely ? 0.55 : 1.1, step / radius);
    points.push_back(points.back() + ahead * static_cast<float>(angle * radius));
    const Vec3 old = ahead;
    const float c = std::cos(angle), s = std::sin(angle);
    // Turns both vectors by the same angle in the plane of the curl. `inward` needs the direction
    // from before the turn, hence `old`.
    ahead = normalized(old * c + inward * s);
    inward = normalized(inward * c - old * s);
    turned += engine::degrees(angle);
  }
  return points;
}

std::vector<LifeBuilder::Ring> LifeBuilder::rings(const SeaLimb& limb) const {
  const std::vector<Vec3> points = way(limb);
  std::vector<Ring> rings;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const Vec3 &before = points[i == 0 ? 0 : i - 1], &after = points[std::min(i + 1, points.size() - 1)];
    // 1 at the root and 0 at the tip. Halfway the radius is still about 0.63 of the full one. Two
    // points at least are needed, or this divides by zero.
    const double left = 1.0 - static_cast<double>(i) / static_cast<double>(points.size() - 1);
    rings.push_back({.center = points[i],
                     .ahead = normalized(after - before),
                     .radius = lerp(THIN, 1.0, std::pow(left, 0.75)) * limb.thick * _shape.half_beam});
  }
  // From the tip, whose belly lies within its curl, to the root.
  const std::size_t tip = rings.size() - 1;
  // The change of direction at the tip points into the curl. Each ring toward the root takes its
  // neighbour's belly less the part along its own direction, so the tube doesn't twist.
  Vec3 belly = rings[tip].ahead - rings[tip - 1].ahead;
  for (std::size_t i = tip + 1; i-- > 0;) {
    belly = normalized(belly - rings[i].ahead * glm::dot(belly, rings[i].ahead));
    rings[i].belly = belly;
  }
  return rings;
}

void LifeBuilder::grow(const SeaLimb& limb) {
  const std::vector<Ring> all = rings(limb);
  const int sides = _closely ? 6 : 3;
  const double wide = _closely ? 1.0 : 1.3;  // three sides alone would look thinner
  const auto first = static_cast<std::uint32_t>(_half.vertices().size());
  for (const Ring& ring : all) {
    const Vec3 aside = glm::cross(ring.ahead, ring.belly);
    for (int i = 0; i < sides; ++i) {
      const double angle = 2.0 * PI * i / sides;
      const Vec3 out = ring.belly * static_cast<float>(std::cos(angle)) + aside * static_cast<float>(std::sin(angle));
      // Angle 0 faces the belly. Of six sides that one gets the full belly colour, its two
      // neighbours about 0.74 of it and the rest none.
      const engine::Color color = engine::mixed(_paint.limb, _paint.belly, smoothstep(-0.1, 0.8, std::cos(angle)));
      _half.vertices().push_back(
          {ring.center + out * static_cast<float>(wide * ring.radius), out, PLAIN_EDGES, painted(color, Stuff::FLESH)});
    }
  }
  for (std::size_t ring = 0; ring + 1 < all.size(); ++ring) {
    for (int i = 0; i < sides; ++i) {
      // `first` skips the limbs already in the mesh, and `next` wraps around to close the ring.
      const auto low = first + static_cast<std::uint32_t>(ring) * sides, high = low + sides;
      const std::uint32_t next = (i + 1) % sides;
      for (const std::uint32_t corner : {low + i, high + i, high + next, low + i, high + next, low + next}) {
        _half.indices().push_back(corner);
      }
    }
  }
  if (_closely && _look.suckers) suckers(all);
}

// In two rows along the belly.
void LifeBuilder::suckers(const std::vector<Ring>& rings) {
  constexpr int CORNERS = 4;
  _half.color = painted(_paint.light, _level >= 4 ? Stuff::GLOWING : Stuff::FLESH);
  // Leaves out the root and the last two rings.
  for (std::size_t i = 1; i + 2 < rings.size(); ++i) {
    const Ring& ring = rings[i];
    const Vec3 aside = glm::cross(ring.ahead, ring.belly);
    const float radius = static_cast<float>(ring.radius);
    for (const float side : {-0.8f, 0.8f}) {
      const Vec3 out = normalized(ring.belly + aside * side), across = glm::cross(out, ring.ahead);
      const auto rim = [&](int corner) {
        const double angle = 2.0 * PI * corner / CORNERS;
        const Vec3 from_middle =
            ring.ahead * static_cast<float>(std::cos(angle)) + across * static_cast<float>(std::sin(angle));
        return ring.center + radius * (0.9f * out + 0.4f * from_middle);
      };
      for (int corner = 0; corner < CORNERS; ++corner) {
        // A low pyramid: its rim is sunk to 0.9 of the limb's radius and its point stands out at
        // 1.2. Corner 4 falls on corner 0, so no wrapping is needed.
        _half.triangle(ring.center + 1.2f * radius * out, rim(corner + 1), rim(corner));
      }
    }
  }
}

void LifeBuilder::barnacles() {
  // A fixed seed puts them in the same spots at each build.
  engine::Random random(7);
  double along = 0.0, y = 0.0;
  for (int i = 0; i < _look.barnacles * _level; ++i) {
    // Every sixth starts a new cluster, the very first included; the others wander on from the one
    // before.
    if (i % 6 == 0) {  // they sit together
      along = random.real(0.04, 0.92);
      y = random.real(0.0, 1.0) * _shape.wale_top;
    }
    along += random.real(-0.4, 0.5) / _shape.length;
    y += random.real(-0.25, 0.25);
    const auto size = static_cast<float>(random.real(0.12, 0.3));
    _half.transform = _shape.on_skin(along, y);
    _half.color = painted(_paint.trim, Stuff::PLAIN);
    _half.cylinder(Vec3(0.0f), {0.0f, 0.0f, 1.1f * size}, size, 0.5 * size, 5, false);
  }
  // weed() comes next and gives its points in the ship's frame, so the skin's transform must not
  // stay.
  _half.transform = engine::Mat4(1.0f);
}

// Over the rail, and below the guns.
void LifeBuilder::weed() {
  engine::Random random(11);
  for (int i = 0; i < 6 + 3 * _level; ++i) {
    const double along = random.real(0.02, 0.94);
    // Between the guns' ends the weed hangs from the wale, elsewhere from the rail. Each line
    // covers 0.05 of the hull, so the furthest ends at 0.99.
    const bool has_guns = along > 0.14 && along < 0.84;
    const double up = has_guns ? _shape.wale_top : _shape.waist_rail_y;
    hang_weed(_half, random, _shape.on_line(along, up, 0.14), _shape.on_line(along + 0.05, up, 0.14));
  }
}

}  // namespace

void hang_weed(MeshBuilder& out, engine::Random& random, const Vec3& from, const Vec3& to) {
  const int strands = 2 + static_cast<int>(1.5f * glm::distance(from, to));
  for (int i = 0; i < strands; ++i) {
    const Vec3 high = glm::mix(from, to, static_cast<float>(random.unit()));
    // Leaves the builder's colour changed, so a caller must set its own before adding more.
    out.color = painted(engine::mixed(engine::rgb(0x2c4a2a), engine::rgb(0x6c8a3c), random.unit()), Stuff::PLAIN);
    out.cylinder(high, high - Vec3(0.0f, random.real(0.4, 1.9), 0.0f), 0.15, 0.03, 3, false);
  }
}

void build_sea_life(MeshBuilder& out, const HullShape& shape, int level, const Skin& skin, bool closely) {
  LifeBuilder(shape, level, skin, closely).build(out);
}

}  // namespace kav
