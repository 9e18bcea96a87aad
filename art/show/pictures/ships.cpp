/*
 * Builds the ship models for four levels, and apart from them a piece of planked hull side with
 * plates. ship() picks a row of BUILDS and a paint by level and hands both to helpers that each
 * add their parts to one Model. The curves sheer, rail and beam of Hull are the shared measure:
 * body, deck, rail, gun ports and lantern take their places from them, so changing one curve moves
 * whatever sits on it. Shapes and paints copy the values they use, so they stay valid once the
 * helpers have returned.
 */
#include "art/show/pictures/models.h"
#include "game/appearance/show/ship_paint.h"

namespace art {
namespace {

Vec3 rgb_of(const engine::Color& color) { return {color.r, color.g, color.b}; }

// The hull lies along x, its bow to the right. Its side, what is seen from above and what from the front are three
// outlines that cut it out.
struct Hull {
  float length, depth, castle;  // half the length; from the rail amidships to the keel; how much higher the stern is

  float sheer(float x) const { return 0.2f * (x / length) * (x / length); }
  float rail(float x) const {
    // The first smoothstep has its edges reversed, so it grows towards the stern: nothing forward
    // of -0.36 of the length, the full castle from -0.42 on.
    return sheer(x) + castle * smoothstep(-0.36f, -0.42f, x / length) + 0.06f * smoothstep(0.5f, 0.56f, x / length);
  }
  float beam(float x) const {
    const float t = x / length;
    // Both branches give 0.36 at t = 0.2, so the side has no step there. The curve closes at t of
    // about 1.07, but shape() asks up to 1.08, where the root would be of a negative number
    // without the max.
    return t > 0.2f ? 0.36f * std::sqrt(std::max(0.0f, 1.0f - (t - 0.2f) * (t - 0.2f) / 0.76f))
                    : 0.36f - 0.05f * (0.2f - t);
  }
  Shape shape(float wider = 0) const {
    // The outline starts at the bow and runs along the keel to the stern; the loop then follows
    // the rail forward again. The points must stay in this order or the outline would cross
    // itself.
    std::vector<Vec2> side{{length * 1.02f, 0.1f},
                           {length * 0.9f, -depth * 0.5f},
                           {length * 0.66f, -depth},
                           {-length * 0.8f, -depth},
                           {-length * 0.94f, -depth * 0.5f}};
    std::vector<Vec2> above;
    for (int i = 0; i <= 30; ++i) {
      const float x = length * (-1.02f + 2.1f * static_cast<float>(i) / 30);
      side.emplace_back(x, rail(x));
      above.emplace_back(x, beam(x));
    }
    const Hull hull = *this;
    // Measuring across z alone overstates the distance wherever the beam changes along x; the
    // factor 0.8 makes up for slopes up to 0.75.
    const Shape width = [=](Vec3 p) { return (std::abs(p.z) - hull.beam(p.x) - wider) * 0.8f; };
    // Drawn facing the viewer, then turned so that its x runs across the ship. The half depth of 3
    // reaches past both ends of the longest hull, and the top at 1.2 lies well above any rail, so
    // this outline shapes only the sides and the keel.
    const Shape front = turn(slab(curved({{-0.42f, 1.2f},
                                          {-0.38f, 0},
                                          {-0.3f, -depth * 0.7f},
                                          {0, -depth * 1.2f},
                                          {0.3f, -depth * 0.7f},
                                          {0.38f, 0},
                                          {0.42f, 1.2f}},
                                         wider),
                                  3),
                             Y, 90);
    return common(common(slab(polygon(side, wider), 2), width, 0.05f), front, 0.08f);
  }
};

Shape sail_shape(Vec2 half) {
  const Shape sheet =
      slab(polygon({{-half.x, -half.y}, {half.x, -half.y}, {half.x * 0.86f, half.y}, {-half.x * 0.86f, half.y}}, 0.01f),
           0.03f, 0.02f);
  return bend(sheet, [half](Vec3 p) {
    const Vec2 t = Vec2(p) / half;
    // The belly is fullest a little below the middle, at t.y = -0.25. At the middle of the head,
    // t.y = 1, it is down to 1 - 1.5625 * 0.6 = 0.0625, so the sail stays close to its yard.
    const float belly =
        std::max(0.0f, 1.0f - t.x * t.x * 0.8f) * std::max(0.0f, 1.0f - (t.y + 0.25f) * (t.y + 0.25f) * 0.6f);
    // bend() asks where a point was before, so subtracting moves the sheet the other way: towards
    // the viewer, and up at the middle of its foot.
    return Vec3(p.x, p.y - 0.10f * half.y * (1 - t.x * t.x) * (t.y < 0 ? -t.y : 0), p.z - 0.55f * half.x * belly);
  });
}

// What grows from a sloop to a galleon.
struct Build {
  Hull hull;
  struct Mast {
    float x, height;
  };
  std::vector<Mast> masts;
  int sails;  // one above the other
  float half_width;
  int stripes;  // of a sail, the first and the last in the level's colour
};
// One row for each level from 1 to 4, found by level - 1 without a range check.
const std::array<Build, 4> BUILDS{{
    {{0.74f, 0.46f, 0.08f}, {{0.05f, 1.4f}}, 1, 0.56f, 5},
    {{0.88f, 0.48f, 0.13f}, {{0.4f, 1.4f}, {-0.34f, 1.6f}}, 1, 0.44f, 5},
    {{1.0f, 0.56f, 0.2f}, {{0.62f, 1.45f}, {0.02f, 1.75f}, {-0.6f, 1.5f}}, 2, 0.38f, 3},
    {{1.08f, 0.6f, 0.26f}, {{0.68f, 1.5f}, {0.03f, 1.85f}, {-0.64f, 1.6f}}, 2, 0.38f, 3},
}};

void add_hull(Model& model, const Hull& hull, const kav::ShipPaint& paint, const Material& trim) {
  const Paint planks = [=](Vec3 p, Vec3 c) {
    const float below = hull.sheer(p.x) - p.y;
    if (below > hull.depth * 0.86f) return rgb_of(paint.bottom);
    if (below > -0.02f && below < 0.1f) return rgb_of(paint.band);
    // Adding 9.02 keeps the fmod argument positive for points above the sheer line too. Seams lie
    // 0.12 apart and follow the sheer, for example 0.16 and 0.28 below it.
    const float seam = std::abs(std::fmod(below + 9.02f, 0.12f) - 0.06f);
    return c * (1 - 0.35f * smoothstep(0.012f, 0.003f, seam));
  };
  // Hollows out what lies higher than 0.12 under the rail and more than 0.06 inside the beam,
  // which leaves a low wall around the deck.
  const Shape room = [=](Vec3 p) {
    return std::max((std::abs(p.z) - hull.beam(p.x) + 0.06f) * 0.8f, hull.rail(p.x) - 0.12f - p.y);
  };
  model.add({rgb_of(paint.hull), 0.2f, 0, 0, planks}, cut(hull.shape(), room));
  // The deck ends 0.1 under the rail, 0.02 above the floor of the hollow, so it covers the planks.
  // Its sides are drawn in by only 0.03 and so end inside the wall, without a gap.
  const Shape below_deck = [=](Vec3 p) { return (p.y - hull.rail(p.x) + 0.1f) * 0.8f; };
  model.add(plain(rgb_of(paint.deck), 0.1f), common(hull.shape(-0.03f), below_deck));

  std::vector<Vec3> rail;
  for (int i = 0; i <= 16; ++i) {
    const float x = hull.length * (-1.0f + 2.04f * static_cast<float>(i) / 16);
    rail.emplace_back(x, hull.rail(x) + 0.01f, hull.beam(x));
  }
  const Shape near_rail = tube(rail, 0.045f);
  // Only the rail at +z is built; folding z with abs gives the other one.
  model.add(trim, [=](Vec3 p) { return near_rail({p.x, p.y, std::abs(p.z)}); });
  const Vec3 stem{hull.length * 0.85f, 0.2f, 0}, end_of_sprit{hull.length * 1.34f, 0.46f, 0};
  model.add(plain(rgb_of(paint.spar)), rod(stem, end_of_sprit, 0.04f));
}

void add_guns(Model& model, const Hull& hull, int count, const Material& trim) {
  for (int i = 0; i < count; ++i) {
    // A single gun stands amidships, which also avoids dividing by zero. Four stand at -0.55,
    // -0.2, 0.15 and 0.5 of the half length, all on the +z side.
    const float along = count == 1 ? 0.0f : -0.55f + 1.05f * static_cast<float>(i) / static_cast<float>(count - 1);
    const float x = hull.length * along;
    const Placement port = Placement().moved({x, hull.sheer(x) - 0.2f, hull.beam(x) - 0.02f});
    model.add(trim, block({0.085f, 0.08f, 0.05f}, 0.02f), port);
    model.add(plain(BLACK, 0.5f), turn(drum(0.052f, 0.1f), X, 90), port);
  }
}

void add_lights(Model& model, const Hull& hull) {  // windows and a lantern at the stern
  const float stern = -hull.length;
  for (const float z : {-0.2f, 0.0f, 0.2f}) {
    model.add({rgb(0xffe27a), 0, 0, 0.8f}, block({0.03f, 0.07f, 0.07f}, 0.01f),
              Placement().moved({stern * 1.02f, 0.2f, z}));
  }
  model.add({rgb(0xffd24a), 0.5f, 0, 0.5f}, egg({0.06f, 0.08f, 0.06f}),
            Placement().moved({stern, hull.rail(stern) + 0.14f, 0}));
}

void add_mast(Model& model, const Build& build, const Build::Mast& mast, const kav::ShipPaint& paint, Vec3 pennant) {
  constexpr float FOOT = 0.28f, ABOVE_SAILS = 0.12f, UPPER = 0.84f;  // the upper sail is smaller
  const Material spar = plain(rgb_of(paint.spar));
  model.add(spar, rod({mast.x, -0.1f, 0}, {mast.x, mast.height, 0}, 0.045f));
  float foot = FOOT;
  for (int sail = 0; sail < build.sails; ++sail) {
    // Two sails share the mast unevenly. On a mast of 1.75 there is 1.35 to share, so the lower
    // gets about 0.74 and the upper 0.61, ending 0.12 below the top.
    const float share = build.sails == 1 ? 1.0f : sail == 0 ? 0.55f : 0.45f;
    const float high = (mast.height - FOOT - ABOVE_SAILS) * share;
    const Vec2 half{build.half_width * (sail == 0 ? 1.0f : UPPER), high * 0.5f - 0.02f};
    // The steps apply in the order written: first off the mast's axis, then turned, then to the
    // mast. The yard uses the same placement and so stays at the head of its sail.
    const Placement yard = Placement().moved({0, 0, 0.08f}).turned(Y, 38).moved({mast.x, foot + high * 0.5f, 0});
    const float wide = half.x * 2 / static_cast<float>(build.stripes);
    const Paint striped = [=, stripe = rgb_of(paint.stripe)](Vec3 p, Vec3 c) {
      const float t = std::abs(std::fmod(p.x / wide + 100.5f, 2.0f) - 1.0f);
      return mix(stripe, c, smoothstep(0.47f, 0.53f, t));
    };
    model.add({rgb_of(paint.canvas), 0.05f, 0, 0, striped}, sail_shape(half), yard);
    model.add(spar, rod({-half.x * 0.95f, half.y, 0}, {half.x * 0.95f, half.y, 0}, 0.035f), yard);
    foot += high;
  }
  model.add(cloth(pennant), slab(polygon("0 0.02, 0 -0.17, -0.42 -0.05", 0.01f), 0.02f),
            Placement().turned(Z, -8).moved({mast.x, mast.height, 0}));
}

}  // namespace

Model ship(int level) {
  const Build& build = BUILDS[static_cast<std::size_t>(level - 1)];
  const kav::ShipPaint& paint = kav::ship_paint(level);
  const Material trim = level == 4 ? metal(GOLD) : plain(rgb_of(paint.trim), 0.3f);
  Model model;
  add_hull(model, build.hull, paint, trim);
  add_guns(model, build.hull, level, trim);
  if (level >= 3) add_lights(model, build.hull);
  const Vec3 pennant = level == 2 || level == 3 ? rgb_of(paint.stripe) : RED;
  for (const Build::Mast& mast : build.masts) add_mast(model, build, mast, paint, pennant);
  model.yaw = -28;
  model.pitch = 14;
  return model;
}

Model hull_plating() {
  Model model;
  // Planks, bent as a ship's side, with two plates bolted on.
  const auto side = [](Shape shape) {
    // Moves the surface back by the square of its height and width, 0.07 at y = 0.5. Parts are
    // moved into place before they are bent, so plates and bolts follow the planks.
    return bend(std::move(shape), [](Vec3 p) { return Vec3(p.x, p.y, p.z + 0.28f * p.y * p.y + 0.1f * p.x * p.x); });
  };
  for (int i = 0; i < 4; ++i) {
    const float y = -0.75f + 0.5f * static_cast<float>(i), off = i % 2 ? 0.08f : -0.06f;
    model.add(wood(i % 2 ? OAK : mix(OAK, DARK_OAK, 0.4f), X),
              side(move(block({0.95f, 0.235f, 0.1f}, 0.05f), {off, y, 0})));
  }
  const Material plate = metal(mix(IRON, STEEL, 0.35f));
  const auto bolted = [&](Vec2 at, Vec2 half) {
    model.add(plate, side(move(block({half.x, half.y, 0.07f}, 0.05f), {at.x, at.y, 0.14f})));
    for (const float x : {-1.0f, 1.0f}) {
      for (const float y : {-1.0f, 1.0f}) {
        // Bolts sit 0.14 in from the plate's edges. The plate's face is at 0.21 and a bolt reaches
        // 0.285, so its head shows.
        model.add(metal(GOLD),
                  side(move(ball(0.085f), {at.x + x * (half.x - 0.14f), at.y + y * (half.y - 0.14f), 0.2f})));
      }
    }
  };
  bolted({-0.05f, 0.4f}, {0.72f, 0.36f});
  bolted({0.12f, -0.38f}, {0.72f, 0.36f});
  model.yaw = -24;
  model.pitch = 12;
  return model;
}

}  // namespace art
