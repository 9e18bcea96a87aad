#include "game/appearance/show/figure_costumes.h"

#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::Color;
using engine::rgb;
using engine::Vec3;

constexpr Color NIGHT = rgb(0x0a1018);
constexpr Color SEA_LIGHT = rgb(0x38f5dc);
constexpr Color WEED = rgb(0x3c7a3c), PALE_WEED = rgb(0x6f9a4c), VERDIGRIS = rgb(0x5fae94), CORAL = rgb(0xf08a78),
                GRAVE_LIGHT = rgb(0x7dffb0);

constexpr std::array BOTH{1.0f, -1.0f};

void eyes(Tailor& t, const Color& light, const Vec3& size) {
  for (const float side : BOTH) {
    t.paint(NIGHT);
    t.ball({0.125f * side, 0.31f, 0.25f}, 1.45f * size);
    t.paint(light, FigureStuff::GLOWING);
    t.ball({0.12f * side, 0.31f, 0.285f}, size);
  }
}

void barnacle(Tailor& t, const Vec3& at, const Vec3& out, float size) {
  t.paint(t.dyes.light);
  t.rod(at, at + size * out, 0.75 * size, 0.4 * size);
  t.paint(NIGHT);
  t.ball(at + size * out, Vec3(0.3f * size));
}

// Branches to both sides of a stem.
void coral(Tailor& t, const Vec3& root, const Vec3& way, float length) {
  const Vec3 across = engine::normalized(glm::cross(way, Vec3(0.0f, 0.0f, 1.0f)));
  const float thick = 0.085f * length;
  t.paint(CORAL);
  t.rod(root, root + length * way, thick, 0.5 * thick);
  float side = 1.0f;
  for (const float at : {0.3f, 0.5f, 0.7f}) {
    const Vec3 fork = root + at * length * way, aside = engine::normalized(way + 1.8f * side * across);
    const Vec3 elbow = fork + (0.75f - 0.6f * at) * length * aside;
    t.rod(fork, elbow, 0.8 * thick, 0.7 * thick);
    t.rod(elbow, elbow + 0.25f * length * engine::normalized(way + 0.4f * side * across), 0.7 * thick, 0.35 * thick);
    side = -side;
  }
}

// --- kraken: his clothes are deep and mid, his suckers light

void kraken_trunk(Tailor& t, bool captain) {
  t.on(Bone::HIPS);
  t.paint(t.dyes.deep);
  t.ball({0, 0.02f, 0}, {0.3f, 0.19f, 0.23f});
  t.on(Bone::CHEST);
  t.cloth();
  t.hoop(-0.08f, 0.15f, 0.35f, 0.36f, 0.83f);
  if (!captain) {
    t.shirt(t.dyes.mid);
  } else {
    t.ball({0, 0.3f, 0.13f}, {0.17f, 0.3f, 0.19f});
    t.paint(t.dyes.mid);
    t.ball({0, 0.24f, 0}, {0.37f, 0.4f, 0.29f});
    // Arms in place of the skirts of a coat.
    constexpr int ARMS = 9;
    for (int i = 0; i < ARMS; ++i) {
      const double angle = engine::TAU * (i + 0.5) / ARMS;
      const Vec3 out(std::sin(angle), 0.0f, 0.84f * std::cos(angle));
      t.tentacle({.from = 0.27f * out,
                  .toward = Vec3(0, -1, 0) + 0.55f * out,
                  .curls = out + Vec3(0, 0.4f, 0),
                  .length = 0.62f,
                  .degrees = 170.0f,
                  .thick = 0.115f},
                 t.dyes.light);
    }
  }
}

