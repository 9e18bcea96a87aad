#include "game/appearance/show/ship_parts.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/files.h"
#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::Vec3;

const Models& manifest() {
  static const Models models = Models::load(engine::Files(".")).value();
  return models;
}

struct Box {
  Vec3 low{INFINITY}, high{-INFINITY};
};
Box box_of(const engine::Mesh& mesh) {
  Box box;
  for (const engine::Surface& surface : mesh.surfaces()) {
    for (const engine::Vertex& vertex : surface.vertices) {
      box.low = glm::min(box.low, vertex.pos);
      box.high = glm::max(box.high, vertex.pos);
    }
  }
  return box;
}

template <class Check>
void for_each_triangle(const engine::Mesh& mesh, const Check& check) {
  for (const engine::Surface& surface : mesh.surfaces()) {
    for (std::size_t i = 0; i < surface.indices.size(); i += 3) {
      check(surface.vertices[surface.indices[i]], surface.vertices[surface.indices[i + 1]],
            surface.vertices[surface.indices[i + 2]]);
    }
  }
}

// Whether the way from `from` to `to` passes through a triangle.
bool crosses(const Vec3& from, const Vec3& to, const Vec3& a, const Vec3& b, const Vec3& c) {
  const Vec3 way = to - from, side = b - a, other = c - a, across = glm::cross(way, other);
  const float size = glm::dot(side, across);
  if (std::abs(size) < 1e-7f) return false;
  const Vec3 off = from - a, turned = glm::cross(off, side);
  const float u = glm::dot(off, across) / size, v = glm::dot(way, turned) / size, t = glm::dot(other, turned) / size;
  return u >= 0.0f && v >= 0.0f && u + v <= 1.0f && t >= 0.0f && t <= 1.0f;
}

TEST(ShipParts, HullsKeepToTheManifestsSizes) {
  const ShipParts parts(manifest());
  for (int level = 1; level <= MAX_LEVEL; ++level) {
    const HullInfo& hull = manifest().hull_info(level);
    const Box box = box_of(*parts.hull(level));
    EXPECT_NEAR(box.high.z, 0.5 * hull.length, 0.3) << level;
    EXPECT_GT(box.low.z, -0.5 * hull.length) << level;
    EXPECT_NEAR(box.high.y, hull.overall_height, 0.5) << level;
    EXPECT_NEAR(box.low.y, -hull.draft, 0.05) << level;
    EXPECT_NEAR(box.high.x - box.low.x, hull.overall_beam, 0.1 * hull.overall_beam) << level;
  }
}

TEST(ShipParts, EveryLookLeavesAShipTheColoursOfItsLevel) {
  const ShipParts parts(manifest());
  const auto flag = [&](int level, Look look) {
    const auto& params = parts.pennant(level, look)->surfaces()[0].material->params.entries();
    return std::get<engine::Color>(std::ranges::find(params, "flag_color", &engine::Params::Entry::name)->data);
  };
  for (const Look look : LOOKS) {
    for (int level = 1; level <= MAX_LEVEL; ++level) {
      const ShipPaint paint = ship_paint(level, manifest().skin(look));
      EXPECT_EQ(paint.band, ship_paint(level).band) << word(look) << " at " << level;
      EXPECT_EQ(paint.stripe, ship_paint(level).stripe) << word(look) << " at " << level;
      EXPECT_EQ(flag(level, look), level_color(level)) << word(look) << " at " << level;
    }
  }
}

TEST(ShipParts, ALookThatTheManifestDoesNotTellIsDrawnPlain) {
  const Models without_looks(engine::parse_json(engine::Files(".").read(Models::PATH).value()).value());
  const ShipParts parts(without_looks), all(manifest());
  const auto colors = [](const engine::MeshRef& mesh) {
    std::vector<engine::Vec4> of;
    for (const engine::Vertex& vertex : mesh->surfaces()[0].vertices) of.push_back(vertex.color);
    return of;
  };
  const auto plain = colors(all.hull(3));
  EXPECT_EQ(colors(parts.hull(3, Look::KRAKEN)), plain);
  EXPECT_NE(colors(all.hull(3, Look::KRAKEN)), plain);
}

// From far away the stripes on its sails tell how strong a ship is.
TEST(ShipParts, FromAfarAFewTrianglesShowTheSameShape) {
  const ShipParts parts(manifest());
  const auto triangles = [](const engine::Mesh& mesh) {
    std::size_t count = 0;
    for_each_triangle(mesh, [&](auto&&...) { ++count; });
    return count;
  };
  for (const Look look : LOOKS) {
    for (int level = 1; level <= MAX_LEVEL; ++level) {
      const engine::Mesh &whole = *parts.hull(level, look), &distant = *parts.distant_hull(level, look);
      EXPECT_LT(triangles(distant), triangles(whole) / 6) << level;
      const Box all = box_of(whole), kept = box_of(distant);
      EXPECT_LT(glm::distance(all.low, kept.low), 5.0f) << level;
      EXPECT_LT(glm::distance(all.high, kept.high), 5.0f) << level;
    }
  }
}

TEST(ShipParts, EachLevelHasStripesOfItsOwn) {
  const ShipParts parts(manifest());
  std::set<std::array<float, 3>> stripes;
  for (const Look look : LOOKS) {
    for (int level = 1; level <= MAX_LEVEL; ++level) {
      for (const engine::Params::Entry& entry : parts.hull(level, look)->surfaces()[1].material->params.entries()) {
        if (entry.name != "stripe") continue;
        const auto& color = std::get<engine::Color>(entry.data);
        stripes.insert({color.r, color.g, color.b});
      }
    }
    EXPECT_EQ(stripes.size(), static_cast<std::size_t>(MAX_LEVEL)) << word(look) << " has others";
  }
}

