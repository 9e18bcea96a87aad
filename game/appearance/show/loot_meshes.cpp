/*
 * Builds the crate, barrel, chest, lid, hut and door out of boxes, cylinders and single faces.
 * Each add function sets the builder's colour and then adds shapes, which take the colour set
 * last. The constructor runs them one after another through one builder and gives all the meshes
 * the same material. Lid and door are apart from chest and hut and are modelled around their
 * hinges, so that turning the mesh opens them.
 */
#include "game/appearance/show/loot_meshes.h"

#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::MeshBuilder;
using engine::TAU;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

// Brightness scales the three colours, which makes lighter and darker boards out of one hex value.
constexpr Vec4 paint(std::uint32_t hex, float brightness = 1.0f, Stuff stuff = Stuff::TIMBER) {
  const engine::Color color = engine::rgb(hex);
  return painted({color.r * brightness, color.g * brightness, color.b * brightness}, stuff);
}

constexpr Vec4 GOLDEN = painted(GOLD, Stuff::METAL);
constexpr Vec4 WOOD = paint(0x9a6534), DARK_WOOD = paint(0x5e3a1c), INSIDE = paint(0x2a1a10, 1.0f, Stuff::PLAIN);

void add_crate(MeshBuilder& b) {
  b.color = WOOD;
  b.box({0.0f, 0.9f, 0.0f}, Vec3(1.8f));
  b.color = DARK_WOOD;
  // One centimetre proud of the box on every side. Flush strips would share their planes with it
  // and flicker.
  for (const float y : {0.45f, 0.9f, 1.35f}) b.box({0.0f, y, 0.0f}, {1.82f, 0.05f, 1.82f});
  b.color = GOLDEN;
  for (const float side : {-0.9f, 0.9f}) {
    // Centred on the crate's upright edges and 1.88 high, so the posts reach 4 cm past its top and
    // bottom.
    for (const float other : {-0.9f, 0.9f}) b.box({side, 0.9f, other}, {0.22f, 1.88f, 0.22f});
    for (const float y : {0.06f, 1.74f}) {
      b.box({0.0f, y, side}, {1.92f, 0.16f, 0.12f});
      b.box({side, y, 0.0f}, {0.12f, 0.16f, 1.92f});
    }
  }
  b.box({0.0f, 1.08f, 0.95f}, {0.4f, 0.52f, 0.08f});
}

void add_barrel(MeshBuilder& b) {
  // Each entry is a height and the radius there, from the bottom up.
  constexpr std::array<Vec2, 5> PROFILE{
      {{-0.75f, 0.46f}, {-0.5f, 0.56f}, {0.0f, 0.62f}, {0.5f, 0.56f}, {0.75f, 0.46f}}};
  constexpr int STAVES = 14;
  // Stave 14 comes around to the angle of stave 0, which closes the barrel.
  const auto at = [](const Vec2& ring, int stave) {
    const double angle = TAU * stave / STAVES;
    return Vec3(ring.y * std::cos(angle), ring.x, ring.y * std::sin(angle));
  };
  for (int stave = 0; stave < STAVES; ++stave) {
    // The number of staves is even, so the two shades alternate all the way around.
    b.color = paint(0xa86a36, stave % 2 ? 0.88f : 1.0f);
    for (std::size_t i = 0; i + 1 < PROFILE.size(); ++i) {
      b.quad(at(PROFILE[i + 1], stave + 1), at(PROFILE[i + 1], stave), at(PROFILE[i], stave),
             at(PROFILE[i], stave + 1));
    }
    b.color = paint(0xa86a36, 0.8f);
    // One slice of the top and one of the bottom for each stave. The bottom takes its rim points
    // in the opposite order, to face down.
    b.triangle({0.0f, 0.75f, 0.0f}, at(PROFILE[4], stave), at(PROFILE[4], stave + 1));
    b.triangle({0.0f, -0.75f, 0.0f}, at(PROFILE[0], stave + 1), at(PROFILE[0], stave));
  }
  b.color = GOLDEN;
  for (const float y : {-0.63f, -0.25f, 0.25f, 0.63f}) {
    // A little wider than the staves behind it: at a height of 0.25 the hoop has 0.615 and the
    // wood 0.59, at 0.63 about 0.554 and 0.508.
    const double radius = 0.5 + 0.12 * (1.0 - std::abs(y) / 0.75) + 0.035;
    b.cylinder({0.0f, y - 0.05f, 0.0f}, {0.0f, y + 0.05f, 0.0f}, radius, radius, STAVES, false);
  }
}