void kraken_arms(Tailor& t, bool captain) {
  for (const Bone arm : {Bone::ARM_L, Bone::ARM_R}) {
    t.on(arm);
    captain ? t.paint(t.dyes.mid) : t.cloth();
    t.ball({0, -0.1f, 0}, {0.135f, 0.22f, 0.14f});
    t.on(static_cast<Bone>(static_cast<int>(arm) + 1));
    if (captain) {
      t.rod({0, 0.04f, 0}, {0, -0.18f, 0}, 0.11, 0.12);
      t.cloth();
      t.rod({0, -0.12f, 0}, {0, -0.2f, 0}, 0.14, 0.15);
    } else {
      t.skin();
      t.rod({0, 0.05f, 0}, {0, -0.26f, 0}, 0.105, 0.085);
    }
    t.skin();
    t.ball({0, -0.3f, 0}, {0.115f, 0.125f, 0.12f});
  }
}

void kraken_head(Tailor& t, bool captain) {
  t.on(Bone::HEAD);
  t.skin();
  t.ball({0, 0.27f, 0.01f}, {0.31f, 0.32f, 0.3f});
  eyes(t, SEA_LIGHT, {0.06f, 0.075f, 0.04f});
  const int beard = captain ? 5 : 3;
  for (int i = 0; i < beard; ++i) {
    const float side = static_cast<float>(i) - 0.5f * static_cast<float>(beard - 1);
    t.skin(i % 2 == 0 ? 0.95f : 0.75f);
    t.tentacle({.from = {0.1f * side, 0.13f, 0.24f - 0.02f * side * side},
                .toward = {0.22f * side, -1.0f, 0.25f},
                .curls = {side == 0.0f ? 0.5f : side, 0.1f, 0.6f},
                .length = captain ? 0.55f : 0.32f,
                .degrees = 150.0f,
                .thick = 0.075f},
               t.dyes.light);
  }
}

void kraken_captains_hat(Tailor& t) {
  t.skin(0.9f);
  t.ball({0, 0.58f, -0.04f}, {0.33f, 0.34f, 0.33f});
  t.paint(GOLD, FigureStuff::METAL);
  t.hoop(0.42f, 0.1f, 0.335f, 0.35f, 1.05f);
  for (const float side : BOTH) {
    t.skin(0.9f);
    t.tentacle({.from = {0.2f * side, 0.55f, -0.05f},
                .toward = {side, 0.25f, 0.0f},
                .curls = {0.0f, 1.0f, 0.0f},
                .length = 0.95f,
                .degrees = 250.0f,
                .thick = 0.13f},
               t.dyes.light);
  }
}

void kraken_sailors_hats(Tailor& t) {
  t.on(Bone::HEAD, Piece::HAT);  // a squid's pointed hood
  t.skin(0.85f);
  t.rod({0, 0.4f, -0.02f}, {0, 0.95f, -0.2f}, 0.31, 0.05);
  for (const float side : BOTH) t.ball({0.17f * side, 0.8f, -0.16f}, {0.17f, 0.1f, 0.035f});
  t.cloth();
  t.hoop(0.4f, 0.1f, 0.325f, 0.315f, 0.97f);

  t.on(Bone::HEAD, Piece::OTHER_HAT);  // arms for hair
  for (int i = 0; i < 7; ++i) {
    const double angle = engine::PI * (0.5 + i / 6.0);
    const Vec3 out(std::sin(angle), 0.0f, std::cos(angle));
    t.skin(i % 2 == 0 ? 0.8f : 1.0f);
    t.tentacle({.from = Vec3(0, 0.5f, 0) + 0.12f * out,
                .toward = out + Vec3(0, 0.1f, 0),
                .curls = {0.0f, -1.0f, 0.0f},
                .length = 0.8f,
                .degrees = 190.0f,
                .thick = 0.13f},
               t.dyes.light);
  }
  t.cloth();
  t.ball({0, 0.45f, 0.0f}, {0.325f, 0.16f, 0.31f});

  t.on(Bone::HEAD, Piece::THIRD_HAT);  // a snail's house
  for (int whorl = 0; whorl < 5; ++whorl) {
    const float up = static_cast<float>(whorl), radius = 0.36f - 0.065f * up;
    t.paint(whorl % 2 == 0 ? rgb(0xf0b48a) : rgb(0xc46a50));
    t.ball({0.03f * up, 0.5f + 0.11f * up, -0.05f * up}, {radius, 0.13f, radius});
  }
  t.cloth();
  t.hoop(0.38f, 0.07f, 0.35f, 0.355f, 0.97f);
}

