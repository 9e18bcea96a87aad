// How often a battle royale flashes in its worst second, as a bot's captain sees it, first at the storm's wall. More
// than three could harm somebody. `build/release/flash_bench 1800` watches a whole match, for whoever adds light or
// effects.
#include <fmt/format.h>

#include "bench/shown_battle.h"
#include "engine/show/flash_meter.h"

namespace kav {
namespace {

constexpr double AT_WALL_S = 10.0;

void print(std::string_view kind, const engine::FlashMeter::Worst& worst) {
  fmt::print("flash_{} {} a_second\n", kind, worst.flashes);
  if (worst.flashes <= engine::FlashMeter::SAFE) return;
  fmt::print("  at {:.1f} s, {:.0f} % from the left and {:.0f} % from the top\n", worst.at, 100.0 * worst.where.x,
             100.0 * worst.where.y);
}

int run(double seconds) {
  const double picture_s = 0.5 * STEP;
  ShownBattle battle(320, 180, profile_for(Tier::LOW, false));
  Match& match = battle.match;
  Ship& ship = *match.sim.player();
  match.sim.seats.set_controller(ship, Controller::BOT);
  match.storm.start();
  battle.ui.set_window(battle.display->size());
  battle.show.hud().set_shown(true);
  engine::FlashMeter meter;
  for (int picture = 0; picture * picture_s < seconds; ++picture) {
    const bool has_stepped = picture % 2 == 0;
    if (has_stepped) match.step();
    if (picture * picture_s < AT_WALL_S) {
      ship.teleport(match.storm.safe_center() + engine::Vec2(match.storm.safe_radius(), 0.0), 0.0);
    }
    battle.show.frame(picture_s, has_stepped ? 0.0 : picture_s);
    battle.ui.frame(picture_s);
    battle.renderer.draw(&battle.show.scene(), &battle.ui.drawing());
    meter.see(battle.renderer.picture(), picture * picture_s);
  }
  print("light", meter.light());
  print("red", meter.red());
  return 0;
}

}  // namespace
}  // namespace kav

int main(int argc, char** argv) { return kav::run(argc > 1 ? std::atof(argv[1]) : 20.0); }
