// The graphics library's functions, and an owner for its objects. All that lies in engine::gl needs the display's
// context, and must be gone before the display is.
#pragma once

#include <epoxy/gl.h>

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

// Textures that the renderer makes itself have the same unit in every program.
enum Unit { SUN_MAP, SKY_MIRROR, SKY_DIFFUSE, FIRST_FREE_UNIT };

}  // namespace engine::gl
