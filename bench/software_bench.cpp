// What a frame costs a machine without a graphics card, where the processor draws: all its cores' time, at 1280 × 720.
#include <fmt/format.h>

#include "bench/measure.h"
#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "game/stage/show/match_show.h"

namespace kav {
namespace {

constexpr int WARM_UP_FRAMES = 10, FRAMES = 40;

double all_cores_ms() {
  timespec time{};
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

int run() {
  const auto display = engine::SdlDisplay::open({.width = 1280, .height = 720, .offscreen = true});
  if (!display) {
    fmt::print(stderr, "{}\n", display.error());
    return 1;
  }
  const engine::Files files;
  const Models models = Models::load(files).value();
  engine::GlRenderer renderer(files, **display, true);
  engine::Actions actions = default_actions();
  engine::Ui ui;
  engine::Fonts fonts;
  const MatchAssets assets(files, models, fonts);
  Match match({.mode = Mode::BR, .seed = 7, .ships = 100}, models);
  DirectOrders orders(match.sim, match.combat, *match.sim.player());
  const Quality quality({.software = true}, {});
  MatchShow show(match, orders, assets, quality.profile(), actions, **display, ui);
  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  match.storm.start();
  for (int i = 0; i < 9000; ++i) match.step();
  const engine::SystemClock clock;
  double worked = 0.0, alone = 0.0;
  std::int64_t start = 0;
  for (int i = -WARM_UP_FRAMES; i < FRAMES; ++i) {
    if (i == 0) {
      renderer.picture(false);
      worked = -all_cores_ms();
      alone = -processor_ms();
      start = clock.micros();
    }
    match.step();
    show.frame(STEP, 0.0);
    renderer.draw(show.scene());
  }
  renderer.picture(false);  // waits for all that is still being drawn
  worked += all_cores_ms();
  alone += processor_ms();
  fmt::print("software_frame {:.1f} ms\n", worked / FRAMES);
  fmt::print("software_alone {:.1f} ms\n", alone / FRAMES);
  fmt::print("software_wait {:.1f} ms\n", static_cast<double>(clock.micros() - start) / 1000.0 / FRAMES);
  fmt::print("software_calls {} calls\n", renderer.figures().draw_calls);
  return 0;
}

}  // namespace
}  // namespace kav

int main() { return kav::run(); }
