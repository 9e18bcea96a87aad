// What it costs to draw a hundred ships that wear looks, over a hundred classic ones: the time of all cores while the
// processor draws, in turns of some seconds each.
#include <fmt/format.h>

#include "bench/allocations.h"
#include "bench/measure.h"
#include "bench/shown_battle.h"
#include "game/account/shop.h"

namespace kav {
namespace {

constexpr int TURNS = 16, SETTLE_FRAMES = 150, FRAMES = 10;

// All sail the same way, close to the player.
void gather(Match& match) {
  const engine::Vec2 middle = match.sim.player()->pos2();
  for (Ship& ship : match.sim.ships()) {
    ship.state.level = 1 + ship.id() % MAX_LEVEL;
    ship.refresh();
    ship.teleport(middle + polar(2.4 * ship.id(), 40.0 * std::sqrt(ship.id())), match.sim.player()->yaw());
    ship.throttle = 3;
  }
}

int run() {
  ShownBattle battle(1280, 720, profile_for(Tier::MEDIUM, false));
  Match& match = battle.match;
  MatchShow& show = battle.show;
  engine::GlRenderer& renderer = battle.renderer;
  const auto frame = [&] {
    match.sim.tick(STEP);
    ++match.steps_run;
    show.frame(STEP, 0.0);
  };

  std::array<double, 2> spent{};
  long allocated = 0;
  for (int turn = 0; turn < TURNS; ++turn) {
    const bool classic = turn % 2 == 0;
    gather(match);
    for (Ship& ship : match.sim.ships()) {
      const auto look = static_cast<std::uint8_t>(classic ? 0 : 1 + ship.id() % (LOOKS.size() - 1));
      ship.state.looks = {look, look, look};
    }
    for (int i = 0; i < SETTLE_FRAMES; ++i) frame();
    renderer.draw(show.scene());
    renderer.picture(false);
    const double start = all_cores_ms();
    for (int i = 0; i < FRAMES; ++i) {
      const long before = allocations;
      frame();
      if (!classic) allocated += allocations - before;
      renderer.draw(show.scene());
    }
    renderer.picture(false);  // waits for all that is still being drawn
    spent[classic ? 0 : 1] += all_cores_ms() - start;
  }
  fmt::print("looks_classic {:.1f} ms\n", 2.0 * spent[0] / TURNS / FRAMES);
  fmt::print("looks_worn {:.1f} ms\n", 2.0 * spent[1] / TURNS / FRAMES);
  fmt::print("looks_cost {:.1f} %\n", 100.0 * (spent[1] / spent[0] - 1.0));
  fmt::print("looks_allocations {:.3g} a_frame\n", 2.0 * static_cast<double>(allocated) / TURNS / FRAMES);
  return 0;
}

}  // namespace
}  // namespace kav

int main() { return kav::run(); }
