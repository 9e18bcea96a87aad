/*
 * Makes the captains: ordinary bots from the table and their personality's traits, practice bots
 * from ranges of their own, and a fixed hunter without any chance. The generator is passed by
 * reference, so the order of the draws is part of the result: swapping two changes this captain
 * and those drawn after him.
 */
#include "game/bots/character.h"

#include "game/bots/tuning.h"

namespace kav::bots {

namespace {

constexpr double PRACTICE_GREED = 0.3;
constexpr double NOBODY_IS_FEARED = 99.0;
constexpr double LEAST_GREED = 0.05;

// Picks in proportion to the weights by subtracting them until the draw is used up. With weights
// 2, 1, 1 and a draw of 2.5, the first leaves 0.5 and the second goes below zero, so the second is
// chosen.
Personality draw_personality(engine::Random& rng) {
  double total = 0.0;
  for (const double weight : BOT.personalities) total += weight;
  double left = rng.unit() * total;
  for (std::size_t i = 0; i < BOT.personalities.size(); ++i) {
    left -= BOT.personalities[i];
    if (left <= 0.0) return static_cast<Personality>(i);
  }
  // Reached only if rounding leaves a tiny rest after the last weight.
  return Personality::BALANCED;
}

}  // namespace

Character draw_character(const Tuning& tuning, engine::Random& rng) {
  Character c;
  c.personality = draw_personality(rng);
  c.skill = rng.real(BOT.skill[0], BOT.skill[1]);
  const Traits& traits = tuning.traits[c.personality];
  c.greed = engine::clamp(rng.real(BOT.greed[0], BOT.greed[1]) + traits.greed, LEAST_GREED, 1.0);

  const double mastery = engine::inverse_lerp(BOT.skill[0], BOT.skill[1], c.skill);
  // The ends are swapped on purpose: the least skill gets entry 1 of the range, the greatest entry
  // 0. The reaction time works the same way.
  c.aim_error_deg = engine::lerp(BOT.aim_error_deg[1], BOT.aim_error_deg[0], mastery);
  c.reaction_s = engine::lerp(BOT.reaction_s[1], BOT.reaction_s[0], mastery);
  c.hunt_r = BOT.hunt_r * traits.hunt_r;
  c.flee_r = BOT.flee_r * traits.flee_r;
  c.hunt_ratio = traits.hunt_ratio;
  c.flee_ratio = traits.flee_ratio;
  return c;
}

Character draw_practice_bot(engine::Random& rng) {
  const BotTable::Practice& range = BOT.practice;
  Character c;
  c.personality = Personality::COWARD;
  c.skill = rng.real(range.skill[0], range.skill[1]);
  c.aim_error_deg = rng.real(range.aim_error_deg[0], range.aim_error_deg[1]);
  c.reaction_s = rng.real(range.reaction_s[0], range.reaction_s[1]);
  c.greed = PRACTICE_GREED;
  c.hunt_r = range.hunt_r;
  c.flee_r = 0.0;
  // No ratio of power is low enough to make prey, and below none is high enough to be feared.
  c.hunt_ratio = 0.0;
  c.flee_ratio = NOBODY_IS_FEARED;
  c.passive = range.passive;
  return c;
}

Character practice_hunter() {
  Character c;
  c.personality = Personality::HUNTER;
  c.skill = 0.85;
  c.aim_error_deg = engine::lerp(BOT.aim_error_deg[1], BOT.aim_error_deg[0], 0.8);
  c.reaction_s = BOT.reaction_s[0];
  c.hunt_r = 2.0 * BOT.hunt_r;
  c.flee_r = 0.5 * BOT.flee_r;
  // As a limit for prey it lets in nearly any ship; as a limit for fear it keeps nearly all out.
  c.hunt_ratio = c.flee_ratio = NOBODY_IS_FEARED;
  c.always_hunts = true;
  return c;
}

}  // namespace kav::bots
