// What the sea costs: once a run, once a match, and whenever something afloat asks for the waves.
#include <fmt/format.h>

#include "bench/measure.h"
#include "game/presentation/show/kav_ocean.h"
#include "game/presentation/show/shore_map.h"
#include "game/world/kav_world.h"

int main() {
  fmt::print("sea_textures {:.1f} ms\n", time_of(10, [] { kav::SeaTextures(); }));
  const kav::SeaTextures textures;
  const kav::World world(kav::Mode::BR, engine::Random(1));
  fmt::print("shore_map {:.1f} ms\n", time_of(10, [&] { kav::draw_shore_map(world.islands(), world.radius()); }));

  engine::Scene scene;
  fmt::print("ocean {:.1f} ms\n", time_of(10, [&] { kav::Ocean(scene, textures); }));
  const kav::Ocean ocean(scene, textures);
  constexpr int PLACES = 10000;
  volatile double result = 0.0;  // so that the compiler can't leave the calls out
  const auto ask = [&](const auto& question) {
    return 1e6 / PLACES * time_of(100, [&] {
             for (int i = 0; i < PLACES; ++i) result = question(0.37 * i, -0.11 * i);
           });
  };
  fmt::print("swell_height {:.0f} ns\n", ask([&](double x, double z) { return ocean.height_at(x, z); }));
  fmt::print("swell_normal {:.0f} ns\n", ask([&](double x, double z) { return ocean.normal_at(x, z).y; }));
}