// --- Davy Jones: what has rotted is deep, his coat mid, bones light

void drowned_trunk(Tailor& t, bool captain) {
  t.on(Bone::HIPS);
  t.paint(t.dyes.deep);
  t.ball({0, 0.02f, 0}, {0.3f, 0.19f, 0.23f});
  t.on(Bone::CHEST);
  t.paint(captain ? t.dyes.mid : t.dyes.deep);
  t.ball({0, 0.24f, 0}, captain ? Vec3(0.36f, 0.4f, 0.28f) : Vec3(0.31f, 0.36f, 0.24f));
  if (captain) {
    t.rags({0.3f, 0.0f}, {0.56f, -0.52f}, 0.84f, 11);
    t.cloth();
    t.ball({0, 0.28f, 0.13f}, {0.15f, 0.32f, 0.18f});
    for (const float side : BOTH) barnacle(t, {0.24f * side, 0.5f, 0.1f}, {0.3f * side, 0.9f, 0.2f}, 0.09f);
    // He carries his anchor on his back, its arms above his shoulders.
    t.paint(VERDIGRIS, FigureStuff::METAL);
    t.rod({0, -0.2f, -0.4f}, {0, 0.6f, -0.4f}, 0.06, 0.06);
    for (const float side : BOTH) {
      t.rod({0, 0.58f, -0.4f}, {0.36f * side, 0.66f, -0.4f}, 0.085, 0.075);
      t.rod({0.32f * side, 0.64f, -0.4f}, {0.52f * side, 1.05f, -0.4f}, 0.075, 0.06);
      t.rod({0.48f * side, 0.97f, -0.4f}, {0.58f * side, 1.38f, -0.4f}, 0.16, 0.0);
    }
  } else {
    t.cloth();
    t.rags({0.2f, 0.54f}, {0.4f, 0.12f}, 0.8f, 8);
    t.paint(t.dyes.light);
    for (const float y : {0.06f, 0.16f, 0.26f}) t.hoop(y, 0.05f, 0.32f, 0.325f, 0.8f);
  }
  t.cloth();
  t.hoop(-0.06f, 0.1f, 0.34f, 0.345f, 0.82f);
}

void drowned_arms(Tailor& t, bool captain) {
  for (const Bone arm : {Bone::ARM_L, Bone::ARM_R}) {
    t.on(arm);
    t.paint(captain ? t.dyes.mid : t.dyes.deep);
    t.ball({0, -0.1f, 0}, {0.13f, 0.21f, 0.135f});
    t.on(static_cast<Bone>(static_cast<int>(arm) + 1));
    if (captain) {
      t.paint(t.dyes.mid);
      t.rod({0, 0.04f, 0}, {0, -0.14f, 0}, 0.11, 0.12);
      t.rags({0.12f, -0.1f}, {0.17f, -0.27f}, 1.0f, 6);
    }
    t.paint(t.dyes.light);
    t.rod({0, 0.05f, 0}, {0, -0.26f, 0}, 0.05, 0.045);
    t.skin();
    t.ball({0, -0.3f, 0}, {0.105f, 0.12f, 0.11f});
  }
}

void drowned_head(Tailor& t, bool captain) {
  t.on(Bone::HEAD);
  t.skin();
  t.ball({0, 0.29f, 0.01f}, {0.3f, 0.3f, 0.29f});
  t.ball({0, 0.1f, 0.1f}, {0.19f, 0.12f, 0.19f});
  eyes(t, GRAVE_LIGHT, {0.045f, 0.045f, 0.035f});
  t.paint(NIGHT);
  t.ball({0, 0.2f, 0.29f}, {0.035f, 0.05f, 0.03f});
  t.paint(t.dyes.light);
  for (const float x : {-0.09f, -0.03f, 0.03f, 0.09f}) t.shapes().box({x, 0.11f, 0.285f}, {0.045f, 0.07f, 0.04f});
  const int strands = captain ? 7 : 4;
  for (int i = 0; i < strands; ++i) {
    const double angle = engine::PI * (0.42 + 1.16 * i / (strands - 1));
    const Vec3 out(std::sin(angle), 0.0f, std::cos(angle));
    t.paint(i % 2 == 0 ? WEED : t.dyes.deep);
    t.tentacle({.from = Vec3(0, 0.42f, 0) + 0.24f * out,
                .toward = Vec3(0, -1, 0) + 0.45f * out,
                .curls = {0.0f, -1.0f, 0.0f},
                .length = (captain ? 0.72f : 0.5f) + 0.08f * static_cast<float>(i % 3),
                .degrees = 40.0f,
                .thick = 0.1f},
               PALE_WEED);
  }
}

