#include "engine/device/gl_textures.h"

namespace engine::gl {
namespace {

constexpr float SHARPNESS_AT_LOW_ANGLES = 4.0f;

void fill(const Image& image, GLint format) {
  glTexImage2D(GL_TEXTURE_2D, 0, format, image.width, image.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
}

}  // namespace

Textures::Textures(const Card& card) : _card(card) {
  glBindTexture(GL_TEXTURE_2D, _zero.id());
  fill(Image(1, 1), GL_RGBA8);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
}

void Textures::bind(const Texture* texture, int unit) {
  glActiveTexture(static_cast<GLenum>(GL_TEXTURE0 + unit));
  if (!texture || texture->image().empty()) return glBindTexture(GL_TEXTURE_2D, _zero.id());
  Copy& copy = _copies.at(texture->id()).first;
  glBindTexture(GL_TEXTURE_2D, copy.id.id());
  if (copy.revision == texture->revision()) return;
  copy.revision = texture->revision();
  upload(*texture);
}

void Textures::upload(const Texture& texture) const {
  const Texture::Use& use = texture.use();
  fill(texture.image(), use.srgb ? GL_SRGB8_ALPHA8 : GL_RGBA8);
  const GLint wrap = use.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, use.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  if (!use.mipmaps) return;
  glGenerateMipmap(GL_TEXTURE_2D);
  if (_card.sharp_at_low_angles) {
    glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, SHARPNESS_AT_LOW_ANGLES);
  }
}

}  // namespace engine::gl
