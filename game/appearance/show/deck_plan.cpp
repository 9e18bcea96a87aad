#include "game/appearance/show/deck_plan.h"

#include "game/appearance/show/hull_shape.h"

namespace kav {
namespace {

using engine::Vec3;

constexpr double TO_WHEEL_M = 0.42;  // from the captain's mount: his hands reach it
constexpr std::array<double, 6> FACE_OUT_DEG{28, 40, 18, 52, 34, 22};

constexpr double FROM_RAIL_M = 0.95, FROM_GUNS_M = 1.3, FROM_MASTS_M = 0.6;  // kept free
// Between two people; the camera looks along the ship, so it's their distance across it that keeps one from hiding the
// other.
constexpr double APART_M = 1.45, ACROSS = 1.6;
constexpr double BACK = 0.3;    // a metre away from the rail is as bad as so many away from the middle
constexpr double STEP_M = 0.2;  // between places that are tried
constexpr double STAIRS_SLOPE = 1.15;

}  // namespace

DeckPlan::DeckPlan(const Models& models, int level) {
  const HullMounts& mounts = models.hull_mounts(level);
  const HullShape hull(models.hull_info(level), mounts);
  _quarter_z = hull.quarter_z;
  _fore_z = hull.fore_z;
  _quarter_y = hull.quarter_y;
  _deck_y = hull.deck_y;
  _fore_y = hull.fore_y;

  _captain = {mounts.captain.position + Vec3(0.0f, 0.0f, TO_WHEEL_M), 0.0};
  for (std::size_t i = 0; i < mounts.crew.size(); ++i) {
    const Vec3& place = mounts.crew[i].position;
    const double out = engine::radians(FACE_OUT_DEG[i % FACE_OUT_DEG.size()]);
    _crew.push_back({place, place.x >= 0.0f ? out : -out});
  }

  for (const int end : {-1, 0, 1}) {
    const double z = 0.5 * (_quarter_z + _fore_z) + 0.42 * end * (_fore_z - _quarter_z);
    const double y = hull.waist_rail_y + 0.1;
    _port_rail[static_cast<std::size_t>(end + 1)] = {hull.half_width(z, y), y, z};
  }

  for (const Side side : {Side::PORT, Side::STARBOARD}) {
    line_up(side, hull, side == Side::PORT ? mounts.cannons_port : mounts.cannons_starboard,
            static_cast<std::size_t>(at_level(SHIP_LEVELS, level).crew) + 1);
  }
}

// Everybody takes the best place that those before him have left.
void DeckPlan::line_up(Side side, const HullShape& hull, const std::vector<Mount>& guns, std::size_t people) {
  const double out = side == Side::PORT ? 1.0 : -1.0;
  const double aft = _quarter_z + STAIRS_SLOPE * (_quarter_y - _deck_y) + 0.5, fore = _fore_z - 0.5;
  const double middle = 0.5 * (aft + fore), hatch_z = 0.5 * (_quarter_z + _fore_z) + 1.6;
  const double hatch = 0.3 * hull.half_beam + 0.3;
  std::vector<DeckPlace>& rail = _rails[side];
  const auto is_free = [&](const Vec3& place) {
    const double x = std::abs(place.x);
    if (x < FROM_MASTS_M || (x < hatch && std::abs(place.z - hatch_z) < hatch)) return false;
    return std::ranges::none_of(guns,
                                [&](const Mount& gun) { return glm::distance(gun.position, place) < FROM_GUNS_M; }) &&
           std::ranges::none_of(rail, [&](const DeckPlace& other) {
             const Vec3 off = other.pos - place;
             return std::hypot(ACROSS * off.x, off.z) < APART_M;
           });
  };
  while (rail.size() < people) {
    Vec3 best(0.0f);
    double least = engine::INF;
    for (double z = aft; z <= fore; z += STEP_M) {
      const double edge = std::min(hull.half_width(z, _deck_y), hull.half_beam) - FROM_RAIL_M;
      for (double back = 0.0; back < edge; back += STEP_M) {
        const Vec3 place(out * (edge - back), _deck_y, z);
        const double cost = std::abs(z - middle) + BACK * back;
        if (cost < least && is_free(place)) {
          least = cost;
          best = place;
        }
      }
    }
    if (least == engine::INF) break;
    rail.push_back({best, 0.5 * engine::PI * out});
  }
}

const DeckPlace& DeckPlan::at_rail(Side side, std::size_t index) const {
  const std::vector<DeckPlace>& rail = _rails[side];
  return rail[std::min(index, rail.size() - 1)];
}

DeckPlace DeckPlan::along_rail(Side side, double share) const {
  const Vec3 rail = glm::mix(on_rail(side, -1), on_rail(side, 1), static_cast<float>(share));
  const double out = side == Side::PORT ? 1.0 : -1.0;
  return {{rail.x - out * FROM_RAIL_M, _deck_y, rail.z}, 0.5 * engine::PI * out};
}

Vec3 DeckPlan::on_rail(Side side, int end) const {
  const Vec3& port = _port_rail[static_cast<std::size_t>(end + 1)];
  return {side == Side::PORT ? port.x : -port.x, port.y, port.z};
}

double DeckPlan::floor_at(double z) const {
  const auto above = [&](double deck_y, double away) {  // what is left of a raised deck so far from its edge
    return std::max(deck_y - _deck_y - std::max(away, 0.0) / STAIRS_SLOPE, 0.0);
  };
  return _deck_y + above(_quarter_y, z - _quarter_z) + above(_fore_y, _fore_z - z);
}

}  // namespace kav
