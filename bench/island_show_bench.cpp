// How long the drawn islands of a match take to build, which is part of loading it.
#include <fmt/format.h>

#include <limits>

#include "engine/clock.h"
#include "game/world/show/kav_island_show.h"

namespace {

// Milliseconds; the shortest of many rounds counts, since a disturbance only ever makes one longer.
template <class Function>
double time_of(int rounds, const Function& function) {
  const engine::SystemClock clock;
  std::int64_t shortest = std::numeric_limits<std::int64_t>::max();
  for (int round = 0; round < rounds; ++round) {
    const std::int64_t start = clock.micros();
    function();
    shortest = std::min(shortest, clock.micros() - start);
  }
  return static_cast<double>(shortest) / 1000.0;
}

}  // namespace

int main() {
  fmt::print("island_textures {:.1f} ms\n", time_of(5, [] { kav::IslandTextures(); }));
  const kav::IslandTextures textures;
  for (const kav::Mode mode : {kav::Mode::BR, kav::Mode::QUICK}) {
    const kav::World world(mode, engine::Random(1));
    const double ms = time_of(10, [&] {
      engine::Scene scene;
      kav::IslandShow(scene, world, textures);
    });
    fmt::print("islands_{} {:.1f} ms\n", kav::word(mode), ms);
  }
}
