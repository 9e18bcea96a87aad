#include "game/presentation/show/kav_fx.h"

#include "game/rules/kav_config.h"

namespace kav {
namespace {

using engine::Emission;
using engine::Mat4;
using engine::Vec3;
using engine::Vec4;

constexpr int FEW = 6;  // no quality setting thins out fewer particles

// How long an emitter counts as under way: until the last of its particles are as good as gone.
double seconds_live(const Emission& emission) {
  constexpr double LIVES = 2.2, TAIL_S = 0.1;
  return emission.life * (LIVES - (emission.continuous ? 1.0 : emission.explosiveness)) + TAIL_S;
}

// At `pos`, with z `toward`, and x level unless that is up or down.
Mat4 turned(const Vec3& pos, const Vec3& toward) {
  const Vec3 z = engine::normalized(toward);
  const Vec3 x = engine::normalized(glm::cross(std::abs(z.y) < 0.98f ? Vec3(0, 1, 0) : Vec3(1, 0, 0), z));
  return Mat4(Vec4(x, 0.0f), Vec4(glm::cross(z, x), 0.0f), Vec4(z, 0.0f), Vec4(pos, 1.0f));
}

}  // namespace

// --- one effect -------------------------------------------------------------------------------------------

void FxEffect::send(std::size_t index, double share) {
  engine::Emitter& emitter = *_parts[index].emitter;
  emitter.share = share * (emitter.emission.amount < FEW ? 1.0 : _fx->quality().particles);
}

void FxEffect::start() {
  _started = _fx->time();
  for (Part& part : _parts) {
    engine::Emitter& emitter = *part.emitter;
    emitter.start();
    part.live_until = emitter.shown ? _fx->time() + seconds_live(emitter.emission) : 0.0;
  }
}

void FxEffect::stop() {
  for (const Part& part : _parts) {
    if (part.emitter->emission.continuous) part.emitter->stop();
  }
}

void FxEffect::set_scale(double scale) {
  for (int axis = 0; axis < 3; ++axis)
    _place[axis] = Vec4(engine::normalized(Vec3(_place[axis])) * static_cast<float>(scale), 0.0f);
}

void FxEffect::follow(const Mat4& frame, double seconds) {
  _following = {&frame, Vec3(glm::inverse(frame) * _place[3]), seconds};
  for (Part& part : _parts) {
    if (part.emitter->emission.continuous) part.live_until += seconds;
  }
}

void FxEffect::move(double dt) {
  if (!_following) return;
  _following->seconds -= dt;
  if (_following->seconds <= 0.0) {
    _following.reset();
    return stop();
  }
  _place[3] = *_following->frame * Vec4(_following->at, 1.0f);
  _place[3].y = std::max(0.0f, _place[3].y);
}

int FxEffect::live_parts() const {
  return static_cast<int>(std::ranges::count_if(_parts, [&](const Part& p) { return p.live_until > _fx->time(); }));
}

engine::Lamp FxEffect::lamp() const {
  const double left = 1.0 - (_fx->time() - _started) / _gleam.seconds;
  return {Vec3(_place[3] + 1.5f * _place[2]), _gleam.reach, _gleam.color, left > 0.0 ? left * _gleam.energy : 0.0};
}

// --- all of them ------------------------------------------------------------------------------------------

Fx::Fx(engine::Scene& scene, const FxTextures& textures)
    : _scene(scene), _particles(scene, fx_layers(textures), MODULE_SEEDS.fx) {}

void Fx::apply_quality(const FxQuality& quality) {
  _quality = quality;
  _governor.apply_quality(quality);
}

FxEffect& Fx::make(const FxRecipe& recipe) {
  FxEffect& effect = _effects.emplace_back();
  effect._fx = this;
  effect._gleam = recipe.gleam;
  _lamps.reserve(2 * _effects.size());
  for (const Emission& emission : recipe.parts) {
    engine::Emitter& emitter = _particles.make(emission);
    emitter.ride(effect._place);
    effect._parts.push_back({&emitter});
  }
  return effect;
}

void Fx::frame(double dt) {
  _time += dt;
  ++_frames;
  int live = 0;
  for (FxEffect& effect : _effects) {
    effect.move(dt);
    live += effect.live_parts();
    if (effect._gleam.energy > 0.0) shine(effect.lamp());
  }
  _governor.begin_frame(_scene.camera, live);
  _particles.frame(dt);
  choose_lamps();
}

void Fx::shine(const engine::Lamp& lamp) {
  if (lamp.energy > 0.0) _lamps.push_back(lamp);
}

void Fx::choose_lamps() {
  const auto dimness = [&](const engine::Lamp& lamp) {
    return glm::distance(lamp.pos, _scene.camera.pos) / (lamp.energy * lamp.reach);
  };
  const auto chosen = std::min(_lamps.size(), _scene.lamps.room());
  std::ranges::partial_sort(_lamps, _lamps.begin() + static_cast<std::ptrdiff_t>(chosen), {}, dimness);
  _scene.lamps.clear();
  for (std::size_t i = 0; i < chosen; ++i) _scene.lamps.push_back(_lamps[i]);
  _lamps.clear();
}

// --- pools ------------------------------------------------------------------------------------------------

FxPool::FxPool(Fx& fx, FxRecipe recipe, int effects) : _fx(fx), _recipe(std::move(recipe)) {
  for (int i = 0; i < effects; ++i) _effects.push_back(&fx.make(_recipe));
}

FxEffect* FxPool::take(const Vec3& pos, const Vec3& toward) {
  FxEffect& effect = *_effects[_next];
  const FxGovernor::Request request{.pos = pos,
                                    .radius = _recipe.radius,
                                    .any_view = _recipe.any_view,
                                    .emitters = static_cast<int>(_recipe.parts.size()),
                                    .live_emitters = effect.live_parts(),
                                    .just_started = effect._taken == _fx.frames()};
  if (_fx.governor().ask(request) != FxGovernor::Answer::YES) return nullptr;

  _next = (_next + 1) % _effects.size();
  effect._taken = _fx.frames();
  effect._following.reset();
  effect._place = turned(pos, toward);
  for (std::size_t i = 0; i < _recipe.parts.size(); ++i) {
    engine::Emitter& emitter = *effect._parts[i].emitter;
    emitter.emission = _recipe.parts[i];
    emitter.shown = true;
    effect.send(i, 1.0);
  }
  return &effect;
}

void FxPool::play(const Vec3& pos, const Vec3& toward) {
  if (FxEffect* const effect = take(pos, toward)) effect->start();
}

}  // namespace kav
