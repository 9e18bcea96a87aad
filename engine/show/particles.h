// Many small things that are born, fly, change their size and colour, and go: sprites that turn to the camera, and
// small solid ones. The processor moves them.
//
// An emitter has room for a fixed number of particles and is described by plain data, an Emission. All that is drawn
// with the same mesh is a layer and one draw call, whoever sends it out; sprites are sorted from far to near across all
// emitters. Emitters are made once, before anything is shown: from then on nothing here allocates.
#pragma once

#include <deque>

#include "engine/fixed_list.h"
#include "engine/random.h"
#include "engine/show/scene.h"

namespace engine {

// A value over a life from 0 to 1, which eases in and out between its points.
class LifeCurve {
 public:
  struct Point {
    float at, value;
  };
  LifeCurve(std::initializer_list<Point> points) : _points(points) {}
  float at(float part) const;

 private:
  FixedList<Point, 5> _points;
};

// A colour over a life. It is given in sRGB, may be brighter than white, and blends as light.
class LifeRamp {
 public:
  struct Stop {
    float at;
    Color color;
  };
  LifeRamp(std::initializer_list<Stop> stops);
  Vec4 at(float part) const;

 private:
  struct Light {
    float at = 0.0f;
    Vec4 light{1.0f};
  };
  FixedList<Light, 5> _stops;
};

struct Span {
  float from = 0.0f, to = 0.0f;
  Span() = default;
  Span(double both) : Span(both, both) {}
  Span(double low, double high) : from(static_cast<float>(low)), to(static_cast<float>(high)) {}
};

// What an emitter sends out. Places and directions are in the emitter's frame, gravity too for local particles and in
// the world for others. Metres, seconds, degrees.
struct Emission {
  std::size_t layer = 0;
  float look = 0.0f;  // whatever the layer's program takes it for

  int amount = 1;
  double life = 1.0;
  double shorter = 0.0;        // up to this share of it is missing from a particle's life
  double explosiveness = 1.0;  // 1: all come at once; 0: one after the other over a life
  bool continuous = false;     // sends out anew what has lived, until it is stopped
  bool local = false;          // they move with the emitter, else they stay in the world

  Vec3 place{0.0f};
  enum class From { POINT, BALL, BOX, RING } from = From::POINT;
  Vec3 extent{0.0f};  // a ball's radius; a box's half sides; a ring's outer and inner radius and height
  Vec3 direction{0.0f, 0.0f, 1.0f};
  double spread = 0.0;  // half angle of the cone around it
  Span speed, outward;  // along the direction; away from the place
  Vec3 gravity{0.0f};
  Span damping;  // m/s that are lost each second
  LifeCurve damping_curve{{0.0f, 1.0f}};

  // What flies along its motion is stretched along it; what lies flat lies across the emitter's z axis. Solids tumble.
  enum class Facing { CAMERA, MOTION, FLAT } facing = Facing::CAMERA;
  Vec3 size{1.0f};      // of the mesh
  double raised = 0.0;  // share of its height that a sprite stands above its place
  Span scale{1.0};
  LifeCurve scale_curve{{0.0f, 1.0f}};
  Span angle, spin;
  Color color;  // multiplies the ramp's
  LifeRamp ramp{{0.0f, {}}};
  double nearer = 0.0;     // m by which it counts as nearer than it is
  bool makes_way = false;  // grows thin between the camera and what it looks at
};

class Particles;

class Emitter {
 public:
  // Changes hold for what is born from then on, colours for all. The layer and the amount stay as they were made.
  Emission emission;
  double share = 1.0;  // of the amount that is sent out
  bool shown = true;   // else it doesn't start

  void start();  // anew: what was there is gone
  void stop();   // what is there lives on
  // Where it is, to be kept for as long as the emitter lives. Its axes may be longer than 1, which enlarges what is
  // local to it.
  void ride(const Mat4& frame) { _frame = &frame; }

 private:
  friend Particles;
  struct Particle {
    Vec3 pos{0.0f}, velocity{0.0f};
    float age = 0.0f;    // below 0: still to come
    float life = -1.0f;  // below 0: none
    float scale = 1.0f, angle = 0.0f, spin = 0.0f, damping = 0.0f, random = 0.0f;
    bool born = false;
  };

  const Mat4* _frame = nullptr;
  std::vector<Particle> _particles;
  bool _sending = false, _busy = false;
};

class Particles {
 public:
  struct Layer {
    std::string name;
    MeshRef mesh;
    bool sprites = true;  // else solids
  };
  // A layer's program finds in `extra` a solid's colour and random number; a sprite's opacity, look, age from 0 to 1
  // and random number, and its colour in the transform's z column.
  Particles(Scene& scene, const std::vector<Layer>& layers, std::uint64_t seed);

  Emitter& make(const Emission& emission);
  void frame(double dt);

  // What hides this place from the camera grows thin. A radius of 0 turns it off.
  void keep_in_sight(const Vec3& place, double radius);

  std::size_t count() const;  // of what is to be seen

 private:
  using Particle = Emitter::Particle;
  using Instance = InstancesNode::Instance;
  struct Drawn {
    float nearness;
    std::uint32_t index;
  };
  struct LayerState {
    InstancesNode& node;
    bool sprites;
    std::size_t room = 0;             // for the particles of all emitters
    std::vector<Instance> instances;  // as they come
    std::vector<Drawn> order;
  };

  void move(Emitter& emitter, float dt);
  void bear(const Emitter& emitter, Particle& particle);
  void draw(const Emitter& emitter);
  Instance solid(const Emitter& emitter, const Particle& particle, float part, const Vec4& tint) const;
  Instance sprite(const Emitter& emitter, const Particle& particle, float part, const Vec4& tint) const;
  float in_sight(const Vec3& pos, float size) const;
  void sort(LayerState& layer);
  Vec3 start_place(const Emission& emission);
  Vec3 start_direction(const Emission& emission);

  Scene& _scene;
  Random _rng;
  std::vector<LayerState> _layers;
  std::deque<Emitter> _emitters;
  Vec3 _watched{0.0f};
  float _watched_radius = 0.0f;
  Vec3 _right{1.0f, 0.0f, 0.0f}, _up{0.0f, 1.0f, 0.0f};  // of the picture
};

}  // namespace engine
