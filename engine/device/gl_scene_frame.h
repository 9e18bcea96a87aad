// What the scene is drawn into: light and depth, before they become colours.
#pragma once

#include "engine/device/gl_target.h"

namespace engine::gl {

class SceneFrame {
 public:
  // Whether depths run from 1 at the near end to 0: reals are finest near 0, which makes up for all the room that
  // perspective gives to what is near. Else from −1 to 1, on cards that can't do that.
  static bool reverses_depth();

  void begin(int width, int height, bool multisampled);  // empty, ready for drawing with depth
  const Target& end();                                   // the light, one value a pixel

  // What is drawn between these two lies behind everything.
  static void begin_farthest();
  static void end_farthest();

 private:
  void make(int width, int height, bool multisampled);

  Target _light;
  RenderbufferId _depth, _samples;
  FramebufferId _frame;
  bool _multisampled = false;
};

}  // namespace engine::gl
