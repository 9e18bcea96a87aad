/*
 * Turns one level's row of masts into two meshes: tapered cylinders for wood and rope, and grids
 * of cloth for the sails. A builder lives for one build. It walks the masts from the bow, giving
 * each its pole, square sails, top and shrouds, then hangs the jib from the first mast and the
 * spanker from the last. These steps share the small height functions for foot, yard, top and end,
 * so that a mast's parts meet. A distant build takes the same steps with coarser cloth and drops
 * the wood.
 */
#include "game/appearance/show/rig_mesh.h"

#include "game/appearance/show/sea_life.h"
#include "game/appearance/show/ship_look.h"
#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::lerp;
using engine::MeshBuilder;
using engine::PI;
using engine::Vec2;
using engine::Vec3;

// In shares of the main mast, which stands under the pennant.
struct Mast {
  double z;  // in hull lengths from it
  double height, width;
  // 3 picks THREE_YARDS, any other number TWO_YARDS.
  int sails;  // square ones
};
// A row with masts has one at exactly 0.0, by which broken() and crows_nest() know the main mast.
// jib() takes the first of a row and spanker() the last, so a rig needs a row that isn't empty; a
// single mast carries both.
const ByLevel<std::vector<Mast>> MASTS{{
    {},
    {{0.0, 1.0, 1.0, 2}},
    {{0.265, 0.88, 0.88, 2}, {0.0, 1.0, 1.0, 2}},
    {{0.275, 0.9, 0.9, 3}, {0.0, 1.0, 1.0, 3}, {-0.165, 0.76, 0.66, 2}},
    {{0.22, 0.92, 0.93, 3}, {0.0, 1.0, 1.0, 3}, {-0.235, 0.78, 0.72, 2}},
}};

// How high a yard hangs between the lowest sail's foot and the masthead, and its share of the mast's width.
struct Yard {
  double height, width;
};
// Lowest first: yards() drops the highest from the end, and top_y() takes the front. With a foot
// at 4 and a masthead at 24, a height of 0.58 puts the yard at 4 + 0.58 * 20 = 15.6.
const std::vector<Yard> TWO_YARDS{{0.58, 1.0}, {0.96, 0.72}}, THREE_YARDS{{0.44, 1.0}, {0.76, 0.82}, {0.97, 0.6}};

constexpr double JIB_ROOM_M = 0.5;   // from the sail behind it
constexpr double ASKEW = 0.09;       // the slope of a wreck's yards
constexpr double BRACED_DEG = 12.0;  // the yards are turned so far to catch the wind

// As seen from where the wind blows it to.
struct Cloth {
  Vec3 upper_left, upper_right, lower_right, lower_left;
  // Must be level, as sail() hands on only the x and z of the push.
  Vec3 belly;    // how far full wind pushes the middle
  float hollow;  // share of the height by which the foot is cut out
  int columns, rows;
};

class RigBuilder {
 public:
  RigBuilder(MeshBuilder& spars, MeshBuilder& sails, const HullShape& shape, const HullInfo& info,
             const HullMounts& mounts, int level, const Skin& skin, bool distant)
      : _spars(spars),
        _sails(sails),
        _shape(shape),
        _paint(ship_paint(level, skin)),
        _wrecked(ship_look(skin.look).wrecked),
        _main(mounts.pennant.position),
        _width(info.overall_beam),
        _radius(0.011 * _main.y + 0.05),
        _masts(at_level(MASTS, level)),
        _distant(distant) {}

  void build() {
    for (const Mast& mast : _masts) {
      pole(mast);
      square_sails(mast);
      crows_nest(mast);
      shrouds(mast);
    }
    jib();
    spanker();
    // Comes last because sail() adds its vertices without normals.
    _sails.smooth_normals();
  }

 private:
  Vec3 head(const Mast& mast) const { return {0.0f, _main.y * mast.height, _main.z + mast.z * _shape.length}; }
  double deck_at(double z) const {
    return z < _shape.quarter_z ? _shape.quarter_y : z > _shape.fore_z ? _shape.fore_y : _shape.deck_y;
  }
  double rail_at(double z) const { return _shape.rail_y(_shape.along(z, deck_at(z))); }
  double foot(const Mast& mast) const { return rail_at(head(mast).z) + 0.09 * _main.y; }  // of the lowest sail
  double lowest_width(const Mast& mast) const { return 1.06 * _width * mast.width; }
  static double belly_of(double width) { return 0.2 * width; }               // of a square sail
  // The main mast stays whole even in a wreck, as the pennant flies from its top.
  bool broken(const Mast& mast) const { return _wrecked && mast.z != 0.0; }  // it has lost its highest yard
  std::span<const Yard> yards(const Mast& mast) const {
    const std::span<const Yard> all = mast.sails == 3 ? THREE_YARDS : TWO_YARDS;
    return all.first(all.size() - (broken(mast) ? 1 : 0));
  }
  double yard_y(const Mast& mast, const Yard& yard) const { return lerp(foot(mast), head(mast).y, yard.height); }
  double top_y(const Mast& mast) const { return yard_y(mast, yards(mast).front()) + 0.2; }  // above the lowest yard
  // A broken mast ends a little above the highest yard it has left, so that yard still has wood to
  // hang on.
  double end_y(const Mast& mast) const {
    return broken(mast) ? yard_y(mast, yards(mast).back()) + 0.08 * _main.y : head(mast).y;
  }

