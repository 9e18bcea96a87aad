#include "game/appearance/show/figure_mesh.h"

#include <glm/gtc/matrix_transform.hpp>

#include "game/appearance/show/figure_pose.h"
#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::Color;
using engine::Mat4;
using engine::rgb;
using engine::Vec2;
using engine::Vec3;

constexpr Color WHITE = rgb(0xfff6e4), BLACK = rgb(0x1c1a20), LEATHER = rgb(0x6a3a1c), BOOT = rgb(0x3c2618);
constexpr Color BREECHES = rgb(0x8a6a44), HAIR = rgb(0x7a3b1c), HAT = rgb(0x27345c), STRAW = rgb(0xe8bc5c);
constexpr Color STEEL = rgb(0xdfe8f0), WOOD = rgb(0x8a4a24), GRIN = rgb(0xffffff);
// Of armour by its level: iron, bronze, gold, and black with gold.
constexpr std::array<Color, 5> PLATES{Color(), rgb(0x9aa4b0), rgb(0xd8924a), rgb(0xffc83c), rgb(0x2c2834)};

class Tailor {
 public:
  Tailor(Rank rank, int armor, bool detailed) : _captain(rank == Rank::CAPTAIN), _armor(armor), _detailed(detailed) {}

  engine::Surface build() {
    legs();
    trunk();
    arms();
    head();
    _captain ? captains_head() : sailors_head();
    if (_armor > 0) armor();
    weapons();
    spyglass();
    finish_part();
    return _out.take(nullptr);
  }

 private:
  // What follows belongs to this part of the body.
  void on(Bone bone, Piece piece = Piece::BODY) {
    finish_part();
    _part = {static_cast<float>(bone), static_cast<float>(piece)};
  }
  void finish_part() {
    for (; _done < _out.vertices().size(); ++_done) _out.vertices()[_done].uv = _part;
  }
  void paint(const Color& color, FigureStuff stuff = FigureStuff::PLAIN) {
    _out.color = {color.r, color.g, color.b, static_cast<float>(stuff)};
  }
  void cloth(float shade = 1.0f) { paint({shade, shade, shade}, FigureStuff::CLOTH); }
  void skin(float shade = 1.0f) { paint({shade, shade, shade}, FigureStuff::SKIN); }

  void ball(const Vec3& center, const Vec3& radii) {
    const float size = std::max({radii.x, radii.y, radii.z});
    const int segments = _detailed ? (size > 0.2f ? 12 : size > 0.1f ? 8 : 6) : (size > 0.2f ? 7 : 4);
    _out.sphere(center, radii, segments, std::max(3, segments / 2 + 1));
  }
  void rod(const Vec3& from, const Vec3& to, double radius_from, double radius_to) {
    _out.cylinder(from, to, radius_from, radius_to, _detailed ? 8 : 5);
  }
  // A ring of a body that is wider than it is deep.
  void hoop(float y, float height, float radius_from, float radius_to, float depth, bool capped = false) {
    _out.transform = glm::scale(Mat4(1.0f), Vec3(1.0f, 1.0f, depth));
    _out.cylinder({0, y, 0}, {0, y + height, 0}, radius_from, radius_to, _detailed ? 14 : 8, capped);
    _out.transform = Mat4(1.0f);
  }
  // Shapes along +z from the right hand, `pitch` degrees up from the line of the forearm.
  void hold(float pitch) {
    const Mat4 hand = glm::translate(Mat4(1.0f), Vec3(0.0f, -0.3f, 0.0f));
    _out.transform = glm::rotate(hand, static_cast<float>(engine::radians(90.0f - pitch)), Vec3(1, 0, 0));
  }

  void legs();
  void trunk();
  void arms();
  void head();
  void captains_head();
  void sailors_head();
  void armor();
  void weapons();
  void spyglass();

  engine::MeshBuilder _out;
  const bool _captain;
  const int _armor;
  const bool _detailed;
  Vec2 _part{0.0f};
  std::size_t _done = 0;
};

void Tailor::legs() {
  for (const Bone leg : {Bone::LEG_L, Bone::LEG_R}) {
    on(leg);
    paint(_captain ? WHITE : BREECHES);
    ball({0, -0.12f, 0}, {0.15f, 0.22f, 0.16f});
    on(static_cast<Bone>(static_cast<int>(leg) + 1));
    paint(BOOT);
    rod({0, 0.04f, 0}, {0, -0.26f, 0}, 0.135, 0.105);
    ball({0, -0.235f, 0.06f}, {0.115f, 0.085f, 0.19f});
    paint(LEATHER);
    rod({0, 0.05f, 0}, {0, -0.03f, 0}, 0.155, 0.15);
  }
}

