#include "engine/device/gl_textures.h"

namespace engine::gl {
namespace {

constexpr float SHARPNESS_AT_LOW_ANGLES = 4.0f;
constexpr int MOST_ON_PHONES = 2048;  // texels along a side: they have little memory, and read what is large slowly

// By their opacity.
std::vector<std::uint8_t> multiplied(std::span<const std::uint8_t> texels) {
  std::vector<std::uint8_t> out(texels.begin(), texels.end());
  for (std::size_t i = 0; i < out.size(); i += 4) {
    const int opacity = out[i + 3];
    for (std::size_t part = i; part < i + 3; ++part) {
      out[part] = static_cast<std::uint8_t>((out[part] * opacity + 127) / 255);
    }
  }
  return out;
}

}  // namespace

Textures::Textures(const Card& card) : _card(card) {
  constexpr std::array<std::uint8_t, 4> CLEAR{};
  glBindTexture(GL_TEXTURE_2D, _zero.id());
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, CLEAR.data());
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);  // a mask's rows may have any length
}

void Textures::bind(const Texture* texture, int unit, bool picture) {
  glActiveTexture(static_cast<GLenum>(GL_TEXTURE0 + unit));
  if (!texture || texture->width() == 0) return glBindTexture(GL_TEXTURE_2D, _zero.id());
  Copy& copy = _copies.at(texture->id()).first;
  glBindTexture(GL_TEXTURE_2D, copy.id.id());
  if (copy.revision == texture->revision() && copy.picture == picture) return;
  if (copy.width != texture->width() || copy.height != texture->height() || copy.picture != picture) {
    copy.picture = picture;
    make(copy, *texture);
  }
  upload_rows(copy, *texture);
  copy.revision = texture->revision();
  if (texture->use().mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
}

// Without any rows yet.
void Textures::make(Copy& copy, const Texture& texture) const {
  const Texture::Use& use = texture.use();
  const bool mask = !texture.mask().opacity.empty();
  const GLint colors = use.srgb && !copy.picture ? GL_SRGB8_ALPHA8 : GL_RGBA8;
  copy.width = texture.width();
  copy.height = texture.height();
  copy.revision = 0;
  copy.shrunk = 1;
  while (_card.mobile && !mask && std::max(copy.width, copy.height) > MOST_ON_PHONES * copy.shrunk) copy.shrunk *= 2;
  glTexImage2D(GL_TEXTURE_2D, 0, mask ? GL_R8 : colors, copy.width / copy.shrunk, copy.height / copy.shrunk, 0,
               mask ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  const GLint mipmapped = _card.saving ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR;
  const GLint wrap = use.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, use.mipmaps ? mipmapped : GL_LINEAR);
  if (mask) {
    for (const GLenum part : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B}) {
      glTexParameteri(GL_TEXTURE_2D, part, copy.picture ? GL_RED : GL_ONE);
    }
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
  }
  if (use.mipmaps && _card.sharp_at_low_angles) {
    glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, SHARPNESS_AT_LOW_ANGLES);
  }
}

void Textures::upload_rows(const Copy& copy, const Texture& texture) {
  if (copy.shrunk > 1) {
    const Image small = resized(texture.image(), {Vec2(0.0f), {copy.width, copy.height}}, copy.width / copy.shrunk,
                                copy.height / copy.shrunk);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, small.width, small.height, GL_RGBA, GL_UNSIGNED_BYTE,
                    copy.picture ? multiplied(small.rgba).data() : small.rgba.data());
    return;
  }
  const std::vector<std::uint32_t>& rows = texture.row_revisions();
  const bool mask = !texture.mask().opacity.empty();
  const std::size_t row_bytes = static_cast<std::size_t>(copy.width) * (mask ? 1 : 4);
  const std::uint8_t* const texels = mask ? texture.mask().opacity.data() : texture.image().rgba.data();
  const auto is_new = [&](std::uint32_t revision) { return revision > copy.revision; };
  for (auto from = std::ranges::find_if(rows, is_new); from != rows.end();) {
    const auto to = std::find_if_not(from, rows.end(), is_new);
    const auto first = static_cast<std::size_t>(from - rows.begin()), count = static_cast<std::size_t>(to - from);
    const auto put = [&](std::span<const std::uint8_t> part) {
      glTexSubImage2D(GL_TEXTURE_2D, 0, 0, static_cast<GLint>(first), copy.width, static_cast<GLsizei>(count),
                      mask ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE, part.data());
    };
    const std::span part(texels + first * row_bytes, count * row_bytes);
    copy.picture && !mask ? put(multiplied(part)) : put(part);
    from = std::find_if(to, rows.end(), is_new);
  }
}

}  // namespace engine::gl
