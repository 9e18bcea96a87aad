#include "game/online/online_match.h"

#include "engine/files.h"
#include "tests/game/online/chronicle.h"
#include "tests/game/online/voyage.h"

namespace kav {
namespace {

class OnlineMatches : public testing::Test {
 protected:
  std::unique_ptr<Match> quick(std::uint64_t seed) {
    auto match = std::make_unique<Match>(MatchSetup{Mode::QUICK, seed, 30, Role::SERVER}, models);
    for (Ship& ship : match->sim.ships()) match->sim.seats.set_controller(ship, Controller::BOT);
    return match;
  }

  const Models models = Models::load(engine::Files()).value();
};

// Where the server's ships were after each of its steps.
class Wake {
 public:
  void note(const Room& room) {
    std::vector<engine::Vec2>& places = _steps[room.step];
    for (const Ship& ship : room.match->sim.ships()) places.push_back(ship.pos2());
  }
  double distance(const Ship& shown, double step) const {
    const int at = static_cast<int>(step);
    const engine::Vec2 before = _steps.at(at)[shown.id()], after = _steps.at(at + 1)[shown.id()];
    return engine::distance(before + (after - before) * static_cast<float>(step - at), shown.pos2());
  }

 private:
  std::map<int, std::vector<engine::Vec2>> _steps;
};

TEST_F(OnlineMatches, ShipsAreShownWhereTheyWere) {
  struct Case {
    std::string_view network;
    double others_m, own_m;  // at most: from where they were, and from where it is now
  };
  for (const Case& c : {Case{"", 0.15, 1.5}, Case{"wifi_home", 0.4, 2.5}, Case{"lte_bad", 0.8, 5.0}}) {
    SCOPED_TRACE(c.network);
    Voyage voyage(quick(11), models, c.network);
    Wake wake;
    OnlinePlayer& ann = voyage.sign_on();
    double others_m = 0.0, own_m = 0.0;
    for (int i = 0; i < 30 * 60; ++i) {
      ann.online->orders.steer(3, std::sin(i * 0.01));
      voyage.step();
      wake.note(voyage.room);
      if (i < 30 * 5) continue;  // until the times are known
      const Ship& own = *ann.match().sim.player();
      own_m = std::max(own_m, engine::distance(own.pos2(), voyage.ship(0).pos2()));
      for (const Ship* ship : ann.match().sim.alive_ships()) {
        if (ship == &own || engine::distance(ship->pos2(), own.pos2()) > 800.0) continue;
        others_m = std::max(others_m, wake.distance(*ship, ann.online->timeline().render_step()));
      }
    }
    EXPECT_LT(others_m, c.others_m);
    EXPECT_LT(own_m, c.own_m);
    EXPECT_EQ(voyage.requests.back().world_digest, voyage.match().world.digest());
  }
}

TEST_F(OnlineMatches, WhatTheServerDoesNotShowIsOutOfSight) {
  Voyage voyage(SmallServer::row(3, 40.0), no_models(), "wifi_home");
  OnlinePlayer &ann = voyage.sign_on(), &ben = voyage.sign_on();
  const auto in_sight = [](OnlinePlayer& player) {
    std::vector<int> ids;
    for (const Ship* ship : player.match().sim.alive_ships()) ids.push_back(ship->id());
    return ids;
  };
  voyage.ship(0).teleport({-1600.0f, 0.0f}, 0.0);
  voyage.ship(1).teleport({1600.0f, 0.0f}, 0.0);
  voyage.ship(2).teleport({500.0f, 0.0f}, 0.0);  // for both too far to be told of in every snapshot
  voyage.sail(3.0);
  for (int i = 0; i < 60; ++i) {
    voyage.step();
    EXPECT_EQ(in_sight(ann), (std::vector<int>{0, 2}));
    EXPECT_EQ(in_sight(ben), (std::vector<int>{1, 2}));
  }
  EXPECT_EQ(ben.match().sim.alive_count(), 3);
  voyage.ship(0).teleport({0.0f, 0.0f}, 0.0);
  voyage.sail(1.0);
  EXPECT_EQ(in_sight(ben), (std::vector<int>{0, 1, 2}));
}

// A bot sails for the captain, so that he gets about.
TEST_F(OnlineMatches, AWholeMatchIsToldOnceAndEndsAlike) {
  Voyage voyage(quick(11), models, "lte_bad");
  const Chronicle real(voyage.match(), 0);
  voyage.match().storm.start();
  OnlinePlayer& ann = voyage.sign_on();
  const Chronicle seen(ann.match(), 0);
  voyage.match().sim.seats.set_controller(voyage.ship(0), Controller::BOT);
  while (!voyage.match().sim.referee.match_over()) {
    ASSERT_LT(voyage.match().sim.match_time(), 1200.0);
    voyage.step();
  }
  voyage.sail(3.0);
  std::vector<std::string> missing, extra;
  std::ranges::set_difference(real.lines(), seen.lines(), std::back_inserter(missing));
  std::ranges::set_difference(seen.lines(), real.lines(), std::back_inserter(extra));
  EXPECT_EQ(missing, std::vector<std::string>());
  EXPECT_EQ(extra, std::vector<std::string>());
  for (const Ship& ship : voyage.match().sim.ships()) EXPECT_EQ(ann.ship(ship.id()).state.place, ship.state.place);
  for (int cache = 1; cache <= voyage.match().loot.cache_count(); ++cache) {
    EXPECT_EQ(!ann.match().loot.entity(cache), !voyage.match().loot.entity(cache));
  }
}

}  // namespace
}  // namespace kav
