// What a frame of a battle royale with 100 ships costs the processor, apart from drawing itself: the driver here
// throws away whatever it is given.
#include <fmt/format.h>

#include "bench/allocations.h"
#include "bench/measure.h"
#include "bench/shown_battle.h"

namespace kav {
namespace {

constexpr int WARM_UP_FRAMES = 120, FRAMES = 600;
constexpr double FRAME_S = 1.0 / 60.0;

void print(std::string_view scene, std::string_view name, double value, std::string_view unit) {
  fmt::print("{}_{} {:.4g} {}\n", scene, name, value, unit);
}

// The mean of some seconds at 60 frames a second.
void measure(std::string_view name, Match& match, MatchShow& show, engine::Renderer& renderer) {
  double show_ms = 0.0, render_ms = 0.0;
  int calls = 0;
  long triangles = 0, allocated = 0;
  for (int i = -WARM_UP_FRAMES; i < FRAMES; ++i) {
    if (i % 2 == 0) match.step();
    const long allocated_before = allocations;
    const double start = processor_ms();
    show.frame(FRAME_S, (i & 1) * FRAME_S);
    const double shown = processor_ms();
    renderer.draw(show.scene());
    if (i < 0) continue;
    show_ms += shown - start;
    render_ms += processor_ms() - shown;
    allocated += allocations - allocated_before;
    calls = std::max(calls, renderer.figures().draw_calls);
    triangles = std::max(triangles, renderer.figures().triangles);
  }
  print(name, "show", show_ms / FRAMES, "ms");
  print(name, "render", render_ms / FRAMES, "ms");
  print(name, "calls", calls, "calls");
  print(name, "triangles", static_cast<double>(triangles), "triangles");
  print(name, "allocations", static_cast<double>(allocated) / FRAMES, "a_frame");
}

// What the player reads, apart from the rest of the frame.
void measure_hud(Match& match, MatchShow& show, const Kit& kit) {
  engine::Ui ui;
  ui.set_window({1920.0f, 1080.0f});
  Hud hud(ui, kit, match, show.scene().camera, show.camera(), show.input(), "");
  hud.set_shown(true);
  double spent = 0.0;
  long allocated = 0;
  std::size_t calls = 0;
  for (int i = -WARM_UP_FRAMES; i < FRAMES; ++i) {
    if (i % 2 == 0) match.step();
    show.frame(FRAME_S, (i & 1) * FRAME_S);
    const long allocated_before = allocations;
    const double start = processor_ms();
    hud.frame(FRAME_S);
    ui.frame(FRAME_S);
    const engine::CanvasList& drawing = ui.drawing();
    if (i < 0) continue;
    spent += processor_ms() - start;
    allocated += allocations - allocated_before;
    calls = std::max(calls, drawing.batches.size());
  }
  print("hud", "frame", spent / FRAMES, "ms");
  print("hud", "calls", static_cast<double>(calls), "calls");
  print("hud", "allocations", static_cast<double>(allocated) / FRAMES, "a_frame");
}

// All ships within cannon shot of the player, who sees many of them.
void gather(Match& match) {
  constexpr double APART_M = 60.0;
  const engine::Vec2 middle = match.sim.player()->pos2();
  for (Ship& ship : match.sim.ships()) {
    const double angle = 2.4 * ship.id(), distance = APART_M * std::sqrt(ship.id());
    ship.teleport(middle + polar(angle, distance), ship.yaw());
  }
}

int run() {
  setenv("GALLIUM_NOOP", "1", 1);
  ShownBattle battle(320, 180, profile_for(Tier::HIGH, false));
  Match& match = battle.match;
  MatchShow& show = battle.show;
  engine::GlRenderer& renderer = battle.renderer;
  renderer.prepare(show.scene());
  renderer.draw(show.scene());
  print("frame", "load", static_cast<double>(battle.clock.micros() - battle.loads_since) / 1000.0, "ms");

  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  match.storm.start();
  match.sim.player()->guard.floor = 0.5;  // a ship that is lost has little to read
  measure("frame", match, show, renderer);
  gather(match);
  measure("crowd", match, show, renderer);
  measure_hud(match, show, battle.assets.kit);
  return 0;
}

}  // namespace
}  // namespace kav

int main() { return kav::run(); }
