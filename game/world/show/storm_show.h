// The storm as players see it: a wall of cloud around the safe circle, rain that hangs before it, and lightning
// that strikes where the camera looks.
//
// It follows the storm's circle and takes chance from a generator of its own, so nothing of the match depends on it.
#pragma once

#include "engine/show/glide.h"
#include "game/presentation/show/kav_env.h"
#include "game/world/kav_storm.h"

namespace kav {

class StormShow {
 public:
  static constexpr int MOST_SEGMENTS = 256;  // around the wall

  // The sky answers lightning near the camera.
  StormShow(engine::Scene& scene, const Storm& storm, const AirTextures& textures, Env& env, engine::Random rng);

  void set_segments(int segments);
  void frame(double dt);
  void strike_now();

  // The safe circle as it is drawn, which closes evenly.
  const engine::Vec2& center() const { return _center; }
  double radius() const { return _radius; }

  engine::Signal<const engine::Vec3&> lightning;  // where it strikes the sea

 private:
  void place_wall(bool stands);
  bool strike();  // false: the last lightning hasn't faded yet
  void light_up();
  engine::Vec2 choose_foot();

  engine::Scene& _scene;
  const Storm& _storm;
  Env& _env;
  engine::Random _rng;

  engine::Vec2 _center{0.0f};
  double _radius = 0.0;
  std::array<engine::Glide, 3> _glides;  // of both
  int _segments = 0;
  engine::MeshNode &_wall, &_curtain;
  std::array<engine::MeshNode*, 5> _bolts;
  engine::MeshNode* _bolt = nullptr;  // that the last lightning was; none: it has faded, or was the sky's own
  double _until_strike = 2.0;         // s
  double _size = 1.0;                 // share of a full storm's
};

}  // namespace kav
