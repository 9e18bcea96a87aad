#include "game/presentation/show/kav_ocean.h"

#include "game/presentation/show/shore_map.h"

namespace kav {

using engine::TAU;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

namespace {

struct WaveRow {
  double direction_deg, length_m, amplitude_m, sharpness;
};
constexpr std::array<WaveRow, 5> WAVES{{
    {18.0, 44.0, 0.3, 1.5},
    {-38.0, 27.0, 0.2, 1.7},
    {72.0, 16.5, 0.12, 1.9},
    {-84.0, 10.5, 0.07, 2.0},
    {146.0, 6.8, 0.04, 2.0},
}};
constexpr double GRAVITY = 9.81;
constexpr double WAVE_SPEED = 0.85;  // of what real waves of that length have

constexpr double STORM_AMP = 2.8;  // times as high outside the safe circle
constexpr double STORM_BAND_IN_M = 40.0, STORM_BAND_OUT_M = 140.0;

constexpr double GRID_R_M = 16000.0;
constexpr double FIRST_RING_M = 0.8;   // wide
constexpr double RING_GROWTH = 0.035;  // of its width, for each metre from the middle

// The deepest trough is a little above 0, so that its power has a slope.
float profile(float angle) { return engine::clamp(0.5f + 0.5f * std::sin(angle), 0.0001f, 1.0f); }

// Of a wave's profile: subtracted, so that waves lie as much below the sea's level as above.
double mean_profile(double sharpness) {
  constexpr int STEPS = 512;
  double sum = 0.0;
  for (int i = 0; i < STEPS; ++i) {
    sum += std::pow(profile(static_cast<float>(TAU * (i + 0.5) / STEPS)), sharpness);
  }
  return sum / STEPS;
}

std::vector<float> ring_radii(double growth) {
  std::vector<float> radii;
  for (double r = 0.0; r < GRID_R_M;) {
    r = std::min(r + FIRST_RING_M + growth * r, GRID_R_M);
    radii.push_back(static_cast<float>(r));
  }
  return radii;
}

// One vertex in the middle, then ring after ring.
engine::MeshRef make_grid(std::uint32_t segments, double growth) {
  const std::vector<float> radii = ring_radii(growth);
  engine::Surface surface;
  surface.vertices.reserve(1 + radii.size() * segments);
  surface.vertices.emplace_back();
  for (const float r : radii) {
    for (std::uint32_t i = 0; i < segments; ++i) {
      const double angle = TAU * i / segments;
      surface.vertices.push_back({.pos = engine::on_sea(Vec2(std::cos(angle), std::sin(angle)) * r)});
    }
  }

  auto& indices = surface.indices;
  indices.reserve(3 * segments * (2 * radii.size() - 1));
  for (std::uint32_t i = 0; i < segments; ++i) indices.insert(indices.end(), {0, 1 + i, 1 + (i + 1) % segments});
  for (std::uint32_t ring = 1; ring < radii.size(); ++ring) {
    const std::uint32_t outer = 1 + ring * segments, inner = outer - segments;
    for (std::uint32_t i = 0; i < segments; ++i) {
      const std::uint32_t next = (i + 1) % segments;
      indices.insert(indices.end(), {inner + i, outer + i, inner + next, inner + next, outer + i, outer + next});
    }
  }
  const engine::Bounds never_culled{Vec3(0.0f), -1.0f};
  return std::make_shared<engine::Mesh>(std::vector{std::move(surface)}, never_culled);
}

engine::MaterialRef make_material(const SeaTextures& textures) {
  auto material = std::make_shared<engine::Material>("kav_ocean");
  material->priority = 1;  // after all that it shows through the water
  material->params.set("normal_a", textures.normal_a);
  material->params.set("normal_b", textures.normal_b);
  double total_amp = 0.0;
  for (const WaveRow& wave : WAVES) total_amp += wave.amplitude_m;
  material->params.set("total_amp", total_amp);
  material->params.set("shore_range", SHORE_RANGE_M);
  material->params.set("grid_r", GRID_R_M);
  material->params.set("first_ring", FIRST_RING_M);
  return material;
}

}  // namespace

std::array<Ocean::Wave, 5> Ocean::make_waves() {
  std::array<Wave, 5> waves;
  for (std::size_t i = 0; i < waves.size(); ++i) {
    const WaveRow& row = WAVES[i];
    const double angle = engine::radians(row.direction_deg), k = TAU / row.length_m, phase = 1.7 * i + 0.35;
    waves[i] = {.direction = Vec2(std::cos(angle), std::sin(angle)),
                .k = k,
                .amplitude = row.amplitude_m,
                .omega = std::sqrt(GRAVITY * k) * WAVE_SPEED,
                .phase = phase,
                .sharpness = row.sharpness,
                .mean = mean_profile(row.sharpness),
                .phase_now = phase};
  }
  return waves;
}

Ocean::Ocean(engine::Scene& scene, const SeaTextures& textures, const OceanQuality& quality)
    : _scene(scene),
      _water(scene.root.make<engine::MeshNode>("OceanSurface", nullptr, make_material(textures))),
      _wakes(scene.root) {
  _scene.shared.set("foam_tex", textures.foam);  // for all that churns the water
  _water.casts_shadow = false;
  apply_quality(quality);
  share_waves();
}

void Ocean::apply_quality(const OceanQuality& quality) {
  if (quality.segments != _quality.segments || quality.ring_mul != _quality.ring_mul) {
    const double growth = RING_GROWTH * quality.ring_mul;
    _water.mesh = make_grid(static_cast<std::uint32_t>(quality.segments), growth);
    _water.material->params.set("ring_growth", growth);
  }
  _wakes.set_limits(quality.wake_capacity, quality.wake_draw_r);
  _quality = quality;
}

void Ocean::share_waves() {
  std::array<Vec4, 5> a, b;
  for (std::size_t i = 0; i < _waves.size(); ++i) {
    const Wave& wave = _waves[i];
    a[i] = Vec4(wave.direction.x, wave.direction.y, wave.k, wave.amplitude);
    b[i] = Vec4(wave.omega, wave.phase, wave.sharpness, wave.mean);
  }
  engine::Params& shared = _scene.shared;
  shared.set("wave_a", a);
  shared.set("wave_b", b);
  shared.set("wave_time", _time);
  shared.set("storm_center", _storm_center);
  shared.set("storm_radius", _storm_radius);
  shared.set("storm_amp", STORM_AMP);
  shared.set("storm_band_in", STORM_BAND_IN_M);
  shared.set("storm_band_out", STORM_BAND_OUT_M);
}

void Ocean::set_storm(const Vec2& center, double radius) {
  _storm_center = center;
  _storm_radius = radius;
  _scene.shared.set("storm_center", _storm_center);
  _scene.shared.set("storm_radius", _storm_radius);
}

void Ocean::set_islands(std::span<const IslandInfo> islands, double map_radius) {
  ShoreMap map = draw_shore_map(islands, map_radius);
  const engine::Texture::Use use{.repeat = false, .mipmaps = false};
  engine::Params& params = _water.material->params;
  params.set("shore_map", std::make_shared<engine::Texture>(std::move(map.image), use));
  params.set("shore_rect", map.rect);
  params.set("has_shore", 1.0);
}

void Ocean::frame(double dt, const Vec3& camera) {
  _time += dt;
  for (Wave& wave : _waves) wave.phase_now = std::fmod(wave.phase + wave.omega * _time, TAU);
  _scene.shared.set("wave_time", _time);
  _water.place({camera.x, 0.0f, camera.z});
  _wakes.frame(_time, camera);
}

double Ocean::height_at(double x, double z) const {
  double height = 0.0;
  for (const Wave& wave : _waves) {
    const float power = std::pow(profile(wave.angle_at(x, z)), static_cast<float>(wave.sharpness));
    height += 2.0 * wave.amplitude * (power - wave.mean);
  }
  return height * storm_swell(x, z);
}

Vec3 Ocean::normal_at(double x, double z) const {
  Vec2 slope(0.0f);
  for (const Wave& wave : _waves) {
    const float angle = wave.angle_at(x, z);
    const float steepness = std::pow(profile(angle), static_cast<float>(wave.sharpness - 1.0)) * std::cos(angle);
    slope += wave.direction * (steepness * static_cast<float>(wave.amplitude * wave.sharpness * wave.k));
  }
  slope *= storm_swell(x, z);
  return engine::normalized(Vec3(-slope.x, 1.0f, -slope.y));
}

double Ocean::storm_wave_factor(double x, double z) const {
  const double outside = engine::distance(Vec2(x, z), _storm_center) - _storm_radius;
  return engine::smoothstep(-STORM_BAND_IN_M, STORM_BAND_OUT_M, outside);
}

double Ocean::storm_swell(double x, double z) const { return engine::lerp(1.0, STORM_AMP, storm_wave_factor(x, z)); }

}  // namespace kav
