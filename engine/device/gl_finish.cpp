#include "engine/device/gl_finish.h"

namespace engine::gl {
namespace {

// How the film answers to light: c / (c·p + q) with c = x^1.25, and with p and q such that middle grey comes out a
// little brighter and the white point becomes 1.
Vec2 film_curve(double white) {
  constexpr double CONTRAST = 1.25, GREY = 0.18, GREY_SHOWN = 0.22;
  const double white_power = std::pow(white, CONTRAST), grey_power = std::pow(GREY, CONTRAST);
  const double p = (white_power - grey_power / GREY_SHOWN) / (white_power - grey_power);
  return {p, white_power - white_power * p};
}

Vec2 texel(const Target& target) { return 1.0f / Vec2(target.width(), target.height()); }

}  // namespace

void Finisher::draw(const Finish& look, Edges edges_wanted, const Target& light, const Window& window,
                    Programs& programs, const WholePicture& picture) {
  Program* const finish = programs.find("finish", Programs::Kind::SCREEN);
  Program* const edges = programs.find("edges", Programs::Kind::SCREEN);
  Program* const upscale = programs.find("upscale", Programs::Kind::SCREEN);
  if (!finish || !edges || !upscale) return;
  glDisable(GL_BLEND);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  const bool glowing = look.glow && draw_glow(look, light, programs, picture);

  // Runs a program on a picture, into another one or, without one, the window. Returns what came out.
  const auto run = [&](Program& program, GLuint source, Target* into) {
    if (into) {
      into->make(light.width(), light.height(), GL_RGBA8);
      into->bind();
    } else {
      glBindFramebuffer(GL_FRAMEBUFFER, window.frame);
      glViewport(0, 0, window.width, window.height);
    }
    program.use();
    program.set_texture("source", source);
    picture.draw();
    return into ? into->texture() : 0;
  };

  finish->use();
  finish->set("exposure", look.exposure);
  finish->set("curve", film_curve(_card.bright_light ? look.white : 1.0));
  finish->set("saturation", look.saturation);
  finish->set("contrast", look.contrast);
  finish->set("glow_amount", glowing ? look.glow_intensity * look.glow_strength : 0.0);
  finish->set_texture("glow", _glow[0].texture());

  const bool smoothed = edges_wanted == Edges::FILTERED;
  const bool scaled = light.width() != window.width || light.height() != window.height;
  GLuint colors = run(*finish, light.texture(), smoothed || scaled ? &_colors[0] : nullptr);
  if (smoothed) colors = run(*edges, colors, scaled ? &_colors[1] : nullptr);
  if (!scaled) return;
  if (!_card.saving) return void(run(*upscale, colors, nullptr));
  glBindFramebuffer(GL_READ_FRAMEBUFFER, _colors[smoothed].frame());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, window.frame);
  glBlitFramebuffer(0, 0, light.width(), light.height(), 0, 0, window.width, window.height, GL_COLOR_BUFFER_BIT,
                    GL_LINEAR);
}

// Halves the picture level by level, then adds the levels up from the smallest on.
bool Finisher::draw_glow(const Finish& look, const Target& light, Programs& programs, const WholePicture& picture) {
  Program* const program = programs.find("glow", Programs::Kind::SCREEN);
  if (!program) return false;
  program->use();
  program->set("gain", 1.0);
  program->set("threshold", look.glow_threshold);
  const Target* source = &light;
  for (Target& level : _glow) {
    level.make(std::max(source->width() / 2, 1), std::max(source->height() / 2, 1), _card.light_format);
    level.bind();
    program->set_texture("source", source->texture());
    program->set("reach", texel(*source));
    picture.draw();
    program->set("threshold", 0.0);
    source = &level;
  }

  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_CONSTANT_COLOR);  // what lies there already gets its level's weight
  for (std::size_t i = _glow.size() - 1; i-- > 0;) {
    const auto weight = static_cast<float>(look.glow_levels[i]);
    glBlendColor(weight, weight, weight, 1.0f);
    _glow[i].bind();
    program->set("gain", i + 2 == _glow.size() ? look.glow_levels.back() : 1.0);
    program->set("reach", texel(_glow[i + 1]));
    program->set_texture("source", _glow[i + 1].texture());
    picture.draw();
  }
  glDisable(GL_BLEND);
  return true;
}

}  // namespace engine::gl
