#include "game/tutorial/show/guide_meshes.h"

#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::Color;
using engine::MeshBuilder;
using engine::MeshRef;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

constexpr Vec4 WHITE = painted({0.96f, 0.95f, 0.9f}), ROPE = painted(engine::rgb(0xb99a6b), Stuff::PLAIN);
constexpr Vec4 WOOD = painted(engine::rgb(0x8a5a2b)), DARK_WOOD = painted(engine::rgb(0x5a3a1e));
constexpr Vec4 IRON = painted({0.15f, 0.12f, 0.1f}, Stuff::PLAIN);

MeshRef finished(MeshBuilder& builder) {
  return std::make_shared<engine::Mesh>(std::vector{builder.take(std::make_shared<engine::Material>("ship"))});
}

}  // namespace

MeshRef make_buoy(const Color& paint) {
  const Vec4 colored = painted(paint);
  MeshBuilder b;
  const auto band = [&](const Vec4& color, double from, double to, double narrowed = 0.75) {
    b.color = color;
    b.cylinder(Vec3(0.0, from, 0.0), Vec3(0.0, to, 0.0), 0.75, narrowed, 12, false);
  };
  band(colored, -1.0, 0.25);
  band(WHITE, 0.25, 0.85);
  band(colored, 0.85, 1.45);
  band(WHITE, 1.45, 1.9);
  band(colored, 1.9, 2.9, 0.0);
  b.color = IRON;
  b.box({0.0f, 3.3f, 0.0f}, {0.12f, 0.8f, 0.12f});
  b.color = colored;
  b.box({0.0f, 3.75f, 0.0f}, Vec3(0.5f));
  return finished(b);
}

MeshRef make_float(const Color& paint) {
  constexpr double HALF = 0.36, BAND = 0.22, RADIUS = 0.5;
  MeshBuilder b;
  const auto spar = [&](const Vec4& color, double from, double to) {
    b.color = color;
    b.cylinder(Vec3(from, 0.0, 0.0), Vec3(to, 0.0, 0.0), RADIUS, RADIUS, 10);
  };
  spar(painted(paint), -HALF, -BAND);
  spar(WHITE, -BAND, BAND);
  spar(painted(paint), BAND, HALF);
  b.color = ROPE;
  b.cylinder({-0.5f, 0.0f, 0.0f}, {0.5f, 0.0f, 0.0f}, 0.12, 0.12, 5, false);
  return finished(b);
}

MeshRef make_arrow(const Color& paint) {
  MeshBuilder b;
  // Planks in the shape of an arrow, smaller by its margin.
  const auto board = [&](const Vec4& color, float margin, float z) {
    const float tip = 2.0f * margin, brow = 0.46f - margin, top = 1.0f - margin;
    const float wide = 0.4f - 2.1f * margin, narrow = 0.17f - margin;
    const auto plank = [&](float tone, float from, float to, float width_from, float width_to) {
      b.color = {tone * Vec3(color), color.a};
      b.quad({-width_to, to, z}, {width_to, to, z}, {width_from, from, z}, {-width_from, from, z});
    };
    constexpr int PLANKS = 3;
    for (int i = 0; i < PLANKS; ++i) {
      const float low = static_cast<float>(i) / PLANKS, high = static_cast<float>(i + 1) / PLANKS;
      const float tone = i % 2 ? 0.88f : 1.0f;
      plank(tone, glm::mix(tip, brow, low), glm::mix(tip, brow, high), wide * low, wide * high);
      plank(1.88f - tone, glm::mix(brow, top, low), glm::mix(brow, top, high), narrow, narrow);
    }
  };
  board(WHITE, 0.0f, 0.0f);
  board(painted(paint, Stuff::GLOWING), 0.045f, 0.03f);
  // Seen through fog and before any beam of light.
  const auto material = std::make_shared<engine::Material>("ship");
  material->fogged = false;
  material->blend = engine::Blend::ALPHA;
  material->priority = 10;
  return std::make_shared<engine::Mesh>(std::vector{b.take(material)});
}

MeshRef make_bullseye() {
  MeshBuilder b;
  double radius = 0.5, depth = 0.06;
  for (const Vec4& color : {painted({0.86f, 0.16f, 0.11f}), WHITE, painted({0.86f, 0.16f, 0.11f}), WHITE}) {
    b.color = color;
    b.cylinder(Vec3(0.0f), Vec3(depth, 0.0, 0.0), radius, radius, 20);
    radius -= 0.13;
    depth += 0.015;
  }
  return finished(b);
}

MeshRef make_pier(double length) {
  constexpr double WIDTH = 3.4, PLANK = 0.9;
  MeshBuilder b;
  const int planks = static_cast<int>(length / PLANK);
  const double step = length / planks;
  for (int i = 0; i < planks; ++i) {
    b.color = i % 2 ? glm::mix(WOOD, DARK_WOOD, 0.35f) : WOOD;
    b.box(Vec3(0.0, 1.35, (i + 0.5) * step), Vec3(WIDTH, 0.22, step - 0.08));
  }
  b.color = DARK_WOOD;
  for (const double side : {-1.55, 1.55}) {
    for (double along = 1.0; along < length; along += 3.2) b.box(Vec3(side, -1.2, along), Vec3(0.36, 5.0, 0.36));
    b.box(Vec3(side, 2.1, length - 0.3), Vec3(0.3, 1.4, 0.3));
  }
  return finished(b);
}

MeshRef make_flag(double pole, double length) {
  constexpr int PARTS = 10, STRIPES = 3;
  constexpr std::array COLORS{Color{0.12f, 0.52f, 0.34f}, Color{0.96f, 0.89f, 0.72f}};
  MeshBuilder wood;
  wood.color = WOOD;
  wood.cylinder(Vec3(0.0f), Vec3(0.0, pole, 0.0), 0.015 * pole, 0.01 * pole, 8);
  std::vector pieces{wood.take(std::make_shared<engine::Material>("ship"))};
  for (int stripe = 0; stripe < STRIPES; ++stripe) {
    engine::Surface cloth;
    cloth.material = std::make_shared<engine::Material>("pennant");
    cloth.material->two_sided = true;
    cloth.material->params.set("flag_color", COLORS[static_cast<std::size_t>(stripe % 2)]);
    cloth.material->params.set("trim_color", COLORS[1]);
    cloth.material->params.set("swing", 1.1);
    for (std::uint32_t i = 0; i <= PARTS; ++i) {
      const float along = static_cast<float>(i) / PARTS;
      for (const int edge : {stripe, stripe + 1}) {
        const float down = static_cast<float>(edge) / STRIPES;
        cloth.vertices.push_back(
            {Vec3(0.0, pole - 0.65 * length * down, -length * along), {1.0f, 0.0f, 0.0f}, {along, down}});
      }
      const std::uint32_t at = 2 * i;
      if (i < PARTS) cloth.indices.insert(cloth.indices.end(), {at, at + 2, at + 3, at, at + 3, at + 1});
    }
    pieces.push_back(std::move(cloth));
  }
  return std::make_shared<engine::Mesh>(std::move(pieces));
}

}  // namespace kav
