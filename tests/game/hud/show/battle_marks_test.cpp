/*
 * Checks what the marks over a boarding battle say to the player who fights in it, to one who sees
 * it from afar and to one who watches after his own end. Each test puts two ships close together,
 * starts a battle and lets the match run, then reads the words, labels or small bars of this one
 * readout. The waits belong to the tests, since marks come and go with time: a number is missing
 * at the start of a round and there 0.7 seconds later.
 */
#include "tests/game/hud/show/bridge.h"

namespace kav {
namespace {

constexpr std::string_view MARKS = "BattleMarks";

bool has(const std::string& words, std::string_view word) { return words.find(word) != words.npos; }

TEST(BattleMarks, TellThePlayersOwnBattleAsOneNumberForEachCrew) {
  Bridge bridge(Mode::PRACTICE);
  bridge.level(bridge.ship, 2);
  bridge.level(bridge.enemy, 2);
  bridge.enemy.teleport(bridge.ship.pos2() + engine::Vec2(10.0f, 10.0f), 0.0);
  bridge.sea.boarding.start(bridge.ship, bridge.enemy);
  bridge.run(1.2);
  EXPECT_TRUE(has(bridge.words(MARKS), "YOU")) << bridge.words(MARKS);
  EXPECT_TRUE(has(bridge.words(MARKS), bridge.enemy.state.name));

  const Battle& battle = *bridge.sea.boarding.battle_of(bridge.ship);
  double lost = 0.0;
  // Waits for a round in which the attacker, here the player, does damage that does not round to
  // nothing: 0.4 would be written as a zero, 0.5 becomes 1. The sum covers the whole round,
  // because the player's own battle shows one number for each crew.
  while (lost < 0.5) {
    const int round = battle.deck.round;
    while (battle.deck.round == round) bridge.run(STEP);
    lost = 0.0;
    for (const BattleHit& hit : battle.last_round) lost += hit.side == BattleSide::ATTACKER ? hit.dmg : 0.0;
  }
  const std::string number = fmt::format("−{:.0f}", engine::round_half_away(lost));
  EXPECT_FALSE(has(bridge.words(MARKS), number)) << "before the blows have landed";
  bridge.run(0.7);
  EXPECT_TRUE(has(bridge.words(MARKS), number)) << number << " in " << bridge.words(MARKS);
  EXPECT_EQ(bridge.label(number)->style().color, READY_COLOR) << "a good one: the foe has lost it";
  EXPECT_FALSE(has(bridge.words(MARKS), "MISS"));
  EXPECT_FALSE(has(bridge.words(MARKS), "BOARDING!"));

  bridge.sea.boarding.abort(bridge.ship);
  Ship& next = bridge.sea.sim.ships()[2];
  next.teleport(bridge.ship.pos2() + engine::Vec2(10.0f, -10.0f), 0.0);
  bridge.sea.boarding.start(bridge.ship, next);
  bridge.run(1.2);
  EXPECT_TRUE(has(bridge.words(MARKS), next.state.name)) << bridge.words(MARKS);
}

TEST(BattleMarks, LeaveOutTheHealthOfThoseWhomAHullHides) {
  Bridge bridge(Mode::PRACTICE);
  bridge.enemy.teleport(bridge.ship.pos2() + engine::Vec2(10.0f, 10.0f), 0.0);
  bridge.sea.boarding.start(bridge.ship, bridge.enemy);
  bridge.run(1.2);
  const std::size_t all = bridge.parts<MiniBar>(MARKS).size();
  bridge.crew_hidden = &bridge.enemy;
  // Only frames pass here, no steps of the match, so nobody can fall between the two counts. The
  // one taken off besides the crew is the captain, who is kept apart from it.
  bridge.look(FRAME_S);
  EXPECT_EQ(bridge.parts<MiniBar>(MARKS).size(), all - 1 - bridge.enemy.state.crew.size());
}

TEST(BattleMarks, AnnounceTheBattlesOfOthers) {
  Bridge bridge(Mode::PRACTICE);
  Ship &attacker = bridge.sea.sim.ships()[2], &defender = bridge.sea.sim.ships()[3];
  attacker.state.crew = {{DECK.crew_hp, Weapon::RIFLE}};
  // One man and a captain with a single point of health each make for a short battle, which the
  // wait for OUTRO further down relies on.
  defender.state.crew = {{1.0}};
  defender.state.captain.hp = 1.0;
  attacker.teleport({10.0f, 60.0f}, 0.0);
  defender.teleport({-5.0f, 60.0f}, 0.0);
  bridge.sea.boarding.start(attacker, defender);
  bridge.run(0.5);
  EXPECT_EQ(bridge.words(MARKS), "BOARDING!");
  EXPECT_LT(bridge.label("BOARDING!")->scale.x, 0.8f) << "as small as it is far";
  const Battle* battle = bridge.sea.boarding.battle_of(attacker);
  // The round is made up in a copy and sent out as an event, so the marks show known numbers while
  // the real battle goes on untouched. Two different damages give two labels that can be found by
  // their text.
  Battle round = *battle;
  round.last_round.clear();
  for (const double damage : {71.0, 72.0}) {  // both strike the same man
    round.last_round.push_back({.side = BattleSide::ATTACKER, .dmg = damage, .hit = true});
  }
  bridge.sea.events.battle_round.emit(round);
  bridge.run(0.7);
  const engine::Label *const one = bridge.label("71"), *const other = bridge.label("72");
  ASSERT_TRUE(one && one->shown() && other && other->shown());
  EXPECT_GT(engine::distance(one->canvas_rect().center(), other->canvas_rect().center()), 5.0) << "each can be read";

  while (battle->phase != Battle::Phase::OUTRO) bridge.run(STEP);
  bridge.run(0.3);
  EXPECT_TRUE(has(bridge.words(MARKS), "TAKEN!")) << bridge.words(MARKS);
  bridge.run(4.0);
  EXPECT_EQ(bridge.words(MARKS), "") << "nothing stays";
}

TEST(BattleMarks, NameBothCrewsToWhoeverWatchesOneOfThem) {
  Bridge bridge(Mode::PRACTICE);
  Ship &killer = bridge.enemy, &defender = bridge.sea.sim.ships()[2];
  killer.teleport({10.0f, 60.0f}, 0.0);
  defender.teleport({-5.0f, 60.0f}, 0.0);
  ASSERT_TRUE(bridge.sea.sim.referee.eliminate(bridge.ship, &killer, Cause::SUNK));
  // Lets the HUD take in the player's end before the killer's next battle begins.
  bridge.run(0.2);
  bridge.sea.boarding.start(killer, defender);
  bridge.run(1.2);
  EXPECT_FALSE(has(bridge.words(MARKS), "YOU"));
  const engine::Control& marks = *bridge.shown.ui.layer(10).find(MARKS);
  // Searches below the marks alone, so that the same name in another readout cannot be taken for
  // it.
  const engine::Label *const one = bridge.label(marks, killer.state.name), *const other =
                                                                               bridge.label(marks, defender.state.name);
  ASSERT_TRUE(one && one->shown() && other && other->shown()) << bridge.words(MARKS);
  EXPECT_FALSE(one->canvas_rect().overlaps(other->canvas_rect())) << "though the crews are close together";
}

}  // namespace
}  // namespace kav
