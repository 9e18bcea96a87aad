// Cuts the shapes of which figures are made, and marks what belongs to which part of the body.
#pragma once

#include "game/appearance/show/figure_mesh.h"
#include "game/appearance/show/figure_pose.h"

namespace kav {

class Tailor {
 public:
  Tailor(bool is_detailed, const SkinColors& its_dyes) : detailed(is_detailed), dyes(its_dyes) {}

  const bool detailed;    // else it is for those who are small in the picture
  const SkinColors dyes;  // of the look

  // What follows belongs to this part of the body.
  void on(Bone bone, Piece piece = Piece::BODY);
  void paint(const engine::Color& color, FigureStuff stuff = FigureStuff::PLAIN);
  void cloth(float shade = 1.0f) { paint({shade, shade, shade}, FigureStuff::CLOTH); }
  void skin(float shade = 1.0f) { paint({shade, shade, shade}, FigureStuff::SKIN); }

  void ball(const engine::Vec3& center, const engine::Vec3& radii);
  void rod(const engine::Vec3& from, const engine::Vec3& to, double radius_from, double radius_to);
  // A ring of a body that is wider than it is deep.
  void hoop(float y, float height, float radius_from, float radius_to, float depth, bool capped = false);
  // A round edge in rags, from a radius and height to another.
  void rags(const engine::Vec2& from, const engine::Vec2& to, float depth, int tips);
  // Thinner and thinner, it sets out `toward` and turns by so many degrees to where it `curls`; that side is paler.
  struct Arm {
    engine::Vec3 from{0.0f}, toward{0.0f}, curls{0.0f};
    float length = 0.5f, degrees = 90.0f, thick = 0.08f;
  };
  void tentacle(const Arm& arm, const engine::Color& paler);

  void legs(const engine::Color& breeches, const engine::Color& boots, const engine::Color& tops);
  void shirt(const engine::Color& stripes);

  // Shapes along +z from the right hand, `pitch` degrees up from the line of the forearm, until the next part.
  void hold(float pitch);
  engine::MeshBuilder& shapes() { return _out; }

  engine::Surface take();

 private:
  void finish_part();

  engine::MeshBuilder _out;
  engine::Vec2 _part{0.0f};
  std::size_t _done = 0;
};

}  // namespace kav
