// From the scene's light to the colours in the window.
#pragma once

#include "engine/device/gl_programs.h"
#include "engine/device/gl_target.h"
#include "engine/show/scene.h"

namespace engine::gl {

class Finisher {
 public:
  explicit Finisher(const Card& card) : _card(card) {}

  struct Window {
    GLuint frame = 0;
    int width = 0, height = 0;
  };
  void draw(const Finish& look, Edges edges, const Target& light, const Window& window, Programs& programs,
            const WholePicture& picture);

 private:
  bool draw_glow(const Finish& look, const Target& light, Programs& programs, const WholePicture& picture);

  const Card& _card;
  std::array<Target, 5> _glow;  // each half as large as the one before
  std::array<Target, 2> _colors;
};

}  // namespace engine::gl
