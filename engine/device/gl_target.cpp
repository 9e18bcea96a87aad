#include "engine/device/gl_target.h"

namespace engine::gl {

bool Target::make(int width, int height, GLenum format) {
  if (width == _width && height == _height && format == _format) return false;
  _width = width;
  _height = height;
  _format = format;
  glActiveTexture(GL_TEXTURE0 + FIRST_FREE_UNIT);
  glBindTexture(GL_TEXTURE_2D, _texture.id());
  const GLenum type = format == GL_RGBA16F ? GL_HALF_FLOAT : GL_UNSIGNED_BYTE;
  glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), width, height, 0, GL_RGBA, type, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  glBindFramebuffer(GL_FRAMEBUFFER, _frame.id());
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture.id(), 0);
  return true;
}

void Target::bind() const {
  glBindFramebuffer(GL_FRAMEBUFFER, _frame.id());
  glViewport(0, 0, _width, _height);
}

void WholePicture::draw() const {
  glBindVertexArray(_nothing.id());
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

}  // namespace engine::gl
