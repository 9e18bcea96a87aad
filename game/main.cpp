#include "engine/device/gl_renderer.h"
#include "engine/device/platform.h"
#include "engine/device/sdl_display.h"
#include "engine/device/sdl_speaker.h"
#include "engine/log.h"
#include "game/match/headless.h"
#include "game/stage/show/game.h"

// Told on the terminal for as long as nothing on the screen does.
constexpr std::array KEYS{
    "W S          more sail, less sail; hold S at a stop: astern",
    "A D          rudder",
    "mouse        look around and aim; wheel: nearer, farther",
    "left, Space  fire the broadside on the side you look at, at the middle of the view",
    "right, E     throw the harpoon at a ship ahead",
    "C            hold: cut harpoon lines",
    "F            hold: spyglass",
    "Q R          shield, repair",
    "Escape       pause",
    "Loot chests and huts: lie still at their shore. Take what floats: sail over it.",
    "A new ship has one cannon, to port.",
};

int main(int argc, char** argv) {
  const kav::LaunchOptions options = kav::parse_args({argv + 1, argv + argc});
  const engine::Files files;
  const kav::Models models = kav::Models::load(files);
  const engine::SystemClock clock;

  const auto [width, height] = kav::window_size(options);
  const auto display = engine::SdlDisplay::open({.width = width, .height = height, .mobile_gl = options.mobile});
  if (!display) {
    engine::log("[kav] {} The match runs on its own.", display.error());
    return kav::run_headless(options, models, clock);
  }
  if (const auto icon = engine::read_image(files, "kav/ui/icons/ship_l3.png")) (*display)->set_icon(*icon);
  const bool watched = (*display)->has_window();
  if (!watched && options.shots.empty()) {
    engine::log("[kav] There is no display, so the match runs on its own. With --kav-shots=FOLDER it takes pictures.");
    return kav::run_headless(options, models, clock);
  }

  engine::GlRenderer renderer(files, **display);
  const bool slow = renderer.software() && watched;  // pictures may take their time
  if (slow) {
    engine::log("[kav] This machine has no graphics card that the game can use: the processor draws, and draws less.");
  }
  const kav::DeviceInfo device{.os = engine::system_name(),
                               .gpu = renderer.adapter(),
                               .ram_gb = engine::memory_gb(),
                               .mobile = !(*display)->has_mouse(),
                               .software = slow};
  engine::Fonts fonts;
  const kav::MatchAssets assets(files, models, fonts);
  kav::MenuAssets menu_assets(files, fonts);
  engine::Mixer mixer;
  const auto speaker = watched ? engine::SdlSpeaker::open(mixer) : nullptr;
  if (watched && !options.auto_play) {
    for (const std::string_view line : KEYS) engine::log("{}", line);
  }
  kav::Game game(options, assets, menu_assets,
                 {**display, renderer, clock, device, watched, speaker ? &mixer : nullptr});
  return game.run();
}
