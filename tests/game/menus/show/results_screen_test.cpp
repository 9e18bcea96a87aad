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

TEST_F(Results, WhoseCrewSailedReadsWhyItBringsHimNothing) {
  MatchResults results{.table = {{.id = 4, .name = "Juno", .crew_sailed = true}, {.id = 5, .name = "Grisk"}},
                       .my_id = 4,
                       .gains = MatchGains{.kills = 2, .all_kills = 9},
                       .online = true};
  show(results);
  EXPECT_EQ(Bridge::words(*menus.root().find("MidCol")),
            "Your crew sailed your ship for most of the match. It brings no coins.");
  results.my_id = 5;
  show(results);
  EXPECT_EQ(Bridge::words(*menus.root().find("MidCol")).find("crew"), std::string::npos);
}

TEST_F(Results, TheFirstThreeStandAboveHimAndAsManyOfHisPartyAsHaveRoom) {
  MatchResults results{.my_id = 5, .party = {"2", "6", "7", "8"}};
  for (int i = 1; i <= 9; ++i) results.table.push_back({.id = i, .name = std::to_string(i), .place = i});
  for (const auto& [room, names] : {std::pair(0u, "1235"), {1u, "12356"}, {2u, "123567"}, {9u, "1235678"}}) {
    std::string shown;
    for (const ResultsRow* const row : top_captains(results, room)) shown += row->name;
    EXPECT_EQ(shown, names) << room;
  }
}

}  // namespace
}  // namespace kav
