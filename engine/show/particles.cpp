#include "engine/show/particles.h"

#include <glm/gtc/matrix_transform.hpp>

namespace engine {
namespace {

constexpr float NEAREST_M = 1.5f, CLEAR_M = 7.0f;  // sprites closer to the camera fade, or they would fill the view
constexpr float LEAST_SEEN = 0.25f;                // of what hides what the camera looks at

// The points around `part`, and how far it is from the first to the second.
template <class List>
std::pair<std::size_t, float> find_part(const List& points, float part) {
  std::size_t next = 0;
  while (next < points.size() && points[next].at <= part) ++next;
  if (next == 0 || next == points.size()) return {next == 0 ? 0 : next - 1, 0.0f};
  const float from = points[next - 1].at, to = points[next].at;
  return {next - 1, (part - from) / (to - from)};
}

float pick(Random& rng, const Span& span) { return static_cast<float>(rng.real(span.from, span.to)); }

// Whether the particle of this number is sent out when only a share of all is; those that are lie evenly among them.
bool is_sent(std::size_t number, double share) {
  const auto sent_before = [share](std::size_t count) { return std::floor(static_cast<double>(count) * share + 1e-9); };
  return sent_before(number + 1) > sent_before(number);
}

}  // namespace

float LifeCurve::at(float part) const {
  const auto [point, t] = find_part(_points, part);
  const float here = _points[point].value;
  return t == 0.0f ? here : glm::mix(here, _points[point + 1].value, t * t * (3.0f - 2.0f * t));
}

LifeRamp::LifeRamp(std::initializer_list<Stop> stops) {
  for (const Stop& stop : stops) _stops.push_back({stop.at, linear(stop.color)});
}

Vec4 LifeRamp::at(float part) const {
  const auto [stop, t] = find_part(_stops, part);
  return t == 0.0f ? _stops[stop].light : glm::mix(_stops[stop].light, _stops[stop + 1].light, t);
}

// --- emitters ---------------------------------------------------------------------------------------------

void Emitter::start() {
  const double delay = (1.0 - emission.explosiveness) * emission.life / emission.amount;
  for (std::size_t i = 0; i < _particles.size(); ++i) {
    _particles[i] = {.age = static_cast<float>(-delay * static_cast<double>(i)), .life = shown ? 0.0f : -1.0f};
  }
  _sending = _busy = shown;
}

void Emitter::stop() {
  _sending = false;
  for (Particle& particle : _particles) {
    if (!particle.born) particle.life = -1.0f;
  }
}

// --- all of them ------------------------------------------------------------------------------------------

Particles::Particles(Scene& scene, const std::vector<Layer>& layers, std::uint64_t seed) : _scene(scene), _rng(seed) {
  for (const Layer& layer : layers) {
    _layers.push_back({scene.root.make<InstancesNode>(layer.name, layer.mesh), layer.sprites});
  }
}

Emitter& Particles::make(const Emission& emission) {
  Emitter& emitter = _emitters.emplace_back();
  emitter.emission = emission;
  emitter._particles.resize(static_cast<std::size_t>(emission.amount));
  _layers[emission.layer].room += emitter._particles.size();
  return emitter;
}

std::size_t Particles::count() const {
  std::size_t sum = 0;
  for (const LayerState& layer : _layers) sum += layer.node.instances.size();
  return sum;
}

void Particles::keep_in_sight(const Vec3& place, double radius) {
  _watched = place;
  _watched_radius = static_cast<float>(radius);
}

void Particles::frame(double dt) {
  _right = normalized(glm::cross(_scene.camera.forward, _scene.camera.up));
  _up = glm::cross(_right, normalized(_scene.camera.forward));
  for (LayerState& layer : _layers) {
    layer.instances.clear();
    layer.order.clear();
    layer.instances.reserve(layer.room);
    layer.node.instances.reserve(layer.room);
    layer.order.reserve(layer.room);
  }
  for (Emitter& emitter : _emitters) {
    if (!emitter._busy) continue;
    move(emitter, static_cast<float>(dt));
    draw(emitter);
  }
  for (LayerState& layer : _layers) sort(layer);
}

void Particles::move(Emitter& emitter, float dt) {
  const Emission& emission = emitter.emission;
  const bool renewing = emission.continuous && emitter._sending;
  const float cycle = static_cast<float>(emission.life);
  emitter._busy = false;
  for (std::size_t i = 0; i < emitter._particles.size(); ++i) {
    Particle& particle = emitter._particles[i];
    if (particle.life < 0.0f) continue;
    emitter._busy = true;
    float passed = dt;
    particle.age += dt;
    if (renewing && particle.born && particle.age >= cycle) {
      particle.age = std::fmod(particle.age, cycle);
      particle.born = false;
    }
    if (!particle.born) {
      if (particle.age < 0.0f) continue;
      bear(emitter, particle);
      if (!is_sent(i, emitter.share)) particle.life = 0.0f;
      passed = particle.age;
    }
    if (particle.age >= particle.life) {
      if (!renewing) particle.life = -1.0f;
      continue;
    }
    const float speed = glm::length(particle.velocity);
    const float lost = particle.damping * emission.damping_curve.at(particle.age / particle.life) * passed;
    if (speed > 0.0f) particle.velocity *= std::max(0.0f, 1.0f - lost / speed);
    particle.velocity += emission.gravity * passed;
    particle.pos += particle.velocity * passed;
    particle.angle += particle.spin * passed;
  }
}

Vec3 Particles::start_place(const Emission& emission) {
  const auto within = [this](float half) { return _rng.real(-half, half); };
  const Vec3& extent = emission.extent;
  switch (emission.from) {
    case Emission::From::POINT:
      return Vec3(0.0f);
    case Emission::From::BOX:
      return Vec3{within(extent.x), within(extent.y), within(extent.z)};
    case Emission::From::BALL: {
      const Vec3 way{within(1.0f), within(1.0f), within(1.0f)};
      return normalized(way) * static_cast<float>(extent.x * std::cbrt(_rng.unit()));
    }
    case Emission::From::RING:
      break;
  }
  const double angle = _rng.real(0.0, TAU), radius = _rng.real(extent.y, extent.x);
  return {radius * std::cos(angle), radius * std::sin(angle), within(0.5f * extent.z)};
}

Vec3 Particles::start_direction(const Emission& emission) {
  if (emission.spread == 0.0) return emission.direction;
  const Vec3& z = emission.direction;
  const Vec3 x = normalized(glm::cross(std::abs(z.y) < 0.9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0), z)), y = glm::cross(z, x);
  // Evenly over the cone's cap.
  const double around = _rng.real(0.0, TAU), ahead = _rng.real(std::cos(radians(emission.spread)), 1.0);
  const double aside = std::sqrt(1.0 - ahead * ahead);
  return z * static_cast<float>(ahead) + x * static_cast<float>(aside * std::cos(around)) +
         y * static_cast<float>(aside * std::sin(around));
}

