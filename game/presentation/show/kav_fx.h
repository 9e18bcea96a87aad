// Smoke, fire, water, splinters and light: every effect of a match.
//
// A module that shows something makes a pool for each kind of effect when it is built, from a recipe of its own. When
// the thing happens it takes an effect from the pool, changes what is special about this one, and starts it:
//
//   if (FxEffect* burst = _pickup.take(pos)) {
//     burst->part(0).color = level_color(level);
//     burst->start();
//   }
//
// A recipe is written along its own z axis, which `take` turns to where the effect goes: up, or out of a barrel.
#pragma once

#include <optional>

#include "game/presentation/show/fx_governor.h"
#include "game/presentation/show/fx_looks.h"

namespace kav {

// Shines from a little along the effect's z axis on everything around, as long as it lasts.
struct FxGleam {
  engine::Color color;
  double energy = 0.0, reach = 0.0, seconds = 0.0;  // none: it doesn't
};

struct FxRecipe {
  std::vector<engine::Emission> parts;
  double radius = 8.0;    // m, for whether it can be seen
  bool any_view = false;  // lasts, so that it also starts behind the camera's back
  FxGleam gleam{};
};

class Fx;

class FxEffect {
 public:
  engine::Emission& part(std::size_t index) { return _parts[index].emitter->emission; }
  void show_part(std::size_t index, bool shown) { _parts[index].emitter->shown = shown; }
  // How much of a part's particles is sent out, from now on.
  void send(std::size_t index, double share);

  void start();
  void stop();  // what goes on by itself; what is there lives on

  const engine::Mat4& place() const { return _place; }
  void set_place(const engine::Mat4& place) { _place = place; }
  void set_scale(double scale);  // of what is local
  // Keeps its direction and its place on a frame that moves, at the lowest on the sea. When the time is over it stops.
  void follow(const engine::Mat4& frame, double seconds);

 private:
  friend class Fx;
  friend class FxPool;
  struct Part {
    engine::Emitter* emitter;
    double live_until = 0.0;
  };
  struct Following {
    const engine::Mat4* frame;
    engine::Vec3 at;
    double seconds;
  };
  void move(double dt);
  int live_parts() const;
  engine::Lamp lamp() const;  // of its gleam

  const Fx* _fx = nullptr;
  engine::Mat4 _place{1.0f};
  std::vector<Part> _parts;
  std::optional<Following> _following;
  FxGleam _gleam;
  double _started = -engine::INF;
  int _taken = -1;  // the frame
};

class Fx {
 public:
  Fx(engine::Scene& scene, const FxTextures& textures);

  void apply_quality(const FxQuality& quality);
  void frame(double dt);  // after everything that effects follow, and the camera

  // One that its maker keeps for himself. The recipe's numbers are the start; it may be changed at any time.
  FxEffect& make(const FxRecipe& recipe);

  // Lights what is around, in this frame, if few others are brighter where the camera is.
  void shine(const engine::Lamp& lamp);

  engine::Particles& particles() { return _particles; }
  FxGovernor& governor() { return _governor; }
  const FxQuality& quality() const { return _quality; }
  double time() const { return _time; }  // s
  int frames() const { return _frames; }

 private:
  void choose_lamps();

  engine::Scene& _scene;
  engine::Particles _particles;
  FxGovernor _governor;
  FxQuality _quality;
  std::deque<FxEffect> _effects;
  std::vector<engine::Lamp> _lamps;  // of this frame
  double _time = 0.0;
  int _frames = 0;
};

// Effects of one kind, lent in turn.
class FxPool {
 public:
  FxPool(Fx& fx, FxRecipe recipe, int effects);

  // As the recipe has it, at `pos` and turned `toward`; none when it can't be seen or there is too much already. The
  // oldest effect ends for it.
  FxEffect* take(const engine::Vec3& pos, const engine::Vec3& toward = {0.0f, 1.0f, 0.0f});
  void play(const engine::Vec3& pos, const engine::Vec3& toward = {0.0f, 1.0f, 0.0f});  // takes one and starts it

 private:
  Fx& _fx;
  FxRecipe _recipe;
  std::vector<FxEffect*> _effects;
  std::size_t _next = 0;
};

// The frame of an effect at a point of a ship that lies along it: across, aft, up.
inline engine::Mat4 lying_along(const engine::Mat4& ship, const engine::Vec3& at) {
  return {ship[0], -ship[2], ship[1], ship * engine::Vec4(at, 1.0f)};
}

}  // namespace kav
