#include "art/show/pictures/models.h"

namespace art {
namespace {

Vec3 level_metal(int level) { return level == 1 ? IRON : mix(level_color(level), IRON, 0.1f); }
Material level_trim(int level) { return metal(level == 1 ? mix(IRON, STEEL, 0.45f) : GOLD); }

}  // namespace

Model cannon(int level) {
  const Material trim = level_trim(level);
  Model barrel;  // upright, its muzzle up
  const Shape body =
      lathe(curved("0 -0.95, 0.3 -0.93, 0.38 -0.8, 0.37 -0.6, 0.31 0.1, 0.28 0.6, 0.34 0.86, 0.34 0.98, 0.25 1.02, 0 "
                   "1.02, -0.2 1.0, -0.2 -0.9"));
  barrel.add(metal(level_metal(level)), cut(body, move(drum(0.21f, 0.4f), {0, 1.2f, 0})));
  barrel.add(plain(BLACK * 0.6f, 0), move(drum(0.215f, 0.1f), {0, 0.82f, 0}));
  barrel.add(trim, join({move(hoop(0.35f, 0.065f), {0, -0.7f, 0}), move(hoop(0.31f, 0.05f), {0, 0.02f, 0}),
                         move(hoop(0.3f, 0.085f), {0, 0.97f, 0}), move(ball(0.14f), {0, -1.08f, 0})}));
  if (level == 3) barrel.add(trim, around(move(ball(0.07f), {0, 0.8f, 0.33f}), 8));
  if (level >= 2) barrel.add(trim, move(hoop(0.34f, 0.05f), {0, -0.42f, 0}));
  Model model;
  model.add(barrel, Placement().turned(Z, -76).moved({0.1f, 0.4f, 0}));
  const Shape cheek = slab(
      polygon("-0.95 -0.42, 0.6 -0.42, 0.6 0.24, 0.2 0.24, 0.12 0.06, -0.3 0.04, -0.36 -0.1, -0.9 -0.14"), 0.1f, 0.04f);
  model.add(wood(OAK, X), join({move(cheek, {0, 0, 0.38f}), move(cheek, {0, 0, -0.38f}),
                                move(block({0.7f, 0.1f, 0.4f}), {-0.1f, -0.3f, 0})}));
  for (const float x : {0.36f, -0.6f}) {
    for (const float z : {0.56f, -0.56f}) {
      const Placement placement = Placement().turned(X, 90).moved({x, -0.45f, z});
      model.add(wood(DARK_OAK, X), drum(0.31f, 0.1f, 0.05f), placement);
      if (level == 3) model.add(trim, hoop(0.3f, 0.05f), placement.moved({0, 0, z > 0 ? 0.08f : -0.08f}));
      model.add(trim, drum(0.11f, 0.14f, 0.03f), placement);
    }
  }
  model.yaw = -32;
  model.pitch = 18;
  return model;
}

Model harpoon(int level) {
  const Material head{level == 1 ? STEEL : level_metal(level), 0.25f, 0.3f};
  Model model;  // upright, its point up
  model.add(wood(OAK, Y), drum(0.13f, 0.95f, 0.05f), Placement().moved({0, -0.45f, 0}));
  // Two barbs, and faces that fall from a ridge to the edges.
  const Flat blade = mirror(polygon("-0.1 0.3, 0.16 0.36, 0.56 0.08, 0.42 0.72, 0 1.34, -0.1 1.34", 0.02f));
  model.add(head, [=](Vec3 p) {
    const float d = blade({p.x, p.y});
    return std::max(d, (std::abs(p.z) + std::abs(p.x) * 0.3f - 0.19f) * 0.9f);
  });
  model.add(level_trim(level),
            join({move(drum(0.2f, 0.09f, 0.04f), {0, 0.26f, 0}), move(ball(0.19f), {0, -1.42f, 0})}));
  for (int i = 0; i < 4; ++i) {
    const float y = 0.07f - 0.13f * static_cast<float>(i);
    model.add(plain(ROPE, 0.1f), hoop(0.15f, 0.075f), Placement().turned(Z, 8).moved({0, y, 0}));
  }
  model.add(plain(ROPE, 0.1f), tube({{0.1f, -0.36f, 0.12f},
                                     {0.38f, -0.3f, 0.16f},
                                     {0.6f, -0.56f, 0.1f},
                                     {0.46f, -0.92f, 0},
                                     {0.66f, -1.26f, 0},
                                     {0.98f, -1.2f, 0}},
                                    0.08f));
  model.roll = -42;
  model.yaw = -18;
  return model;
}

Model spyglass(int level) {
  const Material brass = metal(GOLD);
  const Material tube = level == 1 ? Material{rgb(0x8d949c), 0.35f, 0.3f} : Material{level_color(level), 0.45f, 0.3f};
  Model model;  // upright, the great lens up
  model.add(tube, drum(0.34f, 0.42f, 0.03f), Placement().moved({0, 0.55f, 0}));
  model.add(tube, drum(0.25f, 0.3f, 0.03f), Placement().moved({0, -0.2f, 0}));
  model.add(brass, drum(0.17f, 0.32f, 0.03f), Placement().moved({0, -0.75f, 0}));
  model.add(brass, cut(drum(0.42f, 0.13f, 0.05f), move(drum(0.31f, 0.1f), {0, 0.12f, 0})),
            Placement().moved({0, 1.0f, 0}));
  model.add(brass,
            join({move(drum(0.37f, 0.07f, 0.03f), {0, 0.12f, 0}), move(drum(0.28f, 0.06f, 0.03f), {0, -0.46f, 0}),
                  move(drum(0.24f, 0.08f, 0.04f), {0, -1.08f, 0})}));
  const Paint glint = [](Vec3 p, Vec3 c) {
    return mix(c, Vec3(1), 0.8f * smoothstep(0.05f, 0.0f, std::abs(p.x + p.z * 0.6f + 0.1f) - 0.05f));
  };
  model.add({rgb(0x63d3f2), 1.0f, 0, 0.35f, glint}, egg({0.33f, 0.12f, 0.33f}), Placement().moved({0, 1.0f, 0}));
  model.roll = -52;
  model.pitch = 38;
  return model;
}

Model sword() {
  Model model;  // point up, its edge to the right
  const std::vector<Vec2> edge{{-0.17f, -0.45f}, {-0.2f, 0.2f},  {-0.1f, 0.75f}, {0.14f, 1.2f},
                               {0.44f, 1.5f},    {0.46f, 0.95f}, {0.36f, 0.4f},  {0.25f, -0.45f}};
  const Flat blade = curved(edge, 0.01f);
  model.add({Vec3(0.95f, 0.98f, 1.0f), 0.3f, 0.2f}, slab(blade, 0.06f, 0.05f));
  model.add({mix(STEEL, IRON, 0.15f), 0.3f, 0.2f}, slab(move(grow(blade, 0.93f), {-0.06f, -0.05f}), 0.08f, 0.03f));
  model.add(metal(GOLD),
            join({move(egg({0.42f, 0.1f, 0.26f}), {0.05f, -0.46f, 0}), move(ball(0.18f), {0.02f, -1.08f, 0}),
                  tube({{0.4f, -0.46f, 0}, {0.58f, -0.68f, 0}, {0.42f, -0.98f, 0}, {0.04f, -1.1f, 0}}, 0.08f)}));
  model.add({RED * 0.75f, 0.15f, 0, 0,
             [](Vec3 p, Vec3 c) { return c * (std::sin(p.y * 42.0f + p.x * 14.0f) > 0.55f ? 0.6f : 1.0f); }},
            drum(0.13f, 0.28f, 0.04f), Placement().moved({0.02f, -0.76f, 0}));
  model.roll = -42;
  return model;
}

Model revolver() {
  Model model;  // points right
  const Material steel = metal(mix(IRON, STEEL, 0.25f)), brass = metal(GOLD);
  const Shape barrel = cut(drum(0.18f, 0.56f, 0.02f), move(drum(0.1f, 0.1f), {0, 0.56f, 0}));
  model.add(steel, barrel, Placement().turned(Z, -90).moved({0.56f, 0.26f, 0}));
  model.add(brass, cut(drum(0.22f, 0.08f, 0.03f), drum(0.11f, 0.2f)),
            Placement().turned(Z, -90).moved({1.04f, 0.26f, 0}));
  model.add(plain(BLACK * 0.6f, 0), drum(0.12f, 0.03f), Placement().turned(Z, -90).moved({1.04f, 0.26f, 0}));
  model.add(steel, slab(polygon("-0.52 0.48, 0.2 0.48, 0.2 0.02, 0.05 -0.14, -0.52 -0.14", 0.03f), 0.15f, 0.04f));
  const Shape chambers = around(move(drum(0.06f, 1), {0, 0, 0.32f}), 6);
  model.add(brass, cut(drum(0.3f, 0.24f, 0.05f), chambers), Placement().turned(Z, -90).moved({-0.1f, 0.17f, 0}));
  model.add(steel, slab(curved("-0.5 0.32, -0.62 0.66, -0.84 0.72, -0.74 0.52, -0.68 0.2", 0.02f), 0.09f, 0.03f));
  const Flat grip =
      curved("-0.38 0.2, -0.66 0.22, -0.9 -0.2, -1.08 -0.72, -0.8 -0.9, -0.5 -0.76, -0.44 -0.3, -0.26 -0.08");
  model.add(wood(rgb(0x9c4a26), Y), slab(grip, 0.16f, 0.08f));
  model.add(brass, tube({{-0.38f, -0.1f, 0}, {-0.32f, -0.4f, 0}, {-0.06f, -0.44f, 0}, {0.04f, -0.1f, 0}}, 0.055f));
  model.roll = 14;
  model.yaw = -20;
  model.pitch = 8;
  return model;
}

Model rifle() {
  Model model;  // points right
  const Material steel = metal(mix(IRON, STEEL, 0.25f)), brass = metal(GOLD);
  const Shape barrel = lathe(curved("0 -0.9, 0.16 -0.88, 0.15 0.2, 0.17 0.6, 0.32 0.88, 0.28 0.94, 0 0.94, -0.1 0"));
  const Shape bore = move(cone({0, -0.3f, 0}, {0, 0.2f, 0}, 0.08f, 0.25f), {0, 0.8f, 0});
  model.add(steel, cut(barrel, bore), Placement().turned(Z, -90).moved({0.34f, 0.2f, 0}));
  model.add(brass, hoop(0.3f, 0.06f), Placement().turned(Z, -90).moved({1.24f, 0.2f, 0}));
  const Flat stock = curved(
      "0.7 0.1, 0.74 -0.08, 0.1 -0.16, -0.42 -0.22, -0.74 -0.5, -1.2 -0.78, -1.32 -0.3, -1.2 0.0, -0.7 0.02, -0.46 "
      "0.16, 0 0.14");
  model.add(wood(rgb(0xb05c2c), X), slab(stock, 0.16f, 0.08f));
  model.add(brass, drum(0.19f, 0.07f, 0.03f), Placement().turned(Z, -90).moved({0.44f, 0.14f, 0}));
  model.add(brass, slab(polygon("-1.38 -0.82, -1.18 -0.78, -1.18 0.0, -1.36 0.02", 0.02f), 0.18f, 0.05f));
  model.add(steel, slab(curved("-0.38 0.2, -0.52 0.5, -0.38 0.6, -0.2 0.42, -0.14 0.2", 0.02f), 0.1f, 0.03f));
  model.add(brass, tube({{-0.5f, -0.2f, 0}, {-0.4f, -0.5f, 0}, {-0.1f, -0.46f, 0}, {-0.02f, -0.16f, 0}}, 0.055f));
  model.roll = 36;
  model.yaw = -14;
  model.pitch = 6;
  return model;
}

}  // namespace art
