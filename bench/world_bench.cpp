// How long a map takes to make, and what is asked of it many times in a step.
#include <fmt/format.h>

#include <limits>

#include "engine/clock.h"
#include "game/world/kav_world.h"

namespace {

// Nanoseconds for one of `calls` calls. The shortest of many rounds counts.
template <class Round>
double time_of(int calls, const Round& round) {
  const engine::SystemClock clock;
  std::int64_t shortest = std::numeric_limits<std::int64_t>::max();
  for (int i = 0; i < 50; ++i) {
    const std::int64_t start = clock.micros();
    round();
    shortest = std::min(shortest, clock.micros() - start);
  }
  return shortest * 1000.0 / calls;
}

template <class Question>
void ask_everywhere(const char* name, const kav::World& world, const Question& question) {
  engine::Random random(2);
  std::vector<engine::Vec2> places(100000);
  for (engine::Vec2& place : places) {
    place.x = static_cast<float>(random.real(-world.radius(), world.radius()));
    place.y = static_cast<float>(random.real(-world.radius(), world.radius()));
  }
  volatile double result = 0.0;  // so that the compiler can't leave the calls out
  const double ns = time_of(static_cast<int>(places.size()), [&] {
    for (const engine::Vec2& place : places) result = question(place);
  });
  fmt::print("{} {:.1f} ns\n", name, ns);
}

}  // namespace

int main() {
  using kav::Mode;
  for (const Mode mode : {Mode::BR, Mode::QUICK, Mode::PRACTICE}) {
    const double ns = time_of(1, [&] { kav::World(mode, engine::Random(1)); });
    fmt::print("world_{} {:.2f} ms\n", kav::word(mode), ns / 1e6);
  }
  const kav::World world(Mode::BR, engine::Random(1));
  ask_everywhere("collide_circle", world, [&](const engine::Vec2& at) { return world.collide_circle(at, 25.0).x; });
  ask_everywhere("island_at", world, [&](const engine::Vec2& at) { return world.island_at(at); });
  ask_everywhere("height_at", world, [&](const engine::Vec2& at) { return world.height_at(at); });
}
