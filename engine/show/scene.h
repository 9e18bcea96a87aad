// All that a renderer needs to draw one view of the world.
#pragma once

#include "engine/fixed_list.h"
#include "engine/show/node.h"

namespace engine {

// A camera looks along −z of its own frame.
struct CameraView {
  Vec3 pos{0.0f};
  Vec3 forward{0.0f, 0.0f, -1.0f};
  Vec3 up{0.0f, 1.0f, 0.0f};
  double fov_deg = 60.0;  // vertical
  double near = 0.3, far = 9000.0;
  Vec2 shift{0.0f};  // moves the eye sideways and up, in metres, without turning it
};

struct Sun {
  Vec3 toward{0.0f, 1.0f, 0.0f};  // from the world to the light
  Color color;
  double energy = 1.0;
  enum class Shadows { OFF, ONE, TWO } shadows = Shadows::OFF;
  double shadow_distance = 180.0, first_split = 0.18, shadow_opacity = 0.85;
  bool blend_splits = true;
  int shadow_size = 2048;  // texels of each map; 0 is the renderer's own choice
};

// A second light without shadows.
struct Flash {
  Vec3 toward{0.0f, 1.0f, 0.0f};
  Color color;
  double energy = 0.0;
};

// A small light without shadows, such as a fire. It lights what is nearer than its reach.
struct Lamp {
  Vec3 pos{0.0f};
  double reach = 10.0;  // m
  Color color;
  double energy = 1.0;
};

// Amount = density · clamp((d − begin) / (end − begin), 0, 1) ^ curve.
struct Fog {
  double begin = 350.0, end = 15000.0, density = 0.0, curve = 1.0;
  Color color;
  double aerial = 0.0;      // share of the sky's colour in it
  double sky_affect = 0.0;  // how much of it lies over the sky, near the horizon
  double sun_scatter = 0.0;
};

struct Finish {
  double exposure = 1.0, white = 6.0, saturation = 1.0, contrast = 1.0;
  bool glow = false;
  double glow_threshold = 1.05, glow_intensity = 0.32, glow_strength = 0.95;
  std::array<double, 5> glow_levels{0.0, 0.6, 0.8, 0.4, 0.15};
};

enum class Edges { PLAIN, FILTERED, MULTISAMPLED };

struct Scene {
  Node3 root{"World"};
  CameraView camera;
  Sun sun;
  Flash flash;
  FixedList<Lamp, 4> lamps;
  Fog fog;
  Finish finish;
  // The sky's program; its light is taken anew whenever the revision changes.
  MaterialRef sky;
  int sky_revision = 0;
  double sky_energy = 1.0, ambient_energy = 1.0;
  double render_scale = 1.0;
  Edges edges = Edges::PLAIN;
  double time = 0.0;  // view seconds, for programs
  Params shared;      // values that every program may read, such as the waves
};

}  // namespace engine
