/*
 * Builds the frame of a badge for each tier as a Model around the origin, facing the viewer along
 * z. All tiers share the plan of a dark field, a metal rim over it and some trim; the tier picks
 * outline, metals and ornaments.
 */
#include "art/show/pictures/models.h"

namespace art {
namespace {

// What lies behind the emblem: dark enamel, lighter in the middle, in the tier's colour.
Material field(Vec3 color) {
  return {color, 0.0f, 0, 1, [](Vec3 p, Vec3 c) {
            // The light spot lies 0.12 above the middle, and the darkest shade is reached 0.75
            // away from it.
            const float out = glm::length(Vec2(p.x, p.y - 0.12f));
            return mix(mix(c, Vec3(1), 0.12f) * 0.62f, c * 0.2f + Vec3(0.01f, 0.03f, 0.07f),
                       smoothstep(0.0f, 0.75f, out));
          }};
}

Shape rim(const Flat& outline, float width) { return slab(border(outline, width), 0.12f, 0.07f); }

}  // namespace

Model badge_frame(int tier) {
  const Vec3 color = level_color(tier);
  const Material metal_of_tier = tier == 4 ? metal(GOLD) : metal(tier == 1 ? mix(IRON, STEEL, 0.55f) : color);
  const Material trim = metal(tier == 1 ? mix(IRON, STEEL, 0.2f) : GOLD);
  Model model;
  if (tier == 1) {  // a porthole
    model.add(field(rgb(0x5a7a8c)), slab(disc(0.74f), 0.02f));
    model.add(metal_of_tier, rim(disc(0.88f), 0.19f));
    for (int i = 0; i < 8; ++i) {
      // Moved up first and turned afterwards, so that the rivets spread around the centre, at
      // 22.5, 67.5 and so on up to 337.5 degrees. The other way round they would all sit in one
      // place.
      model.add(trim, ball(0.065f),
                Placement().moved({0, 0.785f, 0.11f}).turned(Z, 22.5f + 45.0f * static_cast<float>(i)));
    }
  } else if (tier == 2) {  // a shield
    // Only the right half is written down. It runs past the axis to -0.3, so that no edge of its
    // own lies where the halves meet.
    const Flat shield =
        mirror(curved("0 -1.0, 0.45 -0.74, 0.8 -0.2, 0.86 0.4, 0.8 0.78, 0.4 0.8, 0 0.9, -0.3 0.8, -0.3 -0.8"));
    model.add(field(color), slab(shield, 0.02f));
    model.add(metal_of_tier, rim(shield, 0.17f));
    model.add(trim, slab(border(grow(shield, 0.84f), 0.04f), 0.13f, 0.03f));
    model.add(trim, slab(star(4, 0.2f, 0.09f, 0.02f), 0.2f, 0.05f), Placement().moved({0, 0.85f, 0}));
  } else if (tier == 3) {  // a helm's wheel
    // The handles are made in a ring that lies flat, and the quarter turn about X stands it up to
    // face the viewer, as with the hoops below.
    model.add(metal(GOLD),
              turn(around(join({cone({0, 0, 0.8f}, {0, 0, 1.02f}, 0.06f, 0.1f), move(ball(0.1f), {0, 0, 1.03f})}), 8),
                   X, 90));
    model.add(field(color), slab(disc(0.72f), 0.02f));
    model.add(metal_of_tier, rim(disc(0.87f), 0.2f));
    model.add(trim, join({turn(hoop(0.69f, 0.045f), X, 90), turn(hoop(0.86f, 0.045f), X, 90)}),
              Placement().moved({0, 0, 0.06f}));
  } else {  // gold, with a crown above and laurels
    model.add(field(color), slab(disc(0.72f), 0.02f));
    for (int i = 0; i < 7; ++i) {
      // Angles count from the top, from 38 to 158 degrees on one side and mirrored on the other.
      // That leaves a gap above for the crown and one below.
      const float at = 38.0f + 20.0f * static_cast<float>(i);
      // This turn comes before the move and tilts the leaf in itself; the one by `at` comes after
      // it and carries the leaf around the frame.
      const Placement leaf = Placement().turned(Z, 28).moved({0, 0.92f, -0.02f});
      model.add(metal(GOLD), egg({0.085f, 0.19f, 0.06f}), leaf.turned(Z, at));
      model.add(metal(GOLD), egg({0.085f, 0.19f, 0.06f}),
                Placement().turned(Z, -28).moved({0, 0.92f, -0.02f}).turned(Z, -at));
    }
    model.add(metal_of_tier, rim(disc(0.85f), 0.18f));
    model.add(plain(RED, 0.3f), turn(hoop(0.765f, 0.05f), X, 90), Placement().moved({0, 0, 0.09f}));
    const Flat points = polygon(
        {{-0.3f, -0.12f}, {-0.36f, 0.2f}, {-0.17f, 0.06f}, {0, 0.3f}, {0.17f, 0.06f}, {0.36f, 0.2f}, {0.3f, -0.12f}},
        0.02f);
    model.add(metal(GOLD), slab(points, 0.12f, 0.05f), Placement().moved({0, 0.9f, 0.12f}));
    model.add({RED, 0.9f, 0.2f}, ball(0.07f), Placement().moved({0, 0.9f, 0.24f}));
  }
  return model;
}

}  // namespace art
