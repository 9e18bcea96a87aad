// How fast a whole battle royale runs, and what it takes.
//
// The yardstick sails 100 points and compares all their distances, a plain loop that noise on the machine slows
// just as much: a step should cost no more than ten of those.

#include <malloc.h>

#include "bench/allocations.h"
#include "bench/measure.h"
#include "engine/files.h"
#include "game/tutorial/tutorial_sea.h"

namespace kav {
namespace {

constexpr int SHIPS = 100;
constexpr std::uint64_t SEED = 7;
constexpr double WARM_S = 60.0;  // of match time, after which nothing should need new memory

double processor_seconds() { return processor_ms() / 1000.0; }

void print(std::string_view name, double value, std::string_view unit) {
  fmt::print("{} {:.3g} {}\n", name, value, unit);
}

// Seconds for one pass.
double yardstick() {
  constexpr int PASSES = 2000;
  std::array<engine::Vec2, SHIPS> pos, velocity;
  for (int i = 0; i < SHIPS; ++i) {
    pos[i] = {static_cast<float>(i * 37 % 100) * 40.0f, static_cast<float>(i * 61 % 100) * 40.0f};
    velocity[i] = {static_cast<float>(i % 7) - 3.0f, static_cast<float>(i % 5) - 2.0f};
  }
  int close = 0;
  const double start = processor_seconds();
  for (int pass = 0; pass < PASSES; ++pass) {
    for (int i = 0; i < SHIPS; ++i) pos[i] += velocity[i] * static_cast<float>(STEP);
    for (int a = 0; a < SHIPS; ++a) {
      for (int b = a + 1; b < SHIPS; ++b) close += engine::distance(pos[a], pos[b]) < 200.0;
    }
  }
  const double seconds = (processor_seconds() - start) / PASSES;
  return close >= 0 ? seconds : 0.0;  // the count is used, so that no compiler leaves the loop out
}

void run(const Models& models) {
  const std::size_t memory_before = mallinfo2().uordblks;
  const double build_start = processor_seconds();
  Match match({.mode = Mode::BR, .seed = SEED, .ships = SHIPS}, models);
  print("match_build", (processor_seconds() - build_start) * 1000.0, "ms");

  match.sim.seats.set_controller(*match.sim.player(), Controller::BOT);
  match.storm.start();
  long allocations_warm = 0;
  const double start = processor_seconds();
  while (!match.sim.referee.match_over()) {
    match.step();
    if (match.sim.match_time() < WARM_S) allocations_warm = allocations;
  }
  const double seconds = processor_seconds() - start;
  const double step = seconds / match.steps_run;
  print("match_speed", match.sim.match_time() / seconds, "simulated_s/processor_s");
  print("match_step", step * 1e6, "us");
  print("match_step_in_yardsticks", step / yardstick(), "yardsticks");
  print("match_memory", static_cast<double>(mallinfo2().uordblks - memory_before) / 1e6, "MB");
  print("match_allocations_after_first_minute", static_cast<double>(allocations - allocations_warm), "allocations");
}

// All lessons, one after the other, with a player who sails on and does nothing else.
void run_lessons(const Models& models) {
  constexpr int STEPS_EACH = 900;
  const ModeRow& mode = mode_row(Mode::TUTORIAL);
  Match match({.mode = Mode::TUTORIAL, .seed = *mode.seed, .ships = mode.ships}, models);
  TutorialSea sea(match);
  long allocated = 0;
  const double start = processor_seconds();
  for (std::size_t i = 0; i < STEP_WORDS.size(); ++i) {
    sea.begin(static_cast<LessonStep>(i));
    match.sim.player()->throttle = 2;
    const long before = allocations;
    for (int step = 0; step < STEPS_EACH; ++step) match.step();
    allocated += allocations - before;
  }
  print("lesson_step", (processor_seconds() - start) / match.steps_run * 1e6, "us");
  print("lesson_allocations", static_cast<double>(allocated), "allocations");
}

}  // namespace
}  // namespace kav

int main() {
  const kav::Models models = kav::Models::load(engine::Files()).value();
  kav::run(models);
  kav::run_lessons(models);
}
