#include "game/menus/show/results_screen.h"

#include "game/menus/show/kav_ui.h"
#include "tests/game/hud/show/bridge.h"

namespace kav {
namespace {

TEST(Results, EachNumberStandsOverItsName) {
  const engine::Files no_pictures{"/nowhere"};
  engine::Fonts fonts;
  MenuAssets assets{no_pictures, fonts};
  engine::Ui ui;
  MenuLayer menus{ui, assets, "desktop"};
  auto& results = menus.add<ResultsScreen>(ScreenKey::RESULTS);
  results.set({.card = {.place = 5, .total = 30, .eliminations = 2, .items = 7, .best_level = 3, .time_s = 305.0}});
  menus.show(ScreenKey::RESULTS);
  EXPECT_EQ(Bridge::words(*menus.root().find("PlaceGrid")),
            "2 | Ships sunk | 5:05 | Time survived | 7 | Items looted | Level 3 | Best ship");
}

}  // namespace
}  // namespace kav
