#include "engine/device/gl_scene_frame.h"

#include <algorithm>

namespace engine::gl {
namespace {

constexpr GLint WANTED_SAMPLES = 4;

void set_clip_depths(GLenum depths) {
  if (epoxy_is_desktop_gl()) {
    glClipControl(GL_LOWER_LEFT, depths);
  } else {
    glClipControlEXT(GL_LOWER_LEFT, depths);
  }
}

GLenum depth_format() { return SceneFrame::reverses_depth() ? GL_DEPTH_COMPONENT32F : GL_DEPTH_COMPONENT24; }

GLsizei possible_samples() {
  GLint most = 0;  // the list starts with the highest
  glGetInternalformativ(GL_RENDERBUFFER, light_format(), GL_SAMPLES, 1, &most);
  return std::min(most, WANTED_SAMPLES);
}

}  // namespace

bool SceneFrame::reverses_depth() {
  static const bool can = epoxy_has_gl_extension(epoxy_is_desktop_gl() ? "GL_ARB_clip_control" : "GL_EXT_clip_control");
  return can;
}

void SceneFrame::begin(int width, int height, bool multisampled) {
  make(width, height, multisampled);
  glBindFramebuffer(GL_FRAMEBUFFER, _frame.id());
  glViewport(0, 0, width, height);
  glEnable(GL_DEPTH_TEST);
  glDepthMask(GL_TRUE);
  if (reverses_depth()) set_clip_depths(GL_ZERO_TO_ONE);
  glDepthFunc(reverses_depth() ? GL_GEQUAL : GL_LEQUAL);
  glClearDepthf(reverses_depth() ? 0.0f : 1.0f);
  glClearColor(0.0f, 0.0f, 0.0f, 1.0f);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void SceneFrame::make(int width, int height, bool multisampled) {
  if (width == _light.width() && height == _light.height() && multisampled == _multisampled) return;
  _multisampled = multisampled;
  _light.make(width, height, light_format());
  const GLsizei samples = multisampled ? possible_samples() : 0;
  glBindFramebuffer(GL_FRAMEBUFFER, _frame.id());
  glBindRenderbuffer(GL_RENDERBUFFER, _depth.id());
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, depth_format(), width, height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depth.id());
  if (multisampled) {
    glBindRenderbuffer(GL_RENDERBUFFER, _samples.id());
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, light_format(), width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _samples.id());
  } else {
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _light.texture(), 0);
  }
}

const Target& SceneFrame::end() {
  if (reverses_depth()) set_clip_depths(GL_NEGATIVE_ONE_TO_ONE);
  if (_multisampled) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _frame.id());
    _light.bind();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _frame.id());
    glBlitFramebuffer(0, 0, _light.width(), _light.height(), 0, 0, _light.width(), _light.height(), GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
  }
  return _light;
}

void SceneFrame::begin_farthest() {
  const float farthest = reverses_depth() ? 0.0f : 1.0f;
  glDepthRangef(farthest, farthest);
}

void SceneFrame::end_farthest() { glDepthRangef(0.0f, 1.0f); }

}  // namespace engine::gl
