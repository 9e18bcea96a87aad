/*
 * Checks deck battles from creation to their effect on the two ships. A battle is made from both
 * ships, advanced round by round with a random generator, and finished, which writes the outcome
 * back. Finishing takes just the battle yet changes the ships, so the battle refers to them and
 * they must outlive it. Other cases cover the storm striking in the middle of a battle, repeatable
 * results from one seed, and the power estimate used to judge another ship.
 */
#include <gtest/gtest.h>

#include "tests/game/rules/ships.h"

namespace kav {
namespace {

using Reason = DeckBattle::Reason;

// The captain does not count as crew. With crew on one side alone the battle is over when it is
// created, before any round; with crew on neither side the captains still have to fight it out.
TEST(RulesBattle, ACrewBeatsACrewlessShipAtOnce) {
  struct Case {
    int attacker_crew, defender_crew;
    BattleSide winner;
    Reason reason;
  };
  for (const Case& c : {Case{0, 1, BattleSide::DEFENDER, Reason::CREWLESS},
                        {1, 0, BattleSide::ATTACKER, Reason::CREWLESS},
                        {0, 0, BattleSide::NONE, Reason::NONE},
                        {1, 1, BattleSide::NONE, Reason::NONE}}) {
    ShipState attacker = new_ship(), defender = new_ship();
    if (c.attacker_crew) add_crew(attacker, {Weapon::SWORD});
    if (c.defender_crew) add_crew(defender, {Weapon::SWORD});
    const DeckBattle battle = Rules::deck_battle_new(attacker, defender);
    EXPECT_EQ(battle.winner, c.winner);
    EXPECT_EQ(battle.reason, c.reason);
    EXPECT_EQ(battle.done, c.winner != BattleSide::NONE);
  }
}

TEST(RulesBattle, ArmourCutsAStrike) {
  ShipState attacker = new_ship(), defender = new_ship();
  // Health of a million keeps both captains standing, so the strikes can be sampled over many
  // rounds.
  attacker.captain = {1e6, Weapon::GOLD_RIFLE};
  defender.captain.hp = 1e6;
  defender.captain_armor = 4;
  DeckBattle battle = Rules::deck_battle_new(attacker, defender);
  engine::Random rng(3);
  double least = 1e6, most = 0.0;
  for (int i = 0; i < 300; ++i) {
    const BattleHit strike = Rules::deck_battle_round(battle, rng)[0];
    // A miss says nothing about the range of damage.
    if (!strike.hit) continue;
    least = std::min(least, strike.dmg);
    most = std::max(most, strike.dmg);
  }
  // The limits fit a gold rifle's 37 damage cut by 65 % to 12.95, give or take a quarter: 9.7125
  // to 16.1875. The two inner checks make sure that the rolls come near both ends, so a narrower
  // spread fails too.
  EXPECT_GE(least, 9.71);
  EXPECT_LT(least, 10.0);
  EXPECT_LE(most, 16.19);
  EXPECT_GT(most, 15.9);
}

TEST(RulesBattle, BothSidesStrikeAtOnceAndTheAttackerWinsADoubleFall) {
  engine::Random rng(1);
  int double_falls = 0;
  for (int i = 0; i < 50; ++i) {
    ShipState attacker = new_ship(), defender = new_ship();
    // With one point of health any hit kills, which is why killed must equal hit below.
    attacker.captain.hp = defender.captain.hp = 1.0;
    DeckBattle battle = Rules::deck_battle_new(attacker, defender);
    const BattleHits hits = Rules::deck_battle_round(battle, rng);
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].killed, hits[0].hit);
    EXPECT_EQ(hits[1].killed, hits[1].hit);
    // Both strikes of a round count even if the first one kills. Rounds without a double fall
    // prove nothing about the tie and are skipped.
    if (!hits[0].killed || !hits[1].killed) continue;
    ++double_falls;
    EXPECT_EQ(battle.winner, BattleSide::ATTACKER);
    Rules::deck_battle_finish(battle);
    // The winner's captain is put back on his feet with 1 health although he was struck down,
    // while the loser stays at 0.
    EXPECT_EQ(attacker.captain.hp, 1.0);
    EXPECT_EQ(defender.captain.hp, 0.0);
  }
  // Without this the test would pass even if no double fall had come up.
  EXPECT_GT(double_falls, 0);
}

