// Looks at a whole match.
#include <gtest/gtest.h>

#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "engine/log.h"
#include "game/stage/show/match_show.h"

namespace kav {
namespace {

const engine::Files files;

void draw_match(const MatchAssets& assets, const engine::SdlDisplay::Options& options) {
  const auto display = engine::SdlDisplay::open(options);
  if (!display) GTEST_SKIP() << display.error();
  engine::GlRenderer renderer(files, **display);
  engine::Actions actions = default_actions();
  engine::Ui ui;
  Match match({.mode = Mode::BR, .seed = 7, .ships = 100}, assets.models);
  DirectOrders orders(match.sim, match.combat, *match.sim.player());
  MatchShow show(match, orders, assets, profile_for(Tier::HIGH, options.mobile_gl), actions, **display, ui);
  match.step();
  show.frame(STEP, 0.0);
  renderer.prepare(show.scene());  // all programs, also of what isn't in view
  renderer.draw(show.scene());
  EXPECT_LT(renderer.figures().draw_calls, 250);

  const engine::Image image = renderer.picture();
  const std::uint8_t* sky = image.at(80, 2);
  const std::uint8_t* sea = image.at(20, 80);
  EXPECT_GT(sky[2], sky[0]);
  EXPECT_GT(sea[2], sea[0]);
  EXPECT_GT(sky[2], sea[2]);
}

TEST(MatchPicture, IsDrawnInFewCallsAndWithoutComplaint) {
  std::string log;
  engine::set_log_sink([&log](engine::LogTo, std::string_view line) { log += line; });
  const Models models = Models::load(files).value();
  engine::Fonts fonts;
  const MatchAssets assets(files, models, fonts);
  draw_match(assets, {.width = 160, .height = 90, .offscreen = true});
  draw_match(assets, {.width = 160, .height = 90, .offscreen = true, .mobile_gl = true});
  engine::set_log_sink({});
  EXPECT_EQ(log, "");
}

}  // namespace
}  // namespace kav
