#include "engine/device/gl_sky_light.h"

namespace engine::gl {
namespace {

constexpr int MIRROR_LEVELS = 5;  // as the programs know it: from a mirror to the roughest surface

// Which way a face looks, and how its texture runs; fixed by the graphics library.
struct Face {
  Vec3 forward, right, up;
};
const std::array<Face, 6> FACES{{
    {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}},
    {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
    {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},
    {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}},
    {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},
    {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}},
}};

void look_through(std::size_t face, Program& program) {
  program.set("ray_forward", FACES[face].forward);
  program.set("ray_right", FACES[face].right);
  program.set("ray_up", FACES[face].up);
}

void draw_into(std::size_t face, GLuint cube, int level) {
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0,
                         static_cast<GLenum>(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face), cube, level);
}

}  // namespace

SkyLight::SkyLight(const Card& card) {
  if (!card.mobile) glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);  // on phones they always are
  make(_sky, 8, card);
  make(_mirror, MIRROR_LEVELS, card);
  make(_diffuse, 1, card);
}

void SkyLight::make(Cube& cube, int levels, const Card& card) {
  glActiveTexture(static_cast<GLenum>(GL_TEXTURE0 + cube.unit));
  glBindTexture(GL_TEXTURE_CUBE_MAP, cube.id.id());
  const GLenum type = card.bright_light ? GL_HALF_FLOAT : GL_UNSIGNED_BYTE;
  for (int level = 0; level < levels; ++level) {
    for (std::size_t face = 0; face < FACES.size(); ++face) {
      glTexImage2D(static_cast<GLenum>(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face), level,
                   static_cast<GLint>(card.light_format), cube.size >> level, cube.size >> level, 0, GL_RGBA, type,
                   nullptr);
    }
  }
  glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MIN_FILTER, levels > 1 ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MAX_LEVEL, levels - 1);
}

void SkyLight::update(const Scene& scene, Programs& programs, Textures& textures, const WholePicture& picture) {
  const std::uint32_t id = scene.sky ? scene.sky->id() : 0;
  if (id == _sky_id && scene.sky_revision == _revision) return;
  _sky_id = id;
  _revision = scene.sky_revision;

  Program* const filter = programs.find("sky_filter", Programs::Kind::SCREEN);
  if (!filter) return;
  glDisable(GL_BLEND);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glBindFramebuffer(GL_FRAMEBUFFER, _frame.id());
  Program* const sky = scene.sky ? programs.find(scene.sky->program(), Programs::Kind::SKY) : nullptr;
  draw_sky(scene, sky, textures, picture);

  filter->use();
  filter->set("source_size", _sky.size);
  filter->set_texture("source", _sky.id.id());
  for (int level = 1; level < MIRROR_LEVELS; ++level) {
    const double roughness = level / (MIRROR_LEVELS - 1.0);
    gather(_mirror, level, 0.5 / std::pow(roughness, 4.0) - 0.5, *filter, picture);
  }
  gather(_diffuse, 0, 1.0, *filter, picture);
}

// Without a program the sky is black.
void SkyLight::draw_sky(const Scene& scene, Program* sky, Textures& textures, const WholePicture& picture) {
  if (sky) {
    sky->use();
    sky->fill(scene.sky->params, scene.shared, textures);
    sky->set("sun_shown", 0.0);
  }
  glViewport(0, 0, _sky.size, _sky.size);
  for (std::size_t face = 0; face < FACES.size(); ++face) {
    draw_into(face, _sky.id.id(), 0);
    glClear(GL_COLOR_BUFFER_BIT);
    if (sky) {
      look_through(face, *sky);
      picture.draw();
    }
    glActiveTexture(GL_TEXTURE0 + SKY_MIRROR);
    glCopyTexSubImage2D(static_cast<GLenum>(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face), 0, 0, 0, 0, 0, _sky.size,
                        _sky.size);
  }
  glActiveTexture(GL_TEXTURE0 + FIRST_FREE_UNIT);
  glBindTexture(GL_TEXTURE_CUBE_MAP, _sky.id.id());
  glGenerateMipmap(GL_TEXTURE_CUBE_MAP);
}

void SkyLight::gather(const Cube& into, int level, double sharpness, Program& filter, const WholePicture& picture) {
  filter.set("sharpness", sharpness);
  glViewport(0, 0, into.size >> level, into.size >> level);
  for (std::size_t face = 0; face < FACES.size(); ++face) {
    draw_into(face, into.id.id(), level);
    look_through(face, filter);
    picture.draw();
  }
}

}  // namespace engine::gl
