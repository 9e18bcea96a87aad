// What the scene is drawn into: light and depth, before they become colours.
#pragma once

#include "engine/device/gl_target.h"

namespace engine::gl {

class SceneFrame {
 public:
  explicit SceneFrame(const Card& card) : _card(card) {}

  void begin(int width, int height, bool multisampled);  // empty, ready for drawing with depth
  const Target& end();                                   // the light, one value a pixel

  // What is drawn between these two lies behind everything.
  void begin_farthest() const;
  void end_farthest() const;

 private:
  void make(int width, int height, bool multisampled);

  void set_clip_depths(GLenum depths) const;

  const Card& _card;
  Target _light;
  RenderbufferId _depth, _samples;
  FramebufferId _frame;
  bool _multisampled = false;
};

}  // namespace engine::gl
