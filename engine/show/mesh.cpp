#include "engine/show/mesh.h"

#include <atomic>
#include <numeric>
#include <tuple>
#include <utility>

namespace engine {
namespace {

using Mat3 = glm::mat3;

std::atomic<std::uint32_t> last_id{0};

Bounds bounds_of(const std::vector<Surface>& surfaces) {
  Vec3 low(INFINITY), high(-INFINITY);
  for (const Surface& surface : surfaces) {
    for (const Vertex& vertex : surface.vertices) {
      low = glm::min(low, vertex.pos);
      high = glm::max(high, vertex.pos);
    }
  }
  if (low.x > high.x) return {};  // no vertices
  Bounds bounds{(low + high) * 0.5f};
  for (const Surface& surface : surfaces) {
    for (const Vertex& vertex : surface.vertices) {
      bounds.radius = std::max(bounds.radius, glm::distance(bounds.center, vertex.pos));
    }
  }
  return bounds;
}

// As long as twice the triangle's area, toward the side from which it runs clockwise.
Vec3 facing(const Vec3& a, const Vec3& b, const Vec3& c) { return glm::cross(c - a, b - a); }

// Triangles that share the first of the vertices from `first` on.
void connect_fan(Surface& surface, std::size_t first) {
  const auto start = static_cast<std::uint32_t>(first), end = static_cast<std::uint32_t>(surface.vertices.size());
  for (std::uint32_t i = start + 2; i < end; ++i) surface.indices.insert(surface.indices.end(), {start, i - 1, i});
}

// Connects the vertices from `first` on, which lie in rows of columns + 1: rows from top to bottom, each from left to
// right as seen from outside. Where a row shrinks to a point, one of each two triangles vanishes and is left out.
void connect_rows(Surface& surface, std::size_t first, int columns) {
  const auto width = static_cast<std::uint32_t>(columns) + 1;
  const auto start = static_cast<std::uint32_t>(first), end = static_cast<std::uint32_t>(surface.vertices.size());
  const auto same = [&](std::uint32_t a, std::uint32_t b) {
    return surface.vertices[a].pos == surface.vertices[b].pos;
  };
  for (std::uint32_t i = start; i + width < end; ++i) {
    if ((i - start) % width == width - 1) continue;
    const std::uint32_t below = i + width;
    if (!same(i, i + 1)) surface.indices.insert(surface.indices.end(), {i, i + 1, below + 1});
    if (!same(below, below + 1)) surface.indices.insert(surface.indices.end(), {i, below + 1, below});
  }
}

void add_quad(Surface& surface, const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d) {
  const std::size_t first = surface.vertices.size();
  const Vec3 normal = normalized(glm::cross(d - b, c - a));
  surface.vertices.insert(
      surface.vertices.end(),
      {{a, normal, {0.0f, 0.0f}}, {b, normal, {1.0f, 0.0f}}, {c, normal, {1.0f, 1.0f}}, {d, normal, {0.0f, 1.0f}}});
  connect_fan(surface, first);
}

// The direction of corner i of a regular polygon.
Vec2 corner(int i, int segments) {
  const double angle = TAU * (i % segments) / segments;  // the last is exactly the first
  return {static_cast<float>(std::cos(angle)), static_cast<float>(std::sin(angle))};
}

// Seen from the side to which down × right points, the disc's corners run from `right` toward `down`: clockwise.
void add_disc(Surface& surface, const Vec3& center, const Vec3& right, const Vec3& down, int segments) {
  const std::size_t first = surface.vertices.size();
  const Vec3 normal = normalized(glm::cross(down, right));
  for (int i = 0; i < segments; ++i) {
    const Vec2 at = corner(i, segments);
    surface.vertices.push_back({center + right * at.x + down * at.y, normal, at * 0.5f + 0.5f});
  }
  connect_fan(surface, first);
}

}  // namespace

Mesh::Mesh(std::vector<Surface> mesh_surfaces) : Mesh(std::move(mesh_surfaces), Bounds()) {
  _bounds = bounds_of(_surfaces);
}

Mesh::Mesh(std::vector<Surface> mesh_surfaces, Bounds mesh_bounds)
    : _surfaces(std::move(mesh_surfaces)), _bounds(mesh_bounds), _id(++last_id) {}

void MeshBuilder::triangle(const Vec3& a, const Vec3& b, const Vec3& c) {
  const Start start = here();
  const Vec3 normal = normalized(facing(a, b, c));
  for (const Vec3& pos : {a, b, c}) _surface.vertices.push_back({pos, normal});
  connect_fan(_surface, start.vertex);
  finish(start);
}

void MeshBuilder::quad(const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d) {
  const Start start = here();
  add_quad(_surface, a, b, c, d);
  finish(start);
}

void MeshBuilder::box(const Vec3& center, const Vec3& size) {
  const Start start = here();
  const Vec3 half = size * 0.5f;
  for (const Vec3& out :
       {Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 1, 0), Vec3(0, -1, 0), Vec3(0, 0, 1), Vec3(0, 0, -1)}) {
    const Vec3 up = out.y == 0.0f ? Vec3(0, 1, 0) : Vec3(0, 0, -out.y);
    const Vec3 right = glm::cross(up, out);
    add_quad(_surface, center + (out + up - right) * half, center + (out + up + right) * half,
             center + (out - up + right) * half, center + (out - up - right) * half);
  }
  finish(start);
}

