// A battle royale with a hundred ships, and all that shows it without a window.
#pragma once

#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "game/stage/show/match_show.h"

namespace kav {

struct ShownBattle {
  ShownBattle(int width, int height, const QualityProfile& quality, bool patient = false)
      : display(engine::SdlDisplay::open({.width = width, .height = height, .offscreen = true}).value()),
        renderer(files, *display, patient),
        show(match, orders, assets, quality, actions, *display, ui) {}

  const std::unique_ptr<engine::SdlDisplay> display;
  const engine::Files files;
  const Models models = Models::load(files).value();
  engine::GlRenderer renderer;
  engine::Actions actions = default_actions();
  engine::Ui ui;
  const engine::SystemClock clock;
  const std::int64_t loads_since = clock.micros();
  engine::Fonts fonts;
  const MatchAssets assets{files, models, fonts};
  Match match{{.mode = Mode::BR, .seed = 7, .ships = 100}, models};
  DirectOrders orders{match.sim, match.combat, *match.sim.player()};
  MatchShow show;
};

}  // namespace kav
