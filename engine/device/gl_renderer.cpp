#include "engine/device/gl_renderer.h"

namespace engine {
namespace {

void set(GLenum switched, bool on) { on ? glEnable(switched) : glDisable(switched); }

void set_blending(Blend blend) {
  set(GL_BLEND, blend != Blend::OPAQUE);
  if (blend == Blend::ALPHA) glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
  if (blend == Blend::ADD) glBlendFunc(GL_SRC_ALPHA, GL_ONE);
  if (blend == Blend::MULTIPLY) glBlendFunc(GL_DST_COLOR, GL_ZERO);
  if (blend == Blend::PREMULTIPLIED) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

// How much fog lies over a thing, and how much of the fog's own light comes with it: none where light is added to
// what has its fog already, and as much as is covered where the program multiplies by its opacity itself.
Vec3 fogging(const Material& material) {
  const float amount = material.fogged ? 1.0f : 0.0f;
  switch (material.blend) {
    case Blend::ADD:
      return {amount, 0.0f, 0.0f};
    case Blend::PREMULTIPLIED:
      return {amount, 0.0f, 1.0f};
    default:
      return {amount, 1.0f, 0.0f};
  }
}

void set_standard_surface(gl::Program& program, const Material& material, gl::Textures& textures) {
  program.set("albedo", linear(material.albedo));
  program.set("emission", linear(material.emission) * static_cast<float>(material.emission_energy));
  program.set("albedo_map", material.albedo_map.get(), textures);
  program.set("has_albedo_map", material.albedo_map ? 1.0 : 0.0);
  program.set("vertex_colors", material.vertex_colors);
  program.set("roughness", material.roughness);
  program.set("metallic", material.metallic);
  program.set("unshaded", material.unshaded);
  program.set("receives_shadows", material.receives_shadows);
}

}  // namespace

GlRenderer::GlRenderer(const Files& files, const Display& display, bool in_time)
    : _display(display), _programs(files, _card) {
  _card.saving = _card.software && in_time;
  GLint frame = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &frame);  // not 0 everywhere
  _window.frame = static_cast<GLuint>(frame);
  glFrontFace(GL_CW);
}

void GlRenderer::prepare(const Scene& scene) {
  prepare(scene.root);
  CanvasList canvas;  // of nothing, by each program
  canvas.vertices.resize(1);
  for (const std::string& name : _programs.names_in("canvas")) {
    canvas.indices.insert(canvas.indices.end(), 3, 0);
    canvas.batches.push_back({.look = {.material = std::make_shared<Material>(name)}, .indices = 3});
  }
  _list.rehearsing = true;
  draw(&scene, &canvas);
  _list.rehearsing = false;
}

void GlRenderer::prepare(const Node& node) {
  const auto prepare_material = [this](const MaterialRef& material) {
    if (material) _programs.find(material->program(), gl::Programs::Kind::SURFACE);
  };
  if (node.kind() == Node::Kind::MESH || node.kind() == Node::Kind::INSTANCES) {
    const auto& drawn = static_cast<const DrawnNode&>(node);
    prepare_material(drawn.material);
    if (drawn.mesh && !drawn.material) {
      for (const Surface& surface : drawn.mesh->surfaces()) prepare_material(surface.material);
    }
  }
  for (const auto& child : node.children()) prepare(*child);
}

void GlRenderer::draw(const Scene* scene, const CanvasList* canvas) {
  const std::int64_t start = _clock.micros();
  const double seconds = static_cast<double>(start - std::exchange(_last_draw, start)) / 1e6;
  _figures = {};
  _last_light = nullptr;
  _window.width = static_cast<int>(_display.size().x);
  _window.height = static_cast<int>(_display.size().y);
  if (_window.width == 0 || _window.height == 0) return;  // minimised
  _textures.next_frame(seconds);
  _stopwatch.start();
  if (scene) draw_scene(*scene, seconds);
  glBindFramebuffer(GL_FRAMEBUFFER, _window.frame);
  glViewport(0, 0, _window.width, _window.height);
  if (!scene) {
    glClearColor(0.0f, 0.0f, 0.0f, 1.0f);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  if (canvas) _canvas_painter.draw(*canvas, {_window.width, _window.height}, _programs, _textures, _figures);
  _stopwatch.stop();
  _figures.cpu_ms = static_cast<double>(_clock.micros() - start) / 1000.0;
  _figures.card_ms = _card.software ? _figures.cpu_ms : _stopwatch.ms();
}

void GlRenderer::draw_scene(const Scene& scene, double seconds) {
  const double aspect = static_cast<double>(_window.width) / _window.height;

  _list.gather(scene, aspect);
  _meshes.begin_frame(seconds, _list.instances);
  gl::Shadows::Maps shadows;
  if (!_card.saving) shadows = _shadows.draw(scene, aspect, _list, _programs, _meshes, _figures);
  const gl::Camera camera(scene.camera, aspect, _card.reversed_depth);
  const auto scaled = [&](int size) { return std::max(1, static_cast<int>(std::lround(size * scene.render_scale))); };
  const int width = scaled(_window.width), height = scaled(_window.height);
  _values.update(scene, camera, {width, height}, shadows);
  _sky_light.update(scene, _programs, _textures, _picture);

  _last_edges = scene.edges == Edges::MULTISAMPLED && !_frame.offers_samples() ? Edges::FILTERED : scene.edges;
  _frame.begin(width, height, _last_edges == Edges::MULTISAMPLED);
  draw_calls(scene, _list.opaque);
  draw_sky(scene, camera);  // after what hides most of it, before what shines through
  draw_calls(scene, _list.transparent);
  _last_light = &_frame.end();
  _last_finish = scene.finish;
  _finisher.draw(_last_finish, _last_edges, *_last_light, _window, _programs, _picture);
}

void GlRenderer::draw_calls(const Scene& scene, const std::vector<DrawCall>& calls) {
  const Material* material = nullptr;
  bool usable = false;
  for (const DrawCall& call : calls) {
    if (call.material != material) {
      material = call.material;
      usable = use_material(scene, *material);
    }
    if (usable) _meshes.draw(call, _figures);
  }
}

// False when its program has errors.
bool GlRenderer::use_material(const Scene& scene, const Material& material) {
  gl::Program* const program = _programs.find(material.program(), gl::Programs::Kind::SURFACE);
  if (!program) return false;
  _frame.show_behind(program->looks_behind());
  if (material.depth_write) _frame.cover_behind();
  program->use();
  if (material.standard()) {
    set_standard_surface(*program, material, _textures);
  } else {
    program->fill(material.params, scene.shared, _textures);
  }
  program->set("fogging", fogging(material));
  set_blending(material.blend);
  set(GL_CULL_FACE, !material.two_sided);
  set(GL_DEPTH_TEST, material.depth_test);
  glDepthMask(material.depth_write ? GL_TRUE : GL_FALSE);
  return true;
}

void GlRenderer::draw_sky(const Scene& scene, const gl::Camera& camera) {
  gl::Program* const program = scene.sky ? _programs.find(scene.sky->program(), gl::Programs::Kind::SKY) : nullptr;
  if (!program) return;
  program->use();
  program->fill(scene.sky->params, scene.shared, _textures);
  program->set("sun_shown", 1.0);
  program->set("ray_forward", camera.forward);
  program->set("ray_right", camera.right);
  program->set("ray_up", camera.up);
  set_blending(Blend::OPAQUE);
  set(GL_CULL_FACE, false);
  set(GL_DEPTH_TEST, true);
  glDepthMask(GL_FALSE);
  _frame.begin_farthest();
  _picture.draw();
  _frame.end_farthest();
}

Image GlRenderer::picture(bool with_canvas) {
  Image image(_window.width, _window.height);
  if (image.empty()) return image;
  glBindFramebuffer(GL_FRAMEBUFFER, _window.frame);
  if (!with_canvas) {
    _without_canvas.make(image.width, image.height, GL_RGBA8);
    _without_canvas.bind();
    glClear(GL_COLOR_BUFFER_BIT);
    const gl::Finisher::Window instead{_without_canvas.frame(), image.width, image.height};
    if (_last_light) _finisher.draw(_last_finish, _last_edges, *_last_light, instead, _programs, _picture);
    glBindFramebuffer(GL_FRAMEBUFFER, _without_canvas.frame());
  }
  glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
  const std::ptrdiff_t row = std::ptrdiff_t{4} * image.width;
  for (int y = 0; y < image.height / 2; ++y) {  // the card's first row is the lowest
    std::swap_ranges(image.rgba.begin() + y * row, image.rgba.begin() + (y + 1) * row,
                     image.rgba.end() - (y + 1) * row);
  }
  return image;
}

std::string GlRenderer::adapter() const { return reinterpret_cast<const char*>(glGetString(GL_RENDERER)); }

}  // namespace engine
