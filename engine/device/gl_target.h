// Pictures to draw into and to read from.
#pragma once

#include "engine/device/gl.h"

namespace engine::gl {

class Target {
 public:
  // Nothing to do when it has this size and format: false.
  bool make(int width, int height, GLenum format);
  void bind() const;  // to draw into all of it

  GLuint texture() const { return _texture.id(); }
  GLuint frame() const { return _frame.id(); }
  int width() const { return _width; }
  int height() const { return _height; }

 private:
  TextureId _texture;
  FramebufferId _frame;
  int _width = 0, _height = 0;
  GLenum _format = 0;
};

// Runs a program for every texel of what is bound.
class WholePicture {
 public:
  void draw() const;

 private:
  VertexArrayId _nothing;  // the program makes up its corners
};

}  // namespace engine::gl
