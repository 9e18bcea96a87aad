/*
 * Describes shapes as functions that return the distance from a point to the surface, negative
 * inside. Flats work in the plane and become solids through slab or lathe; the other calls wrap
 * one function in another, each keeping its own copy of what it was given. To move, turn or fold a
 * shape they change the point that is asked about, in the opposite way, and leave the shape alone.
 * Some results are estimates, scaled down where they could overstate the distance.
 */
#include "art/show/pictures/shape.h"

#include <algorithm>
#include <sstream>

namespace art {
namespace {

using engine::radians;

Vec2 across(Vec2 p) { return {std::abs(p.x), p.y}; }

float segment(Vec2 p, Vec2 a, Vec2 b) {
  const Vec2 ap = p - a, ab = b - a;
  // The clamp keeps the nearest point between the ends; the tiny minimum avoids dividing by zero
  // when a and b coincide.
  return glm::length(ap - ab * glm::clamp(glm::dot(ap, ab) / std::max(glm::dot(ab, ab), 1e-9f), 0.0f, 1.0f));
}

// Draws a Catmull-Rom curve through the points, with seven steps from each to the next. A closed
// curve wraps around for its neighbours, an open one repeats its ends. Three points give 21 when
// closed and 15 when open. An open curve needs at least one point.
template <class Point>
std::vector<Point> smoothed(const std::vector<Point>& points, bool closed) {
  constexpr int STEPS = 7;
  const int n = static_cast<int>(points.size());
  const auto at = [&](int i) {
    return points[static_cast<std::size_t>(closed ? (i + n) % n : std::clamp(i, 0, n - 1))];
  };
  std::vector<Point> line;
  for (int i = 0; i < (closed ? n : n - 1); ++i) {
    const Point a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
    for (int step = 0; step < STEPS; ++step) {
      const float t = static_cast<float>(step) / STEPS;
      line.push_back(0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * (t * t) +
                             (3.0f * b - a - 3.0f * c + d) * (t * t * t)));
    }
  }
  // Each span leaves out its end because the next one starts there; the last span of an open curve
  // has no next.
  if (!closed) line.push_back(points.back());
  return line;
}

glm::mat3 turned(Vec3 axis, float degrees) {
  return glm::mat3(glm::rotate(glm::mat4(1.0f), static_cast<float>(radians(degrees)), axis));
}

// Acts as min while a and b differ by k or more, and dips below it as they get closer, by k / 4
// when equal: with k = 0.12 that is 0.03. It divides by k, so k must be above zero.
float soft_min(float a, float b, float k) {
  const float h = std::max(k - std::abs(a - b), 0.0f) / k;
  return std::min(a, b) - h * h * k * 0.25f;
}

// The distance of an extruded or turned thing from those in its plane and along its depth.
float edge(float in_plane, float in_depth, float round) {
  // Shrinks the body by round and grows it again, so its faces stay in place and only the edge is
  // rounded off. With round = 0.1, a point on a face away from the edge still gives 0, but the old
  // sharp corner now lies 0.04 outside.
  const Vec2 d(in_plane + round, in_depth + round);
  return std::min(std::max(d.x, d.y), 0.0f) + glm::length(glm::max(d, Vec2(0.0f))) - round;
}

// The same cell gives the same value, from -1 to 1. Unsigned arithmetic lets the products wrap and
// makes negative cells work.
float hash(int x, int y, int z) {
  std::uint32_t h = static_cast<std::uint32_t>(x) * 0x8da6b343u ^ static_cast<std::uint32_t>(y) * 0xd8163841u ^
                    static_cast<std::uint32_t>(z) * 0xcb1ab31fu;
  h = (h ^ (h >> 15)) * 0x2c1b3c6du;
  h = (h ^ (h >> 12)) * 0x297a2d39u;
  return static_cast<float>((h ^ (h >> 15)) & 0xffffffu) / 8388607.5f - 1.0f;
}

}  // namespace

