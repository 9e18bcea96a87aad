// Pictures on the graphics card.
#pragma once

#include "engine/device/gl.h"
#include "engine/device/gl_cache.h"
#include "engine/show/image.h"

namespace engine::gl {

class Textures {
 public:
  explicit Textures(const Card& card);

  // Makes `texture` the one that samplers of `unit` read, and brings the card's copy up to date. None reads zero.
  void bind(const Texture* texture, int unit) { bind(texture, unit, false); }
  // The same for what is drawn on a canvas. There colours are sRGB and multiplied by their opacity, so that what is
  // clear doesn't colour the edges of what isn't.
  void bind_picture(const Texture* texture, int unit) { bind(texture, unit, true); }
  void next_frame(double seconds) { _copies.next_frame(seconds); }

 private:
  struct Copy {
    TextureId id;
    std::uint32_t revision = 0;
    int width = 0, height = 0;
    int shrunk = 1;  // so many times smaller on the card
    bool picture = false;
  };
  void bind(const Texture* texture, int unit, bool picture);
  void make(Copy& copy, const Texture& texture) const;
  static void upload_rows(const Copy& copy, const Texture& texture);

  const Card& _card;
  Cache<Copy> _copies;
  TextureId _zero;
};

}  // namespace engine::gl
