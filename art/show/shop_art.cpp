// Draws what looks stand on in the shop: a beam of light, its pool, the plinth and its front edge, a garland of
// lanterns.
//
//   shop_art FOLDER

#include <filesystem>

#include "engine/log.h"
#include "engine/show/image.h"

namespace {

using engine::clamp;
using engine::Image;
using engine::lerp;
using engine::smoothstep;

struct Texel {
  double r = 1.0, g = 1.0, b = 1.0, a = 0.0;
};

// x and y from 0 to 1; four looks a texel keep edges smooth.
template <class Draw>
Image drawn(int width, int height, const Draw& draw) {
  Image image(width, height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      Texel sum{0.0, 0.0, 0.0, 0.0};
      for (int look = 0; look < 4; ++look) {
        const Texel t = draw((x + 0.25 + 0.5 * (look % 2)) / width, (y + 0.25 + 0.5 * (look / 2)) / height);
        sum.r += t.r * t.a, sum.g += t.g * t.a, sum.b += t.b * t.a, sum.a += t.a;
      }
      const double share = std::max(sum.a, 1e-6);
      const std::array values{sum.r / share, sum.g / share, sum.b / share, sum.a / 4.0};
      for (std::size_t i = 0; i < 4; ++i) {
        image.at(x, y)[i] = static_cast<std::uint8_t>(std::lround(255.0 * clamp(values[i], 0.0, 1.0)));
      }
    }
  }
  return image;
}

Texel beam(double x, double y) {
  const double half = lerp(0.16, 0.47, y), off = std::abs(x - 0.5) / half;
  return {1.0, 1.0, 1.0, 0.55 * (1.0 - smoothstep(0.35, 1.0, off)) * smoothstep(0.0, 0.25, y) * lerp(1.0, 0.55, y)};
}

Texel pool(double x, double y) {
  const double away = std::hypot(x - 0.5, y - 0.5) * 2.0;
  return {1.0, 1.0, 1.0, 0.75 * (1.0 - smoothstep(0.1, 1.0, away))};
}

// A round of planks with an iron band, seen from a little above. `front` is what hides the feet of a thing on it.
constexpr double TOP = 0.28, TALL = 0.42;  // the top's middle and half height; the wall below it
Texel plinth(double x, double y, bool front) {
  const double u = (x - 0.5) / 0.49, edge = std::sqrt(std::max(0.0, 1.0 - u * u)) * 0.26;
  if (std::abs(u) >= 1.0) return {};
  const bool top = std::abs(y - TOP) < edge, wall = y >= TOP + edge && y < TOP + edge + TALL;
  const double rim = std::hypot(u, (y - TOP) / 0.26);
  if (front) {
    if (!wall && !(top && rim > 0.93 && y > TOP)) return {};
  } else if (!top && !wall) {
    return {};
  }
  const double light = lerp(1.15, 0.6, x);
  if (top) {
    const double plank = std::abs(std::fmod(x * 9.0 + 20.0, 1.0) - 0.5) > 0.46 ? 0.72 : 1.0;
    const double lip = rim > 0.93 ? 1.35 : 1.0;
    return {0.42 * light * plank * lip, 0.28 * light * plank * lip, 0.17 * light * plank * lip, 1.0};
  }
  const double down = (y - TOP - edge) / TALL;
  if (down > 0.3 && down < 0.62) return {0.72 * light, 0.55 * light, 0.26 * light, 1.0};
  return {0.26 * light, 0.17 * light, 0.11 * light, 1.0};
}

Texel lanterns(double x, double y) {
  constexpr int COUNT = 9;
  const double at = x * COUNT, in = at - std::floor(at) - 0.5, hang = 0.12 + 0.28 * (1.0 - 4.0 * in * in);
  const double dx = in * 1920.0 / COUNT, dy = (y - hang - 0.2) * 200.0;
  if (std::abs(dx) < 11.0 && std::abs(dy) < 16.0) {
    const double heart = 1.0 - std::hypot(dx / 14.0, dy / 20.0);
    return std::abs(dy) > 12.0 ? Texel{0.2, 0.13, 0.08, 1.0} : Texel{1.0, 0.62 + 0.38 * heart, 0.25 + 0.5 * heart, 1.0};
  }
  if (std::abs(y - hang) < 0.012 || (std::abs(dx) < 1.0 && y > hang && dy < 0.0)) return {0.3, 0.22, 0.14, 1.0};
  return {1.0, 0.6, 0.25, 0.4 * std::exp(-std::hypot(dx, dy) / 16.0)};
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) return engine::log_error("shop_art FOLDER"), 1;
  const std::filesystem::path folder = argv[1];
  std::filesystem::create_directories(folder);
  const auto front = [](double x, double y) { return plinth(x, y, true); };
  const auto whole = [](double x, double y) { return plinth(x, y, false); };
  const bool written = engine::write_png(drawn(256, 512, beam), folder / "beam.png") &&
                       engine::write_png(drawn(256, 128, pool), folder / "pool.png") &&
                       engine::write_png(drawn(720, 200, whole), folder / "plinth.png") &&
                       engine::write_png(drawn(720, 200, front), folder / "plinth_front.png") &&
                       engine::write_png(drawn(1920, 200, lanterns), folder / "lanterns.png");
  return written ? 0 : 1;
}
