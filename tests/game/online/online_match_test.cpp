#include "game/online/online_match.h"

#include "engine/files.h"
#include "tests/game/online/voyage.h"

namespace kav {
namespace {

class OnlineMatches : public testing::Test {
 protected:
  std::unique_ptr<Match> quick(std::uint64_t seed) {
    auto match = std::make_unique<Match>(MatchSetup{Mode::QUICK, seed, 30, Role::SERVER}, models);
    for (Ship& ship : match->sim.ships()) match->sim.seats.set_controller(ship, Controller::BOT);
    match->storm.start();
    return match;
  }

  const Models models = Models::load(engine::Files()).value();
};

// Where the server's ships were at each of its steps.
class Wake {
 public:
  void note(const Match& match) {
    std::vector<engine::Vec2>& places = _steps.emplace_back();
    for (const Ship& ship : match.sim.ships()) places.push_back(ship.pos2());
  }
  double distance(const Ship& shown, double step) const {  // the first step is 1
    const auto at = static_cast<std::size_t>(step) - 1;
    const engine::Vec2 before = _steps.at(at)[shown.id()], after = _steps.at(at + 1)[shown.id()];
    return engine::distance(before + (after - before) * static_cast<float>(step - std::floor(step)), shown.pos2());
  }

 private:
  std::vector<std::vector<engine::Vec2>> _steps;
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
    voyage.before_step = [&] { wake.note(voyage.match()); };
    OnlinePlayer& ann = voyage.join();
    double others_m = 0.0, own_m = 0.0;
    for (int i = 0; i < 30 * 60; ++i) {
      ann.online->orders.steer(3, std::sin(i * 0.01));
      voyage.pass();
      if (i < 30 * 5) continue;  // until the times are known
      const Ship& own = *ann.match().sim.player();
      own_m = std::max(own_m, engine::distance(own.pos2(), voyage.ship(0).pos2()));
      for (const Ship* ship : ann.match().sim.alive_ships()) {
        if (ship == &own || engine::distance(ship->pos2(), own.pos2()) > 800.0) continue;
        others_m = std::max(others_m, wake.distance(*ship, ann.online->timeline().render_step() + 1.0));
      }
    }
    EXPECT_LT(others_m, c.others_m);
    EXPECT_LT(own_m, c.own_m);
    EXPECT_EQ(voyage.requests.back().world_digest, voyage.match().world.digest());
  }
}

}  // namespace
}  // namespace kav
