#include "engine/files.h"
#include "game/core/headless.h"

int main(int argc, char** argv) {
  const kav::LaunchOptions options = kav::parse_args({argv + 1, argv + argc});
  const kav::Models models = kav::Models::load(engine::Files());
  return kav::run_headless(options, models, engine::SystemClock());
}
