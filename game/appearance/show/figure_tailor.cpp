/*
 * Gathers shapes into one surface and marks their vertices with what moves and shows them. on()
 * opens a part, and when the next on() or take() closes it, bone and piece go into the uv of the
 * vertices added since. paint() puts the stuff into the fourth number of the colour. The shapes
 * share the current colour and transform of _out, so a part is opened first, then painted, then
 * filled.
 */
#include "game/appearance/show/figure_tailor.h"

#include <glm/gtc/matrix_transform.hpp>

namespace kav {

using engine::Color;
using engine::Mat4;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

void Tailor::on(Bone bone, Piece piece) {
  finish_part();
  _part = {static_cast<float>(bone), static_cast<float>(piece)};
  _out.transform = Mat4(1.0f);
}

void Tailor::finish_part() {
  for (; _done < _out.vertices().size(); ++_done) _out.vertices()[_done].uv = _part;
}

engine::Surface Tailor::take() {
  finish_part();
  _done = 0;
  return _out.take(nullptr);
}

void Tailor::paint(const Color& color, FigureStuff stuff) {
  _out.color = {color.r, color.g, color.b, static_cast<float>(stuff)};
}

void Tailor::ball(const Vec3& center, const Vec3& radii) {
  const float size = std::max({radii.x, radii.y, radii.z});
  const int segments = detailed ? (size > 0.2f ? 12 : size > 0.1f ? 8 : 6) : (size > 0.2f ? 7 : 4);
  _out.sphere(center, radii, segments, std::max(3, segments / 2 + 1));
}

void Tailor::rod(const Vec3& from, const Vec3& to, double radius_from, double radius_to) {
  _out.cylinder(from, to, radius_from, radius_to, detailed ? 8 : 5);
}

void Tailor::hoop(float y, float height, float radius_from, float radius_to, float depth, bool capped) {
  // depth flattens the round hoop from front to back. This replaces whatever transform was set and
  // ends with none, so a hoop after hold() would lose the hand's frame.
  _out.transform = glm::scale(Mat4(1.0f), Vec3(1.0f, 1.0f, depth));
  _out.cylinder({0, y, 0}, {0, y + height, 0}, radius_from, radius_to, detailed ? 14 : 8, capped);
  _out.transform = Mat4(1.0f);
}

void Tailor::rags(const Vec2& from, const Vec2& to, float depth, int tips) {
  constexpr float WHOLE = 0.55f;  // so far the cloth has held
  const auto at = [&](double tip, float share) {
    const double angle = engine::TAU * tip / tips;
    const Vec2 edge = glm::mix(from, to, share);
    return Vec3(edge.x * std::sin(angle), edge.y, depth * edge.x * std::cos(angle));
  };
  for (int i = 0; i < tips; ++i) {
    // Makes the tips uneven: i = 0 to 4 gives 0.8, 1.0, 1.2, 0.9 and 1.1. Above 1 a tip reaches
    // beyond `to`.
    const float longest = 0.8f + 0.1f * static_cast<float>(i * 2 % 5);
    const std::array<Vec3, 5> cut{at(i, 0.0f), at(i, WHOLE), at(i + 0.6, longest), at(i + 1, WHOLE), at(i + 1, 0.0f)};
    for (std::size_t k = 1; k + 1 < cut.size(); ++k) {  // seen from both sides
      _out.triangle(cut[0], cut[k], cut[k + 1]);
      _out.triangle(cut[0], cut[k + 1], cut[k]);
    }
  }
}

void Tailor::tentacle(const Arm& arm, const Color& paler) {
  const int rings = detailed ? 9 : 4, sides = detailed ? 6 : 4;
  // curls must not be parallel to toward, or the cross product is zero and gives no axis to bend
  // about.
  const Vec3 ahead = engine::normalized(arm.toward), axis = engine::normalized(glm::cross(ahead, arm.curls));
  const Vec4 pale(paler.r, paler.g, paler.b, _out.color.a);
  engine::Surface surface;
  Vec3 at = arm.from;
  for (int ring = 0; ring <= rings; ++ring) {
    const float share = static_cast<float>(ring) / static_cast<float>(rings);
    // The power 1.5 keeps the root fairly straight and curls the end more: of 180 degrees, about
    // 64 are done at half length.
    const auto turned = static_cast<float>(engine::radians(arm.degrees) * std::pow(share, 1.5));
    const Vec3 way = glm::angleAxis(turned, axis) * ahead, inside = glm::cross(axis, way);
    for (int side = 0; side <= sides; ++side) {
      const double angle = engine::TAU * side / sides;
      const Vec3 out = inside * static_cast<float>(std::cos(angle)) + axis * static_cast<float>(std::sin(angle));
      const float radius = arm.thick * (1.0f - 0.9f * share);
      surface.vertices.push_back({at + radius * out, out, {}, std::cos(angle) > 0.3 ? pale : _out.color});
      if (ring == rings || side == sides) continue;
      const auto here = static_cast<std::uint32_t>(ring * (sides + 1) + side);
      const std::uint32_t next = here + static_cast<std::uint32_t>(sides) + 1;
      surface.indices.insert(surface.indices.end(), {here, next, here + 1, here + 1, next, next + 1});
    }
    at += way * (arm.length / static_cast<float>(rings));
  }
  // The vertices bring their own colours, so white is set while they are added, and the paint is
  // put back for the shapes that follow.
  const Vec4 color = std::exchange(_out.color, Vec4(1.0f));
  _out.add(surface);
  _out.color = color;
}

void Tailor::legs(const Color& breeches, const Color& boots, const Color& tops) {
  for (const Bone leg : {Bone::LEG_L, Bone::LEG_R}) {
    on(leg);
    paint(breeches);
    ball({0, -0.12f, 0}, {0.15f, 0.22f, 0.16f});
    on(static_cast<Bone>(static_cast<int>(leg) + 1));
    paint(boots);
    rod({0, 0.04f, 0}, {0, -0.26f, 0}, 0.135, 0.105);
    ball({0, -0.235f, 0.06f}, {0.115f, 0.085f, 0.19f});
    paint(tops);
    rod({0, 0.05f, 0}, {0, -0.03f, 0}, 0.155, 0.15);
  }
}

void Tailor::shirt(const Color& stripes) {
  const std::array<float, 8> radii{0.29f, 0.325f, 0.345f, 0.355f, 0.35f, 0.33f, 0.28f, 0.17f};
  for (std::size_t i = 0; i + 1 < radii.size(); ++i) {
    i % 2 == 0 ? cloth() : paint(stripes);
    hoop(-0.04f + 0.09f * static_cast<float>(i), 0.09f, radii[i], radii[i + 1], 0.78f);
  }
}

void Tailor::hold(float pitch) {
  const Mat4 hand = glm::translate(Mat4(1.0f), Vec3(0.0f, -0.3f, 0.0f));
  // Moves to the middle of the hand and turns z, the way a weapon points, down along the forearm
  // when pitch is 0. A pitch of 44 turns by 46 instead of 90, which raises the point forward by
  // 44.
  _out.transform = glm::rotate(hand, static_cast<float>(engine::radians(90.0f - pitch)), Vec3(1, 0, 0));
}

}  // namespace kav
