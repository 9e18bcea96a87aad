// Solid shapes for pictures: a shape tells how far a point lies from its surface, negative inside. Small ones are
// put together to large ones by calls, so a cannon is read as what it is made of. x points right, y up, z at the
// viewer; a thing is about two units tall.
#pragma once

#include <functional>
#include <type_traits>
#include <vector>

#include "engine/maths.h"

namespace art {

using engine::Vec2;
using engine::Vec3;

template <class Point>
class Field {
 public:
  template <class Distance>
  requires std::is_invocable_r_v<float, Distance, Point> &&
      (!requires { typename Distance::Place; })Field(Distance distance)
      : _distance(std::move(distance)) {}
  using Place = Point;

  float operator()(Point p) const { return _distance(p); }

 private:
  std::function<float(Point)> _distance;
};
using Shape = Field<Vec3>;
using Flat = Field<Vec2>;  // the same in the plane

// --- flat

// Written as in "0 0, 1.5 0, 1 2", or put together by code.
struct Points : std::vector<Vec2> {
  Points(const char* text);
  Points(std::initializer_list<Vec2> points) : std::vector<Vec2>(points) {}
  Points(std::vector<Vec2> points) : std::vector<Vec2>(std::move(points)) {}
};

Flat disc(float radius);
Flat plate(Vec2 half, float round = 0);
Flat polygon(Points corners, float round = 0);
Flat curved(const Points& points, float round = 0);  // a smooth closed line through the points
Flat star(int points, float outer, float inner, float round = 0);
Flat line(const Points& points, float width);
Flat curved_line(const Points& points, float width);

Flat join(std::vector<Flat> flats);
Flat cut(Flat from, Flat what);
Flat move(Flat flat, Vec2 by);
Flat turn(Flat flat, float degrees);  // counter-clockwise
Flat grow(Flat flat, float factor);
Flat border(Flat flat, float width);  // what lies within its edge
Flat mirror(Flat flat);               // what lies right of x = 0, on both sides

// --- solid

Shape ball(float radius);
Shape egg(Vec3 radii);
Shape rod(Vec3 from, Vec3 to, float radius);
Shape cone(Vec3 from, Vec3 to, float from_radius, float to_radius);
Shape tube(const std::vector<Vec3>& points, float radius, float end_radius = -1);  // along a smooth line
Shape block(Vec3 half, float round = 0.02f);
Shape drum(float radius, float half_height, float round = 0.02f);  // upright
Shape hoop(float radius, float thickness);                         // lies flat
Shape lathe(Flat profile);                                         // turned around y; x of the profile is the radius
Shape slab(Flat flat, float half_depth, float round = 0.02f);      // faces the viewer

Shape join(std::vector<Shape> shapes);
Shape blend(float softness, std::vector<Shape> shapes);
Shape cut(Shape from, Shape what, float softness = 0);
Shape common(Shape a, Shape b, float softness = 0);
Shape shell(Shape shape, float half_thickness);
Shape swell(Shape shape, float by);

Shape move(Shape shape, Vec3 by);
Shape turn(Shape shape, Vec3 axis, float degrees);
Shape mirror(Shape shape);                                // what lies right of x = 0, on both sides
Shape around(Shape shape, int count);                     // repeats what stands at the viewer's side (+z) around y
Shape bend(Shape shape, std::function<Vec3(Vec3)> back);  // `back` takes a point to where it was before

inline constexpr Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

// --- for surfaces

float noise(Vec3 p);  // smooth, −1 to 1, features about 1 apart
float smoothstep(float from, float to, float x);
Vec3 mix(Vec3 a, Vec3 b, float t);

}  // namespace art
