// How long a map takes to make, and what is asked of it many times in a step.
#include <fmt/format.h>

#include "bench/measure.h"
#include "game/world/kav_world.h"

namespace {

template <class Question>
void ask_everywhere(const char* name, const kav::World& world, const Question& question) {
  engine::Random random(2);
  std::vector<engine::Vec2> places(100000);
  for (engine::Vec2& place : places) {
    place.x = static_cast<float>(random.real(-world.radius(), world.radius()));
    place.y = static_cast<float>(random.real(-world.radius(), world.radius()));
  }
  volatile double result = 0.0;  // so that the compiler can't leave the calls out
  const double ms = time_of(50, [&] {
    for (const engine::Vec2& place : places) result = question(place);
  });
  fmt::print("{} {:.1f} ns\n", name, 1e6 * ms / static_cast<double>(places.size()));
}

}  // namespace

int main() {
  using kav::Mode;
  for (const Mode mode : {Mode::BR, Mode::QUICK, Mode::PRACTICE}) {
    fmt::print("world_{} {:.2f} ms\n", kav::word(mode), time_of(50, [&] { kav::World(mode, engine::Random(1)); }));
  }
  const kav::World world(Mode::BR, engine::Random(1));
  ask_everywhere("collide_circle", world, [&](const engine::Vec2& at) { return world.collide_circle(at, 25.0).x; });
  ask_everywhere("island_at", world, [&](const engine::Vec2& at) { return world.island_at(at); });
  ask_everywhere("height_at", world, [&](const engine::Vec2& at) { return world.height_at(at); });
}
