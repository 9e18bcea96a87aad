// What a frame costs a machine without a graphics card, where the processor draws: all its cores' time, at 1280 × 720.
#include <fmt/format.h>

#include "bench/measure.h"
#include "bench/shown_battle.h"

namespace kav {
namespace {

constexpr int WARM_UP_FRAMES = 10, FRAMES = 40;

int run() {
  ShownBattle battle(1280, 720, Quality({.software = true}, {}).profile(), true);
  Match& match = battle.match;
  MatchShow& show = battle.show;
  engine::GlRenderer& renderer = battle.renderer;
  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  match.storm.start();
  for (int i = 0; i < 9000; ++i) match.step();
  double worked = 0.0, alone = 0.0;
  std::int64_t start = 0;
  for (int i = -WARM_UP_FRAMES; i < FRAMES; ++i) {
    if (i == 0) {
      renderer.picture(false);
      worked = -all_cores_ms();
      alone = -processor_ms();
      start = battle.clock.micros();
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
  fmt::print("software_wait {:.1f} ms\n", static_cast<double>(battle.clock.micros() - start) / 1000.0 / FRAMES);
  fmt::print("software_calls {} calls\n", renderer.figures().draw_calls);
  return 0;
}

}  // namespace
}  // namespace kav

int main() { return kav::run(); }
