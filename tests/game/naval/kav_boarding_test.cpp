#include "game/naval/kav_boarding.h"

#include <gtest/gtest.h>

#include "tests/game/naval/sea.h"
#include "tests/game/world/maps.h"

namespace kav {
namespace {

// Ship 0 is the player's and lies at the origin; two bots lie beside each other at `place`, a fourth far away.
class DeckBattles : public testing::Test {
 protected:
  void put_pair_at(const engine::Vec2& place) {
    attacker.teleport(place, 0.3);
    defender.teleport(place + engine::Vec2(-9.0f, 2.0f), 3.0);
  }
  void run(double seconds) { sea.run(seconds); }
  static void give_crew(Ship& ship, int count) {
    ship.state.crew.clear();
    for (int i = 0; i < count; ++i) ship.state.crew.push_back({DECK.crew_hp, Weapon::RIFLE});
  }

  void SetUp() override {
    player.teleport({0.0f, 0.0f}, 0.0);
    stranger.teleport({1000.0f, 1000.0f}, 0.0);
    put_pair_at({100.0f, 0.0f});
    sim.view.update();
    sea.events.battle_round.connect([this](const Battle&) { rounds.push_back(sim.match_time()); });
    sea.events.battle_finished.connect([this](Ship& w, Ship&) { winner = &w; });
  }

