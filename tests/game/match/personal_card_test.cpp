#include "game/match/personal_card.h"

#include <gtest/gtest.h>

#include "tests/game/naval/sea.h"

namespace kav {
namespace {

TEST(PersonalCard, TellsOfTheMatchAndWhoDecidedIt) {
  const Models models{engine::Value()};
  Match match({.mode = Mode::PRACTICE, .seed = 3, .ships = 4}, models);
  Sim& sim = match.sim;
  Ship &player = sim.ships()[0], &killer = sim.ships()[1];
  for (int i = 0; i < 30; ++i) match.step();
  const double lost_at = sim.match_time();
  sim.referee.eliminate(player, &killer, Cause::BOARDED);
  sim.referee.end_step();
  for (int i = 0; i < 30; ++i) match.step();

  PersonalCard card = personal_card(match, player, false, std::nullopt);
  EXPECT_EQ(card.place, 4);
  EXPECT_EQ(card.total, 4);
  EXPECT_DOUBLE_EQ(card.time_s, lost_at);
  EXPECT_EQ(card.how, Cause::BOARDED);
  EXPECT_EQ(card.killer->name, killer.state.name);
  EXPECT_FALSE(card.winner) << "the match goes on";

  let_win(killer, sim);
  sim.referee.end_step();
  card = personal_card(match, player, false, sim.match_time());
  EXPECT_EQ(card.winner->name, killer.state.name);
  EXPECT_DOUBLE_EQ(card.time_s, lost_at);
}

TEST(PersonalCard, OfAWinner) {
  const Models models{engine::Value()};
  Match match({.mode = Mode::PRACTICE, .seed = 3, .ships = 3}, models);
  Sim& sim = match.sim;
  sim.ships()[0].state.level = 3;
  for (int id : {1, 2}) sim.referee.eliminate(sim.ships()[id], sim.player(), Cause::SUNK);
  sim.referee.end_step();
  const PersonalCard card = personal_card(match, *sim.player(), true, 12.0);
  EXPECT_EQ(card.place, 1);
  EXPECT_EQ(card.eliminations, 2);
  EXPECT_EQ(card.best_level, 3);
  EXPECT_EQ(card.time_s, 12.0);
  EXPECT_FALSE(card.how || card.killer || card.winner);
}

}  // namespace
}  // namespace kav