void Particles::bear(const Emitter& emitter, Particle& particle) {
  const Emission& emission = emitter.emission;
  const Vec3 off = start_place(emission), direction = start_direction(emission);
  const float speed = pick(_rng, emission.speed), outward = pick(_rng, emission.outward);
  const Vec3 velocity = direction * speed + normalized(off) * outward;
  const bool local = emission.local;
  const Mat4& frame = *emitter._frame;
  particle.pos = local ? emission.place + off : Vec3(frame * Vec4(emission.place + off, 1.0f));
  particle.velocity = local ? velocity : Vec3(frame * Vec4(velocity, 0.0f));
  particle.life = static_cast<float>(emission.life * (1.0 - emission.shorter * _rng.unit()));
  particle.scale = pick(_rng, emission.scale);
  particle.angle = static_cast<float>(radians(pick(_rng, emission.angle)));
  particle.spin = static_cast<float>(radians(pick(_rng, emission.spin)));
  particle.damping = pick(_rng, emission.damping);
  particle.random = static_cast<float>(_rng.unit());
  particle.born = true;
}

// --- drawing ----------------------------------------------------------------------------------------------

void Particles::draw(const Emitter& emitter) {
  const Vec4 tint = linear(emitter.emission.color);
  LayerState& layer = _layers[emitter.emission.layer];
  const Vec3 eye = _scene.camera.pos, ahead = _scene.camera.forward;
  for (const Particle& particle : emitter._particles) {
    const float part = particle.age / particle.life;
    if (!particle.born || particle.life <= 0.0f || part >= 1.0f) continue;
    const Instance instance =
        layer.sprites ? sprite(emitter, particle, part, tint) : solid(emitter, particle, part, tint);
    if (layer.sprites && instance.extra.x <= 0.0f) continue;
    const float nearness =
        static_cast<float>(emitter.emission.nearer) - glm::dot(Vec3(instance.transform[3]) - eye, ahead);
    layer.order.push_back({nearness, static_cast<std::uint32_t>(layer.instances.size())});
    layer.instances.push_back(instance);
  }
}

