// The graphics library's functions, and an owner for its objects. All that lies in engine::gl needs the display's
// context, and must be gone before the display is.
#pragma once

#include <epoxy/gl.h>

#include <string_view>
#include <utility>

namespace engine::gl {

template <auto& GENERATE, auto& FREE>
class Owned {
 public:
  Owned() { GENERATE(1, &_id); }
  Owned(Owned&& other) noexcept : _id(std::exchange(other._id, 0)) {}
  Owned& operator=(Owned&& other) noexcept {
    std::swap(_id, other._id);
    return *this;
  }
  ~Owned() { FREE(1, &_id); }  // 0 is ignored

  GLuint id() const { return _id; }

 private:
  GLuint _id = 0;
};

using BufferId = Owned<glGenBuffers, glDeleteBuffers>;
using VertexArrayId = Owned<glGenVertexArrays, glDeleteVertexArrays>;
using TextureId = Owned<glGenTextures, glDeleteTextures>;
using FramebufferId = Owned<glGenFramebuffers, glDeleteFramebuffers>;
using RenderbufferId = Owned<glGenRenderbuffers, glDeleteRenderbuffers>;

// Whether the processor draws, for want of a graphics card.
inline bool is_software() {
  const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  for (const std::string_view driver : {"llvmpipe", "softpipe", "SwiftShader"}) {
    if (name.find(driver) != name.npos) return true;
  }
  return false;
}

// What the graphics card can do, asked once: some questions take long.
struct Card {
  bool software = is_software();
  bool saving = false;  // draws with less care, since somebody waits for it: the programs see SAVING defined
  bool mobile = !epoxy_is_desktop_gl();
  // Draws light brighter than white. Else it ends there.
  bool bright_light = !mobile || epoxy_has_gl_extension("GL_EXT_color_buffer_half_float") ||
                      epoxy_has_gl_extension("GL_EXT_color_buffer_float");
  GLenum light_format = bright_light ? GL_RGBA16F : GL_SRGB8_ALPHA8;
  // Depths run from 1 at the near end to 0: reals are finest near 0, which makes up for all the room that perspective
  // gives to what is near. Else from −1 to 1.
  bool reversed_depth = epoxy_has_gl_extension(mobile ? "GL_EXT_clip_control" : "GL_ARB_clip_control");
  // Keeps surfaces seen at a low angle, such as the sea, from turning into mud. The processor would take minutes for
  // it where several samples a pixel reach past a triangle's edge.
  bool sharp_at_low_angles = !software && epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic");
};

// Textures that the renderer makes itself have the same unit in every program, and so have a canvas's pictures.
enum Unit { SUN_MAP, SKY_MIRROR, SKY_DIFFUSE, LIGHT_BEHIND, DEPTH_BEHIND, FIRST_FREE_UNIT, FIRST_PICTURE = 8 };

}  // namespace engine::gl