void MeshBuilder::cylinder(const Vec3& from, const Vec3& to, double radius_from, double radius_to, int segments,
                           bool capped) {
  const Start start = here();
  const float bottom = static_cast<float>(radius_from), top = static_cast<float>(radius_to);
  const Vec3 up = normalized(to - from);
  const Vec3 side = normalized(glm::cross(std::abs(up.y) < 0.9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0), up));
  const Vec3 other = glm::cross(up, side);

  const float length = glm::distance(from, to);
  for (const auto& [center, radius, v] : {std::tuple{to, top, 0.0f}, std::tuple{from, bottom, 1.0f}}) {
    for (int i = 0; i <= segments; ++i) {
      const Vec2 at = corner(i, segments);
      const Vec3 out = side * at.x + other * at.y;
      const Vec3 normal = normalized(out * length + up * (bottom - top));
      _surface.vertices.push_back({center + out * radius, normal, {static_cast<float>(i) / segments, v}});
    }
  }
  connect_rows(_surface, start.vertex, segments);
  if (capped && top > 0.0f) add_disc(_surface, to, other * top, side * top, segments);
  if (capped && bottom > 0.0f) add_disc(_surface, from, side * bottom, other * bottom, segments);
  finish(start);
}

void MeshBuilder::sphere(const Vec3& center, const Vec3& radii, int segments, int rings) {
  const Start start = here();
  const Vec3 steepness(radii.y * radii.z, radii.z * radii.x, radii.x * radii.y);  // 1 / radii, times a number
  for (int ring = 0; ring <= rings; ++ring) {
    const double down = PI * ring / rings;
    const bool pole = ring == 0 || ring == rings;
    const float height = static_cast<float>(std::cos(down)), width = pole ? 0.0f : static_cast<float>(std::sin(down));
    for (int i = 0; i <= segments; ++i) {
      const Vec2 at = corner(i, segments);
      const Vec3 out(at.y * width, height, at.x * width);
      _surface.vertices.push_back({center + out * radii,
                                   normalized(out * steepness),
                                   {static_cast<float>(i) / segments, static_cast<float>(ring) / rings}});
    }
  }
  connect_rows(_surface, start.vertex, segments);
  finish(start);
}

void MeshBuilder::add(const Surface& surface) {
  const Start start = here();
  _surface.vertices.insert(_surface.vertices.end(), surface.vertices.begin(), surface.vertices.end());
  for (const std::uint32_t index : surface.indices) {
    _surface.indices.push_back(static_cast<std::uint32_t>(start.vertex) + index);
  }
  finish(start);
}

void MeshBuilder::finish(const Start& start) {
  const Vec3 x(transform[0]), y(transform[1]), z(transform[2]);
  const bool mirrored = glm::dot(glm::cross(x, y), z) < 0.0f;
  // Keeps normals upright on uneven scales.
  const Mat3 turn = Mat3(glm::cross(y, z), glm::cross(z, x), glm::cross(x, y)) * (mirrored ? -1.0f : 1.0f);
  for (std::size_t i = start.vertex; i < _surface.vertices.size(); ++i) {
    Vertex& vertex = _surface.vertices[i];
    vertex.pos = Vec3(transform * Vec4(vertex.pos, 1.0f));
    vertex.normal = normalized(turn * vertex.normal);
    vertex.color *= color;
  }
  if (!mirrored) return;
  for (std::size_t i = start.index; i < _surface.indices.size(); i += 3) {
    std::swap(_surface.indices[i], _surface.indices[i + 1]);
  }
}

void MeshBuilder::smooth_normals() {
  std::vector<Vertex>& vertices = _surface.vertices;
  const auto place = [&](std::uint32_t i) { return std::tie(vertices[i].pos.x, vertices[i].pos.y, vertices[i].pos.z); };
  std::vector<std::uint32_t> by_place(vertices.size());
  std::iota(by_place.begin(), by_place.end(), 0u);
  std::sort(by_place.begin(), by_place.end(), [&](std::uint32_t a, std::uint32_t b) { return place(a) < place(b); });

  // One vertex stands for all at its place.
  std::vector<std::uint32_t> leader(vertices.size());
  for (std::size_t i = 0; i < by_place.size(); ++i) {
    const bool shared = i > 0 && place(by_place[i]) == place(by_place[i - 1]);
    leader[by_place[i]] = shared ? leader[by_place[i - 1]] : by_place[i];
  }

  std::vector<Vec3> sums(vertices.size());
  const std::vector<std::uint32_t>& indices = _surface.indices;
  for (std::size_t i = 0; i < indices.size(); i += 3) {
    const auto pos = [&](std::size_t corner) { return vertices[indices[i + corner % 3]].pos; };
    const Vec3 out = facing(pos(0), pos(1), pos(2));
    for (std::size_t k = 0; k < 3; ++k) {
      // Weighed by the corner's angle, so that it doesn't matter how a face was cut into triangles.
      const float along = glm::dot(pos(k + 1) - pos(k), pos(k + 2) - pos(k));
      sums[leader[indices[i + k]]] += normalized(out) * std::atan2(glm::length(out), along);
    }
  }
  for (std::size_t i = 0; i < vertices.size(); ++i) vertices[i].normal = normalized(sums[leader[i]]);
}

Surface MeshBuilder::take(MaterialRef material) {
  _surface.material = std::move(material);
  return std::exchange(_surface, {});
}

}  // namespace engine