Points::Points(const char* text) {
  std::istringstream words(text);
  // Reads "x y, x y" until a number is lacking. Just one character is skipped after each pair, so
  // the comma must follow the number directly: with a space before it, the next read fails and the
  // remaining points are silently dropped.
  for (Vec2 point; words >> point.x >> point.y;) {
    push_back(point);
    words.ignore();  // the comma
  }
}

Flat disc(float radius) {
  return [=](Vec2 p) { return glm::length(p) - radius; };
}

Flat plate(Vec2 half, float round) {
  return [=](Vec2 p) {
    // The rounding is taken out of half, so the plate keeps its stated size.
    const Vec2 d = glm::abs(p) - half + round;
    return glm::length(glm::max(d, Vec2(0.0f))) + std::min(std::max(d.x, d.y), 0.0f) - round;
  };
}

Flat polygon(Points corners, float round) {
  return [corners = std::move(corners), round](Vec2 p) {
    float nearest = 1e9f;
    bool inside = false;
    // Starting j at the last corner closes the outline. Corners may run either way round, since
    // the sign comes from counting crossings.
    for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
      const Vec2 a = corners[i], b = corners[j], ab = b - a, ap = p - a;
      const Vec2 off = ap - ab * glm::clamp(glm::dot(ap, ab) / std::max(glm::dot(ab, ab), 1e-9f), 0.0f, 1.0f);
      nearest = std::min(nearest, glm::dot(off, off));
      // Flips for each edge crossed on the way to the right. The first test is false for level
      // edges, so ab.y is never zero in the division.
      if ((a.y > p.y) != (b.y > p.y) && p.x < ab.x * ap.y / ab.y + a.x) inside = !inside;
    }
    // Here round is added outside the corners, unlike in plate, so the figure grows by it.
    return (inside ? -1.0f : 1.0f) * std::sqrt(nearest) - round;
  };
}

Flat curved(const Points& points, float round) { return polygon(smoothed<Vec2>(points, true), round); }

Flat star(int points, float outer, float inner, float round) {
  std::vector<Vec2> corners;
  for (int i = 0; i < 2 * points; ++i) {
    const auto angle = static_cast<float>(engine::PI * i / points);
    // Even corners are tips and odd ones notches, starting straight up: four points give a corner
    // every 45 degrees.
    corners.push_back((i % 2 ? inner : outer) * Vec2(std::sin(angle), std::cos(angle)));
  }
  return polygon(std::move(corners), round);
}

Flat line(const Points& points, float width) {
  return [=](Vec2 p) {
    float nearest = 1e9f;
    for (std::size_t i = 1; i < points.size(); ++i) nearest = std::min(nearest, segment(p, points[i - 1], points[i]));
    return nearest - width / 2;
  };
}

Flat curved_line(const Points& points, float width) { return line(smoothed<Vec2>(points, false), width); }

Flat join(std::vector<Flat> flats) {
  return [=](Vec2 p) {
    float d = 1e9f;
    for (const Flat& flat : flats) d = std::min(d, flat(p));
    return d;
  };
}

Flat cut(Flat from, Flat what) {
  // Negating a distance swaps inside and outside, so max keeps what is in the first and not in the
  // second.
  return [=](Vec2 p) { return std::max(from(p), -what(p)); };
}

Flat move(Flat flat, Vec2 by) {
  return [=](Vec2 p) { return flat(p - by); };
}

Flat turn(Flat flat, float degrees) {
  const auto angle = static_cast<float>(radians(degrees));
  const float c = std::cos(angle), s = std::sin(angle);
  // Turns the point back, which turns the figure counter-clockwise: at 90 degrees, asking at (0,
  // 1) reads the flat at (1, 0).
  return [=](Vec2 p) { return flat({c * p.x + s * p.y, c * p.y - s * p.x}); };
}

Flat grow(Flat flat, float factor) {
  // Dividing the point enlarges the figure; multiplying the result makes it a distance in the new
  // size again.
  return [=](Vec2 p) { return flat(p / factor) * factor; };
}

