// Triangle meshes, and the builder that makes them from simple shapes.
//
// Triangles face the side from which they run clockwise.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/maths.h"
#include "engine/show/material.h"

namespace engine {

struct Vertex {
  Vec3 pos{0.0f};
  Vec3 normal{0.0f, 1.0f, 0.0f};
  Vec2 uv{0.0f};
  Vec4 color{1.0f};  // sRGB for the standard surface; four raw numbers for whoever reads them so
};

struct Bounds {
  Vec3 center{0.0f};
  float radius = 0.0f;  // negative: never culled
};

struct Surface {
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> indices;
  MaterialRef material;  // none: only drawn with a node's own
};

// Never changes once made; shared by all that draw it.
class Mesh {
 public:
  explicit Mesh(std::vector<Surface> mesh_surfaces);
  Mesh(std::vector<Surface> mesh_surfaces, Bounds mesh_bounds);

  const std::vector<Surface>& surfaces() const { return _surfaces; }
  const Bounds& bounds() const { return _bounds; }
  std::uint32_t id() const { return _id; }  // never reused in a run

 private:
  std::vector<Surface> _surfaces;
  Bounds _bounds;
  std::uint32_t _id;
};
using MeshRef = std::shared_ptr<const Mesh>;

// Adds shapes to one surface, each moved by `transform` and painted with `color`. A transform may mirror.
class MeshBuilder {
 public:
  Mat4 transform{1.0f};
  Vec4 color{1.0f};

  void triangle(const Vec3& a, const Vec3& b, const Vec3& c);             // flat normal
  void quad(const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d);  // clockwise from the front
  void box(const Vec3& center, const Vec3& size);
  void cylinder(const Vec3& from, const Vec3& to, double radius_from, double radius_to, int segments,
                bool capped = true);
  void sphere(const Vec3& center, const Vec3& radii, int segments, int rings);
  void add(const Surface& surface);

  std::vector<Vertex>& vertices() { return _surface.vertices; }
  std::vector<std::uint32_t>& indices() { return _surface.indices; }
  void smooth_normals();               // from the triangles, by shared places
  Surface take(MaterialRef material);  // and starts anew

 private:
  struct Start {
    std::size_t vertex, index;
  };
  Start here() const { return {_surface.vertices.size(), _surface.indices.size()}; }
  void finish(const Start& start);  // moves and paints what was added since

  Surface _surface;
};

}  // namespace engine
