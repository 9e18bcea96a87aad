// What the scene is drawn into: light and depth, before they become colours.
#pragma once

#include <span>

#include "engine/device/gl_target.h"

namespace engine::gl {

// How many samples a pixel smooth edges, of those that a card offers for light and for depth: two will do, and each
// more costs as much of the memory's time again. 0: it offers none.
GLsizei samples_for_edges(std::span<const GLint> for_light, std::span<const GLint> for_depth);

class SceneFrame {
 public:
  explicit SceneFrame(const Card& card);

  bool offers_samples() const { return _edge_samples > 0; }
  void begin(int width, int height, bool multisampled);  // empty, ready for drawing with depth
  const Target& end();                                   // the light, one value a pixel

  // Lets programs look at the light or the depth that is there now, or at both, while they draw over it. What was
  // copied lasts until something is drawn that covers it.
  void show_behind(GLbitfield parts);
  void cover_behind() { _shown_behind = 0; }

  // What is drawn between these two lies behind everything.
  void begin_farthest() const;
  void end_farthest() const;

 private:
  void make(int width, int height, bool multisampled);
  void make_depth_behind();
  void set_clip_depths(GLenum depths) const;
  GLenum depth_format() const { return _card.reversed_depth ? GL_DEPTH_COMPONENT32F : GL_DEPTH_COMPONENT24; }

  const Card& _card;
  const GLsizei _edge_samples;
  Target _light;
  RenderbufferId _depth, _samples;
  FramebufferId _frame;
  Target _light_behind;
  TextureId _depth_behind;
  GLbitfield _shown_behind = 0;  // what of the two copies is up to date
  bool _multisampled = false;
};

}  // namespace engine::gl