Flat border(Flat flat, float width) {
  return [=](Vec2 p) {
    const float d = flat(p);
    // The border lies wholly inside the old outline: a disc of 0.3 with width 0.03 leaves a ring
    // from 0.27 to 0.3.
    return std::max(d, -d - width);
  };
}

Flat mirror(Flat flat) {
  // Both sides read the half at x >= 0; anything the flat has on the left is lost.
  return [=](Vec2 p) { return flat(across(p)); };
}

Shape ball(float radius) {
  return [=](Vec3 p) { return glm::length(p) - radius; };
}

Shape egg(Vec3 radii) {
  return [=](Vec3 p) {
    // Estimates the distance from the scaled length and its slope; for a ball it is exact. At the
    // centre both are zero, so the smallest radius stands in there.
    const float k = glm::length(p / radii), slope = glm::length(p / (radii * radii));
    return slope < 1e-6f ? -std::min({radii.x, radii.y, radii.z}) : k * (k - 1.0f) / slope;
  };
}

Shape rod(Vec3 from, Vec3 to, float radius) {
  return [=](Vec3 p) {
    const Vec3 ap = p - from, ab = to - from;
    // There is no guard against a zero length here, so from and to must differ.
    return glm::length(ap - ab * glm::clamp(glm::dot(ap, ab) / glm::dot(ab, ab), 0.0f, 1.0f)) - radius;
  };
}

Shape cone(Vec3 from, Vec3 to, float from_radius, float to_radius) {
  return [=](Vec3 p) {
    const Vec3 ap = p - from, ab = to - from;
    const float t = glm::clamp(glm::dot(ap, ab) / glm::dot(ab, ab), 0.0f, 1.0f);
    // The radius is taken square to the axis, not to the slanting side, which overstates the
    // distance; 0.9 makes up for some of that.
    return (glm::length(ap - ab * t) - glm::mix(from_radius, to_radius, t)) * 0.9f;
  };
}

Shape tube(const std::vector<Vec3>& points, float radius, float end_radius) {
  // A negative end radius means no taper.
  if (end_radius < 0) end_radius = radius;
  return [=, line = smoothed(points, false)](Vec3 p) {
    float nearest = 1e9f;
    const auto last = static_cast<float>(line.size() - 1);
    for (std::size_t i = 1; i < line.size(); ++i) {
      const Vec3 ap = p - line[i - 1], ab = line[i] - line[i - 1];
      const float t = glm::clamp(glm::dot(ap, ab) / std::max(glm::dot(ab, ab), 1e-9f), 0.0f, 1.0f);
      // The taper goes by the number of steps, not by length, so close points thin the tube as
      // much as distant ones.
      const float r = glm::mix(radius, end_radius, (static_cast<float>(i - 1) + t) / last);
      nearest = std::min(nearest, glm::length(ap - ab * t) - r);
    }
    return nearest * 0.95f;
  };
}

Shape block(Vec3 half, float round) {
  return [=](Vec3 p) {
    const Vec3 d = glm::abs(p) - half + round;
    return glm::length(glm::max(d, Vec3(0.0f))) + std::min(std::max({d.x, d.y, d.z}), 0.0f) - round;
  };
}

Shape drum(float radius, float half_height, float round) {
  return [=](Vec3 p) { return edge(glm::length(Vec2(p.x, p.z)) - radius, std::abs(p.y) - half_height, round); };
}

Shape hoop(float radius, float thickness) {
  return [=](Vec3 p) { return glm::length(Vec2(glm::length(Vec2(p.x, p.z)) - radius, p.y)) - thickness; };
}

Shape lathe(Flat profile) {
  // Turns the profile around the y axis; only its side at x >= 0 is read.
  return [=](Vec3 p) { return profile({glm::length(Vec2(p.x, p.z)), p.y}); };
}

