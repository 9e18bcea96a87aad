#include "engine/device/gl_shadows.h"

#include <glm/gtc/matrix_transform.hpp>

namespace engine::gl {
namespace {

constexpr int SIZE_OF_CHOICE = 2048;  // when the scene leaves it open
constexpr double BLENDED_PART = 0.2;  // of the nearer split

struct Sphere {
  Vec3 center;
  float radius;
};

// Around the part of the view between two depths. A sphere keeps its size when the camera turns, so that the
// shadows' edges don't crawl.
Sphere around_view(const CameraView& camera, double aspect, double from, double to) {
  const double up = std::tan(radians(camera.fov_deg) / 2.0), slope_squared = up * up * (1.0 + aspect * aspect);
  // As far from the corners of the near end as from those of the far end, unless that lies behind the far end.
  const double depth = std::min(to, 0.5 * (from + to) * (1.0 + slope_squared));
  const double radius = std::sqrt((to - depth) * (to - depth) + to * to * slope_squared);
  return {camera.pos + normalized(camera.forward) * static_cast<float>(depth), static_cast<float>(std::ceil(radius))};
}

// The sun's view of a sphere. It moves in whole texels, for the same reason.
Mat4 view_from_sun(const Vec3& toward_sun, const Sphere& sphere, float texel) {
  const Vec3 up = std::abs(toward_sun.y) < 0.99f ? Vec3(0.0f, 1.0f, 0.0f) : Vec3(1.0f, 0.0f, 0.0f);
  const Mat4 turn = glm::lookAt(toward_sun, Vec3(0.0f), up);
  Vec3 center = Vec3(turn * Vec4(sphere.center, 0.0f));
  center.x = std::floor(center.x / texel) * texel;
  center.y = std::floor(center.y / texel) * texel;
  const float r = sphere.radius;
  return glm::orthoRH_NO(center.x - r, center.x + r, center.y - r, center.y + r, -center.z - r - SHADOW_REACH_M,
                         -center.z + r) *
         Mat4(glm::mat3(turn));
}

// From −1 to 1 to the map's 0 to 1.
const Mat4 TO_MAP = glm::translate(Mat4(1.0f), Vec3(0.5f)) * glm::scale(Mat4(1.0f), Vec3(0.5f));

}  // namespace

void Shadows::make_room(int size, int count) {
  if (size == _size && count == _count) return;
  _size = size;
  _count = count;
  glActiveTexture(GL_TEXTURE0 + SUN_MAP);
  glBindTexture(GL_TEXTURE_2D_ARRAY, _maps.id());
  glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_DEPTH_COMPONENT16, size, size, count, 0, GL_DEPTH_COMPONENT,
               GL_UNSIGNED_SHORT, nullptr);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
}

Shadows::Maps Shadows::draw(const Scene& scene, double aspect, const DrawList& list, Programs& programs, Meshes& meshes,
                            FrameFigures& figures) {
  Maps maps;
  const Sun& sun = scene.sun;
  Program* const program = programs.find("shadow", Programs::Kind::SHADOW);
  if (sun.shadows == Sun::Shadows::OFF || !program) return maps;
  maps.count = sun.shadows == Sun::Shadows::TWO ? 2 : 1;
  maps.split = sun.shadow_distance * sun.first_split;
  maps.blend = sun.blend_splits ? BLENDED_PART * maps.split : 0.0;
  make_room(sun.shadow_size > 0 ? sun.shadow_size : SIZE_OF_CHOICE, maps.count);

  program->use();
  glBindFramebuffer(GL_FRAMEBUFFER, _frame.id());
  glViewport(0, 0, _size, _size);
  glDisable(GL_CULL_FACE);  // sails have no back
  glDisable(GL_BLEND);
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LESS);
  glDepthMask(GL_TRUE);
  glClearDepthf(1.0f);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(2.0f, 2.0f);
  for (int i = 0; i < maps.count; ++i) {
    const Sphere sphere = around_view(scene.camera, aspect, i == 0 ? scene.camera.near : maps.split - maps.blend,
                                      i + 1 < maps.count ? maps.split : sun.shadow_distance);
    maps.texel_size[i] = 2.0f * sphere.radius / static_cast<float>(_size);
    const Mat4 view = view_from_sun(normalized(sun.toward), sphere, maps.texel_size[i]);
    maps.from_world[static_cast<std::size_t>(i)] = TO_MAP * view;
    glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, _maps.id(), 0, i);
    glClear(GL_DEPTH_BUFFER_BIT);
    program->set("from_sun", view);
    for (const DrawCall& call : list.shadows) meshes.draw(call, figures);
  }
  glDisable(GL_POLYGON_OFFSET_FILL);
  return maps;
}

}  // namespace engine::gl
