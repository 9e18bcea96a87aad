/*
 * Builds the meshes of ships at several degrees of detail and keeps them for sharing. What no look
 * changes, such as plating, weapons and the bodies that hide people, is made once in the
 * constructor. What a look does change is made for all levels at once when that look is first
 * asked for, and is then served from a cache. Within a level one builder gathers the ship step by
 * step, and copies taken on the way become the cover and the simpler hulls, so the order of the
 * steps decides what each mesh contains.
 */
#include "game/appearance/show/ship_parts.h"

#include <map>
#include <set>

#include "game/appearance/show/hull_mesh.h"
#include "game/appearance/show/plate_mesh.h"
#include "game/appearance/show/rig_mesh.h"
#include "game/appearance/show/sea_life.h"
#include "game/appearance/show/ship_look.h"
#include "game/appearance/show/ship_paint.h"
#include "game/appearance/show/weapon_mesh.h"

namespace kav {
namespace {

using engine::Material;
using engine::MaterialRef;
using engine::Mesh;
using engine::MeshBuilder;
using engine::MeshRef;
using engine::Surface;
using engine::Vec2;
using engine::Vec3;

struct ClothSize {
  double length, height;
};
// In metres, by level; the first entry is empty because levels count from 1.
constexpr ByLevel<ClothSize> PENNANTS{{{}, {4.4, 1.25}, {5.6, 1.5}, {7.2, 1.9}, {8.0, 2.1}}};

MaterialRef pennant_material(int level, const ShipLook& look) {
  auto material = std::make_shared<Material>("pennant");
  material->two_sided = true;
  material->params.set("flag_color", level_color(level));
  material->params.set("trim_color", engine::Color{1.0f, 0.78f, 0.25f});
  material->params.set("swing", 0.42);
  // Levels 1 and 2 don't shimmer, level 3 does faintly, and from level 4 on it is at full
  // strength.
  material->params.set("shimmer", level >= 4 ? 1.0 : level == 3 ? 0.35 : 0.0);
  material->params.set("legend", level >= 4 ? 1.0 : 0.0);
  material->params.set("fork", look.fork);
  material->params.set("tattered", look.tattered);
  return material;
}

MaterialRef timber_material(int level, const ShipLook& look) {
  auto material = std::make_shared<Material>("ship");
  material->params.set("rotten", look.rotten);
  // Only the greatest ships get veins and leaks; below that level the two parameters are not set
  // at all.
  if (level < MAX_LEVEL) return material;
  material->params.set("veins", look.veins);
  material->params.set("leaks", look.leaks);
  return material;
}

MaterialRef canvas_material(const ShipPaint& paint, const ShipLook& look) {
  auto material = std::make_shared<Material>("sail");
  material->two_sided = true;
  material->params.set("canvas", paint.canvas);
  material->params.set("stripe", paint.stripe);
  material->params.set("scalloped", look.scalloped);
  material->params.set("tattered", look.tattered);
  return material;
}

// A swallow-tailed strip that streams astern of its staff. uv: along from the staff, and down from the upper edge.
MeshRef make_pennant(int level, const ShipLook& look) {
  constexpr int PARTS = 14;
  const double length = at_level(PENNANTS, level).length, height = at_level(PENNANTS, level).height;
  const auto point = [&](int column, int row) {
    const double u = static_cast<double>(column) / PARTS, v = 0.5 * row;
    // The strip narrows to a fifth of its height at the far end. At level 1, 1.25 high, it reaches
    // from 0 to -1.25 at the staff and from -0.225 to -0.475 at its tip, 4.4 astern. The swallow's
    // tail is not in the mesh: the material is told of it by `fork`.
    const double top = -0.18 * u * height, bottom = -height + 0.62 * u * height;
    return engine::Vertex{Vec3(0.0, engine::lerp(top, bottom, v), -u * length), Vec3(1, 0, 0), Vec2(u, v)};
  };
  Surface cloth;
  cloth.material = pennant_material(level, look);
  for (int column = 0; column <= PARTS; ++column) {
    for (int row = 0; row < 3; ++row) cloth.vertices.push_back(point(column, row));
  }
  // Vertices lie column by column, three to each, so i + 1 is the one below and i + 3 the one
  // beside it in the next column. Stopping at 3 * PARTS leaves out the last column, which has no
  // neighbour. That gives 14 * 2 squares.
  for (std::uint32_t i = 0; i < 3 * PARTS; ++i) {
    if (i % 3 == 2) continue;  // the lowest row has nothing below it
    cloth.indices.insert(cloth.indices.end(), {i, i + 3, i + 4, i, i + 4, i + 1});
  }
  return std::make_shared<Mesh>(std::vector{cloth});
}

MeshRef make_glint() {
  auto light = std::make_shared<Material>("glint");
  light->blend = engine::Blend::ADD;
  light->depth_write = light->fogged = false;
  light->two_sided = true;
  light->priority = 1;  // all glints one after another, in one call
  MeshBuilder square;
  square.quad({-1, 1, 0}, {1, 1, 0}, {1, -1, 0}, {-1, -1, 0});
  // The square reaches from -1 to 1, so uv becomes 0 in the middle and tells the program how far a
  // point is from it.
  for (engine::Vertex& corner : square.vertices()) corner.uv = corner.pos;
  return std::make_shared<Mesh>(std::vector{square.take(light)});
}

engine::MaterialRef cover_material(const HullInfo& hull) {
  auto material = std::make_shared<Material>("kav_shield");
  material->blend = engine::Blend::PREMULTIPLIED;
  material->depth_write = false;
  material->params.set("top_y", hull.deck_y + 1.2);
  // A waterline of 20 m gives 7.2; one of 30 m would give 10.8 and is held at 10, and one of 10 m
  // is raised from 3.6 to 5.
  material->params.set("radius", engine::clamp(0.36 * hull.waterline_length, 5.0, 10.0));
  material->params.set("shield_color", SHIELD_COLOR);
  material->params.set("repair_color", REPAIR_COLOR);
  return material;
}

// Without the triangles that are smaller than a pixel from where it is used.
Surface without_small_pieces(const Surface& all, float least_m2) {
  Surface kept;
  kept.material = all.material;
  for (std::size_t i = 0; i < all.indices.size(); i += 3) {
    const std::array corners{all.vertices[all.indices[i]], all.vertices[all.indices[i + 1]],
                             all.vertices[all.indices[i + 2]]};
    // The cross product of two edges is twice as long as the triangle's area, hence the half
    // below.
    const Vec3 across = glm::cross(corners[1].pos - corners[0].pos, corners[2].pos - corners[0].pos);
    if (0.5f * glm::length(across) < least_m2) continue;
    for (const engine::Vertex& corner : corners) {
      // Each kept triangle gets three vertices of its own, numbered before they are added. Corners
      // are no longer shared, but none stays behind unused.
      kept.indices.push_back(static_cast<std::uint32_t>(kept.vertices.size()));
      kept.vertices.push_back(corner);
    }
  }
  return kept;
}

// All corners within a cell move to one place; triangles that are smaller are gone.
Surface coarse(const Surface& all, float cell_m) {
  std::map<std::array<int, 3>, std::uint32_t> places;  // the corner that stands for a cell
  const auto place_of = [&](std::uint32_t corner) {
    // Rounding puts the cells' centres on multiples of cell_m: with 2 m, a corner at 0.9 goes to
    // cell 0 and one at 1.1 to cell 1. The first corner met in a cell stands for it from then on.
    const glm::ivec3 cell(glm::round(all.vertices[corner].pos / cell_m));
    return places.try_emplace({cell.x, cell.y, cell.z}, corner).first->second;
  };
  Surface kept;
  kept.material = all.material;
  std::set<std::array<std::uint32_t, 3>> seen;  // the two sides of a thin wall may have become one
  for (std::size_t i = 0; i < all.indices.size(); i += 3) {
    const std::array corners{all.indices[i], all.indices[i + 1], all.indices[i + 2]};
    const std::array at{place_of(corners[0]), place_of(corners[1]), place_of(corners[2])};
    // With two corners in one cell the triangle has shrunk to a line or a point.
    if (at[0] == at[1] || at[1] == at[2] || at[2] == at[0]) continue;
    std::array triangle = at;
    // Turning the smallest index to the front makes equal triangles compare equal wherever they
    // start, and keeps their winding: 7, 3, 5 and 5, 7, 3 both become 3, 5, 7, but 5, 3, 7 becomes
    // 3, 7, 5 and counts as another one, since it faces the other way.
    std::rotate(triangle.begin(), std::ranges::min_element(triangle), triangle.end());
    if (!seen.insert(triangle).second) continue;
    for (std::size_t corner = 0; corner < 3; ++corner) {
      kept.indices.push_back(static_cast<std::uint32_t>(kept.vertices.size()));
      kept.vertices.push_back(all.vertices[corners[corner]]);
      // Only the place comes from the cell's corner; colour, normal and uv stay the vertex's own.
      kept.vertices.back().pos = all.vertices[at[corner]].pos;
    }
  }
  return kept;
}

engine::TriangleTree make_body(const Mesh& hull) {
  std::vector<engine::TriangleTree::Triangle> triangles;
  for (const Surface& surface : hull.surfaces()) {
    if (surface.material->program() == "sail") continue;  // they make way for a deck battle
    const auto corner = [&](std::size_t i) { return surface.vertices[surface.indices[i]]; };
    for (std::size_t i = 0; i < surface.indices.size(); i += 3) {
      // The fourth number of the colour holds the Stuff. Small whole numbers are exact in a float,
      // so they can be compared directly. The first corner speaks for the whole triangle.
      if (corner(i).color.a == static_cast<float>(Stuff::ROPE)) continue;  // too thin to hide anybody
      triangles.push_back({corner(i).pos, corner(i + 1).pos, corner(i + 2).pos});
    }
  }
  return engine::TriangleTree(std::move(triangles));
}

}  // namespace

ShipParts::ShipParts(const Models& models) : _models(models) {
  const auto timber = std::make_shared<Material>("ship"), armour = plating_material();
  _glint = make_glint();
  for (int level = 1; level <= MAX_LEVEL; ++level) {
    const auto i = static_cast<std::size_t>(level);
    MeshBuilder solid;
    build_plating(solid, HullShape(models.hull_info(level), models.hull_mounts(level)), models.hull_mounts(level));
    _platings[i] = std::make_shared<Mesh>(std::vector{solid.take(armour)});
    _far_platings[i] = std::make_shared<Mesh>(std::vector{without_small_pieces(_platings[i]->surfaces()[0], 0.1f)});
    build_cannon(solid, models.muzzle("cannon", level), level);
    _cannons[i] = std::make_shared<Mesh>(std::vector{solid.take(timber)});
    build_harpoon(solid, models.muzzle("harpoon", level), level);
    _harpoons[i] = std::make_shared<Mesh>(std::vector{solid.take(timber)});
  }
  // Asking for a hull without a look dresses the classic one, so that look is always built here.
  // Its hulls serve as bodies for all looks.
  for (int level = 1; level <= MAX_LEVEL; ++level) _bodies[static_cast<std::size_t>(level)] = make_body(*hull(level));
}

// Returns the cached dress of a look, or builds it for every level first. An entry is never
// cleared once made, so the references that the accessors hand out stay good as long as this
// object lives.
const ShipParts::Dress& ShipParts::dressed(Look look) const {
  std::optional<Dress>& dress = _dresses[look];
  if (dress) return *dress;
  dress.emplace();
  const Skin& skin = _models.skin(look);
  const ShipLook& form = ship_look(skin.look);
  for (int level = 1; level <= MAX_LEVEL; ++level) {
    const auto i = static_cast<std::size_t>(level);
    const HullInfo& info = _models.hull_info(level);
    const HullMounts& mounts = _models.hull_mounts(level);
    const HullShape shape(info, mounts);
    const MaterialRef timber = timber_material(level, form);
    const MaterialRef canvas = canvas_material(ship_paint(level, skin), form);
    MeshBuilder solid, sails, afar;
    build_hull(solid, shape, mounts, level, skin);
    // The cover is the bare hull, so it is taken before fittings and rig are added. It is taken
    // from a copy because `solid` goes on growing.
    dress->covers[i] = std::make_shared<Mesh>(std::vector{MeshBuilder(solid).take(cover_material(info))});
    build_fittings(solid, shape, mounts, level, skin);
    build_rig(solid, sails, shape, info, mounts, level, skin);
    // A copy of hull, fittings and rig before anything grows on them. The far and the distant hull
    // both start from it.
    const Surface all = MeshBuilder(solid).take(timber);
    afar.add(without_small_pieces(all, 0.25f));
    build_sea_life(solid, shape, level, skin, true);
    // Added after the filter, so that small triangles of what grows on the ship aren't dropped.
    // The distant hull goes without it altogether.
    build_sea_life(afar, shape, level, skin, false);
    const Surface cloth = sails.take(canvas);
    dress->hulls[i] = std::make_shared<Mesh>(std::vector{solid.take(timber), cloth});
    dress->far_hulls[i] = std::make_shared<Mesh>(std::vector{afar.take(timber), without_small_pieces(cloth, 0.25f)});
    // The full sails have been taken by now, so the builder is used again for the simpler ones.
    build_distant_sails(sails, shape, info, mounts, level, skin);
    dress->distant_hulls[i] = std::make_shared<Mesh>(std::vector{coarse(all, 2.0f), sails.take(canvas)});
    dress->pennants[i] = make_pennant(level, form);
  }
  return *dress;
}

}  // namespace kav
