// The storm as players see it: a wall of cloud around the safe circle, rain that hangs before it, and lightning
// that strikes where the camera looks.
//
// It follows the storm's circle and takes chance from a generator of its own, so nothing of the match depends on it.
#pragma once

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

  engine::Signal<const engine::Vec3&> lightning;  // where it strikes the sea

 private:
  struct Bolt {
    engine::MeshNode* node;
    double left = 0.0;  // s
  };
  void place_wall(bool stands);
  void strike();
  engine::Vec2 choose_foot();

  engine::Scene& _scene;
  const Storm& _storm;
  Env& _env;
  engine::Random _rng;

  int _segments = 0;
  engine::MeshNode &_wall, &_curtain;
  std::array<Bolt, 5> _bolts;
  double _until_strike = 2.0;  // s
  double _flash = 0.0;
  double _size = 1.0;  // share of a full storm's
};

}  // namespace kav
