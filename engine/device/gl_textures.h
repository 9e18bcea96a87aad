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
  void bind(const Texture* texture, int unit);
  void next_frame() { _copies.next_frame(); }

 private:
  struct Copy {
    TextureId id;
    std::uint32_t revision = 0;
  };
  void upload(const Texture& texture) const;

  const Card& _card;
  Cache<Copy> _copies;
  TextureId _zero;
};

}  // namespace engine::gl