void add_chest(MeshBuilder& b) {
  b.color = WOOD;
  for (const float x : {-0.9f, 0.9f}) b.box({x, 0.5f, 0.0f}, {0.12f, 0.9f, 1.1f});
  for (const float z : {-0.58f, 0.58f}) {
    // Set anew for each wall, as the iron below leaves its own colour behind.
    b.color = WOOD;
    b.box({0.0f, 0.5f, z}, {1.9f, 0.9f, 0.12f});
    b.color = GOLDEN;
    // The factor carries the straps out past the wall, whose face is at 0.64, to about 0.68.
    for (const float x : {-0.68f, 0.68f}) b.box({x, 0.5f, 1.09f * z}, {0.18f, 0.94f, 0.1f});
    for (const float x : {-0.92f, 0.92f}) b.box({x, 0.5f, z}, {0.16f, 1.0f, 0.16f});
  }
  b.color = INSIDE;
  // The floor, seen from above when the lid is open; the chest has no top of its own.
  b.box({0.0f, 0.15f, 0.0f}, {1.8f, 0.2f, 1.1f});
}

void add_lid(MeshBuilder& b) {
  constexpr int STEPS = 6;
  // Half a flattened circle, from the front at step 0 over the top to the hinge side at step 6.
  // Its centre lies 0.62 ahead of the hinge, over the middle of the chest, so a radius of 0.64
  // ends flush with the chest's front.
  const auto arc = [](double radius, int step) {
    const double angle = TAU / 2.0 * step / STEPS;
    return Vec3(0.0f, 0.85 * radius * std::sin(angle), 0.62 + radius * std::cos(angle));
  };
  // A piece of the vault between two x, with a fan of triangles closing each end.
  const auto band = [&](float from, float to, double radius) {
    const Vec3 left(from, 0.0f, 0.0f), right(to, 0.0f, 0.0f);
    for (int i = 0; i < STEPS; ++i) {
      b.quad(left + arc(radius, i + 1), right + arc(radius, i + 1), right + arc(radius, i), left + arc(radius, i));
      b.triangle(right + Vec3(0.0f, 0.0f, 0.62f), right + arc(radius, i), right + arc(radius, i + 1));
      b.triangle(left + Vec3(0.0f, 0.0f, 0.62f), left + arc(radius, i + 1), left + arc(radius, i));
    }
  };
  b.color = WOOD;
  band(-0.95f, 0.95f, 0.64);
  b.color = GOLDEN;
  for (const float x : {-0.68f, 0.68f}) band(x - 0.09f, x + 0.09f, 0.68);
  // These reach from 0.84 to 1.0 and so wrap around the ends of the wood at 0.95.
  for (const float x : {-0.92f, 0.92f}) band(x - 0.08f, x + 0.08f, 0.68);
  b.box({0.0f, 0.02f, 1.27f}, {0.36f, 0.42f, 0.1f});
  b.color = INSIDE;
  // Closes the flat underside, which shows once the lid is raised.
  b.box({0.0f, 0.0f, 0.62f}, {1.8f, 0.02f, 1.2f});
}

