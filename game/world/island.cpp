#include "game/world/island.h"

namespace kav {

using engine::smoothstep;
using engine::Vec2;
namespace exact = engine::exact;

namespace {

// `rise` goes from 0 at the beach to 1 at the centre.
double inland_height(const IslandInfo& island, double rise, const Vec2& local) {
  const Vec2 place = island.pos + local;
  double height = island.beach_h + island.hill * exact::pow(smoothstep(0.0, 1.0, rise), 1.15) +
                  island.bumps.at(place.x, place.y) * (1.2 + 0.12 * island.hill) * smoothstep(0.0, 0.35, rise);
  if (island.peak_h > 0.0) {
    const double away = engine::distance(local, island.peak_off) / island.peak_r;
    const double rough = 1.0 + 0.35 * island.bumps.at(2.3 * place.x, 2.3 * place.y);
    height += island.peak_h * exact::exp(-1.4 * away * away) * rough * smoothstep(0.0, 0.25, rise);
  }
  return height;
}

}  // namespace

Vec2 polar(double angle, double distance) {
  return {static_cast<float>(exact::cos(angle) * distance), static_cast<float>(exact::sin(angle) * distance)};
}

double IslandInfo::shore_r(double angle) const {
  return rv * (1.0 + amps[0] * exact::sin(2.0 * angle + phs[0]) + amps[1] * exact::sin(3.0 * angle + phs[1]) +
               amps[2] * exact::sin(5.0 * angle + phs[2]));
}

double IslandInfo::height_local(const Vec2& local) const {
  const double shore = shore_r(exact::atan2(local.y, local.x));
  return height_u(engine::distance(local, Vec2(0.0f)) / std::max(shore, 0.01), local);
}

double IslandInfo::height_u(double u, const Vec2& local) const {
  if (u >= 1.0) return -std::min((u - 1.0) * rv * 0.24, depth);
  if (u < beach_u) return inland_height(*this, (beach_u - u) / beach_u, local);
  const double t = (1.0 - u) / (1.0 - beach_u);
  return beach_h * t * (1.5 - 0.5 * t);
}

}  // namespace kav