void drowned_captains_hat(Tailor& t) {
  t.paint(t.dyes.mid);
  t.rags({0.28f, 0.52f}, {0.66f, 0.4f}, 0.9f, 11);
  t.rod({0, 0.44f, -0.02f}, {0.08f, 0.84f, -0.1f}, 0.33, 0.22);
  t.cloth();
  t.hoop(0.47f, 0.08f, 0.33f, 0.32f, 0.97f);
  coral(t, {-0.22f, 0.66f, 0.05f}, engine::normalized(Vec3(-0.6f, 1.0f, 0.0f)), 0.6f);
  barnacle(t, {0.2f, 0.62f, 0.2f}, {0.4f, 0.3f, 0.8f}, 0.1f);
  barnacle(t, {0.08f, 0.72f, 0.2f}, {0.1f, 0.5f, 0.8f}, 0.07f);
}

void drowned_sailors_hats(Tailor& t) {
  t.on(Bone::HEAD, Piece::HAT);  // a scarf, and coral that grew through it
  t.cloth();
  t.ball({0, 0.43f, -0.02f}, {0.32f, 0.2f, 0.31f});
  coral(t, {0.12f, 0.55f, 0.0f}, engine::normalized(Vec3(0.35f, 1.0f, 0.0f)), 0.42f);
  coral(t, {-0.16f, 0.52f, 0.0f}, engine::normalized(Vec3(-0.6f, 1.0f, 0.0f)), 0.3f);

  t.on(Bone::HEAD, Piece::OTHER_HAT);  // what the sea left of a straw hat
  t.paint(rgb(0x8a8a58));
  t.rags({0.28f, 0.48f}, {0.6f, 0.4f}, 0.95f, 9);
  t.hoop(0.46f, 0.2f, 0.3f, 0.23f, 0.95f, true);
  t.cloth();
  t.hoop(0.47f, 0.07f, 0.325f, 0.31f, 0.95f);

  t.on(Bone::HEAD, Piece::THIRD_HAT);  // an iron pot
  t.paint(VERDIGRIS, FigureStuff::METAL);
  t.ball({0, 0.46f, -0.01f}, {0.34f, 0.26f, 0.32f});
  t.hoop(0.4f, 0.06f, 0.39f, 0.37f, 0.97f, true);
  barnacle(t, {0.16f, 0.62f, 0.16f}, {0.4f, 0.7f, 0.5f}, 0.1f);
  barnacle(t, {-0.1f, 0.66f, 0.16f}, {-0.2f, 0.8f, 0.5f}, 0.07f);
}

}  // namespace

void dress_as_kraken(Tailor& t, bool captain) {
  t.legs(t.dyes.deep, t.dyes.mid, t.dyes.light);
  kraken_trunk(t, captain);
  kraken_arms(t, captain);
  kraken_head(t, captain);
  captain ? kraken_captains_hat(t) : kraken_sailors_hats(t);
}

void dress_as_davy_jones(Tailor& t, bool captain) {
  t.legs(t.dyes.deep, captain ? NIGHT : rgb(0xa8b898), captain ? VERDIGRIS : t.dyes.deep);
  drowned_trunk(t, captain);
  drowned_arms(t, captain);
  drowned_head(t, captain);
  captain ? drowned_captains_hat(t) : drowned_sailors_hats(t);
}

}  // namespace kav
