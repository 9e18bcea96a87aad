#include "game/ui_kits/show/ribbon_paint.h"

namespace kav {
namespace {

using engine::Color;

struct Hsv {
  double hue = 0.0, saturation = 0.0, value = 0.0;  // hue: 0 to 1, red at both ends
};

Hsv to_hsv(const Color& c) {
  const double most = std::max({c.r, c.g, c.b}), span = most - std::min({c.r, c.g, c.b});
  if (span <= 0.0) return {0.0, 0.0, most};
  const double sixth = most == c.r   ? (c.g - c.b) / span
                       : most == c.g ? 2.0 + (c.b - c.r) / span
                                     : 4.0 + (c.r - c.g) / span;
  return {sixth < 0.0 ? sixth / 6.0 + 1.0 : sixth / 6.0, span / most, most};
}

Color to_color(const Hsv& hsv) {
  const auto part = [&](double turn) {
    const double k = std::fmod(turn + hsv.hue * 6.0, 6.0);
    const double away = engine::clamp(std::min(k, 4.0 - k), 0.0, 1.0);
    return static_cast<float>(hsv.value * (1.0 - hsv.saturation * away));
  };
  return {part(5.0), part(3.0), part(1.0)};
}

// A hue, and factors on saturation and value.
Hsv tint_of(Ribbon tone) {
  const auto hue_of = [](int level) { return to_hsv(level_color(level)).hue; };
  switch (tone) {
    case Ribbon::RED:
      return {0.0, 1.0, 1.0};
    case Ribbon::GREEN:
      return {0.36, 0.8, 0.72};
    case Ribbon::LEVEL_1:
      return {hue_of(1), 0.12, 0.66};
    case Ribbon::LEVEL_2:
      return {hue_of(2), 0.82, 0.84};
    case Ribbon::LEVEL_3:
      return {hue_of(3), 0.92, 0.84};
    case Ribbon::LEVEL_4:
      return {0.105, 0.42, 0.2};  // dark, so that the golden words stand out
  }
  return {};
}

double redness(const Hsv& hsv) {
  const double from_red = std::min(hsv.hue, 1.0 - hsv.hue);
  return (1.0 - engine::smoothstep(0.045, 0.075, from_red)) * engine::smoothstep(0.35, 0.55, hsv.saturation);
}

}  // namespace

engine::Image painted_ribbon(const engine::Image& red, Ribbon tone) {
  const Hsv tint = tint_of(tone);
  engine::Image painted = red;
  for (std::size_t i = 0; i < painted.rgba.size(); i += 4) {
    std::uint8_t* texel = &painted.rgba[i];
    if (texel[3] == 0) continue;
    const Color color{static_cast<float>(texel[0]) / 255.0f, static_cast<float>(texel[1]) / 255.0f,
                      static_cast<float>(texel[2]) / 255.0f};
    const Hsv hsv = to_hsv(color);
    const double share = redness(hsv);
    if (share <= 0.0) continue;
    const Color target = to_color({tint.hue, hsv.saturation * tint.saturation, hsv.value * tint.value});
    const Color mixed = engine::mixed(color, target, share);
    texel[0] = static_cast<std::uint8_t>(std::lround(mixed.r * 255.0f));
    texel[1] = static_cast<std::uint8_t>(std::lround(mixed.g * 255.0f));
    texel[2] = static_cast<std::uint8_t>(std::lround(mixed.b * 255.0f));
  }
  return painted;
}

}  // namespace kav
