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

// A fight from behind the player's ship, and then once more without each kind of thing.
TEST(MatchPicture, EverythingInAFightIsSeen) {
  const auto display = engine::SdlDisplay::open({.width = 320, .height = 180, .offscreen = true});
  if (!display) GTEST_SKIP() << display.error();
  engine::GlRenderer renderer(files, **display);
  const Models models = Models::load(files).value();
  engine::Fonts fonts;
  const MatchAssets assets(files, models, fonts);
  engine::Actions actions = default_actions();
  engine::Ui ui;
  Match match({.mode = Mode::QUICK, .seed = 7, .ships = 2}, models);
  match.bots.reset();
  DirectOrders orders(match.sim, match.combat, *match.sim.player());
  MatchShow show(match, orders, assets, profile_for(Tier::HIGH, false), actions, **display, ui);
  Ship &own = match.sim.ships()[0], &foe = match.sim.ships()[1];
  for (Ship* ship : {&own, &foe}) {
    ship->state.level = 2;
    ship->state.hull_hp = 0.2 * ship->state.hull_max;
    ship->refresh();
  }
  foe.teleport(own.pos2() + 50.0f * own.heading() + 25.0f * own.port_beam(), own.yaw() + 1.0);
  for (int i = 0; i < 90; ++i) {
    own.throttle = 3;
    if (i == 84) match.combat.fire_broadside(foe, Side::PORT, foe.position() + 60.0f * engine::on_sea(foe.port_beam()));
    match.step();
    show.frame(STEP, 0.0);
  }
  const auto draw = [&] {
    renderer.draw(show.scene());
    return renderer.picture();
  };
  const std::function<void(engine::Node&, std::string_view, const std::function<void(engine::Node&)>&)> change =
      [&](engine::Node& node, std::string_view name, const auto& how) {
        for (const auto& child : node.children()) {
          if (child->name == name) how(*child);
          change(*child, name, how);
        }
      };
  // How many pixels show a kind of thing.
  const auto seen = [&](std::string_view name) {
    const engine::Image with = draw();
    change(show.scene().root, name, [](engine::Node& node) { node.visible = false; });
    const engine::Image without = draw();
    change(show.scene().root, name, [](engine::Node& node) { node.visible = true; });
    int pixels = 0;
    for (std::size_t i = 0; i < with.rgba.size(); i += 4) {
      int difference = 0;
      for (std::size_t k = 0; k < 3; ++k) difference += std::abs(with.rgba[i + k] - without.rgba[i + k]);
      pixels += difference > 24;
    }
    return pixels;
  };
  for (const auto& [name, least] : {std::pair{"OceanSurface", 20000},
                                    {"StormWall", 8000},
                                    {"FxSprites", 800},
                                    {"Islands", 500},
                                    {"LootBeams", 100},
                                    {"Wakes", 40},
                                    {"HullFoam", 25},
                                    {"People", 15},
                                    {"Pennant", 10}}) {
    EXPECT_GT(seen(name), least) << name;
  }
  const int rigged = seen("Hull");
  change(show.scene().root, "Hull", [](engine::Node& hull) { static_cast<engine::MeshNode&>(hull).extra.y = 1.0f; });
  EXPECT_GT(rigged, 1.5 * seen("Hull")) << "sails";
}

}  // namespace
}  // namespace kav
