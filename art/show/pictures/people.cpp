/*
 * Builds people and armour as lists of parts, each pairing a material with a distance function put
 * together from simple shapes. Up is +y and faces look along +z, so small differences in z decide
 * which part covers another. Captain and crewmate share one bare head and the eye builder; both
 * suits of armour start from the same cuirass and add their own ornaments. Yaw and pitch then turn
 * the finished model as a whole.
 */
#include "art/show/pictures/models.h"

namespace art {
namespace {

// SKIN is constexpr, so it has its value before this is built at start-up.
const Material FLESH = plain(SKIN, 0.12f);

// The front of a skull, about one unit wide, for hats and flags.
Flat skull_sign() {
  const Flat head = join({disc(0.36f), move(plate({0.2f, 0.16f}, 0.06f), {0, -0.34f})});
  const Flat eye = move(disc(0.115f), {0.15f, -0.03f});
  const Flat nose = polygon("-0.05 -0.22, 0.05 -0.22, 0 -0.12", 0.01f);
  // Only the eye needs mirroring, since the nose already straddles x = 0. The holes go right
  // through, so whatever the sign lies on shows in them.
  return cut(head, join({mirror(eye), nose}));
}

Shape head() {
  // One ear at x = 0.58 becomes two through the mirror. The blend melts skull, jaw and ears into a
  // single skin, which straps and teeth later reuse through swell.
  return blend(0.12f, {egg({0.56f, 0.62f, 0.52f}), move(egg({0.42f, 0.3f, 0.36f}), {0, -0.34f, 0.1f}),
                       mirror(move(egg({0.1f, 0.15f, 0.08f}), {0.58f, -0.05f, 0.02f}))});
}

void add_eye(Model& model, float x, float size) {
  // Growing comes before moving because grown also scales the position: this way the eye changes
  // size but stays at the given x.
  const Placement at = Placement().grown(size);
  model.add(plain(Vec3(1), 0.4f), egg({0.13f, 0.15f, 0.08f}), at.moved({x, 0.03f, 0.47f}));
  // The pupil's front lies 0.11 * size before the eye's middle, the white's only 0.08 * size, so
  // the pupil shows. Its shift of 0.02 goes the same way for either eye, so a pair looks in one
  // direction, which a mirror would not give.
  model.add(plain(BLACK * 0.6f, 0.9f), egg({0.07f, 0.09f, 0.05f}), at.moved({x + 0.02f, 0.02f, 0.47f + 0.06f * size}));
}

}  // namespace

Model captain() {
  Model model;
  model.add(FLESH, head());
  model.add(plain(mix(SKIN, RED, 0.18f), 0.25f), egg({0.13f, 0.12f, 0.14f}), Placement().moved({0, -0.14f, 0.58f}));
  add_eye(model, 0.23f, 1.25f);
  model.add(plain(BLACK, 0.3f), egg({0.18f, 0.17f, 0.08f}), Placement().moved({-0.23f, 0.03f, 0.5f}));
  // The strap is a band cut through the whole depth of a head swollen by 0.025, so it hugs the
  // skin all round. At x = -0.23 its middle is at y = 0.13, within the patch that ends at 0.2.
  model.add(plain(BLACK, 0.2f), common(swell(head(), 0.025f), slab(line("-1 -0.12, 0.9 0.5", 0.07f), 2)));
  const Vec3 hair = rgb(0x7a3b1c);
  // Ripples move the surface in and out by up to 0.025. They also make the value change faster
  // than the true distance, so 0.8 scales it down.
  const auto curls = [](Shape shape) {
    return Shape(
        [=](Vec3 p) { return (shape(p) - 0.025f * std::sin(p.x * 15) * std::sin(p.y * 12 + p.x * 5)) * 0.8f; });
  };
  model.add(plain(hair, 0.2f), curls(blend(0.15f, {move(egg({0.47f, 0.38f, 0.34f}), {0, -0.6f, 0.22f}),
                                                   move(egg({0.2f, 0.26f, 0.2f}), {0, -0.88f, 0.26f}),
                                                   mirror(move(egg({0.16f, 0.38f, 0.26f}), {0.52f, -0.3f, 0.06f}))})));
  // Half a moustache that starts at x = 0, so the mirrored half joins it without a gap; it thins
  // from 0.11 to 0.04 at the tip.
  model.add(plain(mix(hair, GOLD, 0.12f), 0.25f),
            mirror(tube({{0.0f, -0.3f, 0.58f}, {0.2f, -0.33f, 0.58f}, {0.38f, -0.44f, 0.48f}, {0.52f, -0.36f, 0.4f}},
                        0.11f, 0.04f)));
  model.add(plain(hair, 0.2f), rod({0.1f, 0.27f, 0.53f}, {0.38f, 0.36f, 0.44f}, 0.065f));
  // A hoop lies flat around the y axis; the quarter turn stands it up to face the front. Without a
  // mirror there is one earring only.
  model.add(metal(GOLD), turn(hoop(0.1f, 0.035f), X, 90), Placement().moved({0.63f, -0.3f, 0.1f}));
  // The hat: a half moon across, thick over the head.
  Model hat;
  const Flat moon =
      curved("-1.12 0.18, -0.85 0.36, -0.5 0.8, 0 0.98, 0.5 0.8, 0.85 0.36, 1.12 0.18, 0.75 0.12, 0 0.3, -0.75 0.12");
  // Bends the ends of the hat back around the head. The function maps a bent point to the straight
  // shape, so adding to z moves the surface back: by nothing in the middle and by about 0.38 at x
  // = 1.12. The gold edge must go through the same bend to stay on the brim.
  const auto around_head = [](Shape shape) {
    return bend(std::move(shape), [](Vec3 p) { return Vec3(p.x, p.y, p.z + 0.3f * p.x * p.x); });
  };
  hat.add(plain(rgb(0x27345c), 0.15f), around_head(blend(0.1f, {move(slab(moon, 0.12f, 0.08f), {0, 0, 0.42f}),
                                                                move(egg({0.58f, 0.42f, 0.5f}), {0, 0.42f, 0})})));
  hat.add(metal(GOLD), around_head(move(tube({{-1.14f, 0.2f, 0},
                                              {-0.85f, 0.4f, 0},
                                              {-0.5f, 0.83f, 0},
                                              {0, 1.01f, 0},
                                              {0.5f, 0.83f, 0},
                                              {0.85f, 0.4f, 0},
                                              {1.14f, 0.2f, 0}},
                                             0.06f),
                                        {0, 0, 0.47f})));
  // Spans z 0.53 to 0.59, while the brim's front is at 0.54 in the middle: the sign is sunk in
  // slightly and doesn't float. It is narrow enough to do without the bend.
  hat.add(plain(BONE, 0.1f), slab(skull_sign(), 0.03f, 0.01f), Placement().grown(0.62f).moved({0, 0.66f, 0.56f}));
  model.add(hat, Placement().moved({0, 0.14f, 0}));
  model.yaw = 10;
  model.pitch = 2;
  return model;
}

Model crewmate() {
  Model model;
  const Vec3 tan = mix(SKIN, rgb(0xc47a48), 0.45f);
  model.add(plain(tan, 0.12f), head());
  model.add(plain(mix(tan, RED, 0.15f), 0.25f), egg({0.12f, 0.11f, 0.13f}), Placement().moved({0, -0.12f, 0.58f}));
  add_eye(model, 0.22f, 1);
  add_eye(model, -0.22f, 1);
  model.add(plain(BLACK, 0.1f), mirror(rod({0.1f, 0.2f, 0.55f}, {0.32f, 0.24f, 0.47f}, 0.04f)));
  // A wide grin.
  const Flat grin = curved("-0.3 -0.28, 0 -0.34, 0.3 -0.28, 0.2 -0.5, 0 -0.57, -0.2 -0.5");
  model.add({Vec3(1), 0.1f, 0, 0,
             [](Vec3 p, Vec3 c) {
               // Below -0.46 lies the tongue; above it are teeth with dark gaps every 0.12, at x =
               // -0.08, 0.04, 0.16 and so on. Adding 5.06 keeps the argument of fmod positive, as
               // a negative one would give a negative remainder and break the pattern left of the
               // middle.
               return p.y < -0.46f ? rgb(0xa8322c)
                                   : c * (std::abs(std::fmod(p.x + 5.06f, 0.12f) - 0.06f) < 0.008f ? 0.6f : 1.0f);
             }},
            common(swell(head(), 0.02f), move(slab(grin, 1), {0, 0, 1})));
  model.add(metal(GOLD), turn(hoop(0.1f, 0.035f), X, 90), Placement().moved({0.62f, -0.28f, 0.08f}));
  const Material scarf{RED, 0.1f, 0, 0, [](Vec3 p, Vec3 c) {
                         // Wraps the dots around the head by angle and height, about 20 in a turn.
                         // Odd rows shift by half a cell. The angle jumps at the back, which keeps
                         // the seam out of sight.
                         const Vec2 q(std::atan2(p.x, p.z) * 3.2f, p.y * 5.2f);
                         const Vec2 cell(q.x + (static_cast<int>(std::floor(q.y + 20)) % 2 ? 0.5f : 0.0f), q.y);
                         return glm::length(glm::fract(cell) - 0.5f) < 0.2f ? Vec3(1, 0.96f, 0.9f) : c;
                       }};
  model.add(scarf,
            common(egg({0.64f, 0.7f, 0.6f}), turn(slab(polygon("-2 0.26, 2 0.26, 2 2, -2 2"), 2), X, 14), 0.05f));
  // Leans by the same 14 degrees as the scarf's cut and covers it: across the lean the band runs
  // from about 0.14 to 0.28, and the scarf begins at 0.26.
  model.add(plain(RED * 0.9f, 0.1f),
            common(shell(egg({0.62f, 0.68f, 0.58f}), 0.05f), turn(slab(plate({2, 0.07f}), 2), X, 14), 0.03f),
            Placement().moved({0, 0.22f, 0}));
  model.add(plain(RED, 0.1f),
            join({
                move(ball(0.13f), {0.64f, 0.25f, -0.1f}),
                turn(egg({0.3f, 0.11f, 0.06f}), Z, 32),
            }),
            Placement().moved({0, 0, 0}));
  // Each tail is turned about its own middle before it is moved; the other order would swing it
  // around the head.
  model.add(plain(RED, 0.1f), join({move(turn(egg({0.26f, 0.11f, 0.06f}), Z, 30), {0.88f, 0.38f, -0.1f}),
                                    move(turn(egg({0.26f, 0.11f, 0.06f}), Z, -35), {0.86f, 0.1f, -0.1f}),
                                    move(ball(0.12f), {0.66f, 0.25f, -0.1f})}));
  model.yaw = 10;
  model.pitch = 2;
  return model;
}

namespace {

// A breastplate with nobody in it: chest, collar, two bands below the waist, and shoulders of three plates each.
Model cuirass(const Material& plates, const Material& trim, const Material& shoulders) {
  // Cuts a level slice out of an egg, from one height to the other. For -0.42 to 0.66 the block is
  // 0.54 high each way around y = 0.12, and the softness of 0.06 rounds the rims.
  const auto slice = [](Vec3 radii, float from, float to) {
    return common(egg(radii), move(block({2, (to - from) / 2, 2}), {0, (from + to) / 2, 0}), 0.06f);
  };
  Model model;
  const Shape chest = blend(0.14f, {slice({0.66f, 1.1f, 0.42f}, -0.42f, 0.66f),
                                    mirror(move(egg({0.33f, 0.32f, 0.26f}), {0.28f, 0.2f, 0.24f}))});
  model.add(plates, cut(chest, move(egg({0.28f, 0.3f, 0.3f}), {0, 0.72f, 0.06f}), 0.03f));
  // A dark disc inside the neck opening makes the armour look empty; the trim hoop covers its rim.
  model.add(plain(BLACK, 0), egg({0.29f, 0.05f, 0.29f}), Placement().moved({0, 0.6f, 0.06f}));
  model.add(trim, turn(hoop(0.31f, 0.075f), X, 12), Placement().moved({0, 0.64f, 0.08f}));
  model.add(trim, slice({0.66f, 1.1f, 0.45f}, -0.5f, -0.36f));
  // The slices overlap a little in height, and each comes from a larger egg than the one above, so
  // the skirt flares without gaps.
  model.add(plates, slice({0.78f, 1.2f, 0.5f}, -0.74f, -0.46f));
  model.add(trim, slice({0.9f, 1.4f, 0.56f}, -0.98f, -0.72f));
  // Each lower plate sits 0.17 further down, a little further out and 12 degrees steeper. The
  // middle one takes the trim. Mirroring comes last, so that the finished plate is copied to the
  // other shoulder.
  for (int i = 2; i >= 0; --i) {
    const float down = 0.17f * static_cast<float>(i);
    const Shape pad = common(egg({0.36f, 0.32f, 0.4f}), move(block({1, 0.5f, 1}), {0, 0.46f, 0}), 0.05f);
    model.add(i == 1 ? trim : shoulders,
              mirror(move(turn(pad, Z, -32 - 12.0f * static_cast<float>(i)), {0.64f + 0.4f * down, 0.4f - down, 0})));
  }
  return model;
}

}  // namespace

Model crew_armor() {
  const Vec3 leather = rgb(0xa85c2a);
  Model model = cuirass(plain(leather, 0.2f), wood(rgb(0x6f3c1c), X), metal(STEEL));
  // Sits on the belt slice, which spans y -0.5 to -0.36.
  model.add(metal(GOLD), slab(border(plate({0.16f, 0.14f}, 0.05f), 0.07f), 0.05f),
            Placement().moved({0, -0.42f, 0.46f}));
  // Two studs, each with its own z to follow the bulge of the chest; the mirror makes four.
  const Shape stud = join({move(ball(0.07f), {0.3f, 0.28f, 0.5f}), move(ball(0.07f), {0.28f, -0.04f, 0.46f})});
  model.add(metal(STEEL), mirror(stud));
  model.yaw = -16;
  model.pitch = 8;
  return model;
}

Model captain_armor() {
  Model model = cuirass(metal(rgb(0x9cc4f2)), metal(GOLD), metal(GOLD));
  model.add({RED, 0.9f, 0.2f}, egg({0.13f, 0.15f, 0.08f}), Placement().moved({0, 0.1f, 0.47f}));
  // The ring's hole has a radius of 0.13, the half width of the gem, so it grips the stone at the
  // sides.
  model.add(metal(GOLD), slab(border(disc(0.21f), 0.08f), 0.05f, 0.03f), Placement().moved({0, 0.1f, 0.45f}));
  model.yaw = -16;
  model.pitch = 8;
  return model;
}

Model skull() {
  Model model;
  const Shape bone = blend(0.1f, {egg({0.66f, 0.62f, 0.62f}), move(egg({0.44f, 0.34f, 0.4f}), {0, -0.46f, 0.14f}),
                                  mirror(move(egg({0.2f, 0.14f, 0.2f}), {0.42f, -0.28f, 0.32f}))});
  const Shape eyes = mirror(move(egg({0.2f, 0.19f, 0.4f}), {0.25f, -0.08f, 0.6f}));
  // The mirror reads only x >= 0. The corners at -0.1 carry the outline past the middle, so no
  // edge runs down x = 0 to split the hole.
  const Shape nose = slab(mirror(polygon("-0.1 -0.38, 0.09 -0.38, 0 -0.2, -0.1 -0.2", 0.015f)), 2);
  model.add(plain(BONE, 0.3f), cut(cut(bone, eyes, 0.06f), move(nose, {0, 0, 2.2f}), 0.04f));
  // A dark core 0.07 below the bone's surface fills the sockets and nose, which would otherwise
  // show bone at the bottom.
  model.add(plain(rgb(0x2a1626), 0), common(swell(bone, -0.07f), move(block({0.5f, 0.4f, 0.4f}), {0, -0.15f, 0.5f})));
  for (int i = 0; i < 4; ++i) {
    // Teeth 0.16 wide stand 0.17 apart, at x = -0.255, -0.085, 0.085 and 0.255. The outer ones sit
    // about 0.03 further back, following the jaw.
    const float x = -0.255f + 0.17f * static_cast<float>(i);
    model.add(plain(BONE, 0.4f), block({0.08f, 0.14f, 0.09f}, 0.05f),
              Placement().moved({x, -0.78f, 0.42f - 0.5f * x * x}));
  }
  const Shape knob = join({move(ball(0.13f), {0.1f, 0.06f, 0}), move(ball(0.13f), {-0.1f, 0.06f, 0})});
  for (const float way : {-1.0f, 1.0f}) {
    model.add(plain(BONE * 0.94f, 0.2f),
              join({rod({0, -1.15f, 0}, {0, 1.15f, 0}, 0.1f), move(knob, {0, 1.15f, 0}),
                    move(turn(knob, Z, 180), {0, -1.15f, 0})}),
              Placement().turned(Z, way * 58).moved({0, -0.42f, -0.45f - 0.12f * way}));
  }
  model.pitch = 4;
  model.yaw = 8;
  return model;
}

}  // namespace art
