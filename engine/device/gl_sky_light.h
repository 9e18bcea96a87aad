// The light that the sky sheds on everything: its program drawn into a small cube around the world, and made from
// that the reflections on rough surfaces and the light on matt ones.
#pragma once

#include "engine/device/gl_programs.h"
#include "engine/device/gl_target.h"
#include "engine/show/scene.h"

namespace engine::gl {

class SkyLight {
 public:
  explicit SkyLight(const Card& card);

  // Takes the light anew when the sky is another one or has changed.
  void update(const Scene& scene, Programs& programs, Textures& textures, const WholePicture& picture);

 private:
  struct Cube {
    TextureId id;
    int unit = 0, size = 0;
  };
  static void make(Cube& cube, int levels, const Card& card);
  void draw_sky(const Scene& scene, Program* sky, Textures& textures, const WholePicture& picture);
  void gather(const Cube& into, int level, double sharpness, Program& filter, const WholePicture& picture);

  Cube _sky{{}, FIRST_FREE_UNIT, 128}, _mirror{{}, SKY_MIRROR, 128}, _diffuse{{}, SKY_DIFFUSE, 8};
  FramebufferId _frame;
  std::uint32_t _sky_id = 0;
  int _revision = -1;  // not yet taken
};

}  // namespace engine::gl
