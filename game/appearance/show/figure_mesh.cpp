/*
 * Puts together the mesh of a captain or sailor from balls, rods, hoops and boxes, and hands it
 * back as a surface. Figure adds the shapes and the inherited Tailor gathers them: on() picks the
 * bone and piece, the paint calls set colour and stuff, and later shapes take these until they are
 * changed. The look chooses how the body is dressed; weapons and any armour are added whatever the
 * look, and a captain gets a spyglass. take() closes the last part, so it has to be the final
 * call.
 */
#include "game/appearance/show/figure_mesh.h"

#include "game/appearance/show/figure_costumes.h"
#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::Color;
using engine::rgb;
using engine::Vec3;

constexpr Color WHITE = rgb(0xfff6e4), BLACK = rgb(0x1c1a20), LEATHER = rgb(0x6a3a1c), BOOT = rgb(0x3c2618);
constexpr Color BREECHES = rgb(0x8a6a44), HAIR = rgb(0x7a3b1c), HAT = rgb(0x27345c), STRAW = rgb(0xe8bc5c);
constexpr Color STEEL = rgb(0xdfe8f0), WOOD = rgb(0x8a4a24), GRIN = rgb(0xffffff);
// Of armour by its level: iron, bronze, gold, and black with gold.
constexpr std::array<Color, 5> PLATES{Color(), rgb(0x9aa4b0), rgb(0xd8924a), rgb(0xffc83c), rgb(0x2c2834)};

class Figure : public Tailor {
 public:
  Figure(Rank rank, const SkinColors& its_dyes, int armor, bool is_detailed)
      : Tailor(is_detailed, its_dyes), _captain(rank == Rank::CAPTAIN), _armor(armor) {}

  engine::Surface build(Look costume) {
    // The costume is the index, so the entries must stand in the order of Look. The lambdas are
    // written inside the class to reach dress() and _captain, which are private.
    constexpr ByLook<void (*)(Figure&)> DRESS{{[](Figure& figure) { figure.dress(); },
                                               [](Figure& figure) { dress_as_kraken(figure, figure._captain); },
                                               [](Figure& figure) { dress_as_davy_jones(figure, figure._captain); }}};
    DRESS[costume](*this);
    // Level 0 must not get into armor(): the first entry of PLATES is an empty colour that merely
    // keeps levels and indices in step.
    if (_armor > 0) armor();
    weapons();
    if (_captain) spyglass();
    return take();
  }

 private:
  void dress() {
    legs(_captain ? WHITE : BREECHES, BOOT, LEATHER);
    trunk();
    arms();
    head();
    _captain ? captains_head() : sailors_head();
  }
  void trunk();
  void arms();
  void head();
  void captains_head();
  void sailors_head();
  void armor();
  void weapons();
  void spyglass();

  const bool _captain;
  const int _armor;
};

void Figure::trunk() {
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
    shirt(WHITE);
  }
  paint(LEATHER);
  hoop(-0.05f, 0.1f, 0.335f, 0.34f, 0.82f);
  paint(GOLD, FigureStuff::METAL);
  shapes().box({0, 0, 0.285f}, {0.15f, 0.13f, 0.05f});
}