  Sea sea{Mode::QUICK, 4, World(map_with(Mode::QUICK, {}))};
  Sim& sim = sea.sim;
  Boarding& boarding = sea.boarding;
  Ship &player = sim.ships()[0], &attacker = sim.ships()[1], &defender = sim.ships()[2], &stranger = sim.ships()[3];
  std::vector<double> rounds;
  Ship* winner = nullptr;
};

TEST_F(DeckBattles, NearTheFocusTheyTakeTheirTime) {
  boarding.start(attacker, defender);
  run(4.0);
  ASSERT_GE(rounds.size(), 3u);
  for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(rounds[i], 1.7 + static_cast<double>(i), STEP + 1e-9);
  EXPECT_TRUE(attacker.locked && defender.locked);
}

TEST_F(DeckBattles, TheDefenderIsLaidAlongside) {
  boarding.start(attacker, defender);
  run(0.5);
  const engine::Vec2 half_way = defender.pos2();
  run(0.975 + STEP - 0.5);
  // On the attacker's starboard side, two half beams and the gap away, heading the other way.
  const engine::Vec2 goal = attacker.pos2() - attacker.port_beam() * (4.5f + 1.8f);
  EXPECT_NEAR(engine::distance(defender.pos2(), goal), 0.0, 1e-3);
  EXPECT_GT(engine::distance(half_way, goal), 0.5);
  EXPECT_NEAR(engine::distance(defender.heading(), -attacker.heading()), 0.0, 1e-5);
}

TEST_F(DeckBattles, TheDefenderIsNeverLaidOnLand) {
  Sea shore(Mode::QUICK, 2, World(map_with(Mode::QUICK, {{{26.0f, 0.0f}, 20.0}, {{-26.0f, 0.0f}, 20.0}})));
  Ship& guest = shore.sim.ships()[1];
  shore.sim.ships()[0].teleport({0.0f, 0.0f}, 0.0);
  guest.teleport({5.0f, 30.0f}, 0.0);
  shore.sim.view.update();
  shore.boarding.start(shore.sim.ships()[0], guest);
  for (int i = 0; i < std::lround(BATTLE_INTRO_S / STEP); ++i) {
    shore.step();
    for (const engine::Vec2& center : guest.keel_circles()) {
      EXPECT_LT(glm::length(shore.world.collide_circle(center, guest.radius())), 0.01) << i;
    }
  }
  EXPECT_LT(engine::distance(guest.pos2(), shore.sim.ships()[0].pos2()), 10.0);
}

TEST_F(DeckBattles, FarFromEveryCaptainTheyAreDecidedAtOnce) {
  put_pair_at({400.0f, 0.0f});
  give_crew(attacker, 1);
  attacker.state.supplies.fill(1);
  attacker.state.hull_hp = 100.0;
  sim.use_supply(attacker, SupplyAction::REPAIR);
  ASSERT_TRUE(attacker.state.use_kind);
  boarding.start(attacker, defender);
  EXPECT_FALSE(attacker.state.use_kind) << "nobody mends meanwhile";
  EXPECT_FALSE(boarding.battle_of(attacker)->timed);
  boarding.tick(STEP);
  EXPECT_EQ(winner, &attacker);
  EXPECT_TRUE(rounds.empty());
  EXPECT_FALSE(attacker.locked);
  EXPECT_TRUE(defender.locked && defender.afloat());
  sim.referee.end_step();
  EXPECT_FALSE(defender.afloat());
  EXPECT_EQ(sim.referee.stats(defender).how, Cause::BOARDED);
}

TEST_F(DeckBattles, ACrewBeatsACrewlessShipWithoutABlow) {
  give_crew(defender, 1);
  boarding.start(attacker, defender);
  run(1.2);
  EXPECT_EQ(winner, nullptr);
  run(0.2);
  EXPECT_EQ(winner, &defender);
  EXPECT_TRUE(rounds.empty());
  EXPECT_FALSE(attacker.afloat());
  EXPECT_TRUE(defender.locked);  // until the outro is over
  run(2.9);
  EXPECT_FALSE(defender.locked);
  EXPECT_FALSE(boarding.is_active(defender));
}

TEST_F(DeckBattles, ABusyShipStartsNoOther) {
  give_crew(attacker, 1);
  boarding.start(attacker, defender);
  run(2.0);  // in the outro
  for (Ship* other : {&stranger, &attacker}) {
    boarding.start(attacker, *other);
    boarding.start(*other, attacker);
  }
  boarding.start(stranger, stranger);
  EXPECT_EQ(boarding.battles().size(), 1u);
  EXPECT_FALSE(stranger.locked);
}

TEST_F(DeckBattles, AreBrokenOffWhenAThirdShipSinksOne) {
  boarding.start(attacker, defender);
  run(2.0);
  attacker.state.captain.hp = 0.0;
  sim.referee.eliminate(defender, &stranger, Cause::SUNK);
  sim.referee.end_step();
  EXPECT_EQ(winner, nullptr);
  EXPECT_TRUE(boarding.battles().empty());
  EXPECT_FALSE(attacker.locked);
  EXPECT_GE(attacker.state.captain.hp, 1.0);
}

TEST_F(DeckBattles, EndWithTheWinnerEvenInTheOutro) {
  give_crew(attacker, 1);
  boarding.start(attacker, defender);
  run(2.0);
  ASSERT_EQ(winner, &attacker);
  EXPECT_TRUE(boarding.is_active(attacker));  // the loser is gone, the outro goes on
  sim.referee.eliminate(attacker, &stranger, Cause::SUNK);
  sim.referee.end_step();
  EXPECT_TRUE(boarding.battles().empty());
}

TEST_F(DeckBattles, ALoserThatIsSparedSailsOn) {
  give_crew(attacker, 1);
  defender.guard.floor = 0.1;
  for (const float distance : {100.0f, 400.0f}) {  // timed, then not
    put_pair_at({distance, 0.0f});
    boarding.start(attacker, defender);
    run(5.0);
    EXPECT_EQ(winner, &attacker);
    EXPECT_TRUE(defender.afloat());
    EXPECT_FALSE(defender.locked) << distance;
    EXPECT_EQ(attacker.state.items_collected, 0) << "the spared ship keeps its cargo";
  }
}

TEST_F(DeckBattles, OnAServerTheyTakeTimeWhereAHumanIsNear) {
  Sea server(Mode::QUICK, 4, World(map_with(Mode::QUICK, {})), Role::SERVER);
  std::vector<Ship>& ships = server.sim.ships();
  for (std::size_t i = 0; i < 4; ++i) ships[i].teleport({0.0f, 0.0f}, 0.0);
  server.boarding.start(ships[0], ships[1]);
  EXPECT_FALSE(server.boarding.battle_of(ships[0])->timed);  // only bots here

  server.sim.seats.set_human(ships[3], true);
  ships[3].teleport({0.0f, 260.0f}, 0.0);
  server.boarding.abort(ships[0]);
  server.boarding.start(ships[0], ships[1]);
  EXPECT_FALSE(server.boarding.battle_of(ships[0])->timed);

  server.boarding.abort(ships[0]);
  ships[1].teleport({0.0f, 20.0f}, 0.0);
  server.boarding.start(ships[0], ships[1]);
  EXPECT_TRUE(server.boarding.battle_of(ships[0])->timed);
}

}  // namespace
}  // namespace kav
