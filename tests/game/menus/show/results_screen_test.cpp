#include "game/menus/show/results_screen.h"

#include "game/menus/show/kav_ui.h"
#include "tests/game/hud/show/bridge.h"

namespace kav {
namespace {

class Results : public testing::Test {
 protected:
  void show(MatchResults results) {
    screen.set(std::move(results));
    menus.show(ScreenKey::RESULTS);
  }

  const engine::Files no_pictures{"/nowhere"};
  engine::Fonts fonts;
  MenuAssets assets{no_pictures, fonts};
  engine::Ui ui;
  MenuLayer menus{ui, assets, "desktop"};
  ResultsScreen& screen = menus.add<ResultsScreen>(ScreenKey::RESULTS);
};

TEST_F(Results, EachNumberStandsOverItsName) {
  show({.card = {.place = 5, .total = 30, .eliminations = 2, .items = 7, .best_level = 3, .time_s = 305.0}});
  EXPECT_EQ(Bridge::words(*menus.root().find("PlaceGrid")),
            "2 | Ships sunk | 5:05 | Time survived | 7 | Items looted | Level 3 | Best ship");
}

TEST_F(Results, AVictorsShipIsInSightWithHisNameUnlessACardTakesItsPlace) {
  const auto middle = [&] { return Bridge::words(*menus.root().find("MidCol")); };
  MatchResults results{.card = {.victory = true, .place = 1, .total = 2},
                       .table = {{.id = 3, .name = "Juno", .place = 1}, {.id = 0, .name = "Grisk", .place = 2}},
                       .my_id = 3,
                       .online = true};
  show(results);
  EXPECT_FALSE(menus.root().find("ResultsDim")->visible());
  EXPECT_EQ(middle(), "Juno");

  results.gains = MatchGains{.treasure = 100};
  show(results);
  EXPECT_EQ(middle().find("Juno"), std::string::npos) << middle();

  results.card.victory = false;
  results.gains.reset();
  show(results);
  EXPECT_TRUE(menus.root().find("ResultsDim")->visible());
  EXPECT_EQ(middle(), "");
}

}  // namespace
}  // namespace kav
