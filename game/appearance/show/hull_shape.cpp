/*
 * Works out the form of a hull from a few sizes and the places of its mounts. The constructor
 * settles where the decks begin and how high the rails stand; after that the methods are pure
 * functions of a share along the hull and a height. skin() gives the bare surface, rail_y() and
 * sweep() lift a height given amidships toward the ends, and on_line() joins the two.
 */
#include "game/appearance/show/hull_shape.h"

namespace kav {
namespace {

constexpr double BULWARK_M = 1.3;       // above the main deck: a gun's port fits in
constexpr double QUARTER_RAIL_M = 1.0;  // above the raised decks
constexpr double FORE_RAIL_M = 0.75;
constexpr double GUN_ROOM_M = 1.8, CREW_ROOM_M = 1.2;  // kept free behind the last gun and the last sailor
constexpr double HARPOON_ROOM_M = 1.3;
constexpr double WIDEST = 0.5;       // along the hull
constexpr double STERN_RAKE = 0.26;  // metres aft for each upward

using engine::clamp;
using engine::lerp;
using engine::Mat4;
using engine::smoothstep;
using engine::Vec3;
using engine::Vec4;

// A right-handed frame whose z is `out` and whose y is as near to upright as that allows. `out`
// must not be vertical, or the cross product vanishes.
Mat4 facing(const Vec3& origin, const Vec3& out) {
  const Vec3 z = engine::normalized(out), x = engine::normalized(glm::cross(Vec3(0, 1, 0), z));
  return Mat4(Vec4(x, 0), Vec4(glm::cross(z, x), 0), Vec4(z, 0), Vec4(origin, 1));
}

}  // namespace

// Members are set in the order of their declaration, so deck_y has to stay ahead of the heights
// that are built on it.
HullShape::HullShape(const HullInfo& info, const HullMounts& mounts)
    : length(info.length),
      half_beam(0.5 * info.beam),
      draft(info.draft),
      deck_y(info.deck_y),
      quarter_y(std::max<double>(mounts.captain.position.y, deck_y)),
      fore_y(deck_y),
      quarter_z(info.keel_center_z),
      fore_z(info.keel_center_z + 0.5 * info.waterline_length),
      waist_rail_y(deck_y + BULWARK_M),
      line_y(0.36),
      wale_y(0.46 * deck_y),
      wale_top(0.6 * deck_y),
      band_y(deck_y + 0.1),
      sill_y(deck_y + 0.36),
      lintel_y(deck_y + 1.14),
      _stern_z(info.keel_center_z - 0.5 * info.waterline_length),
      _stem_z(info.keel_center_z + 0.5 * info.waterline_length) {
  // Draws the start of the quarterdeck aft until each place has room behind it: a gun at z = -4
  // pushes it to -5.8 or further. Mounts 0.1 or more above the main deck are passed over.
  const auto keep_free = [&](const std::vector<Mount>& places, double room) {
    for (const Mount& mount : places) {
      if (mount.position.y < deck_y + 0.1) quarter_z = std::min(quarter_z, mount.position.z - room);
    }
  };
  keep_free(mounts.cannons_port, GUN_ROOM_M);
  keep_free(mounts.crew, CREW_ROOM_M);
  for (const Mount& mount : mounts.harpoons) {
    fore_y = std::max<double>(fore_y, mount.position.y);
    fore_z = std::min(fore_z, mount.position.z - HARPOON_ROOM_M);
  }
  // Only now, as the harpoons may have raised fore_y. A raised deck's rail is never lower than the
  // one at the guns.
  _quarter_rail_y = std::max(waist_rail_y, quarter_y + QUARTER_RAIL_M);
  _fore_rail_y = std::max(waist_rail_y, fore_y + FORE_RAIL_M);
}

// Raked aft above the water and drawn forward below it: 5 up lies 1.3 aft, 2 down lies 1 forward.
double HullShape::stern_z(double y) const { return _stern_z - (y > 0.0 ? STERN_RAKE * y : 0.5 * y); }

double HullShape::stem_z(double y) const {
  if (y > 0.0) return _stem_z + 0.42 * y;
  // A parabola toward the keel. With a draft of 2, a depth of 1 draws the stem back by 0.45 and
  // the full depth by 1.8.
  const double deep = y / draft;
  return _stem_z - 0.9 * draft * deep * deep;
}

// Undoes the lerp in skin() at the same height. It isn't clamped: places beyond the hull give less
// than 0 or more than 1.
double HullShape::along(double z, double y) const { return (z - stern_z(y)) / (stem_z(y) - stern_z(y)); }

double HullShape::half_width(double z, double y) const {
  const double at = along(z, y);
  return at <= 0.0 || at >= 1.0 ? 0.0 : skin(at, y).x;
}

Vec3 HullShape::skin(double along, double y) const {
  const double z = lerp(stern_z(y), stem_z(y), along);
  const double under = clamp(-y / draft, 0.0, 1.0), over = clamp(y / waist_rail_y, 0.0, 1.5);

  double width = half_beam;
  if (along > WIDEST) {  // round and full above the water, finer below
    const double ahead = (along - WIDEST) / (1.0 - WIDEST);
    // Full at the widest point and 0 at the stem; halfway there it is about 0.89 at the waterline.
    // The max keeps the base of the power from going negative when on_skin() looks just past the
    // stem.
    width *= std::pow(std::max(0.0, 1.0 - std::pow(ahead, lerp(2.5, 1.7, under))), lerp(0.62, 1.0, under));
  } else {  // below the water the hull runs out toward the rudder
    const double stern = lerp(0.8, 0.12, smoothstep(-0.2, 1.0, under));
    // The step begins before the stern, at -0.35, so the sides still widen there instead of
    // starting out parallel. At the widest point it gives 1, as the other branch does.
    width *= lerp(stern, 1.0, smoothstep(-0.35, 1.0, along / WIDEST));
  }
  width *= std::pow(1.0 - std::pow(under, 2.4), 0.75);                                     // round bilges
  // About 2.7% wider at half the rail's height and 7% narrower at the rail. The min stops the sine
  // from turning negative higher up.
  width *= 1.0 + 0.045 * std::sin(engine::PI * std::min(over, 1.0)) - 0.07 * over * over;  // and it leans in above
  return {width, y, z};
}

double HullShape::rail_y(double along) const {
  // Taken at the waterline, because the true ends depend on the height that is being worked out.
  const double z = lerp(_stern_z, _stem_z, along);
  // The edges of the first step are given in falling order, so it rises toward the stern: 0 at 1 m
  // before the quarterdeck, 1 at 1.4 m behind its edge.
  const double aft = smoothstep(quarter_z + 1.0, quarter_z - 1.4, z), ahead = smoothstep(fore_z - 1.0, fore_z + 1.2, z);
  const double stern = clamp((quarter_z - z) / (quarter_z - _stern_z), 0.0, 1.2);
  const double bow = clamp((z - fore_z) / (_stem_z - fore_z), 0.0, 1.2);
  return waist_rail_y + aft * (_quarter_rail_y - waist_rail_y) + ahead * (_fore_rail_y - waist_rail_y) +
         0.06 * half_beam * stern * stern + 0.17 * half_beam * bow * bow;
}

double HullShape::sweep(double along, double y) const {
  const double share = clamp(y / waist_rail_y, 0.0, 1.0);
  // The rail gets the whole lift and the waterline none. Where the rail has risen by 1 m, a line
  // at half its height rises by about 0.33.
  return y + (rail_y(along) - waist_rail_y) * std::pow(share, 1.6);
}

Vec3 HullShape::on_line(double along, double y, double out) const {
  const double height = sweep(along, y);
  const Vec3 place = skin(along, height);
  if (out == 0.0) return place;
  // The direction outward is level and comes from the skin a little aft and ahead, or from one
  // side only at the ends.
  const Vec3 before = skin(std::max(0.0, along - 0.02), height), after = skin(std::min(1.0, along + 0.02), height);
  const Vec3 normal = engine::normalized(Vec3(after.z - before.z, 0.0f, before.x - after.x));
  const Vec3 moved = place + normal * static_cast<float>(out);
  // Going inboard near the stem could cross the middle plane, where the mirrored half begins.
  return {std::max(0.0f, moved.x), moved.y, moved.z};
}

// Here y is a true height: one given amidships has to go through sweep() first.
Mat4 HullShape::on_skin(double along, double y) const {
  constexpr double NEAR = 0.01;
  const Vec3 aft = skin(along - NEAR, y), fore = skin(along + NEAR, y), above = skin(along, y + NEAR);
  const Vec3 place = skin(along, y);
  return facing(place, glm::cross(above - place, fore - aft));
}

// Square to the rake above the water, where the stern runs aft by STERN_RAKE for each metre up.
Mat4 HullShape::on_stern(double y) const { return facing({0.0f, y, stern_z(y)}, {0.0f, -STERN_RAKE, -1.0f}); }

}  // namespace kav
