/*
 * Builds the models of single things, from barrels and chests to a trophy and a storm cloud. Each
 * public function starts an empty Model or a keg, adds pairs of material and shape with an
 * optional placement, and ends by returning it, mostly after setting the angles it is seen from.
 * Kegs, the hammer and the shield and cross signs are shared helpers, so a change there shows in
 * several models. Placements apply their steps in the order written, and many parts depend on
 * that. Numbers in neighbouring parts are matched by hand so that pieces overlap or stand out by a
 * few hundredths.
 */
#include "art/show/pictures/models.h"

namespace art {
namespace {

// A barrel, its staves upright, with a pair of hoops at each end.
Model keg(const Material& hoops, Vec3 staves, float half_height) {
  Model model;
  // The radius is 0.74 at the middle and 0.54 at both ends, whatever the height.
  const auto belly = [=](float y) { return 0.74f - 0.2f * (y / half_height) * (y / half_height); };
  const Shape body = [=](Vec3 p) {
    // The sine is zero 16 times around, which gives 16 staves. The factor 8 must stay whole, or
    // the jump of atan2 at the back would break the pattern there.
    const float r = glm::length(Vec2(p.x, p.z)), groove = std::abs(std::sin(std::atan2(p.x, p.z) * 8.0f));
    return std::max(r - belly(p.y) + 0.025f * smoothstep(0.22f, 0.0f, groove), std::abs(p.y) - half_height) * 0.85f;
  };
  // Sinks the lid 0.06 below the rim and leaves a rim about 0.1 wide. Only the top is cut.
  model.add(wood(staves, Y), cut(body, move(drum(0.44f, 0.1f, 0.01f), {0, half_height + 0.04f, 0})));
  for (const float at : {0.84f, 0.36f}) {
    model.add(hoops, [=](Vec3 p) {
      // Treats the hoop as a small flat plate in the plane of radius and height. Since abs(p.y)
      // folds the two ends together, each turn of the loop makes two hoops.
      const float around = glm::length(Vec2(p.x, p.z)) - belly(p.y) - 0.01f, along = std::abs(p.y) - at * half_height;
      return plate({0.035f, 0.085f}, 0.02f)({around, along}) * 0.85f;
    });
  }
  return model;
}

Flat shield_sign() {
  // mirror() keeps only what lies right of x = 0. The points at -0.2 carry the curve across that
  // line, so it isn't rounded off at the middle and the halves meet without a notch.
  return mirror(curved("0 -0.62, 0.3 -0.38, 0.46 0.05, 0.47 0.46, 0.22 0.48, 0 0.58, -0.2 0.5, -0.2 -0.4"));
}

// What mends ships is green and bears a white cross.
const Material AID = plain(rgb(0x3fae55)), CROSS = plain(Vec3(1, 0.98f, 0.92f), 0.2f);
Flat cross_sign() { return join({plate({0.3f, 0.1f}, 0.03f), plate({0.1f, 0.3f}, 0.03f)}); }

// The handle stands upright with its middle at the origin, and all parts take the same placement,
// so a caller can tilt the hammer as one piece.
void add_hammer(Model& model, const Placement& at) {
  model.add(wood(OAK, Y), drum(0.11f, 0.95f, 0.06f), at);
  model.add(metal(mix(IRON, STEEL, 0.3f)),
            join({move(turn(drum(0.25f, 0.2f, 0.05f), Z, 90), {0.36f, 0.8f, 0}),
                  move(turn(drum(0.17f, 0.26f, 0.02f), Z, 90), {0.05f, 0.8f, 0}),
                  move(slab(curved("-0.1 0.16, -0.4 0.14, -0.72 -0.14, -0.4 -0.06, -0.1 -0.17"), 0.14f, 0.03f),
                       {0, 0.8f, 0})}),
            at);
  model.add(metal(GOLD), drum(0.135f, 0.07f, 0.03f), at.moved({0, 0, 0}));
}

}  // namespace

Model barrel() {
  Model model = keg(metal(mix(IRON, STEEL, 0.2f)), OAK, 0.96f);
  model.pitch = 20;
  return model;
}

Model shield_keg(bool big) {
  const Vec3 blue = rgb(0x5cc0ff);
  Model model = keg(metal(big ? GOLD : mix(IRON, STEEL, 0.4f)), mix(OAK, DARK_OAK, 0.2f), big ? 0.98f : 0.74f);
  // Growing comes before moving, so the distance to the front of the keg stays 0.8 at either size.
  const Placement front = Placement().grown(big ? 1.2f : 1.05f).moved({0, -0.02f, 0.8f});
  model.add({blue, 0.6f, 0.2f, 0.15f, [](Vec3 p, Vec3 c) { return p.x > 0 ? c * 0.82f : c; }},
            slab(shield_sign(), 0.08f, 0.05f), front);
  // The edge is 0.12 deep on each side against 0.08 for the face, so it stands out as a rim.
  model.add(big ? metal(GOLD) : metal(STEEL), slab(border(shield_sign(), 0.11f), 0.12f, 0.04f), front);
  if (!big) model.share = 0.82f;
  model.yaw = -10;
  model.pitch = 20;
  return model;
}

Model crate() {
  Model model;
  for (int i = 0; i < 4; ++i) {  // boards stand at the sides and lie on top
    const Vec3 color = i % 2 ? OAK : mix(OAK, GOLD, 0.14f);
    const float at = -0.6f + 0.4f * static_cast<float>(i);
    // Boards are 0.38 wide and 0.4 apart, which leaves a gap of 0.02. This set reaches 0.78
    // upwards and the next only 0.77, so on top these are the boards that show.
    model.add(wood(color, Y), block({0.19f, 0.78f, 0.78f}, 0.03f), Placement().moved({at, 0, 0}));
    model.add(wood(color, Y), block({0.79f, 0.77f, 0.19f}, 0.03f), Placement().moved({0, 0, at}));
  }
  const Material frame = wood(mix(OAK, DARK_OAK, 0.55f), X);
  // Puts a shape on the front, then turns copies of it around the crate's middle to the right side
  // and the top. The other three faces get no frame.
  const auto sides = [&](const Shape& shape) {
    model.add(frame, shape, Placement().moved({0, 0, 0.82f}));
    model.add(frame, shape, Placement().moved({0, 0, 0.82f}).turned(Y, 90));
    model.add(frame, shape, Placement().moved({0, 0, 0.82f}).turned(X, -90));
  };
  sides(slab(border(plate({0.9f, 0.9f}), 0.24f), 0.07f, 0.03f));
  const Shape brace = slab(line("-0.62 -0.62, 0.62 0.62", 0.24f), 0.05f, 0.03f);
  // The brace ends at 0.86 and the frame at 0.89, so the brace lies slightly sunk between the
  // beams.
  model.add(frame, brace, Placement().moved({0, 0, 0.81f}));
  model.add(frame, brace, Placement().moved({0, 0, 0.81f}).turned(Y, 90));
  for (const float x : {-0.78f, 0.78f}) {
    for (const float y : {-0.78f, 0.78f}) {
      for (const float quarter : {0.0f, 90.0f}) {
        // 0.78 is the middle of the frame's beams, which run from 0.66 to 0.9. Moving before
        // turning carries the same four nails to the right side.
        model.add(metal(STEEL), ball(0.08f), Placement().moved({x, y, 0.88f}).turned(Y, quarter));
      }
    }
  }
  model.yaw = -38;
  model.pitch = 24;
  return model;
}

Model chest() {
  Model model;
  const Material brass = metal(GOLD);
  // The hollow is as high as the box but moved up by 0.3, so it breaks through the top and leaves
  // a thick floor.
  model.add(wood(OAK, X), cut(block({1.0f, 0.42f, 0.62f}, 0.05f), move(block({0.9f, 0.4f, 0.52f}), {0, 0.3f, 0})),
            Placement().moved({0, -0.45f, 0}));
  for (const float x : {-0.72f, 0.72f}) {
    // The bands are cut by the same depth of 0.52 as the box, so they wrap the walls without
    // crossing the opening.
    model.add(brass, cut(block({0.13f, 0.45f, 0.66f}, 0.04f), move(block({0.3f, 0.45f, 0.52f}), {0, 0.3f, 0})),
              Placement().moved({x, -0.45f, 0}));
  }
  model.add(brass, cut(block({1.04f, 0.08f, 0.66f}, 0.03f), block({0.9f, 0.2f, 0.52f})),
            Placement().moved({0, -0.1f, 0}));
  // The lid, open, turned around its back edge.
  const Placement lid = Placement().moved({0, 0, 0.62f}).turned(X, -62).moved({0, -0.02f, -0.62f});
  // A drum laid on its side, of which the block keeps the upper half.
  const Shape arch = common(turn(drum(0.62f, 1.0f, 0.03f), Z, 90), move(block({2, 1, 2}), {0, 1, 0}));
  const Shape room = turn(drum(0.52f, 0.9f), Z, 90);
  model.add(wood(OAK, X), cut(arch, room), lid);
  for (const float x : {-0.72f, 0.72f}) {
    model.add(brass,
              move(cut(common(turn(drum(0.67f, 0.13f, 0.03f), Z, 90), move(block({2, 1, 2}), {0, 0.985f, 0})), room),
                   {x, 0, 0}),
              lid);
  }
  model.add(brass, cut(common(turn(drum(0.66f, 1.04f, 0.03f), Z, 90), move(block({2, 0.09f, 2}), {0, 0.06f, 0})), room),
            lid);
  // What it holds.
  const Shape heap = [](Vec3 p) { return (egg({0.92f, 0.5f, 0.55f})(p) - 0.05f * noise(p * 6.0f)) * 0.8f; };
  model.add(plain(rgb(0xffc02e), 0.5f), heap, Placement().moved({0, -0.12f, 0}));
  const std::array<Vec3, 9> coins{{{-0.55f, 0.2f, 0.35f},
                                   {-0.2f, 0.34f, 0.3f},
                                   {0.2f, 0.36f, 0.25f},
                                   {0.52f, 0.22f, 0.35f},
                                   {0.0f, 0.2f, 0.48f},
                                   {-0.38f, 0.1f, 0.5f},
                                   {0.36f, 0.1f, 0.5f},
                                   {-0.7f, 0.1f, 0.2f},
                                   {0.72f, 0.12f, 0.15f}}};
  for (std::size_t i = 0; i < coins.size(); ++i) {
    const auto n = static_cast<float>(i);
    // The sines scatter the tilts, between 25 and 75 degrees around X and up to 40 either way
    // around Z, yet give the same heap on every call. Turning comes before moving, so a coin tilts
    // about its own middle.
    model.add(metal(GOLD), drum(0.17f, 0.035f, 0.02f),
              Placement().turned(X, 50 + 25 * std::sin(n * 2)).turned(Z, 40 * std::sin(n * 3)).moved(coins[i]));
  }
  model.add({rgb(0xe8283c), 0.9f, 0.3f}, egg({0.15f, 0.15f, 0.12f}), Placement().moved({0.1f, 0.42f, 0.4f}));
  model.add({rgb(0x2fd07a), 0.9f, 0.3f}, egg({0.12f, 0.12f, 0.1f}), Placement().moved({-0.45f, 0.32f, 0.38f}));
  model.add(brass, block({0.2f, 0.2f, 0.06f}, 0.05f), Placement().moved({0, -0.24f, 0.68f}));
  model.add(plain(BLACK, 0), join({move(ball(0.055f), {0, 0.03f, 0}), block({0.028f, 0.09f, 0.04f})}),
            Placement().moved({0, -0.24f, 0.74f}));
  model.yaw = -26;
  model.pitch = 20;
  return model;
}

Model hammer() {
  Model model;
  add_hammer(model, Placement().turned(Z, -38));
  model.add(metal(STEEL), join({drum(0.055f, 0.62f, 0.02f), move(drum(0.15f, 0.045f, 0.02f), {0, 0.62f, 0})}),
            Placement().turned(Z, 40).moved({0.62f, -0.5f, 0.1f}));
  model.yaw = -12;
  return model;
}

Model patch_kit() {  // two boards nailed across each other
  Model model;
  for (const float way : {-1.0f, 1.0f}) {
    // Takes a place on the board and adds the board's own turn and depth, so the nails follow
    // their board. The boards are 0.2 thick and 0.2 apart, so they just touch where they cross.
    const auto at = [=](Placement on_board) { return on_board.turned(Z, way * 36).moved({0, 0, way * 0.1f}); };
    model.add(wood(mix(OAK, GOLD, way > 0 ? 0.3f : 0.15f), X), block({1.08f, 0.3f, 0.1f}, 0.05f), at({}));
    for (const float x : {-0.86f, 0.86f}) {
      model.add(metal(STEEL), ball(0.11f), at(Placement().moved({x, 0, 0.08f})));
    }
  }
  model.add(AID, slab(disc(0.46f), 0.1f, 0.05f), Placement().moved({0, 0, 0.24f}));
  model.add(CROSS, slab(cross_sign(), 0.06f, 0.02f), Placement().moved({0, 0, 0.34f}));
  model.yaw = -12;
  model.pitch = 8;
  return model;
}

Model repair_kit() {
  Model model;
  const Shape room = move(block({0.82f, 0.5f, 0.38f}), {0, 0.2f, 0});
  model.add(AID, cut(block({0.95f, 0.5f, 0.5f}, 0.06f), room), Placement().moved({0, -0.45f, 0}));
  for (const float x : {-0.86f, 0.86f}) {
    // Moving the hollow by -x undoes the placement of the band at x, so both bands are cut by
    // exactly the hollow of the box.
    model.add(metal(GOLD), cut(block({0.13f, 0.54f, 0.54f}, 0.05f), move(room, {-x, 0, 0})),
              Placement().moved({x, -0.45f, 0}));
  }
  model.add(CROSS, slab(cross_sign(), 0.06f), Placement().moved({0, -0.5f, 0.51f}));
  add_hammer(model, Placement().turned(Z, -24).moved({-0.1f, 0.28f, 0}));
  model.add(wood(mix(OAK, GOLD, 0.2f), Y), block({0.17f, 0.8f, 0.07f}, 0.03f),
            Placement().turned(Z, 18).moved({-0.6f, 0.3f, -0.15f}));
  model.yaw = -22;
  model.pitch = 14;
  return model;
}

Model trophy() {
  Model model;
  const Material gold = metal(GOLD);
  // The inner outline rises to 1.4, past the rim at 0.98, so the cup is open on top. Both outlines
  // cross x = 0 to keep the smooth curves from leaving a hole or a dent at the axis.
  model.add(gold,
            lathe(cut(curved("0 -0.2, 0.2 -0.15, 0.5 0.1, 0.62 0.5, 0.66 0.95, 0.5 0.98, 0 0.98, -0.3 0.9, -0.3 -0.1"),
                      curved("0 0.3, 0.42 0.45, 0.54 1.0, 0.5 1.4, -0.4 1.4, -0.4 0.4"))));
  model.add(gold,
            join({move(hoop(0.62f, 0.07f), {0, 0.96f, 0}),
                  lathe(curved(
                      "0 -0.75, 0.36 -0.72, 0.3 -0.62, 0.12 -0.5, 0.1 -0.3, 0.18 -0.16, 0 -0.1, -0.1 -0.2, -0.1 -0.7")),
                  move(hoop(0.13f, 0.07f), {0, -0.32f, 0})}));
  model.add(gold,
            mirror(tube({{0.56f, 0.78f, 0}, {0.92f, 0.86f, 0}, {1.02f, 0.55f, 0}, {0.8f, 0.2f, 0}, {0.42f, 0.06f, 0}},
                        0.085f)));
  model.add(wood(rgb(0x7a3b22), X),
            join({move(drum(0.5f, 0.15f, 0.05f), {0, -0.95f, 0}), move(drum(0.42f, 0.1f, 0.04f), {0, -0.78f, 0})}));
  model.add(plain(RED, 0.5f), slab(star(5, 0.3f, 0.14f, 0.03f), 0.06f, 0.04f),
            Placement().turned(X, -10).moved({0, 0.46f, 0.6f}));
  model.pitch = 14;
  return model;
}

Model crown() {
  Model model;
  const Material gold = metal(GOLD);
  const auto flare = [](float y) { return 0.72f + 0.16f * y; };
  // Describes the wall with one point at the front; around() uses a sixth of it six times. At the
  // border between two points, 30 degrees off, x is about 0.36 and the edge drops to about -0.06,
  // which forms the valleys.
  const Shape points = around(
      [=](Vec3 p) {
        const float r = flare(p.y), top = 0.62f - 1.9f * std::abs(p.x);
        // The slanted edge has a slope of 1.9, so its value grows about 2.15 times as fast as the
        // true distance; 0.45 brings that back below one.
        return std::max({std::abs(glm::length(Vec2(p.x, p.z)) - r) - 0.055f, (p.y - top) * 0.45f, -0.5f - p.y}) * 0.8f;
      },
      6);
  model.add(gold, swell(points, 0.015f));
  model.add(gold, join({move(hoop(0.66f, 0.09f), {0, -0.48f, 0}), move(hoop(0.7f, 0.045f), {0, -0.14f, 0})}));
  // 0.84 is close to flare(0.72), so the balls sit on the tips. They have to be moved along if the
  // flare changes.
  model.add(gold, around(move(ball(0.13f), {0, 0.72f, 0.84f}), 6));
  model.add({RED, 0.1f}, egg({0.66f, 0.52f, 0.66f}), Placement().moved({0, -0.25f, 0}));
  const std::array<Vec3, 3> gems{{rgb(0xe8283c), rgb(0x36b4ff), rgb(0x2fd07a)}};
  for (int i = -1; i <= 1; ++i) {
    // Moved to the front first and then turned by -60, 0 or 60 degrees, so the gems go around the
    // band and land under the points.
    model.add({gems[static_cast<std::size_t>(i + 1)], 0.9f, 0.25f}, egg({0.12f, 0.13f, 0.08f}),
              Placement().moved({0, -0.31f, 0.74f}).turned(Y, 60.0f * static_cast<float>(i)));
  }
  model.pitch = 16;
  return model;
}

Model anchor() {
  Model model;
  const Material iron = metal(mix(IRON, rgb(0x5a8fd0), 0.35f));
  model.add(iron, join({turn(hoop(0.2f, 0.075f), X, 90)}), Placement().moved({0, 1.0f, 0}));
  model.add(iron, cone({0, 0.8f, 0}, {0, -0.85f, 0}, 0.1f, 0.15f));
  model.add(iron, tube({{-0.85f, -0.2f, 0}, {-0.6f, -0.68f, 0}, {0, -0.95f, 0}, {0.6f, -0.68f, 0}, {0.85f, -0.2f, 0}},
                       0.13f));
  model.add(iron, mirror(slab(polygon("0.52 -0.3, 1.0 0.2, 1.12 -0.42", 0.04f), 0.12f, 0.05f)));
  model.add(wood(OAK, X), turn(drum(0.12f, 0.55f, 0.05f), Z, 90), Placement().moved({0, 0.55f, 0}));
  model.add(metal(GOLD), mirror(move(turn(drum(0.14f, 0.06f, 0.03f), Z, 90), {0.5f, 0.55f, 0})));
  // The rope's points stay at z of 0.1 or more, so it passes in front of the shank instead of
  // through it.
  model.add(plain(ROPE, 0.1f), tube({{0.0f, 1.12f, 0.12f},
                                     {0.3f, 0.98f, 0.18f},
                                     {0.3f, 0.7f, 0.2f},
                                     {-0.18f, 0.3f, 0.24f},
                                     {-0.2f, 0.0f, 0.2f},
                                     {0.2f, -0.25f, 0.24f},
                                     {0.45f, -0.35f, 0.1f}},
                                    0.07f));
  model.yaw = -18;
  model.roll = 8;
  return model;
}

Model flag() {
  Model model;
  model.add(wood(OAK, Y), drum(0.08f, 1.15f, 0.03f), Placement().moved({-0.8f, -0.1f, 0}));
  model.add(metal(GOLD), ball(0.15f), Placement().moved({-0.8f, 1.12f, 0}));
  const Shape sheet = slab(plate({0.85f, 0.5f}, 0.03f), 0.04f, 0.02f);
  model.add(cloth(Vec3(1, 0.98f, 0.93f)),
            bend(sheet,
                 [](Vec3 p) {
                   // t is 0 at the left edge and about 1 at the right, so the waves in depth grow
                   // away from the pole and the cloth stays fastened to it.
                   const float t = (p.x + 0.85f) * 0.6f;
                   return Vec3(p.x, p.y + 0.12f * std::sin(p.x * 3.4f), p.z - 0.22f * t * std::sin(p.x * 4.2f + 1.0f));
                 }),
            Placement().moved({0.08f, 0.48f, 0}));
  model.yaw = -16;
  model.pitch = 6;
  return model;
}

Model hourglass() {
  Model model;
  const Material gold = metal(GOLD);
  for (const float y : {-0.98f, 0.98f}) {
    model.add(gold, join({drum(0.66f, 0.1f, 0.05f), move(drum(0.56f, 0.08f, 0.04f), {0, y > 0 ? -0.12f : 0.12f, 0})}),
              Placement().moved({0, y, 0}));
  }
  const Flat bulb =
      curved("0 -0.88, 0.46 -0.85, 0.5 -0.5, 0.14 -0.06, 0.14 0.06, 0.5 0.5, 0.46 0.85, 0 0.88, -0.2 0.5, -0.2 -0.5");
  model.add({rgb(0xa8e4f4), 0.9f, 0, 0.1f,
             [](Vec3 p, Vec3 c) {
               // The sand is only paint on the glass. Above the neck it fills up to 0.42; below,
               // it forms a heap with its peak at -0.42 + 0.5 * 0.3 = -0.27, plus a thin stream
               // down the middle. The heap depends on x and not on z, so it looks right from the
               // front only.
               const bool sand =
                   p.y > 0 ? p.y < 0.42f
                           : p.y < -0.42f + 0.5f * std::max(0.0f, 0.3f - std::abs(p.x)) || std::abs(p.x) < 0.035f;
               return sand ? rgb(0xffbe3c) : c;
             }},
            lathe(bulb));
  // Three posts would start with one right in front; turning them by 60 degrees puts it at the
  // back and leaves the view of the glass free.
  model.add(gold, around(move(drum(0.06f, 0.92f, 0.01f), {0, 0, 0.56f}), 3), Placement().turned(Y, 60));
  model.roll = -10;
  model.pitch = 10;
  return model;
}

Model gold_star() {
  Model model;
  // Its faces fall from the middle to the points.
  const Flat outline = star(5, 1.0f, 0.47f, 0.06f);
  model.add({GOLD, 0.3f, 0.35f}, [=](Vec3 p) {
    const float d = outline({p.x, p.y});
    // d is negative inside, so the star thickens away from its outline: half its depth is 0.06 at
    // the edge and 0.28 where d is -0.4. The first term ends it at the outline.
    return std::max(d, (std::abs(p.z) + d * 0.55f - 0.06f) * 0.8f);
  });
  model.yaw = -8;
  return model;
}

Model podium() {
  Model model;
  struct Step {
    float x, height;
    Vec3 color;
  };
  const Flat one = line("-0.1 0.12, 0.03 0.22, 0.03 -0.22", 0.11f);
  const Flat two = line("-0.13 0.13, -0.07 0.21, 0.07 0.21, 0.13 0.12, 0.11 0.02, -0.13 -0.21, 0.14 -0.21", 0.1f);
  const Flat three = line("-0.12 0.21, 0.12 0.21, -0.01 0.05, 0.12 -0.03, 0.12 -0.14, 0.05 -0.21, -0.13 -0.2", 0.1f);
  const std::array<Step, 3> steps{{{0, 0.78f, GOLD}, {-0.72f, 0.5f, STEEL}, {0.72f, 0.34f, rgb(0xe08a4c)}}};
  const std::array<Flat, 3> digits{one, two, three};
  for (std::size_t i = 0; i < steps.size(); ++i) {
    const auto& [x, height, color] = steps[i];
    // A step is twice its height value tall, and the shift lets all three stand on the same floor
    // at -0.9.
    model.add(metal(color), block({0.35f, height, 0.4f}, 0.05f), Placement().moved({x, height - 0.9f, 0}));
    model.add(plain(DARK_OAK * 0.5f, 0), slab(digits[i], 0.03f, 0.01f),
              Placement()
                  .grown(height < 0.4f ? 0.95f : 1.15f)
                  .moved({x, std::max(height * 2 - 0.36f, height) - 0.9f, 0.41f}));
  }
  model.add(plain(RED, 0.5f), slab(star(5, 0.3f, 0.14f, 0.03f), 0.07f, 0.04f), Placement().moved({0, 1.02f, 0}));
  model.yaw = -12;
  model.pitch = 12;
  return model;
}

Model storm() {
  Model model;
  const Paint brooding = [](Vec3 p, Vec3 c) { return mix(c * 0.5f, c, smoothstep(-0.35f, 0.55f, p.y)); };
  const Shape cloud =
      blend(0.1f, {move(egg({1.0f, 0.44f, 0.5f}), {0, 0.05f, 0}), move(ball(0.44f), {-0.5f, 0.34f, 0}),
                   move(ball(0.52f), {0.0f, 0.56f, -0.05f}), move(ball(0.42f), {0.54f, 0.36f, 0}),
                   move(ball(0.33f), {-0.92f, 0.04f, 0.05f}), move(ball(0.33f), {0.92f, 0.04f, 0.05f})});
  model.add({rgb(0x7443c8), 0.1f, 0, 0, brooding}, cloud);
  // A brow that hangs over burning eyes.
  model.add({rgb(0x5a31a4), 0.1f},
            mirror(tube({{0.04f, 0.16f, 0.6f}, {0.3f, 0.34f, 0.6f}, {0.62f, 0.48f, 0.42f}}, 0.1f, 0.05f)));
  // The eyes turn from orange at the bottom to yellow at the top, over heights from -0.1 to 0.1.
  const Material fire{rgb(0xffe23c), 0, 0, 1,
                      [](Vec3 p, Vec3 c) { return mix(rgb(0xff7a1c), c, smoothstep(-0.1f, 0.1f, p.y)); }};
  model.add(fire, slab(mirror(curved("0.1 0.06, 0.3 0.22, 0.5 0.28, 0.46 0.06, 0.28 -0.06", 0.02f)), 0.1f, 0.03f),
            Placement().moved({0, 0.02f, 0.56f}));
  const Flat maw = polygon(
      "-0.42 -0.2, -0.28 -0.12, -0.14 -0.2, 0 -0.12, 0.14 -0.2, 0.28 -0.12, 0.42 -0.2, 0.24 -0.34, 0.1 -0.26, 0 -0.36, "
      "-0.1 -0.26, -0.24 -0.34",
      0.01f);
  model.add({rgb(0xffb02a), 0, 0, 1}, slab(maw, 0.1f, 0.02f), Placement().moved({0, 0.02f, 0.5f}));
  const Flat bolt = polygon("-0.1 0.3, 0.24 0.3, 0.1 -0.06, 0.34 -0.06, -0.16 -0.85, -0.02 -0.28, -0.24 -0.28", 0.02f);
  const Material light{rgb(0xffe03a), 0.2f, 0, 0.6f};
  // The upper end of the bolt reaches -0.2, inside the cloud, so it seems to come out of it.
  model.add(light, slab(bolt, 0.07f, 0.03f), Placement().moved({0, -0.5f, 0}));
  // Growing and turning come before moving, so the offset is not scaled or turned with the bolt.
  model.add(light, slab(bolt, 0.07f, 0.03f), Placement().grown(0.62f).turned(Z, -12).moved({-0.62f, -0.38f, 0}));
  model.add(light, slab(bolt, 0.07f, 0.03f), Placement().grown(0.62f).turned(Z, 12).moved({0.64f, -0.38f, 0}));
  return model;
}

}  // namespace art