  void pole(const Mast& mast);
  void square_sails(const Mast& mast);
  void crows_nest(const Mast& mast);
  void shrouds(const Mast& mast);
  void jib();
  void spanker();
  void spar(const Vec3& from, const Vec3& to, double radius_from, double radius_to);
  void rope(const Vec3& from, const Vec3& to, double radius);
  void sail(const Cloth& cloth);

  MeshBuilder& _spars;
  MeshBuilder& _sails;
  const HullShape& _shape;
  const ShipPaint _paint;
  const bool _wrecked;
  engine::Random _random;
  // Declared before `_radius`, which is worked out from its height: members are set in the order
  // they are declared.
  const Vec3 _main;  // the top of the main mast
  const double _width, _radius;
  const std::vector<Mast>& _masts;  // from the bow
  const bool _distant;
};

void RigBuilder::pole(const Mast& mast) {
  const Vec3 top(0.0f, end_y(mast), head(mast).z);
  spar({0.0f, deck_at(top.z) - 0.2, top.z}, top, _radius, 0.5 * _radius);
  if (broken(mast)) {
    // Splinters around the stump, rooted 0.2 below its end. The further one leans to positive x
    // the shorter it is: they rise 1.2, 0.85 and 0.55 from their roots.
    for (const float aside : {-0.6f, 0.1f, 0.7f}) {
      const Vec3 foot = top + Vec3(0.5f * aside * _radius, -0.2f, 0.3f * aside * _radius);
      spar(foot, foot + Vec3(0.3f * aside, 0.9f - 0.5f * aside, 0.0f), 0.35 * _radius, 0.02);
    }
    return;
  }
  _spars.color = painted(_paint.gilt, Stuff::METAL);
  _spars.sphere(top, Vec3(0.9 * _radius), 8, 5);
}

// Works upward from the lowest yard. Each sail hangs from its own yard, and its foot takes height,
// width and slope from the yard beneath, which the three `_below` variables carry from one turn to
// the next. The lowest sail has no yard under it and starts from foot() and lowest_width().
void RigBuilder::square_sails(const Mast& mast) {
  const auto brace = static_cast<float>(engine::radians(BRACED_DEG));
  // `ahead` is where the braced sails face, and `level` lies at a right angle to it along the
  // yards. Both are level unit vectors.
  const Vec3 ahead(std::sin(brace), 0.0f, std::cos(brace)), level(ahead.z, 0.0f, -ahead.x), up(0.0f, 1.0f, 0.0f);
  const Vec3 axis(0.0f, 0.0f, head(mast).z);
  Vec3 across_below = level;
  double below = foot(mast), width_below = lowest_width(mast);
  for (const Yard& yard : yards(mast)) {
    const auto half = static_cast<float>(0.5 * _width * mast.width * yard.width);
    // A slope of up to 0.09 tilts a wreck's yard by about 5 degrees. Normalizing keeps the yard's
    // length whatever the slope.
    const Vec3 across =
        _wrecked ? engine::normalized(level + up * static_cast<float>(_random.real(-ASKEW, ASKEW))) : level;
    const Vec3 middle = axis + ahead * static_cast<float>(_radius + 0.1) + up * static_cast<float>(yard_y(mast, yard));
    // Two halves from the middle, so that the yard tapers toward both ends.
    spar(middle, middle - across * half, 0.7 * _radius, 0.35 * _radius);
    spar(middle, middle + across * half, 0.7 * _radius, 0.35 * _radius);

    const Vec3 high = middle + ahead * 0.12f - up * 0.08f, low(high.x, below, high.z);
    const Vec3 upper = across * (0.94f * half), lower = across_below * static_cast<float>(0.5 * width_below);
    // Comparing addresses works because each call of yards() views the same static table and
    // `yard` is a reference into it.
    const bool lowest = &yard == &yards(mast).front();
    sail({.upper_left = high - upper,
          .upper_right = high + upper,
          .lower_right = low + lower,
          .lower_left = low - lower,
          .belly = ahead * static_cast<float>(belly_of(width_below)),
          .hollow = lowest ? 0.16f : 0.1f,
          .columns = 9,
          .rows = 5});
    if (_wrecked) hang_weed(_spars, _random, middle - across * half, middle + across * half);
    across_below = across;
    // The next foot begins just above this yard and spans 92% of it, as 1.84 * half is measured
    // against a full length of 2 * half.
    below = middle.y + 0.25;
    width_below = 1.84 * half;
  }
}