TEST(ShipParts, TrianglesFaceTheWayTheirLightFalls) {
  const Models no_manifest{engine::Value()};
  for (const Models* models : {&manifest(), &no_manifest}) {
    const ShipParts parts(*models);
    for (int level = 1; level <= MAX_LEVEL; ++level) {
      for (const auto& mesh : {parts.hull(level), parts.hull(level, Look::KRAKEN), parts.hull(level, Look::DAVY_JONES),
                               parts.cannon(level), parts.harpoon(level), parts.pennant(level), parts.plating(level)}) {
        int wrong = 0;
        for_each_triangle(*mesh, [&](const auto& a, const auto& b, const auto& c) {
          const Vec3 front = glm::cross(c.pos - a.pos, b.pos - a.pos), light = a.normal + b.normal + c.normal;
          const bool good = glm::length(a.normal) > 0.99f && engine::is_finite(a.pos);
          wrong += !good || glm::dot(engine::normalized(front), light) < -0.01f;
        });
        EXPECT_LE(wrong, 2) << "level " << level;  // where a sail's edge curls over
      }
    }
  }
}

TEST(ShipParts, GunsLookOutOfOpenPorts) {
  const ShipParts parts(manifest());
  for (int level = 1; level <= MAX_LEVEL; ++level) {
    const Vec3 muzzle = manifest().muzzle("cannon", level);
    for (const Mount& gun : manifest().hull_mounts(level).cannons_port) {
      int hit = 0;
      for (const float aside : {-0.4f, 0.0f, 0.4f}) {
        const Vec3 breech = gun.position + Vec3(0.0f, muzzle.y, aside), target = breech + Vec3(10.0f, 0.0f, 0.0f);
        for (const engine::MeshRef& mesh : {parts.hull(level), parts.hull(level, Look::KRAKEN),
                                            parts.hull(level, Look::DAVY_JONES), parts.plating(level)}) {
          for_each_triangle(*mesh, [&](const auto& a, const auto& b, const auto& c) {
            hit += crosses(breech, target, a.pos, b.pos, c.pos);
          });
        }
      }
      EXPECT_EQ(hit, 0) << "level " << level << ", gun at " << gun.position.z;
      EXPECT_GT(gun.position.x + muzzle.z, 0.5 * manifest().hull_info(level).beam) << "the muzzle stays inside";
    }
    EXPECT_NEAR(box_of(*parts.cannon(level)).high.z, muzzle.z, 0.05);
  }
}

TEST(ShipParts, ArmourHidesTheThickestTimbersAndGrowsWithItsLevel) {
  const ShipParts parts(manifest());
  for (int level = 1; level <= MAX_LEVEL; ++level) {
    std::array<double, 5> new_area{};  // by the level from which on it is worn
    for_each_triangle(*parts.plating(level), [&](const auto& a, const auto& b, const auto& c) {
      new_area[static_cast<std::size_t>(a.color.y)] += glm::length(glm::cross(b.pos - a.pos, c.pos - a.pos));
    });
    for (int plating = 1; plating <= MAX_LEVEL; ++plating) {
      EXPECT_GT(new_area[static_cast<std::size_t>(plating)], 1.0) << level << ", " << plating;
    }

    const double wale_y = 0.53 * manifest().hull_info(level).deck_y;
    const auto outermost = [&](const engine::Mesh& mesh, float z) {
      const Vec3 from(20.0f, wale_y, z), to(0.0f, wale_y, z);
      float most = 0.0f;
      for_each_triangle(mesh, [&](const auto& a, const auto& b, const auto& c) {
        if (crosses(from, to, a.pos, b.pos, c.pos)) most = std::max({most, a.pos.x, b.pos.x, c.pos.x});
      });
      return most;
    };
    for (float z = -3.0f; z < 3.0f; z += 0.2f) {
      EXPECT_GT(outermost(*parts.plating(level), z), outermost(*parts.hull(level), z)) << level << ", " << z;
    }
  }
}

// Whatever the wind does: the jib used to stick through the foresail.
TEST(ShipParts, NoSailCutsThroughAnother) {
  const ShipParts parts(manifest());
  for (int level = 1; level <= MAX_LEVEL; ++level) {
    const engine::Surface& sails = parts.hull(level)->surfaces()[1];
    for (const float wind : {0.35f, 1.0f}) {
      struct Cell {  // of four vertices
        std::array<Vec3, 4> corners;
        int sail;
      };
      std::vector<Cell> cells;
      int sail = -1;
      for (std::size_t i = 0; i < sails.vertices.size(); i += 4) {
        const engine::Vertex* const cell = &sails.vertices[i];
        if (cell->color.x == 0.0f && cell->color.z == 0.0f) ++sail;  // the first of its cells, at its upper left
        Cell& added = cells.emplace_back(Cell{.sail = sail});
        for (std::size_t k = 0; k < 4; ++k) {
          added.corners[k] = cell[k].pos + Vec3(cell[k].uv.x, 0.0f, cell[k].uv.y) * (wind - 1.0f);
        }
      }
      int cuts = 0;
      for (const Cell& a : cells) {
        for (const Cell& b : cells) {
          if (a.sail == b.sail) continue;
          for (std::size_t k = 0; k < 4; ++k) {
            const Vec3 &from = a.corners[k], &to = a.corners[(k + 1) % 4];
            cuts += crosses(from, to, b.corners[0], b.corners[1], b.corners[2]) ||
                    crosses(from, to, b.corners[0], b.corners[2], b.corners[3]);
          }
        }
      }
      EXPECT_EQ(cuts, 0) << "level " << level << ", wind " << wind;
    }
  }
}

}  // namespace
}  // namespace kav