void Tailor::trunk() {
  on(Bone::HIPS);
  paint(_captain ? WHITE : BREECHES);
  ball({0, 0.02f, 0}, {0.3f, 0.19f, 0.23f});
  on(Bone::CHEST);
  if (_captain) {
    cloth();
    ball({0, 0.24f, 0}, {0.37f, 0.4f, 0.29f});
    hoop(-0.3f, 0.34f, 0.43f, 0.3f, 0.84f);  // the skirts of his coat
    paint(WHITE);
    ball({0, 0.28f, 0.13f}, {0.15f, 0.32f, 0.19f});
    paint(GOLD, FigureStuff::METAL);
    for (const float x : {-0.17f, 0.17f}) {
      for (const float y : {0.08f, 0.24f, 0.4f}) ball({x, y, 0.26f - 0.15f * y * y}, Vec3(0.034f));
    }
    for (const float x : {-0.38f, 0.38f}) ball({x, 0.5f, 0}, {0.16f, 0.06f, 0.15f});
    hoop(-0.3f, 0.05f, 0.44f, 0.43f, 0.84f);
  } else {
    const std::array<float, 8> radii{0.29f, 0.325f, 0.345f, 0.355f, 0.35f, 0.33f, 0.28f, 0.17f};
    for (std::size_t i = 0; i + 1 < radii.size(); ++i) {
      i % 2 == 0 ? cloth() : paint(WHITE);
      hoop(-0.04f + 0.09f * static_cast<float>(i), 0.09f, radii[i], radii[i + 1], 0.78f);
    }
  }
  paint(LEATHER);
  hoop(-0.05f, 0.1f, 0.335f, 0.34f, 0.82f);
  paint(GOLD, FigureStuff::METAL);
  _out.box({0, 0, 0.285f}, {0.15f, 0.13f, 0.05f});
}

void Tailor::arms() {
  for (const Bone arm : {Bone::ARM_L, Bone::ARM_R}) {
    on(arm);
    cloth();
    ball({0, -0.1f, 0}, {0.135f, 0.22f, 0.14f});
    on(static_cast<Bone>(static_cast<int>(arm) + 1));
    if (_captain) {
      cloth();
      rod({0, 0.04f, 0}, {0, -0.18f, 0}, 0.11, 0.12);
      paint(GOLD, FigureStuff::METAL);
      rod({0, -0.12f, 0}, {0, -0.2f, 0}, 0.14, 0.145);
    } else {
      skin();
      rod({0, 0.05f, 0}, {0, -0.26f, 0}, 0.105, 0.085);
    }
    skin();
    ball({0, -0.3f, 0}, {0.115f, 0.125f, 0.12f});
  }
}

void Tailor::head() {
  on(Bone::HEAD);
  skin();
  ball({0, 0.27f, 0.01f}, {0.31f, 0.32f, 0.3f});
  for (const float x : {-0.31f, 0.31f}) ball({x, 0.24f, 0}, {0.05f, 0.085f, 0.06f});
  skin(0.9f);
  ball({0, 0.22f, 0.33f}, {0.075f, 0.07f, 0.075f});
  const auto eye = [&](float x) {
    paint(GRIN);
    ball({x, 0.31f, 0.262f}, {0.072f, 0.085f, 0.045f});
    paint(BLACK);
    ball({0.9f * x, 0.305f, 0.3f}, {0.034f, 0.045f, 0.02f});
  };
  eye(0.12f);
  if (!_captain) eye(-0.12f);
}