void RigBuilder::crows_nest(const Mast& mast) {
  const Vec3 floor(0.0f, top_y(mast), head(mast).z);
  const double radius = 0.07 * _width * mast.width + 0.25;
  _spars.color = painted(_paint.wale);
  _spars.cylinder(floor, floor + Vec3(0.0f, 0.22f, 0.0f), 0.6 * radius, radius, 8);
  // Only the main mast gets the wall around its floor; the others keep the bare platform.
  if (mast.z != 0.0) return;
  _spars.color = painted(_paint.band);
  _spars.cylinder(floor + Vec3(0.0f, 0.2f, 0.0f), floor + Vec3(0.0f, 1.1f, 0.0f), radius, 1.15 * radius, 8, false);
}

// Three ropes a side, with rungs.
void RigBuilder::shrouds(const Mast& mast) {
  constexpr int RUNGS = 5;
  for (const float side : {1.0f, -1.0f}) {
    const Vec3 high(0.25f * side, top_y(mast), head(mast).z);
    const auto low = [&](double place) {
      // The feet of the ropes step aft from the mast. On a hull 40 long they stand 0.42, 1.82 and
      // 3.22 behind it, each at the rail's own height and width there.
      const double z = high.z - place * 0.035 * _shape.length, y = rail_at(z);
      return Vec3(side * (_shape.half_width(z, y) + 0.05), y, z);
    };
    const Vec3 fore = low(0.3), aft = low(2.3);
    for (const Vec3& end : {fore, low(1.3), aft}) rope(end, high, 0.045);
    for (int i = 1; i <= RUNGS; ++i) {
      // Dividing by 6.5 puts the rungs from 0.15 to 0.77 of the way up, so none lands where the
      // ropes run together.
      const float up = static_cast<float>(i) / (RUNGS + 1.5f);
      rope(glm::mix(fore, high, up), glm::mix(aft, high, up), 0.03);
    }
  }
}

// The bowsprit, and between it and the foremast a three-cornered sail, which stays ahead of the foremast's own.
void RigBuilder::jib() {
  const Mast& mast = _masts.front();
  const Vec3 tip(0.0f, _shape.rail_y(1.0) + 0.09 * _shape.length, 0.5 * _shape.length);
  spar({0.0f, _shape.fore_y + 0.5, _shape.fore_z + 0.6}, tip, 0.85 * _radius, 0.42 * _radius);
  // On a broken foremast the usual height may lie above the stump, so the rope is then tied 0.2
  // below its end.
  const Vec3 top(0.0f, std::min(lerp(foot(mast), head(mast).y, 0.8), end_y(mast) - 0.2), head(mast).z);
  rope(tip, top, 0.05);
  // belly_of() is also what square_sails() uses, so the gap follows the lowest square sail when
  // that changes. For a beam of 10 and a mast width of 0.9 the belly alone takes 0.2 * 9.54, about
  // 1.9.
  const float clear = static_cast<float>(belly_of(lowest_width(mast)) + _radius + JIB_ROOM_M);
  // Finds the point of the rope that lies `clear` ahead of the mast. With the tip 10 ahead of the
  // mast and `clear` 3, the share is 0.7, which leaves 3. The tip must be further ahead than
  // `clear`, or the share turns negative and the sail starts beyond the tip.
  const Vec3 high = glm::mix(tip, top, (tip.z - top.z - clear) / (tip.z - top.z)), low = glm::mix(tip, top, 0.06f);
  const Vec3 clew(0.0f, foot(mast) - 0.2, top.z + clear);
  // Both upper corners are one point, which makes the four-cornered grid a triangle.
  sail({.upper_left = high,
        .upper_right = high,
        .lower_right = low,
        .lower_left = clew,
        .belly = {0.1f * (low.z - clew.z), 0.0f, 0.0f},
        .hollow = 0.08f,
        .columns = 5,
        .rows = 5});
}

