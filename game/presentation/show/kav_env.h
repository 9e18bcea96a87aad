// The air of a match: sky, sun, haze, and what the storm makes of them, with its rain and lightning.
//
// Each frame it sets the scene's lights, fog and finish, between a summer's day and the full storm. It reads the
// scene's camera, so it runs after whoever moves that. The sky and the rain move with the scene's time.
#pragma once

#include "engine/random.h"
#include "engine/show/scene.h"
#include "engine/signal.h"
#include "game/presentation/show/air_textures.h"

namespace kav {

// What the quality setting says about the air.
struct EnvQuality {
  engine::Sun::Shadows shadows = engine::Sun::Shadows::TWO;
  double shadow_distance = 350.0;  // m
  enum class Glow { OFF, MID, FULL } glow = Glow::FULL;
  double camera_far = 16500.0;  // m
  double particles = 1.0;       // share of the rain, 0.05 to 1
};

class Env {
 public:
  Env(engine::Scene& scene, const AirTextures& textures, const EnvQuality& quality = {});

  void apply_quality(const EnvQuality& quality);

  // The ship that the camera follows: the fog leaves it in sight, and shadows reach it.
  struct Followed {
    engine::Vec3 pos{0.0f};
    double hull_length = 18.0;
  };
  double mist = 0.0;  // of a launch, 0 to 1
  // `storm` is the storm's factor at the camera, 0 to 1.
  void frame(double dt, double storm, const std::optional<Followed>& followed);

  // All lightning of a match, whoever makes it strike, is this one: light that fills the view more than three times a
  // second can cause seizures. False: the last has yet to fade. Of strength 0 it lights no sky, being too far away.
  bool flash_lightning(double strength = 1.0);
  double lightning() const;                  // how bright it still is, 1 to 0
  engine::Signal<double> lightning_flashed;  // its strength

 private:
  void strike(double dt, double storm);
  void reach_with_shadows(double distance);
  void set_lights(double storm, double flash);
  void set_fog(double storm, double flash, double focus);
  void set_sky(double storm);

  engine::Scene& _scene;
  EnvQuality _quality;
  engine::MaterialRef _sky;
  int _sky_step = -1;  // for which the sky's light was last taken
  engine::InstancesNode& _rain;

  engine::Random _rng;
  double _until_strike;                           // s
  double _flash = 0.0, _flash_age = engine::INF;  // strength; s
};

}  // namespace kav
