// Draws scenes. The only way from the game to the graphics card.
#pragma once

#include <string>

#include "engine/show/canvas.h"
#include "engine/show/scene.h"

namespace engine {

struct FrameFigures {
  int draw_calls = 0;
  long triangles = 0;
  double cpu_ms = 0.0;   // gathering and the renderer's own code, without waiting for the card
  double card_ms = 0.0;  // the graphics card's own time, some frames ago, or without one all of it; 0: it doesn't tell
};

class Renderer {
 public:
  virtual ~Renderer() = default;

  // Makes ready the programs of canvases and of all that stands in a scene, shown or not, so that no later frame has to
  // wait for one.
  virtual void prepare(const Scene& scene) = 0;
  // Either may be none. The canvas lies in front, in pixels of the window.
  virtual void draw(const Scene* scene, const CanvasList* canvas) = 0;
  void draw(const Scene& scene) { draw(&scene, nullptr); }
  // Of the last frame drawn, until the display presents it, with or without the canvas. Empty when there is none.
  virtual Image picture(bool with_canvas = true) = 0;
  virtual const FrameFigures& figures() const = 0;
  virtual std::string adapter() const = 0;  // the graphics card's name
};

}  // namespace engine