// Behind the last mast, between a gaff and a boom.
void RigBuilder::spanker() {
  const Mast& mast = _masts.back();
  const double z = head(mast).z, top = top_y(mast), boom = _shape.quarter_y + 2.9;  // over the captain's head
  // The stern lies toward negative z, so the boom ends 0.3 beyond it.
  const double aft = _shape.stern_z(_shape.quarter_y) - 0.3;
  const Vec3 tack(0.0f, boom, z - 0.4), clew(0.0f, boom + 0.3, aft);
  const Vec3 throat(0.0f, top - 0.3, z - 0.3), peak(0.0f, top + 0.12 * _main.y, lerp(z, aft, 0.72));
  spar(tack, clew, 0.12, 0.08);
  spar(throat, peak, 0.1, 0.07);
  sail({.upper_left = peak,
        .upper_right = throat,
        .lower_right = tack,
        .lower_left = clew,
        .belly = {0.09f * (clew.z - tack.z), 0.0f, 0.0f},
        .hollow = 0.05f,
        .columns = 5,
        .rows = 4});
}

// --- pieces --------------------------------------------------------------------------------------------------

void RigBuilder::spar(const Vec3& from, const Vec3& to, double radius_from, double radius_to) {
  _spars.color = painted(_paint.spar, Stuff::PLAIN);
  _spars.cylinder(from, to, radius_from, radius_to, 6);
}

void RigBuilder::rope(const Vec3& from, const Vec3& to, double radius) {
  // Taken before the cylinder is added, so that only this rope's vertices get its radius in uv.x
  // and the spars already there stay as they are.
  const std::size_t first = _spars.vertices().size();
  _spars.color = painted(engine::rgb(0x4a3828), Stuff::ROPE);
  _spars.cylinder(from, to, radius, radius, 3, false);
  for (std::size_t i = first; i < _spars.vertices().size(); ++i) _spars.vertices()[i].uv.x = static_cast<float>(radius);
}

// Lays a grid between the four corners, bulges it by the belly and cuts out the foot. From afar
// each sail is 3 by 2 quads, 12 triangles, where a square sail seen closely has 9 by 5, which is
// 90.
void RigBuilder::sail(const Cloth& cloth) {
  const int columns = _distant ? 3 : cloth.columns, rows = _distant ? 2 : cloth.rows;
  const auto point = [&](int column, int row) {
    const float u = static_cast<float>(column) / columns, v = static_cast<float>(row) / rows;
    // 0 at both sides and 1 halfway, so the side edges aren't pushed and the corners stay where
    // the caller put them.
    const float middle = 1.0f - (2.0f * u - 1.0f) * (2.0f * u - 1.0f);
    // The sine peaks at v of about 0.6, so the sail is fullest below its middle. The head still
    // gets about 0.19 of the push and the foot 0.59.
    const float full = std::pow(middle, 0.8f) * std::sin(static_cast<float>(PI) * (0.06f + 0.74f * v));
    const Vec3 push = cloth.belly * full, top = glm::mix(cloth.upper_left, cloth.upper_right, u);
    // The foot rises by `hollow` of the height in its middle: 0.16 ends it at 0.84. Squaring v
    // keeps the change low down, only 0.04 at half height.
    const Vec3 flat =
        glm::mix(top, glm::mix(cloth.lower_left, cloth.lower_right, u), v - cloth.hollow * middle * v * v);
    return engine::Vertex{.pos = flat + push, .uv = Vec2(push.x, push.z)};  // as the program `sail` wants it
  };
  // Counts the near grid's columns even from afar, so a square sail has 9 strips at any distance;
  // the coarse corners then lie at 0, 3, 6 and 9.
  const auto strips = static_cast<float>(cloth.columns);
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) {
      const auto first = static_cast<std::uint32_t>(_sails.vertices().size());
      for (const auto& [right, down] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
        const float at = strips * (column + right) / columns, under = static_cast<float>(row + down) / rows;
        const float height = glm::distance(point(column + right, 0).pos, point(column + right, rows).pos);
        _sails.vertices().push_back(point(column + right, row + down));
        // Not a colour but distances to the four edges: left and right in strips, top and bottom
        // in length along this column.
        _sails.vertices().back().color = {at, strips - at, under * height, (1.0f - under) * height};
      }
      for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) _sails.indices().push_back(first + corner);
    }
  }
}

}  // namespace

void build_rig(MeshBuilder& spars, MeshBuilder& sails, const HullShape& shape, const HullInfo& info,
               const HullMounts& mounts, int level, const Skin& skin) {
  RigBuilder(spars, sails, shape, info, mounts, level, skin, false).build();
}

void build_distant_sails(MeshBuilder& sails, const HullShape& shape, const HullInfo& info, const HullMounts& mounts,
                         int level, const Skin& skin) {
  // Filled only because the builder needs somewhere to put the wood, and thrown away on return.
  MeshBuilder spars;
  RigBuilder(spars, sails, shape, info, mounts, level, skin, true).build();
}

}  // namespace kav