TEST(RulesBattle, ABattleBrokenOffSparesBothCaptains) {
  ShipState attacker = new_ship(), defender = new_ship();
  add_crew(attacker, {Weapon::SWORD});
  add_crew(defender, {Weapon::SWORD});
  // Both captains are down but each side has a crewman, so there is no winner yet. Finishing
  // without a single round must lift both captains to 1.
  attacker.captain.hp = defender.captain.hp = 0.0;
  DeckBattle battle = Rules::deck_battle_new(attacker, defender);
  Rules::deck_battle_finish(battle);
  EXPECT_EQ(attacker.captain.hp, 1.0);
  EXPECT_EQ(defender.captain.hp, 1.0);
  // A health changed after the finish shows whether a second finish would write the battle's old
  // value over it.
  attacker.captain.hp = 55.0;
  Rules::deck_battle_finish(battle);  // once is enough
  EXPECT_EQ(attacker.captain.hp, 55.0);
}

TEST(RulesBattle, FightersWhoCannotHurtEachOtherEndByTheirHealth) {
  ShipState attacker = new_ship(), defender = new_ship();
  attacker.captain.hp = 1e8;
  // No strike makes a dent in such numbers, so the limit of rounds ends the battle and the side
  // with more health left wins.
  defender.captain.hp = 2e8;
  DeckBattle battle = Rules::deck_battle_new(attacker, defender);
  engine::Random rng(1);
  while (!battle.done) Rules::deck_battle_round(battle, rng);
  EXPECT_EQ(battle.round, DECK.max_rounds);
  EXPECT_EQ(battle.winner, BattleSide::DEFENDER);
}

// The storm drops the dead from a ship's crew, but a battle knows its fighters by their places in it.
TEST(RulesBattle, TheStormHurtsFightersButDoesNotMixThemUp) {
  ShipState attacker = new_ship(), defender = new_ship();
  add_crew(attacker, {Weapon::SWORD, Weapon::GOLD_RIFLE});
  add_crew(defender, {Weapon::SWORD});
  // The storm takes 10 from each fighter of 100, so this one dies and the gold rifle moves from
  // place 1 to place 0. It must end with its own 90 health, not with that of the fighter who stood
  // there before.
  attacker.crew[0].hp = 1.0;
  DeckBattle battle = Rules::deck_battle_new(attacker, defender);
  Rules::storm_damage(attacker, 30.0, 1.0);  // a tenth of the hull, and of everybody aboard
  Rules::deck_battle_finish(battle);
  ASSERT_EQ(attacker.crew.size(), 1u);
  EXPECT_EQ(attacker.crew[0], (Fighter{90.0, Weapon::GOLD_RIFLE}));
}

TEST(RulesBattle, TheSameSeedFightsTheSameBattle) {
  const auto fight = [](std::uint64_t seed) {
    ShipState attacker = new_ship(), defender = new_ship();
    add_crew(attacker, {Weapon::REVOLVER, Weapon::SWORD});
    add_crew(defender, {Weapon::SWORD, Weapon::RIFLE});
    engine::Random rng(seed);
    const BattleSide winner = Rules::deck_battle_resolve(attacker, defender, rng);
    // Whoever wins has a captain on his feet, at 1 health or more.
    EXPECT_GE((winner == BattleSide::ATTACKER ? attacker : defender).captain.hp, 1.0);
    // The generator's state is part of the result, so a change in the number of draws is noticed
    // even when the same side wins with the same health.
    return std::tuple(winner, attacker.captain.hp, defender.captain.hp, rng.state());
  };
  EXPECT_EQ(fight(5), fight(5));
  EXPECT_NE(fight(5), fight(6));
}

TEST(RulesBattle, PowerAndThreat) {
  const ShipState s = new_ship();
  EXPECT_NEAR(Rules::power(s), 78.7, 0.05);
  // Naval power grows with the root of the hull, deck power with that of the captain's health.
  const auto scaled = [&](double factor) {
    ShipState other = s;
    // The factor is squared because power grows with the root: hull and health times 1.69 give 1.3
    // times the power.
    other.hull_hp *= factor * factor;
    other.captain.hp *= factor * factor;
    return other;
  };
  EXPECT_EQ(Rules::threat(s, scaled(1.3)), 2);
  EXPECT_EQ(Rules::threat(s, scaled(1.2)), 1);
  EXPECT_EQ(Rules::threat(s, scaled(0.79)), 0);
  // A ship with no hull and no captain's health must still get an answer, and it is the highest
  // threat.
  EXPECT_EQ(Rules::threat(scaled(0.0), s), 2);
}

}  // namespace
}  // namespace kav