void Tailor::captains_head() {
  paint(BLACK);  // over his right eye
  ball({-0.12f, 0.31f, 0.27f}, {0.085f, 0.09f, 0.045f});
  paint(HAIR);
  ball({0, 0.06f, 0.14f}, {0.27f, 0.2f, 0.2f});
  ball({0, -0.08f, 0.18f}, {0.15f, 0.17f, 0.12f});
  ball({0, 0.2f, -0.12f}, {0.31f, 0.27f, 0.24f});
  for (const float x : {-0.09f, 0.09f}) ball({x, 0.135f, 0.315f}, {0.11f, 0.045f, 0.05f});
  ball({0.13f, 0.42f, 0.27f}, {0.085f, 0.03f, 0.04f});

  // The hat: a half moon across, thick over the head, with a gilded edge.
  constexpr int PARTS = 10;
  const auto edge = [](int i) {
    const double angle = engine::PI * i / PARTS;
    const auto x = static_cast<float>(std::cos(angle)), up = static_cast<float>(std::sin(angle));
    return Vec3(0.6f * x, 0.43f + 0.4f * up, 0.27f - 0.3f * x * x);
  };
  paint(HAT);
  ball({0, 0.49f, -0.04f}, {0.33f, 0.2f, 0.3f});
  for (int i = 0; i < PARTS; ++i) {
    const Vec3 a = edge(i), b = edge(i + 1), foot_a(a.x, 0.41f, a.z), foot_b(b.x, 0.41f, b.z), back(0, 0, -0.3f);
    _out.quad(a, b, foot_b, foot_a);
    _out.quad(b + back, a + back, foot_a + back, foot_b + back);
    _out.quad(a + back, b + back, b, a);
  }
  paint(GOLD, FigureStuff::METAL);
  for (int i = 0; i < PARTS; ++i) {
    const Vec3 more = 0.1f * (edge(i + 1) - edge(i));  // over the gap at the bend
    _out.cylinder(edge(i) - more, edge(i + 1) + more, 0.045, 0.045, 5, false);
  }
  paint(WHITE);
  ball({0, 0.64f, 0.28f}, {0.1f, 0.09f, 0.045f});
  _out.box({0, 0.555f, 0.285f}, {0.095f, 0.07f, 0.05f});
  if (!_detailed) return;
  paint(BLACK);
  for (const float x : {-0.038f, 0.038f}) ball({x, 0.635f, 0.32f}, {0.026f, 0.03f, 0.015f});
}

void Tailor::sailors_head() {
  paint(BLACK);
  for (const float x : {-0.12f, 0.12f}) ball({x, 0.405f, 0.27f}, {0.08f, 0.022f, 0.035f});
  paint(rgb(0x7a2420));
  ball({0, 0.1f, 0.225f}, {0.15f, 0.075f, 0.06f});
  paint(GRIN);
  ball({0, 0.12f, 0.245f}, {0.125f, 0.035f, 0.055f});
  paint(GOLD, FigureStuff::METAL);
  if (_detailed) ball({0.33f, 0.14f, 0.01f}, {0.03f, 0.05f, 0.04f});

  on(Bone::HEAD, Piece::BANDANA);
  cloth();
  ball({0, 0.42f, -0.02f}, {0.33f, 0.21f, 0.315f});
  ball({0.3f, 0.4f, -0.14f}, {0.09f, 0.08f, 0.08f});
  ball({0.43f, 0.46f, -0.18f}, {0.13f, 0.055f, 0.05f});
  ball({0.42f, 0.31f, -0.18f}, {0.05f, 0.12f, 0.05f});
  paint(WHITE);
  if (_detailed) {
    for (const float turn : {-0.9f, -0.3f, 0.3f, 0.9f}) {
      ball({0.285f * std::sin(turn), 0.53f, -0.02f + 0.275f * std::cos(turn)}, Vec3(0.03f));
    }
  }

  on(Bone::HEAD, Piece::CAP);  // a knitted one, with a beard to it
  cloth(0.8f);
  ball({0, 0.46f, -0.03f}, {0.315f, 0.23f, 0.305f});
  cloth(1.15f);
  hoop(0.38f, 0.1f, 0.33f, 0.325f, 0.97f);
  ball({0, 0.7f, -0.05f}, Vec3(0.075f));
  paint(HAIR);
  ball({0, 0.05f, 0.1f}, {0.27f, 0.18f, 0.2f});

  on(Bone::HEAD, Piece::STRAW_HAT);
  paint(STRAW);
  hoop(0.44f, 0.04f, 0.52f, 0.46f, 0.95f, true);
  hoop(0.46f, 0.2f, 0.31f, 0.25f, 0.95f, true);
  cloth();
  hoop(0.47f, 0.07f, 0.325f, 0.31f, 0.95f);
}

