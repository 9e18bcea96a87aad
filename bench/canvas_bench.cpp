// What a frame like a match's readouts costs the processor: 2,000 shapes and 200 texts in 100 controls. The driver here
// throws away whatever it is given.
#include <fmt/format.h>

#include "bench/allocations.h"
#include "bench/measure.h"
#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "engine/show/font.h"
#include "engine/show/style_box.h"

namespace {

using namespace engine;

constexpr int CONTROLS = 100;
constexpr Color BACK{0.1f, 0.07f, 0.05f, 0.8f}, GOLD{0.9f, 0.7f, 0.2f, 1.0f};

// 20 shapes and 2 texts.
void draw_readout(Canvas& canvas, const FlatStyle& box, const TextStyle& text, const Sprite& icon) {
  canvas.clear();
  canvas.draw_style_box(box, {{0, 0}, {170, 90}});
  for (int i = 0; i < 8; ++i) {
    canvas.draw_rect({{10.0f + 18.0f * i, 50}, {14, 8}}, GOLD);
    canvas.draw_line({10.0f + 18.0f * i, 60}, {24.0f + 18.0f * i, 64}, GOLD, 2.0, true);
  }
  canvas.draw_circle({150, 20}, 8.0, GOLD, true, -1.0, true);
  canvas.draw_arc({150, 20}, 12.0, 0.0, 4.0, GOLD, 3.0, true);
  canvas.draw_texture_rect(icon, {{130, 64}, {24, 24}});
  canvas.draw_text(text, {10, 30}, "1,250 / 2,000");
  canvas.draw_text(text, {10, 84}, "Broadside");
}

}  // namespace

int main() {
  setenv("GALLIUM_NOOP", "1", 1);
  const auto display = SdlDisplay::open({.width = 1920, .height = 1080, .offscreen = true});
  if (!display) {
    fmt::print(stderr, "{}\n", display.error());
    return 1;
  }
  const Files files;
  GlRenderer renderer(files, **display);
  Fonts fonts;
  FlatStyle box;
  box.fill = BACK;
  box.border = Sides::all(2.0f);
  box.border_color = GOLD;
  box.set_radius(12.0);
  const TextStyle text{.font = fonts.get(Typeface::SLAB), .size = 24, .outline = 4, .outline_color = BACK};
  const Sprite icon(std::make_shared<Texture>(Image(64, 64)));

  std::vector<Canvas> controls(CONTROLS);
  CanvasList frame;
  const auto build = [&] {
    for (Canvas& canvas : controls) draw_readout(canvas, box, text, icon);
  };
  const auto join = [&] {
    frame.clear();
    for (int i = 0; i < CONTROLS; ++i) {
      const Vec2 place(i % 10 * 190.0f, static_cast<float>(i / 10) * 105.0f);
      frame.append(controls[static_cast<std::size_t>(i)].list, Transform2::moved(place), {}, std::nullopt);
    }
  };
  const auto draw = [&] { renderer.draw(nullptr, &frame); };
  const auto all = [&] {
    build();
    join();
    draw();
  };
  for (int i = 0; i < 10; ++i) all();  // loads everything

  constexpr int FRAMES = 500;
  fmt::print("canvas_build {:.3f} ms\n", time_of(FRAMES, build));
  fmt::print("canvas_join {:.3f} ms\n", time_of(FRAMES, join));
  fmt::print("canvas_draw {:.3f} ms\n", time_of(FRAMES, draw));
  const long before = allocations;
  for (int i = 0; i < FRAMES; ++i) all();
  fmt::print("canvas_allocations {:.2f} a_frame\n", static_cast<double>(allocations - before) / FRAMES);
  fmt::print("canvas_vertices {} vertices\n", frame.vertices.size());
  fmt::print("canvas_calls {} calls\n", renderer.figures().draw_calls);
}
