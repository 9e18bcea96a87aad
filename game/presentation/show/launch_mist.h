// The mist in which a server's match begins. It hides a sea that has just been built, and lifts layer by layer.
#pragma once

#include "engine/show/scene.h"
#include "game/presentation/show/air_textures.h"

namespace kav {

class LaunchMist {
 public:
  LaunchMist(engine::Scene& scene, const AirTextures& textures);

  void rise() { _age = 0.0; }
  void frame(double dt, const engine::Vec3& around);
  double strength() const;  // 0 to 1; the air's fog follows it

 private:
  std::array<engine::MeshNode*, 3> _layers;  // the lowest first
  double _age = engine::INF;                 // s
};

}  // namespace kav
