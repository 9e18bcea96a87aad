// Paints puffs of smoke, clouds of spray and tongues of fire, for the program `fx_sprite`.
//
//   fx_sheets FOLDER
//
// Smoke and spray are bodies of many small cubes. How much light reaches each cube is followed from six sides, and the
// pictures keep what the body looks like under each: whatever the sun's direction, a program mixes it from three.
//
//   sides.png   red, green, blue, alpha: lit from the right, the left, above and below
//   bodies.png  red: lit from the front. Green: from behind. Alpha: opacity. Blue: how hot a tongue of fire is there,
//               which has nothing to do with the rest
//
// Both hold four rows of four cells: two of smoke, two of spray.
#include "art/parallel.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/show/image.h"

namespace {

using engine::Image;
using engine::Random;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr int CELLS = 4, SIZE = 128;  // cells a side; texels and cubes a cell

// --- noise: smooth, about −1 to 1

float hashed(int x, int y, int z) {
  auto bits = static_cast<std::uint32_t>(x) * 0x8da6b343u ^ static_cast<std::uint32_t>(y) * 0xd8163841u ^
              static_cast<std::uint32_t>(z) * 0xcb1ab31fu;
  bits = (bits ^ (bits >> 15)) * 0x2c1b3c6du;
  bits = (bits ^ (bits >> 12)) * 0x297a2d39u;
  return static_cast<float>((bits ^ (bits >> 15)) & 0xffff) / 32767.5f - 1.0f;
}

float noise(const Vec3& at) {
  const Vec3 low = glm::floor(at), part = at - low, t = part * part * (3.0f - 2.0f * part);
  const glm::ivec3 i(low);
  const auto along_x = [&](int y, int z) { return glm::mix(hashed(i.x, y, z), hashed(i.x + 1, y, z), t.x); };
  const auto layer = [&](int z) { return glm::mix(along_x(i.y, z), along_x(i.y + 1, z), t.y); };
  return glm::mix(layer(i.z), layer(i.z + 1), t.z);
}

float rough_noise(Vec3 at, int octaves) {
  float sum = 0.0f, weight = 1.0f, weights = 0.0f;
  for (int i = 0; i < octaves; ++i) {
    sum += weight * noise(at);
    weights += weight;
    at = at * 2.03f + 7.7f;
    weight *= 0.55f;
  }
  return sum / weights;
}

// --- bodies

using Cubes = std::vector<float>;

std::size_t index(int x, int y, int z) { return static_cast<std::size_t>((z * SIZE + y) * SIZE + x); }

Cubes fill(const std::function<float(const Vec3&)>& density) {
  Cubes cubes(std::size_t{SIZE} * SIZE * SIZE);
  art::in_parallel(SIZE, [&](int z) {
    for (int y = 0; y < SIZE; ++y) {
      for (int x = 0; x < SIZE; ++x) {
        cubes[index(x, y, z)] = density((Vec3(x, y, z) + 0.5f) * (2.0f / SIZE) - 1.0f);
      }
    }
  });
  return cubes;
}

struct Ball {
  Vec3 center;
  float radius;
};

// How deep a place lies in the nearest ball.
float depth(const std::vector<Ball>& balls, const Vec3& at) {
  float deepest = -1.0f;
  for (const Ball& ball : balls) deepest = std::max(deepest, ball.radius - glm::distance(at, ball.center));
  return deepest;
}

Vec3 any_way(Random& rng) {
  const Vec3 way{rng.real(-1, 1), rng.real(-1, 1), rng.real(-1, 1)};
  return engine::normalized(way);
}

// Billows around a middle.
Cubes smoke(Random& rng) {
  std::vector<Ball> balls{{Vec3(0.0f), 0.42f}};
  for (int i = 0; i < 16; ++i) {
    const Vec3 way = any_way(rng);
    balls.push_back({way * static_cast<float>(rng.real(0.28, 0.48)), static_cast<float>(rng.real(0.18, 0.32))});
  }
  const Vec3 seed = any_way(rng) * 50.0f;
  return fill([&](const Vec3& cube) {
    const Vec3 at = 0.72f * cube;
    const float ragged = 0.16f * rough_noise(at * 3.5f + seed, 4) + 0.05f * rough_noise(at * 14.0f + seed, 2);
    const float inside = depth(balls, at) + ragged - glm::smoothstep(0.85f, 1.0f, glm::length(cube));  // or it'd be cut
    return glm::smoothstep(0.0f, 0.22f, inside) * (0.75f + 0.25f * noise(at * 5.0f - seed));
  });
}

// Water torn to shreds and drops. `tall` from 0, a ball, to 1, a jet.
Cubes spray(Random& rng, float tall) {
  std::vector<Ball> drops;
  for (int i = 0; i < 160; ++i) {
    const Vec3 way = any_way(rng) * Vec3(glm::mix(1.0f, 0.45f, tall), 1.0f, glm::mix(1.0f, 0.45f, tall));
    drops.push_back({way * static_cast<float>(rng.real(0.35, 0.9)), static_cast<float>(rng.real(0.012, 0.034))});
  }
  const Vec3 seed = any_way(rng) * 50.0f;
  return fill([&](const Vec3& at) {
    const float height = 0.5f + 0.5f * at.y;
    const float half_width = glm::mix(0.62f, 0.4f - 0.26f * height, tall);
    const float away = glm::length(Vec3(at.x / half_width, at.y / glm::mix(0.62f, 0.92f, tall), at.z / half_width));
    const Vec3 stretched = at * Vec3(6.0f, 6.0f - 3.5f * tall, 6.0f);
    const float shreds = 1.0f - away + 0.95f * rough_noise(stretched + seed, 4);
    return std::max(glm::smoothstep(0.12f, 0.3f, shreds), glm::smoothstep(0.0f, 0.01f, depth(drops, at)));
  });
}

// --- light

// How much light comes to each cube along an axis. On its way it spreads a little, as it is scattered.
Cubes lit_along(const Cubes& body, int axis, bool from_high, float thickness) {
  Cubes light(body.size());
  std::vector<float> passed(std::size_t{SIZE} * SIZE), spread(passed.size());
  const auto at = [axis](int a, int b, int along) {
    return axis == 0 ? index(along, a, b) : axis == 1 ? index(a, along, b) : index(a, b, along);
  };
  const auto flat = [](int a, int b) {
    return static_cast<std::size_t>(std::clamp(b, 0, SIZE - 1) * SIZE + std::clamp(a, 0, SIZE - 1));
  };
  for (int step = 0; step < SIZE; ++step) {
    const int along = from_high ? SIZE - 1 - step : step;
    for (int b = 0; b < SIZE; ++b) {
      for (int a = 0; a < SIZE; ++a) {
        const float around =
            passed[flat(a - 1, b)] + passed[flat(a + 1, b)] + passed[flat(a, b - 1)] + passed[flat(a, b + 1)];
        const float met = glm::mix(passed[flat(a, b)], 0.25f * around, 0.5f);
        light[at(a, b, along)] = std::exp(-met);
        spread[flat(a, b)] = met + body[at(a, b, along)] * thickness / SIZE;
      }
    }
    passed.swap(spread);
  }
  return light;
}

struct Sheets {
  Image sides{CELLS * SIZE, CELLS*SIZE}, bodies{CELLS * SIZE, CELLS*SIZE};
};

std::uint8_t byte(float part) { return static_cast<std::uint8_t>(std::lround(255.0f * std::clamp(part, 0.0f, 1.0f))); }

// Seen from high z.
void paint(Sheets& sheets, int cell, const Cubes& body, float seen, float followed) {
  std::array<Cubes, 6> light;  // from the right, the left, above, below, the front, behind
  art::in_parallel(
      6, [&](int side) { light[static_cast<std::size_t>(side)] = lit_along(body, side / 2, side % 2 == 0, followed); });
  const int left = cell % CELLS * SIZE, top = cell / CELLS * SIZE;
  for (int y = 0; y < SIZE; ++y) {
    for (int x = 0; x < SIZE; ++x) {
      std::array<float, 6> sum{};
      float clear = 1.0f;
      for (int z = SIZE - 1; z >= 0; --z) {
        const std::size_t cube = index(x, y, z);
        const float hidden = clear * (1.0f - std::exp(-body[cube] * seen / SIZE));
        for (std::size_t side = 0; side < 6; ++side) sum[side] += hidden * light[side][cube];
        clear -= hidden;
      }
      const float opacity = 1.0f - clear;
      // Where there is nothing, the light of a cell's mean keeps the edges from getting dark.
      const auto part = [&](std::size_t side) { return byte(opacity > 0.004f ? sum[side] / opacity : 0.75f); };
      std::uint8_t* const lit = sheets.sides.at(left + x, top + SIZE - 1 - y);
      std::uint8_t* const rest = sheets.bodies.at(left + x, top + SIZE - 1 - y);
      for (std::size_t side = 0; side < 4; ++side) lit[side] = part(side);
      rest[0] = part(4);
      rest[1] = part(5);
      rest[3] = byte(opacity);
    }
  }
}

// A tongue that licks upward from a wide foot.
void paint_flame(Sheets& sheets, int cell, Random& rng) {
  const Vec3 seed = any_way(rng) * 50.0f;
  const int left = cell % CELLS * SIZE, top = cell / CELLS * SIZE;
  for (int y = 0; y < SIZE; ++y) {
    for (int x = 0; x < SIZE; ++x) {
      const float up = 1.0f - (y + 0.5f) / SIZE, aside = (x + 0.5f) / SIZE * 2.0f - 1.0f;
      const float sway = 0.34f * up * noise(Vec3(0.0f, 2.2f * up, 0.0f) + seed);
      const float width = 0.75f * std::pow(1.0f - up, 0.7f) * std::pow(std::min(up / 0.16f, 1.0f), 0.5f);
      const float shape = 1.0f - std::abs(aside - sway) / std::max(width, 0.02f);
      const float licks = rough_noise(Vec3(3.6f * aside, 3.0f * up, 0.0f) + seed, 4);
      const float heat = 0.15f + 0.85f * shape + 1.5f * licks * (0.25f + up);
      sheets.bodies.at(left + x, top + y)[2] = byte(heat * std::clamp(4.0f * shape, 0.0f, 1.0f));
    }
  }
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) return engine::log_error("fx_sheets FOLDER"), 1;
  Sheets sheets;
  Random rng(1907);
  for (int cell = 0; cell < CELLS * CELLS; ++cell) {
    if (cell < 8) {
      paint(sheets, cell, smoke(rng), 9.0f, 9.0f);
    } else {
      paint(sheets, cell, spray(rng, cell < 12 ? 0.0f : 1.0f), 8.0f, 2.2f);
    }
    paint_flame(sheets, cell, rng);
  }
  const std::string folder = argv[1];
  return engine::write_png(sheets.sides, folder + "/sides.png") &&
                 engine::write_png(sheets.bodies, folder + "/bodies.png")
             ? 0
             : 1;
}