void Particles::sort(LayerState& layer) {
  if (layer.sprites) std::ranges::sort(layer.order, {}, &Drawn::nearness);
  layer.node.instances.clear();
  for (const Drawn& drawn : layer.order) layer.node.instances.push_back(layer.instances[drawn.index]);
}

Particles::Instance Particles::solid(const Emitter& emitter, const Particle& particle, float part,
                                     const Vec4& tint) const {
  const Emission& emission = emitter.emission;
  const Vec3 axis = normalized(Vec3(std::sin(40.0f * particle.random), std::cos(70.0f * particle.random), 0.4f));
  const Vec3 size = emission.size * (particle.scale * emission.scale_curve.at(part));
  Mat4 place = glm::translate(Mat4(1.0f), particle.pos);
  if (emission.local) place = *emitter._frame * place;
  const Vec4 color = emission.ramp.at(part) * tint;
  return {glm::scale(glm::rotate(place, particle.angle, axis), size), Vec4(Vec3(color), particle.random)};
}

Particles::Instance Particles::sprite(const Emitter& emitter, const Particle& particle, float part,
                                      const Vec4& tint) const {
  const Emission& emission = emitter.emission;
  const Mat4& frame = *emitter._frame;
  float scale = particle.scale * emission.scale_curve.at(part);
  Vec3 pos = particle.pos, velocity = particle.velocity;
  if (emission.local) {
    pos = Vec3(frame * Vec4(pos, 1.0f));
    velocity = Vec3(frame * Vec4(velocity, 0.0f));
    scale *= glm::length(Vec3(frame[0]));
  }

  Vec3 right = _right, up = _up;
  if (emission.facing == Emission::Facing::MOTION) {
    up = normalized(velocity);
    right = normalized(glm::cross(up, pos - _scene.camera.pos));
  } else {
    if (emission.facing == Emission::Facing::FLAT) {
      right = normalized(Vec3(frame[0]));
      up = normalized(Vec3(frame[1]));
    }
    const float cos = std::cos(particle.angle), sin = std::sin(particle.angle);
    const Vec3 turned = right * cos + up * sin;
    up = up * cos - right * sin;
    right = turned;
  }
  right *= emission.size.x * scale;
  up *= emission.size.y * scale;
  pos += up * static_cast<float>(emission.raised);

  Vec4 color = emission.ramp.at(part) * tint;
  if (emission.facing != Emission::Facing::FLAT) {
    const float away = glm::distance(pos, _scene.camera.pos);
    color.a *= glm::smoothstep(NEAREST_M, CLEAR_M, away);
  }
  if (emission.makes_way) color.a *= in_sight(pos, glm::length(up));
  return {Mat4(Vec4(right, 0.0f), Vec4(up, 0.0f), Vec4(Vec3(color), 0.0f), Vec4(pos, 1.0f)),
          Vec4(color.a, emission.look, part, particle.random)};
}

// 1 for what doesn't stand between the camera and what it looks at.
float Particles::in_sight(const Vec3& pos, float size) const {
  if (_watched_radius == 0.0f) return 1.0f;
  const Vec3 eye = _scene.camera.pos, sight = _watched - eye, off = pos - eye;
  const float along = glm::dot(off, sight) / std::max(glm::dot(sight, sight), 1.0f);
  if (along <= 0.0f || along >= 1.0f) return 1.0f;
  const float aside = glm::distance(off, sight * along);
  const float reach = _watched_radius * along + 0.5f * size;
  return glm::mix(LEAST_SEEN, 1.0f, glm::smoothstep(0.4f * reach, reach, aside));
}

}  // namespace engine
