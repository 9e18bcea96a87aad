// How battles among bots go, as a designer reads them: averages over some seeds of each mode with a storm.
// `build/release/battles_bench 20` takes 20 seeds instead of 5.

#include "engine/files.h"
#include "engine/text.h"
#include "game/match/match.h"

namespace kav {
namespace {

struct Battle {
  double minutes = 0.0;
  std::vector<double> lost_at;  // minutes, in order
  engine::ByKind<Cause, int> lost_by;
  std::array<std::array<int, 5>, 7> levels{};  // ships afloat by tenths of the storm's time (0, 15, ... 90 %) and level
  double looted = 0.0;                         // share of the ships that ever took an item
  double aground = 0.0;                        // blows on islands, a ship and hour
  double idle = 0.0;  // share of the time afloat spent without way, out of a deck battle and not looting
  double winner_elims = 0.0;
  double final_radius = 0.0;  // of the safe circle when the battle was decided
};

Battle fight(Mode mode, std::uint64_t seed, const Models& models) {
  Match match({.mode = mode, .seed = seed, .ships = mode_row(mode).ships}, models);
  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  match.storm.start();

  Battle battle;
  match.events.eliminated.connect([&](const Elimination& news) {
    battle.lost_at.push_back(match.sim.match_time() / 60.0);
    ++battle.lost_by[news.how];
  });
  int island_blows = 0;
  match.events.collided.connect([&](const Impact& impact) { island_blows += !impact.other; });
  double ship_seconds = 0.0, idle_seconds = 0.0;
  std::size_t next_levels = 0;
  while (!match.sim.referee.match_over()) {
    match.step();
    if (match.steps_run % 30 != 0) continue;
    for (const Ship* ship : match.sim.alive_ships()) {
      ship_seconds += 1.0;
      const bool busy = ship->locked || match.loot.progress_of(*ship) > 0.0 || match.combat.held(*ship);
      if (std::abs(ship->speed) < 0.5 && !busy) idle_seconds += 1.0;
    }
    const double due = storm_seconds(mode) * 0.15 * static_cast<double>(next_levels);
    if (next_levels < battle.levels.size() && match.sim.match_time() >= due) {
      for (const Ship* ship : match.sim.alive_ships()) ++battle.levels[next_levels][ship->state.level];
      ++next_levels;
    }
  }
  battle.minutes = match.sim.match_time() / 60.0;
  const auto looted = [](const Ship& ship) { return ship.state.items_collected > 0; };
  const auto& ships = match.sim.ships();
  battle.looted = static_cast<double>(std::count_if(ships.begin(), ships.end(), looted)) / ships.size();
  battle.aground = island_blows / (ship_seconds / 3600.0);
  battle.idle = idle_seconds / ship_seconds;
  battle.winner_elims = match.sim.referee.winner()->state.eliminations;
  battle.final_radius = match.storm.safe_radius();
  return battle;
}

void report(Mode mode, int seeds, const Models& models) {
  std::vector<Battle> battles;
  for (int seed = 1; seed <= seeds; ++seed) battles.push_back(fight(mode, seed, models));

  const auto print = [&](std::string_view name, std::string_view unit, auto&& value) {
    double sum = 0.0;
    for (const Battle& battle : battles) sum += value(battle);
    fmt::print("{}_{} {:.2f} {}\n", word(mode), name, sum / seeds, unit);
  };
  print("length", "min", [](const Battle& b) { return b.minutes; });
  print("first_loss", "min", [](const Battle& b) { return b.lost_at.front(); });
  print("half_lost", "min", [](const Battle& b) { return b.lost_at[b.lost_at.size() / 2]; });
  print("last_five_span", "min", [](const Battle& b) { return b.lost_at.back() - b.lost_at.end()[-4]; });
  for (std::size_t cause = 0; cause < CAUSE_WORDS.size(); ++cause) {
    print(fmt::format("lost_{}", CAUSE_WORDS[cause]), "%",
          [&](const Battle& b) { return 100.0 * b.lost_by[cause] / b.lost_at.size(); });
  }
  for (std::size_t i = 0; i < battles[0].levels.size(); ++i) {
    for (int level = 2; level <= 4; ++level) {
      print(fmt::format("level{}_at_{}%", level, 15 * i), "ships", [&](const Battle& b) { return b.levels[i][level]; });
    }
  }
  print("ships_that_looted", "%", [](const Battle& b) { return 100.0 * b.looted; });
  print("island_blows", "per_ship_hour", [](const Battle& b) { return b.aground; });
  print("idle", "%", [](const Battle& b) { return 100.0 * b.idle; });
  print("winner_eliminations", "ships", [](const Battle& b) { return b.winner_elims; });
  print("circle_at_the_end", "m", [](const Battle& b) { return b.final_radius; });
}

}  // namespace
}  // namespace kav

int main(int argc, char** argv) {
  const int seeds = argc > 1 ? std::max(1, static_cast<int>(engine::forgiving_whole(argv[1]))) : 5;
  const kav::Models models = kav::Models::load(engine::Files()).value();
  for (const kav::Mode mode : {kav::Mode::BR, kav::Mode::QUICK}) kav::report(mode, seeds, models);
}