void Tailor::armor() {
  const Color plates = PLATES[static_cast<std::size_t>(_armor)], trim = _armor >= 3 ? GOLD : LEATHER;
  const FigureStuff trim_stuff = _armor >= 3 ? FigureStuff::METAL : FigureStuff::PLAIN;
  for (const Bone arm : {Bone::ARM_L, Bone::ARM_R}) {
    on(arm);
    paint(plates, FigureStuff::METAL);
    ball({0, 0.03f, 0}, {0.19f, 0.14f, 0.2f});
    if (_armor >= 2) {
      paint(trim, trim_stuff);
      ball({0, -0.04f, 0}, {0.2f, 0.07f, 0.205f});
    }
  }
  if (_armor < 2) return;
  on(Bone::CHEST);
  paint(plates, FigureStuff::METAL);
  ball({0, 0.27f, 0.02f}, {0.365f, 0.3f, 0.31f});
  paint(trim, trim_stuff);
  hoop(0.02f, 0.08f, 0.35f, 0.36f, 0.87f);
  if (_armor < 3) return;
  hoop(0.48f, 0.08f, 0.27f, 0.2f, 0.9f);
  paint(rgb(0xe8322a));
  ball({0, 0.3f, 0.32f}, {0.075f, 0.085f, 0.045f});
}

void Tailor::weapons() {
  on(Bone::HAND_R, Piece::SWORD);
  hold(44.0f);
  paint(STEEL, FigureStuff::METAL);
  _out.box({0, 0, 0.44f}, {0.045f, 0.14f, 0.7f});
  _out.cylinder({0, 0, 0.78f}, {0, 0.05f, 1.0f}, 0.07, 0.0, 4);
  paint(GOLD, FigureStuff::METAL);
  _out.box({0, 0, 0.12f}, {0.14f, 0.3f, 0.06f});
  ball({0, 0, -0.16f}, Vec3(0.06f));

  on(Bone::HAND_R, Piece::REVOLVER);
  hold(0.0f);
  paint(rgb(0x8a94a4), FigureStuff::METAL);
  _out.cylinder({0, 0.1f, 0.0f}, {0, 0.1f, 0.46f}, 0.05, 0.06, 8);
  paint(WOOD);
  _out.box({0, 0.07f, -0.02f}, {0.09f, 0.13f, 0.24f});
  paint(GOLD, FigureStuff::METAL);
  ball({0, 0.1f, 0.08f}, {0.085f, 0.085f, 0.1f});

  for (const bool golden : {false, true}) {
    on(Bone::HAND_R, golden ? Piece::GOLD_RIFLE : Piece::RIFLE);
    hold(0.0f);
    paint(golden ? BLACK : WOOD);
    _out.box({0, 0.1f, 0.2f}, {0.085f, 0.1f, 0.9f});
    _out.box({0, 0.04f, -0.32f}, {0.09f, 0.2f, 0.3f});
    golden ? paint(GOLD, FigureStuff::METAL) : paint(rgb(0x8a94a4), FigureStuff::METAL);
    _out.cylinder({0, 0.17f, 0.0f}, {0, 0.17f, 1.05f}, 0.04, 0.05, 6);
    paint(GOLD, FigureStuff::METAL);
    for (const float z : {0.3f, 0.62f}) _out.box({0, 0.13f, z}, {0.11f, 0.15f, 0.05f});
  }
  _out.transform = Mat4(1.0f);
}

void Tailor::spyglass() {
  if (!_captain) return;
  const auto tubes = [&](const Vec3& eye, const Vec3& way) {
    paint(GOLD, FigureStuff::METAL);
    _out.cylinder(eye, eye + 0.2f * way, 0.045, 0.05, 8);
    paint(LEATHER);
    _out.cylinder(eye + 0.18f * way, eye + 0.42f * way, 0.06, 0.07, 8);
    paint(GOLD, FigureStuff::METAL);
    _out.cylinder(eye + 0.4f * way, eye + 0.6f * way, 0.085, 0.095, 8);
  };
  on(Bone::HIPS, Piece::GLASS_AT_BELT);
  tubes({0.36f, 0.14f, 0.1f}, {0.1f, -0.9f, -0.2f});
  on(Bone::HEAD, Piece::GLASS_IN_HAND);  // where the hand holds it while he looks
  tubes({0.12f, 0.31f, 0.33f}, {0.0f, 0.0f, 1.0f});
}

}  // namespace

engine::Surface build_figure(Rank rank, int armor, bool detailed) { return Tailor(rank, armor, detailed).build(); }

}  // namespace kav
