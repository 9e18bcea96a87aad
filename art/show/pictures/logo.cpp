// The game's name in gold letters on a ship's name board, a galleon above it.
#include "art/show/pictures/models.h"
#include "art/show/pictures/panels.h"

namespace art {
namespace {

// A stroke of a letter as a carver cuts it: narrower in its middle than at its ends.
Flat stroke(Vec2 from, Vec2 to, float width) {
  // `side` stands at a right angle to the stroke and is half its width long. A width of 0.24
  // becomes 0.293 at the ends and 0.216 in the middle. The two points must differ, or this divides
  // by zero.
  const Vec2 along = to - from, side = Vec2(-along.y, along.x) / glm::length(along) * (width / 2);
  const Vec2 middle = (from + to) * 0.5f;
  return polygon({from + side * 1.22f, middle + side * 0.9f, to + side * 1.22f, to - side * 1.22f, middle - side * 0.9f,
                  from - side * 1.22f});
}

struct Letter {
  // In units of the letter's height, without the gap to the next one.
  float width;
  Flat shape;
};

// One unit high, standing on y = 0 from x = 0.
Letter letter(char which) {
  // The letters are joined from strokes of unequal weight, thick ones of about STEM and thinner
  // ones beside them.
  constexpr float STEM = 0.24f, ARM = 0.19f;
  const auto stem = [](float x) { return stroke({x, 0}, {x, 1}, STEM); };
  switch (which) {
    case 'K':
      return {0.74f, join({stem(0.14f), stroke({0.2f, 0.42f}, {0.62f, 0.97f}, 0.21f),
                           stroke({0.3f, 0.58f}, {0.66f, 0.03f}, STEM)})};
    case 'A':
      return {0.8f, join({stroke({0.11f, 0.0f}, {0.36f, 1.0f}, 0.2f), stroke({0.69f, 0.0f}, {0.44f, 1.0f}, STEM),
                          stroke({0.2f, 0.3f}, {0.6f, 0.3f}, 0.15f)})};
    case 'V':
      return {0.8f, join({stroke({0.11f, 1.0f}, {0.38f, 0.0f}, STEM), stroke({0.69f, 1.0f}, {0.42f, 0.0f}, 0.2f)})};
    case 'E':
      return {0.62f,
              join({stem(0.14f), stroke({0.1f, 0.905f}, {0.56f, 0.905f}, ARM),
                    stroke({0.1f, 0.5f}, {0.48f, 0.5f}, ARM * 0.9f), stroke({0.1f, 0.095f}, {0.58f, 0.095f}, ARM)})};
    case 'N':
      return {0.82f, join({stroke({0.13f, 0}, {0.13f, 1}, 0.21f), stroke({0.69f, 0}, {0.69f, 1}, 0.21f),
                           stroke({0.14f, 0.95f}, {0.68f, 0.05f}, STEM)})};
    case 'M':
      return {1.0f, join({stroke({0.13f, 0}, {0.16f, 1}, 0.2f), stroke({0.87f, 0}, {0.84f, 1}, STEM),
                          stroke({0.18f, 0.96f}, {0.5f, 0.22f}, 0.22f), stroke({0.82f, 0.96f}, {0.5f, 0.22f}, 0.18f)})};
    case 'O': {
      // Twelve points around (0.41, 0.5), rounded into a curve. The outer oval reaches 0.02 past
      // the line above and below, since round letters look too small otherwise.
      const auto oval = [](float rx, float ry) {
        std::vector<Vec2> points;
        for (int i = 0; i < 12; ++i) {
          const auto angle = static_cast<float>(engine::TAU * i / 12);
          points.emplace_back(0.41f + rx * std::cos(angle), 0.5f + ry * std::sin(angle));
        }
        return curved(points);
      };
      return {0.82f, cut(oval(0.4f, 0.52f), oval(0.165f, 0.31f))};
    }
    // Every character without a case of its own ends up here, so a new letter in the name needs
    // one.
    default:  // R
      return {0.76f, join({stem(0.14f), stroke({0.34f, 0.46f}, {0.66f, 0.02f}, STEM),
                           curved_line("0.12 0.905, 0.4 0.9, 0.56 0.72, 0.42 0.5, 0.12 0.47", 0.19f)})};
  }
}

}  // namespace

// Puts together board, letters, rope, sea and ship in one Model. The board, the letters and the
// rope all take their height from arch(), so they stay together when its curve is changed.
Sheet logo() {
  constexpr std::string_view NAME = "KAVENMOOR";
  constexpr float GAP = 0.045f, HEIGHT = 0.66f, WIDE = 2.5f;
  const auto arch = [](float x) { return -0.07f * x * x; };  // the board rises to its middle
  Model model;

  // The board, of three planks, with gold at its edge and rope around its ends.
  const auto on_board = [=](Shape shape) {
    // The shape is asked at the place where the point would be on a straight board. Taking arch()
    // away there lowers the shape by as much: 0 in the middle, 0.11 at x = 1.25.
    return bend(std::move(shape), [=](Vec3 p) { return Vec3(p.x, p.y - arch(p.x), p.z); });
  };
  const Flat board = mirror(polygon(
      {{-0.2f, -0.45f}, {1.28f, -0.45f}, {1.42f, -0.3f}, {1.36f, 0.0f}, {1.42f, 0.3f}, {1.28f, 0.45f}, {-0.2f, 0.45f}},
      0.03f));
  for (const float y : {-0.32f, 0.0f, 0.32f}) {
    // All three planks are cut from the same board, so their ends follow its outline. The middle
    // one is a little lighter.
    model.add(wood(y == 0 ? rgb(0x8a4f26) : rgb(0x7a4420), X),
              on_board(common(slab(board, 0.1f, 0.03f), move(block({2, 0.155f, 1}, 0.03f), {0, y, 0}))));
  }
  model.add(metal(GOLD), on_board(slab(border(board, 0.07f), 0.16f, 0.05f)));

  // Starts one gap below zero, because the loop adds a gap after the last letter, too. The widths
  // sum to 7.18 and the eight gaps to 0.36, so size becomes 2.5 / 7.54 = 0.33.
  float width = -GAP;
  for (const char which : NAME) width += letter(which).width + GAP;
  const float size = WIDE / width;
  float x = -WIDE / 2;
  for (const char which : NAME) {
    const Letter one = letter(which);
    // Letters are highest in the middle of the board: 0.73 at its centre, 0.64 at 1.1 to either
    // side.
    const float middle = x + one.width * size / 2, high = HEIGHT * (1.1f - 0.12f * std::abs(middle));
    // Stretches the letter by size across and by high upwards, with half its height on y = 0. The
    // distance is scaled by size, the smaller of the two, so it never comes out too large and no
    // ray steps through the letter. The shape is copied, as `one` ends with this pass of the loop.
    const Flat shape = [=, shape = one.shape](Vec2 p) { return shape({p.x / size, p.y / high + 0.5f}) * size; };
    const Placement at = Placement().moved({x, arch(middle), 0.2f});
    // The same letter, 0.035 fatter and set back, shows as a dark edge around the gold.
    model.add(plain(rgb(0x5a2410), 0), slab([=](Vec2 p) { return shape(p) - 0.035f; }, 0.08f, 0.02f),
              at.moved({0, 0, -0.05f}));
    model.add({GOLD, 0.5f, 0.55f, 0,
               [=](Vec3 p, Vec3 c) {
                 return mix(rgb(0xff9a1e), mix(c, rgb(0xfff0a0), 0.45f), smoothstep(-0.3f, 0.3f, p.y));
               }},
              slab(shape, 0.11f, 0.05f), at);
    x += (one.width + GAP) * size;
  }

  // Rope around both ends of the board.
  for (const float side : {-1.0f, 1.0f}) {
    for (int turn_of_rope = 0; turn_of_rope < 3; ++turn_of_rope) {
      // Three turns side by side, at 1.3, 1.375 and 1.45 from the middle.
      const float at = side * (1.3f + 0.075f * static_cast<float>(turn_of_rope));
      const auto twist = [](Vec3 p) { return std::sin(p.y * 62.0f + p.x * 40.0f); };
      const Shape loop = turn(turn(slab(border(plate({0.5f, 0.24f}, 0.12f), 0.08f), 0.04f, 0.038f), Z, 90), Y, 90);
      // Uses the same wave that shapes the surface below, so the dark lands in the grooves, where
      // twist is near -1.
      const Paint strands = [=](Vec3 p, Vec3 c) { return c * (1.0f - 0.35f * smoothstep(-0.5f, -0.95f, twist(p))); };
      // The wave makes the distance change faster than the real one, so it is scaled down to keep
      // rays from stepping through the strands.
      model.add(
          {ROPE, 0.1f, 0, 0, strands}, [=](Vec3 p) { return (loop(p) - 0.008f * twist(p)) * 0.8f; },
          Placement().turned(Z, side * -9).moved({at, arch(at), 0}));
    }
  }

  // Sea that breaks to both sides, and the ship on it.
  const Flat crest = curved(
      "-0.5 -0.4, -0.5 0.0, 0.02 0.02, 0.3 0.16, 0.5 0.4, 0.74 0.42, 0.88 0.26, 0.86 0.13, 0.76 0.2, 0.64 0.16, 0.62 "
      "0.02, 0.78 -0.08, 1.0 -0.1, 1.0 -0.4");
  for (const float side : {-1.0f, 1.0f}) {
    const Shape water = slab(crest, 0.1f, 0.07f), foam = slab(border(crest, 0.07f), 0.13f, 0.05f);
    const auto mirrored = [=](const Shape& shape) {
      // With side at -1 the point is flipped before the shape is asked. Mirroring keeps lengths,
      // so the distance needs no correction.
      return Shape([=](Vec3 p) { return shape({p.x * side, p.y, p.z}); });
    };
    // Behind the board, and the ship further back still, so that the waves cover the lower part of
    // its hull.
    const Placement at = Placement().moved({side * 0.2f, 0.5f, -0.2f});
    model.add(plain(rgb(0x1f9fd0), 0.4f), mirrored(water), at);
    model.add(plain(rgb(0xe8fbff), 0.2f), mirrored(foam), at);
  }
  model.add(ship(4), Placement().turned(Y, -28).turned(X, 10).grown(0.48f).moved({0.02f, 0.68f, -0.75f}));
  // When draw() measures the parts it looks no further than this from the origin on each axis, so
  // it has to take in the board, the ropes and the whole ship.
  model.reach = 2.6f;
  return {"logo", model, {.width = 1200, .height = 760, .outline = 0.011f, .margin = 0.004f}};
}

}  // namespace art
