/*
 * Builds the cannon and the harpoon of each level out of boxes and cylinders. The muzzle's
 * position sets the height of the barrel or shaft and how far it reaches forward, while the level
 * sets colours, shine and the cannon's thickness. Both builders append to the mesh they are given
 * and colour parts by setting the builder's current colour, so the order of the calls matters.
 */
#include "game/appearance/show/weapon_mesh.h"

#include "engine/show/color.h"
#include "game/appearance/show/ship_paint.h"
#include "game/appearance/show/timber.h"

namespace kav {
namespace {

using engine::Color;
using engine::MeshBuilder;
using engine::Vec3;

constexpr Color WOOD = engine::rgb(0x9a5a30), IRON = engine::rgb(0x54585f);

const Color& barrel_color(int level) { return level >= 4 ? GOLD : IRON; }

// How a weapon's level shines on it: the glow of its painted parts and of its lip, and the light that runs over them.
struct Shine {
  double glow, lip, streak;
};
// Glow and lip rise with each level, but light runs over the weapon only from level 3 on.
constexpr ByLevel<Shine> SHINES{{{}, {0.03, 0.1, 0.0}, {0.1, 0.24, 0.0}, {0.11, 0.28, 1.6}, {0.12, 0.3, 2.0}}};

// The first level is plain, so its grey tends to steel.
Color trim_color(int level) {
  return level > 1 ? level_color(level) : engine::mixed(level_color(1), Color{0.62f, 0.67f, 0.72f}, 0.5);
}

// Builds something that shows the weapon's level.
template <class Build>
void trim(MeshBuilder& out, int level, double glow, Build build) {
  // Remembers where the new vertices begin, so that only what `build` adds gets its uv replaced by
  // glow and streak. The builder keeps the trim's colour afterwards, and whatever follows takes it
  // unless another is set.
  const std::size_t first = out.vertices().size();
  out.color = painted(trim_color(level), Stuff::TRIM);
  build();
  for (std::size_t i = first; i < out.vertices().size(); ++i) {
    out.vertices()[i].uv = {glow, at_level(SHINES, level).streak};
  }
}

// A turned body along z: pairs of a place and a radius there.
struct Turning {
  float z, radius;
};
// Joins each pair of neighbouring places with a cylinder: six places give five sections. Only the
// first and the last are capped, since the ends in between meet their neighbours.
void turn(MeshBuilder& out, const Vec3& axis, std::initializer_list<Turning> profile, int segments) {
  const Turning* before = nullptr;
  for (const Turning& at : profile) {
    if (before) {
      const bool capped = before == profile.begin() || &at == profile.end() - 1;
      out.cylinder(axis + Vec3(0, 0, before->z), axis + Vec3(0, 0, at.z), before->radius, at.radius, segments, capped);
    }
    before = &at;
  }
}

}  // namespace

void build_cannon(MeshBuilder& out, const Vec3& muzzle, int level) {
  // The scale is 0.98 at level 1 and 1.16 at level 4. It applies to most radii of the barrel but
  // not to its length, which follows the muzzle, nor to the carriage.
  const float size = 0.92f + 0.06f * static_cast<float>(level), y = muzzle.y, front = muzzle.z;
  const Vec3 axis(muzzle.x, y, 0.0f);
  const Shine& shine = at_level(SHINES, level);

  out.color = painted(WOOD);
  for (const float side : {-0.3f, 0.3f}) {
    beam(out, {side, 0.42f, 0.15f}, {0.14f, 0.46f, 0.9f});
    beam(out, {side, 0.33f, -0.45f}, {0.14f, 0.28f, 0.4f});
  }
  beam(out, {0.0f, 0.26f, -0.1f}, {0.6f, 0.12f, 1.1f});
  out.color = painted(engine::rgb(0x5a3420));
  for (const float side : {-0.42f, 0.42f}) {
    for (const float z : {0.38f, -0.48f}) {
      out.cylinder({side - 0.05f, 0.17f, z}, {side + 0.05f, 0.17f, z}, 0.17, 0.17, 8);
    }
  }

  out.color = painted(barrel_color(level), Stuff::METAL);
  turn(out, axis,
       {{-0.86f, 0.04f},
        {-0.8f, 0.1f * size},
        {-0.7f, 0.06f},
        {-0.62f, 0.27f * size},
        {0.1f, 0.25f * size},
        {front - 0.18f, 0.17f * size}},
       10);
  trim(out, level, shine.glow, [&] {
    for (const float z : {-0.5f, 0.12f, front - 0.52f}) {
      // The barrel is at most 0.27 thick where the first two rings sit and thinner towards the
      // muzzle, so both radii stand out from it.
      const double radius = (z < 0.2f ? 0.3 : 0.25) * size;
      out.cylinder(axis + Vec3(0, 0, z), axis + Vec3(0, 0, z + 0.1f), radius, radius, 10);
    }
  });
  trim(out, level, shine.lip, [&] {
    turn(out, axis, {{front - 0.2f, 0.18f * size}, {front - 0.12f, 0.26f * size}, {front, 0.23f * size}}, 10);
  });
  out.color = painted(engine::rgb(0x101010), Stuff::PLAIN);
  // Reaches 0.01 beyond the lip, so that the dark bore isn't hidden behind the lip's end.
  out.cylinder(axis + Vec3(0, 0, front - 0.02f), axis + Vec3(0, 0, front + 0.01f), 0.12 * size, 0.12 * size, 8);
}

void build_harpoon(MeshBuilder& out, const Vec3& muzzle, int level) {
  const float y = muzzle.y, front = muzzle.z;
  const Vec3 axis(muzzle.x, y, 0.0f);
  out.color = painted(WOOD);
  // The post is left open; the iron block around its upper end hides the opening.
  out.cylinder({0, 0, 0}, {0, y - 0.25f, 0}, 0.2, 0.13, 7, false);
  const Shine& shine = at_level(SHINES, level);
  trim(out, level, shine.glow, [&] { out.cylinder({0, 0, 0}, {0, 0.24f, 0}, 0.27, 0.22, 7); });
  beam(out, axis + Vec3(0, -0.1f, 0.1f), {0.2f, 0.16f, 1.7f});
  out.color = painted(IRON, Stuff::METAL);
  beam(out, axis + Vec3(0, -0.2f, 0), {0.34f, 0.14f, 0.34f});
  for (const float side : {-1.0f, 1.0f}) {  // the bow's arms
    // The tips lie 0.33 behind the root, so the arms are swept back, and the string runs from each
    // tip to a point further aft on the axis.
    const Vec3 root = axis + Vec3(0, -0.05f, 0.75f), tip = axis + Vec3(side * 0.72f, -0.05f, 0.42f);
    trim(out, level, shine.glow, [&] { out.cylinder(root, tip, 0.1, 0.06, 5); });
    // Set anew on each side, because trim has just changed the colour.
    out.color = painted(engine::rgb(0xe8dcc0), Stuff::PLAIN);
    out.cylinder(tip, axis + Vec3(0, 0, -0.35f), 0.02, 0.02, 3, false);
  }
  out.color = painted(engine::rgb(0xc8ccd2), Stuff::METAL);
  out.cylinder(axis + Vec3(0, 0.04f, -0.5f), axis + Vec3(0, 0.04f, front - 0.3f), 0.045, 0.045, 5);
  // A cone with four sides makes the point. It starts 0.1 before the shaft ends, so no gap shows,
  // and passes the muzzle by 0.02.
  trim(out, level, shine.lip,
       [&] { out.cylinder(axis + Vec3(0, 0.04f, front - 0.4f), axis + Vec3(0, 0.04f, front + 0.02f), 0.15, 0.0, 4); });
}

}  // namespace kav
