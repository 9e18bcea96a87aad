#include "engine/device/gl_frame.h"

namespace engine::gl {
namespace {

// In the program's order. Three numbers and a single one share a row of four.
struct alignas(16) Block {
  Mat4 view_projection;
  std::array<Mat4, 2> sun_maps;
  Vec3 camera_pos;
  float time;
  Vec3 camera_right;
  float shadow_splits;
  Vec3 camera_up;
  float shadow_distance;
  Vec3 camera_forward;
  float shadow_first_split;
  Vec3 sun_toward;
  float shadow_opacity;
  Vec3 sun_light;
  float shadow_blend;
  Vec3 flash_toward;
  float sky_energy;
  Vec3 flash_light;
  float ambient_energy;
  Vec3 fog_light;
  float fog_density;
  float fog_begin, fog_end, fog_curve, fog_aerial;
  float fog_over_sky, fog_sun_scatter;
  Vec2 sun_map_texels;
  Vec2 depth_factors;
  Vec2 frame_size, view_slopes;
  float camera_far, lamp_count;
  alignas(16) std::array<Vec4, 4> lamp_places, lamp_lights;
};
static_assert(sizeof(Block) == (3 * 4 + 9 + 4 + 8) * sizeof(Vec4));

Vec3 light(const Color& color, double energy) { return Vec3(linear(color)) * static_cast<float>(energy); }

}  // namespace

void FrameValues::update(const Scene& scene, const Camera& camera, const Vec2& frame_size,
                         const Shadows::Maps& shadows) {
  const Sun& sun = scene.sun;
  const Fog& fog = scene.fog;
  const auto real = [](double x) { return static_cast<float>(x); };
  Block block{
      .view_projection = camera.view_projection,
      .sun_maps = shadows.from_world,
      .camera_pos = camera.pos,
      .time = real(scene.time),
      .camera_right = normalized(camera.right),
      .shadow_splits = real(shadows.count),
      .camera_up = normalized(camera.up),
      .shadow_distance = real(sun.shadow_distance),
      .camera_forward = camera.forward,
      .shadow_first_split = real(shadows.split),
      .sun_toward = normalized(sun.toward),
      .shadow_opacity = real(sun.shadow_opacity),
      .sun_light = light(sun.color, sun.energy),
      .shadow_blend = real(shadows.blend),
      .flash_toward = normalized(scene.flash.toward),
      .sky_energy = real(scene.sky_energy),
      .flash_light = light(scene.flash.color, scene.flash.energy),
      .ambient_energy = real(scene.ambient_energy),
      .fog_light = light(fog.color, 1.0),
      .fog_density = real(fog.density),
      .fog_begin = real(fog.begin),
      .fog_end = real(std::max(fog.end, fog.begin + 0.001)),
      .fog_curve = real(fog.curve),
      .fog_aerial = real(fog.aerial),
      .fog_over_sky = real(fog.sky_affect),
      .fog_sun_scatter = real(fog.sun_scatter),
      .sun_map_texels = shadows.texel_size,
      .depth_factors = camera.depth_factors,
      .frame_size = frame_size,
      .view_slopes = {glm::length(camera.right), glm::length(camera.up)},
      .camera_far = real(scene.camera.far),
      .lamp_count = real(static_cast<double>(scene.lamps.size())),
  };
  for (std::size_t i = 0; i < scene.lamps.size(); ++i) {
    const Lamp& lamp = scene.lamps[i];
    block.lamp_places[i] = Vec4(lamp.pos, lamp.reach);
    block.lamp_lights[i] = Vec4(light(lamp.color, lamp.energy), 0.0f);
  }
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, _buffer.id());
  glBufferData(GL_UNIFORM_BUFFER, sizeof(block), &block, GL_STREAM_DRAW);
}

}  // namespace engine::gl
