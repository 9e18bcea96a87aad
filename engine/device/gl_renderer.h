// The renderer over OpenGL 3.3 or OpenGL ES 3.0: shadows, what is opaque, the sky, what is transparent, the finish,
// and the canvas. Its programs lie in kav/shaders/; common.glsl there tells how to write one for a scene, canvas.glsl
// one for a canvas.
//
// Meshes, pictures and programs go to the graphics card when they are first drawn. A steady frame allocates
// nothing here.
#pragma once

#include "engine/clock.h"
#include "engine/device/gl_canvas.h"
#include "engine/device/gl_finish.h"
#include "engine/device/gl_frame.h"
#include "engine/device/gl_scene_frame.h"
#include "engine/device/gl_sky_light.h"
#include "engine/device/gl_stopwatch.h"
#include "engine/show/display.h"
#include "engine/show/renderer.h"

namespace engine {

class GlRenderer final : public Renderer {
 public:
  // Draws into the display's window, with its context. Both must outlive this.
  // `in_time`: a processor that has to draw by itself does so with less care, or nobody could play.
  GlRenderer(const Files& files, const Display& display, bool in_time = false);

  void prepare(const Scene& scene) override;
  using Renderer::draw;
  void draw(const Scene* scene, const CanvasList* canvas) override;
  Image picture(bool with_canvas = true) override;
  const FrameFigures& figures() const override { return _figures; }
  std::string adapter() const override;
  bool software() const { return _card.software; }          // the processor draws, for want of a graphics card
  bool draws_all() const { return _programs.are_whole(); }  // no program was missing or had errors

 private:
  void prepare(const Node& node);
  void draw_scene(const Scene& scene, double seconds);
  void draw_calls(const Scene& scene, const std::vector<DrawCall>& calls);
  void draw_sky(const Scene& scene, const gl::Camera& camera);
  bool use_material(const Scene& scene, const Material& material);

  const Display& _display;
  SystemClock _clock;
  std::int64_t _last_draw = 0;  // µs
  DrawList _list;
  FrameFigures _figures;
  gl::Finisher::Window _window;

  gl::Card _card;
  gl::Programs _programs;
  gl::Textures _textures{_card};
  gl::Meshes _meshes;
  gl::Shadows _shadows;
  gl::FrameValues _values;
  gl::SkyLight _sky_light{_card};
  gl::SceneFrame _frame{_card};
  gl::Stopwatch _stopwatch{_card};
  gl::Finisher _finisher{_card};
  gl::WholePicture _picture;
  gl::CanvasPainter _canvas_painter;

  // For a picture without the canvas the last scene is finished once more.
  const gl::Target* _last_light = nullptr;  // none: there was no scene
  Finish _last_finish;
  Edges _last_edges = Edges::PLAIN;
  gl::Target _without_canvas;
};

}  // namespace engine
