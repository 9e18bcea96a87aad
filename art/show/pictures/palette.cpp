/*
 * Turns a colour into a material with fixed shine and metal values; only wood adds paint, which
 * varies the colour with noise.
 */
#include "art/show/pictures/palette.h"

#include "game/rules/kav_config.h"

namespace art {

Material wood(Vec3 color, Vec3 along) {
  // For X this is about (0.17, 9.1, 9.1): the noise changes slowly along the grain and quickly
  // across it.
  const Vec3 stretched = 1.0f / (glm::abs(along) * 6.0f + (1.0f - glm::abs(along)) * 0.11f);
  return {color, 0.12f, 0, 0, [=](Vec3 p, Vec3 c) {
            const float grain = noise(p * stretched);
            return c * (1.0f - 0.16f * smoothstep(0.05f, 0.45f, grain)) +
                   Vec3(0.05f, 0.035f, 0.01f) * smoothstep(-0.1f, -0.5f, grain);
          }};
}

Material metal(Vec3 color) { return {color, 0.75f, 1}; }
Material cloth(Vec3 color) { return {color, 0.05f}; }
Material plain(Vec3 color, float shine) { return {color, shine}; }

Vec3 level_color(int level) {
  const engine::Color color = kav::level_color(level);
  return {color.r, color.g, color.b};
}

}  // namespace art