Shape slab(Flat flat, float half_depth, float round) {
  // Centred on z = 0 and reaching half_depth each way.
  return [=](Vec3 p) { return edge(flat({p.x, p.y}), std::abs(p.z) - half_depth, round); };
}

Shape join(std::vector<Shape> shapes) {
  return [=](Vec3 p) {
    float d = 1e9f;
    for (const Shape& shape : shapes) d = std::min(d, shape(p));
    return d;
  };
}

Shape blend(float softness, std::vector<Shape> shapes) {
  return [=](Vec3 p) {
    // Needs at least one shape. The shapes are melted in one after another, so where three meet
    // their order can matter slightly.
    float d = shapes.front()(p);
    for (std::size_t i = 1; i < shapes.size(); ++i) d = soft_min(d, shapes[i](p), softness);
    return d;
  };
}

Shape cut(Shape from, Shape what, float softness) {
  if (softness <= 0) return [=](Vec3 p) { return std::max(from(p), -what(p)); };
  // A soft max, made by negating soft_min and what goes into it. A softness of zero is handled
  // above because soft_min would divide by it.
  return [=](Vec3 p) { return -soft_min(-from(p), what(p), softness); };
}

Shape common(Shape a, Shape b, float softness) {
  if (softness <= 0) return [=](Vec3 p) { return std::max(a(p), b(p)); };
  return [=](Vec3 p) { return -soft_min(-a(p), -b(p), softness); };
}

Shape shell(Shape shape, float half_thickness) {
  // Leaves a skin on both sides of the old surface, so it is twice half_thickness thick.
  return [=](Vec3 p) { return std::abs(shape(p)) - half_thickness; };
}

Shape swell(Shape shape, float by) {
  return [=](Vec3 p) { return shape(p) - by; };
}

Shape move(Shape shape, Vec3 by) {
  return [=](Vec3 p) { return shape(p - by); };
}

Shape turn(Shape shape, Vec3 axis, float degrees) {
  // The inverse turn is worked out once, when the shape is made, and not for each point.
  return [=, back = turned(axis, -degrees)](Vec3 p) { return shape(back * p); };
}

Shape mirror(Shape shape) {
  return [=](Vec3 p) { return shape({std::abs(p.x), p.y, p.z}); };
}

Shape around(Shape shape, int count) {
  const auto sector = static_cast<float>(engine::TAU / count);
  return [=](Vec3 p) {
    const float angle = std::atan2(p.x, p.z);
    // Folds each direction into the sector around +z: with six copies, 70 degrees becomes 10. The
    // shape should stand on that side and fit within its sector, as anything beyond is cut off.
    const float within = angle - sector * std::round(angle / sector), r = glm::length(Vec2(p.x, p.z));
    return shape({r * std::sin(within), p.y, r * std::cos(within)});
  };
}

Shape bend(Shape shape, std::function<Vec3(Vec3)> back) {
  // Bending stretches distances, so the result is scaled down as a margin; a stronger bend may
  // need a smaller factor.
  return [=](Vec3 p) { return shape(back(p)) * 0.8f; };
}

float noise(Vec3 p) {
  const Vec3 cell = glm::floor(p);
  const auto x = static_cast<int>(cell.x), y = static_cast<int>(cell.y), z = static_cast<int>(cell.z);
  Vec3 t = p - cell;
  // Eases t so that the slope is zero at the cell borders and no creases show there. At whole
  // coordinates the noise equals the hash.
  t = t * t * (3.0f - 2.0f * t);
  const auto row = [&](int dy, int dz) { return glm::mix(hash(x, y + dy, z + dz), hash(x + 1, y + dy, z + dz), t.x); };
  return glm::mix(glm::mix(row(0, 0), row(1, 0), t.y), glm::mix(row(0, 1), row(1, 1), t.y), t.z);
}

float smoothstep(float from, float to, float x) { return static_cast<float>(engine::smoothstep(from, to, x)); }

// A t outside 0 to 1 isn't clamped and goes beyond a or b.
Vec3 mix(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }

}  // namespace art
