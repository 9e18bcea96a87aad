#include "game/presentation/show/shore_map.h"

namespace kav {
namespace {

using engine::TAU;
using engine::Vec2;

constexpr double MARGIN_M = 400.0;  // around the map
constexpr double LARGE_SIDE_M = 5000.0;
constexpr int PIXELS = 1024, LARGE_PIXELS = 2048;

// The shore's distance from the island's centre, looked up instead of computed for every pixel.
class Shore {
 public:
  explicit Shore(const IslandInfo& island) {
    for (int i = 0; i <= STEPS; ++i) _radii[i] = static_cast<float>(island.shore_r(TAU * i / STEPS));
  }

  float radius_toward(const Vec2& local) const {
    constexpr float STEPS_PER_RADIAN = static_cast<float>(STEPS / TAU);
    const float angle = std::atan2(local.y, local.x);
    const float step = (angle < 0.0f ? angle + static_cast<float>(TAU) : angle) * STEPS_PER_RADIAN;
    const int before = std::min(static_cast<int>(step), STEPS - 1);
    return _radii[before] + (_radii[before + 1] - _radii[before]) * (step - before);
  }
  float farthest() const { return *std::max_element(_radii.begin(), _radii.end()); }

 private:
  static constexpr int STEPS = 96;
  std::array<float, STEPS + 1> _radii;
};

}  // namespace

ShoreMap draw_shore_map(std::span<const IslandInfo> islands, double map_radius) {
  const double half_side = map_radius + MARGIN_M, side = 2.0 * half_side;
  const int pixels = side > LARGE_SIDE_M ? LARGE_PIXELS : PIXELS;
  const double pixel_m = side / pixels;
  const auto pixel_at = [&](double m) { return engine::clamp(static_cast<int>((m + half_side) / pixel_m), 0, pixels); };

  ShoreMap map{engine::Image(pixels, pixels), {-half_side, -half_side, 1.0 / side, 1.0 / side}};
  std::ranges::fill(map.image.rgba, std::uint8_t{255});
  for (const IslandInfo& island : islands) {
    const Shore shore(island);
    const double reach = shore.farthest() + SHORE_RANGE_M;
    const int left = pixel_at(island.pos.x - reach), right = pixel_at(island.pos.x + reach + pixel_m);
    const int top = pixel_at(island.pos.y - reach), bottom = pixel_at(island.pos.y + reach + pixel_m);
    for (int y = top; y < bottom; ++y) {
      for (int x = left; x < right; ++x) {
        const Vec2 local = Vec2((x + 0.5) * pixel_m - half_side, (y + 0.5) * pixel_m - half_side) - island.pos;
        const float out = std::sqrt(local.x * local.x + local.y * local.y) - shore.radius_toward(local);
        const float open = engine::clamp(out / static_cast<float>(SHORE_RANGE_M), 0.0f, 1.0f);
        std::uint8_t* const texel = map.image.at(x, y);
        const auto shade = static_cast<std::uint16_t>((texel[0] * 256 + texel[1]) * open + 0.5f);
        texel[0] = static_cast<std::uint8_t>(shade >> 8);
        texel[1] = static_cast<std::uint8_t>(shade & 255);
      }
    }
  }
  return map;
}

}  // namespace kav