void add_hut(MeshBuilder& b) {
  b.color = DARK_WOOD;
  for (const float x : {-1.75f, 1.75f}) {
    // The legs start at 1.2 below y = 0 and spread by 4% toward the top.
    for (const float z : {-1.75f, 1.75f}) b.cylinder({x, -1.2f, z}, {x * 1.04f, 3.3f, z * 1.04f}, 0.18, 0.14, 6, false);
    b.cylinder({x, -1.2f, 2.9f}, {x, 2.1f, 2.9f}, 0.13, 0.11, 6);
    b.cylinder({x, 1.85f, 1.8f}, {x, 1.95f, 2.9f}, 0.07, 0.07, 5);
  }
  for (const float x : {-0.6f, 0.6f}) b.cylinder({x, -0.6f, 4.5f}, {x, 1.15f, 2.95f}, 0.08, 0.08, 5);
  b.color = paint(0xb98a55);
  // Each step is 0.32 lower and 0.29 further out than the last, close to the slope of the two
  // rails that carry them.
  for (int i = 0; i < 4; ++i) b.box({0.0f, 0.92f - 0.32f * i, 3.18f + 0.29f * i}, {1.35f, 0.1f, 0.34f});
  for (int i = 0; i < 7; ++i) {  // planks
    b.color = paint(0xb98a55, i % 2 ? 0.88f : 1.0f);
    // Planks of 0.58 laid every 0.62, which leaves gaps of 4 cm. Their top is at 1.25, just under
    // the door's hinge.
    b.box({-1.86f + 0.62f * i, 1.15f, 0.55f}, {0.58f, 0.2f, 5.0f});
  }
  b.color = paint(0xd0a468);
  // The hut is a solid block. Its doorway and windows are dark panels that stand slightly out of
  // the wall.
  b.box({0.0f, 2.3f, 0.0f}, {3.4f, 2.2f, 3.4f});
  b.color = paint(0xa5783f);
  for (const float y : {1.45f, 2.0f, 2.55f, 3.1f}) b.box({0.0f, y, 0.0f}, {3.48f, 0.1f, 3.48f});
  b.box({0.0f, 2.2f, 1.71f}, {1.5f, 1.9f, 0.1f});
  b.color = INSIDE;
  // As wide as the door, and 2 cm ahead of the frame so that the frame doesn't cover it.
  b.box({0.0f, 2.15f, 1.73f}, {1.2f, 1.75f, 0.1f});
  for (const float x : {-1.74f, 1.74f}) b.box({x, 2.4f, 0.0f}, {0.06f, 0.8f, 0.9f});

  // Two layers of thatch, each with a ragged edge.
  constexpr int SIDES = 12;
  // A cone of twelve sides that goes from `wide` at `low` to `narrow` at `high`.
  const auto layer = [&](float low, float high, double wide, double narrow, std::uint32_t color) {
    // `side` is a fraction so that a tip can lie halfway between two corners.
    const auto at = [](double radius, float y, double side) {
      const double angle = TAU * side / SIDES;
      return Vec3(radius * std::sin(angle), y, radius * std::cos(angle));
    };
    for (int i = 0; i < SIDES; ++i) {
      b.color = paint(color, i % 2 ? 0.9f : 1.0f, Stuff::PLAIN);
      b.quad(at(narrow, high, i), at(narrow, high, i + 1), at(wide, low, i + 1), at(wide, low, i));
      // The ragged edge: a tooth that hangs 0.34 below the rim and flares out by 7%.
      b.triangle(at(wide, low, i), at(wide, low, i + 1), at(wide * 1.07, low - 0.34f, i + 0.5));
      b.color = paint(color, 0.55f, Stuff::PLAIN);
      // The underside, darker and turned downward, so that the roof isn't open when seen from
      // below.
      b.triangle(at(wide, low, i + 1), at(wide, low, i), at(0.2, low + 0.3f, i + 0.5));
    }
  };
  layer(3.2f, 4.7f, 3.1, 1.4, 0xd2a657);
  // It starts 0.2 below the top of the first layer and is wider there, so it covers the opening.
  layer(4.5f, 6.2f, 1.9, 0.05, 0xe5c078);
}

void add_door(MeshBuilder& b) {
  b.color = paint(0x7d4a24);
  // Runs from the hinge at x = 0 to 1.2, across the whole doorway. Its lower edge is at the
  // hinge's height.
  b.box({0.6f, 0.85f, 0.07f}, {1.2f, 1.7f, 0.08f});
  b.color = GOLDEN;
  for (const float y : {0.4f, 1.3f}) b.box({0.6f, y, 0.08f}, {1.22f, 0.12f, 0.12f});
  b.box({1.0f, 0.85f, 0.1f}, {0.2f, 0.26f, 0.14f});
}

}  // namespace

LootMeshes::LootMeshes() {
  const auto timber = std::make_shared<engine::Material>("ship");
  MeshBuilder builder;
  // The builder is used again for each mesh, which relies on take() handing over what was added
  // and leaving it empty.
  const auto build = [&](void (*add)(MeshBuilder&)) {
    add(builder);
    return std::make_shared<engine::Mesh>(std::vector{builder.take(timber)});
  };
  crate = build(add_crate);
  barrel = build(add_barrel);
  chest = build(add_chest);
  lid = build(add_lid);
  hut = build(add_hut);
  door = build(add_door);
}

}  // namespace kav
