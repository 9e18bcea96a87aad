// The sea of a match as it is seen. Its swell is a sum of five waves that the processor and the graphics card
// compute alike, so whatever is placed at height_at() lies on the drawn water.
//
// Only for the eye: the rules know a flat sea at height 0. All times are those of frame(), which stands in a pause.
#pragma once

#include "engine/show/scene.h"
#include "game/presentation/show/sea_textures.h"
#include "game/presentation/show/wakes.h"
#include "game/world/island.h"

namespace kav {

// What the quality setting says about the sea.
struct OceanQuality {
  int segments = 192;           // of the water's grid, which lies in rings around the camera
  double ring_mul = 1.0;        // how much faster the rings widen
  int wake_capacity = 3072;     // marks
  double wake_draw_r = 1000.0;  // m from the camera
};

class Ocean {
 public:
  // Puts the water into the scene, and the waves among the values that all its programs share.
  Ocean(engine::Scene& scene, const SeaTextures& textures, const OceanQuality& quality = {});

  void apply_quality(const OceanQuality& quality);
  // Beyond the safe circle the waves are higher.
  void set_storm(const engine::Vec2& center, double radius);
  void set_islands(std::span<const IslandInfo> islands, double map_radius);

  void frame(double dt, const engine::Vec3& camera);

  // --- the waves now; cheap enough for everything afloat, several times a frame
  double height_at(double x, double z) const;
  engine::Vec3 normal_at(double x, double z) const;
  double storm_wave_factor(double x, double z) const;  // 0 in the safe circle, 1 well outside

  const engine::Mesh& grid() const { return *_water.mesh; }
  Wakes& wakes() { return _wakes; }

 private:
  struct Wave {
    engine::Vec2 direction;
    double k, amplitude, omega, phase, sharpness, mean;  // k and omega in radians a metre and a second
    double phase_now;                                    // at the origin

    float angle_at(double x, double z) const {
      return static_cast<float>((direction.x * x + direction.y * z) * k + phase_now);
    }
  };
  static std::array<Wave, 5> make_waves();
  double storm_swell(double x, double z) const;
  void share_waves();

  engine::Scene& _scene;
  engine::MeshNode& _water;
  Wakes _wakes;
  OceanQuality _quality{.segments = 0};  // for which nothing was built yet

  std::array<Wave, 5> _waves = make_waves();
  double _time = 0.0;
  engine::Vec2 _storm_center{0.0f};
  double _storm_radius = 1000000.0;  // no storm
};

}  // namespace kav