void Figure::arms() {
  for (const Bone arm : {Bone::ARM_L, Bone::ARM_R}) {
    on(arm);
    cloth();
    ball({0, -0.1f, 0}, {0.135f, 0.22f, 0.14f});
    // Counts on Bone listing a hand right after its arm: ARM_L + 1 is HAND_L, ARM_R + 1 is HAND_R.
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

void Figure::head() {
  on(Bone::HEAD);
  skin();
  ball({0, 0.27f, 0.01f}, {0.31f, 0.32f, 0.3f});
  for (const float x : {-0.31f, 0.31f}) ball({x, 0.24f, 0}, {0.05f, 0.085f, 0.06f});
  skin(0.9f);
  ball({0, 0.22f, 0.33f}, {0.075f, 0.07f, 0.075f});
  // The white ends at z = 0.262 + 0.045 = 0.307 and the pupil at 0.32, so the pupil shows. The
  // factor 0.9 draws it toward the nose, from 0.12 to 0.108.
  const auto eye = [&](float x) {
    paint(GRIN);
    ball({x, 0.31f, 0.262f}, {0.072f, 0.085f, 0.045f});
    paint(BLACK);
    ball({0.9f * x, 0.305f, 0.3f}, {0.034f, 0.045f, 0.02f});
  };
  eye(0.12f);
  if (!_captain) eye(-0.12f);
}

void Figure::captains_head() {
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
  // Runs from the left tip over the top to the right tip. i = 0 gives (0.6, 0.43, -0.03) and i = 5
  // gives (0, 0.83, 0.27): the tips sweep back and the middle stands forward.
  const auto edge = [](int i) {
    const double angle = engine::PI * i / PARTS;
    const auto x = static_cast<float>(std::cos(angle)), up = static_cast<float>(std::sin(angle));
    return Vec3(0.6f * x, 0.43f + 0.4f * up, 0.27f - 0.3f * x * x);
  };
  paint(HAT);
  ball({0, 0.49f, -0.04f}, {0.33f, 0.2f, 0.3f});
  for (int i = 0; i < PARTS; ++i) {
    const Vec3 a = edge(i), b = edge(i + 1), foot_a(a.x, 0.41f, a.z), foot_b(b.x, 0.41f, b.z), back(0, 0, -0.3f);
    shapes().quad(a, b, foot_b, foot_a);
    // The back takes its corners the other way round so that it faces backward. The third quad
    // closes the top between front and back.
    shapes().quad(b + back, a + back, foot_a + back, foot_b + back);
    shapes().quad(a + back, b + back, b, a);
  }
  paint(GOLD, FigureStuff::METAL);
  for (int i = 0; i < PARTS; ++i) {
    const Vec3 more = 0.1f * (edge(i + 1) - edge(i));  // over the gap at the bend
    shapes().cylinder(edge(i) - more, edge(i + 1) + more, 0.045, 0.045, 5, false);
  }
  paint(WHITE);
  ball({0, 0.64f, 0.28f}, {0.1f, 0.09f, 0.045f});
  shapes().box({0, 0.555f, 0.285f}, {0.095f, 0.07f, 0.05f});
  if (!detailed) return;
  paint(BLACK);
  for (const float x : {-0.038f, 0.038f}) ball({x, 0.635f, 0.32f}, {0.026f, 0.03f, 0.015f});
}

void Figure::sailors_head() {
  paint(BLACK);
  for (const float x : {-0.12f, 0.12f}) ball({x, 0.405f, 0.27f}, {0.08f, 0.022f, 0.035f});
  paint(rgb(0x7a2420));
  ball({0, 0.1f, 0.225f}, {0.15f, 0.075f, 0.06f});
  paint(GRIN);
  ball({0, 0.12f, 0.245f}, {0.125f, 0.035f, 0.055f});
  paint(GOLD, FigureStuff::METAL);
  if (detailed) ball({0.33f, 0.14f, 0.01f}, {0.03f, 0.05f, 0.04f});

  on(Bone::HEAD, Piece::HAT);
  cloth();
  ball({0, 0.42f, -0.02f}, {0.33f, 0.21f, 0.315f});
  ball({0.3f, 0.4f, -0.14f}, {0.09f, 0.08f, 0.08f});
  ball({0.43f, 0.46f, -0.18f}, {0.13f, 0.055f, 0.05f});
  ball({0.42f, 0.31f, -0.18f}, {0.05f, 0.12f, 0.05f});
  paint(WHITE);
  if (detailed) {
    for (const float turn : {-0.9f, -0.3f, 0.3f, 0.9f}) {
      // The spots sit on the surface of the cloth: at y = 0.53 that ball reaches about 0.28
      // sideways and 0.27 forward from its middle, so about half of a spot stands out.
      ball({0.285f * std::sin(turn), 0.53f, -0.02f + 0.275f * std::cos(turn)}, Vec3(0.03f));
    }
  }

  on(Bone::HEAD, Piece::OTHER_HAT);  // a knitted one, with a beard to it
  cloth(0.8f);
  ball({0, 0.46f, -0.03f}, {0.315f, 0.23f, 0.305f});
  cloth(1.15f);
  hoop(0.38f, 0.1f, 0.33f, 0.325f, 0.97f);
  ball({0, 0.7f, -0.05f}, Vec3(0.075f));
  paint(HAIR);
  ball({0, 0.05f, 0.1f}, {0.27f, 0.18f, 0.2f});

  on(Bone::HEAD, Piece::THIRD_HAT);
  paint(STRAW);
  hoop(0.44f, 0.04f, 0.52f, 0.46f, 0.95f, true);
  hoop(0.46f, 0.2f, 0.31f, 0.25f, 0.95f, true);
  cloth();
  hoop(0.47f, 0.07f, 0.325f, 0.31f, 0.95f);
}

// Levels add up: 1 gives plates on the shoulders, 2 a trim on them, a breastplate and a belt, 3 a
// collar and a red stone, and 4 the same shapes as 3 with darker plates. The level must be 1 to 4,
// since it indexes PLATES.
void Figure::armor() {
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
  // No paint call here: the trim set for the hoop above still holds.
  hoop(0.48f, 0.08f, 0.27f, 0.2f, 0.9f);
  paint(rgb(0xe8322a));
  ball({0, 0.3f, 0.32f}, {0.075f, 0.085f, 0.045f});
}

void Figure::weapons() {
  on(Bone::HAND_R, Piece::SWORD);
  // on() clears the transform, so hold() has to follow it. From here z runs along the weapon and y
  // toward its upper side; 44 degrees tip the blade forward out of the line of the forearm.
  hold(44.0f);
  paint(STEEL, FigureStuff::METAL);
  shapes().box({0, 0, 0.44f}, {0.045f, 0.14f, 0.7f});
  shapes().cylinder({0, 0, 0.78f}, {0, 0.05f, 1.0f}, 0.07, 0.0, 4);
  paint(GOLD, FigureStuff::METAL);
  shapes().box({0, 0, 0.12f}, {0.14f, 0.3f, 0.06f});
  ball({0, 0, -0.16f}, Vec3(0.06f));

  on(Bone::HAND_R, Piece::REVOLVER);
  hold(0.0f);
  paint(rgb(0x8a94a4), FigureStuff::METAL);
  shapes().cylinder({0, 0.1f, 0.0f}, {0, 0.1f, 0.46f}, 0.05, 0.06, 8);
  paint(WOOD);
  shapes().box({0, 0.07f, -0.02f}, {0.09f, 0.13f, 0.24f});
  paint(GOLD, FigureStuff::METAL);
  ball({0, 0.1f, 0.08f}, {0.085f, 0.085f, 0.1f});

  // One shape for both rifles, built twice because the colour is kept in the vertices.
  for (const bool golden : {false, true}) {
    on(Bone::HAND_R, golden ? Piece::GOLD_RIFLE : Piece::RIFLE);
    hold(0.0f);
    paint(golden ? BLACK : WOOD);
    shapes().box({0, 0.1f, 0.2f}, {0.085f, 0.1f, 0.9f});
    shapes().box({0, 0.04f, -0.32f}, {0.09f, 0.2f, 0.3f});
    golden ? paint(GOLD, FigureStuff::METAL) : paint(rgb(0x8a94a4), FigureStuff::METAL);
    shapes().cylinder({0, 0.17f, 0.0f}, {0, 0.17f, 1.05f}, 0.04, 0.05, 6);
    paint(GOLD, FigureStuff::METAL);
    for (const float z : {0.3f, 0.62f}) shapes().box({0, 0.13f, z}, {0.11f, 0.15f, 0.05f});
  }
}

void Figure::spyglass() {
  // The tubes overlap by 0.02 of way and widen away from the eye. Lengths are multiples of way,
  // which is not normalised: at the belt it is about 0.93 long, so the glass measures 0.56 there
  // and 0.6 at the eye.
  const auto tubes = [&](const Vec3& eye, const Vec3& way) {
    paint(GOLD, FigureStuff::METAL);
    shapes().cylinder(eye, eye + 0.2f * way, 0.045, 0.05, 8);
    paint(LEATHER);
    shapes().cylinder(eye + 0.18f * way, eye + 0.42f * way, 0.06, 0.07, 8);
    paint(GOLD, FigureStuff::METAL);
    shapes().cylinder(eye + 0.4f * way, eye + 0.6f * way, 0.085, 0.095, 8);
  };
  on(Bone::HIPS, Piece::GLASS_AT_BELT);
  tubes({0.36f, 0.14f, 0.1f}, {0.1f, -0.9f, -0.2f});
  // Tied to the head and not to the hand, so it stays at the captain's left eye, the one without a
  // patch, however the arms move.
  on(Bone::HEAD, Piece::GLASS_IN_HAND);  // where the hand holds it while he looks
  tubes({0.12f, 0.31f, 0.33f}, {0.0f, 0.0f, 1.0f});
}

}  // namespace

engine::Surface build_figure(Rank rank, const Skin& skin, int armor, bool detailed) {
  return Figure(rank, skin.people, armor, detailed).build(skin.look);
}

}  // namespace kav
