/*
 * Chooses what a bot captain does next by going down a ladder of cases; the first that applies
 * decides. The helm's checks come first, then what holds the ship fast, then threat, storm, prey,
 * loot and idling. Each case writes its activity and target into the brain and hands the sailing
 * and shooting to the helpers, so nothing about a single captain is kept in this class. The
 * gunnery reads activity and target back, which is why they are set before it is asked to fire.
 */
#include "game/bots/bot_captain.h"

#include "game/bots/estimates.h"
#include "game/bots/licence.h"

namespace kav::bots {

using engine::Vec2;

namespace {

void set_target(const Guild& guild, Brain& b, Ship& ship) {
  // Called again at each decision, so the same ship must keep its record; otherwise a chase would
  // seem to make progress for ever.
  if (b.target == &ship) return;
  b.target = &ship;
  // So far off that the first distance hunt() measures to a new target counts as progress.
  b.nearest_m = FAR_AWAY;
  b.nearer_at = guild.now;
}

// The target has shot at the captain lately.
bool is_shot_at(const Guild& guild, const Brain& b) {
  return b.attacker == b.target && guild.now - b.hit_at < guild.tuning.attention.retaliate_s;
}

// Bends a course toward the next circle near its edge, and away from the map's.
Vec2 bent_inward(const Guild& guild, const Vec2& pos, Vec2 course) {
  const Tuning::Flight& tuning = guild.tuning.flight;
  const Vec2 to_center = guild.storm.next_center() - pos;
  // Metres left to the edge of the next circle, negative outside it.
  const double inside = guild.storm.next_radius() - std::sqrt(engine::length_squared(to_center));
  if (guild.storm.enabled() && inside < tuning.circle_edge_m) {
    // The pull grows from 0 at circle_edge_m within the edge to 1 on the edge, and stops at 1.5
    // from half that width outside.
    const double pull = std::min(1.5, 1.0 - inside / tuning.circle_edge_m);
    course = engine::normalized(course + engine::normalized(to_center) * static_cast<float>(pull));
  }
  const Vec2 outward = engine::normalized(pos);
  // The map's centre is the origin, so the position itself points outward; this is the course's
  // outward part, from -1 to 1.
  const float out = glm::dot(course, outward);
  if (engine::distance(pos, Vec2(0.0f)) > guild.sim.map_radius() - tuning.map_edge_m && out > -0.2f) {
    // Whatever the course was, this leaves it an outward part of -0.5 before normalizing: straight
    // out (1 - 1.5) becomes straight in. Courses that already lead inward by 0.2 or more are left
    // alone.
    course = engine::normalized(course - outward * (out + 0.5f));
  }
  return course;
}

}  // namespace

// The order of the cases is the captain's priorities, so moving a line changes how he plays. Most
// cases return at once; only hunt() and the looting may decline, and then the next case gets its
// turn.
void BotCaptain::decide(Brain& b, double interval) {
  const Lines lines = lines_of(b.ship);
  _helm.check_progress(b, interval, b.ship.locked || lines.hooked_by || lines.prey);
  _helm.look_ahead(b, interval);
  // While the ship backs out, activity and target stay as the last decision left them.
  if (b.unstick_s > 0.0) return;
  if (b.ship.locked) return fight_on_deck(b);
  // A ship under a caretaker keeps no loot or camp from the other bots.
  if (_guild.sim.seats.has_caretaker(b.ship)) {
    leave(b);
    return _caretaker.sail(b, lines.hooked_by);
  }
  if (lines.hooked_by) return be_hooked(b, *lines.hooked_by);
  _supplies.think(b, lines.prey != nullptr);
  if (lines.prey) return reel_in(b, *lines.prey);

  // Renewed before the storm is weighed, since is_worth_the_storm reads it both here and in
  // hunt().
  b.licence = licence_now(_guild, b);
  const Sighting seen = _lookout.look(b);
  const Urgency urgency = storm_urgency(_guild, b);
  // A threat goes before prey and loot, but not before a storm that presses now.
  if (seen.threat && urgency != Urgency::NOW) return flee(b, seen);
  if (urgency == Urgency::NOW && !(seen.prey && is_worth_the_storm(b, *seen.prey))) return take_shelter(b);
  if (seen.prey && hunt(b, *seen.prey, urgency)) return;
  if (_looting.go(b, interval, urgency)) return _gunnery.fire(b);
  if (urgency == Urgency::SOON) return take_shelter(b);
  idle(b, interval);
}

void BotCaptain::leave(Brain& b) {
  _looting.release(b);
  _idling.leave_camp(b);
}

BotCaptain::Lines BotCaptain::lines_of(const Ship& ship) const {
  Lines lines;
  for (const HarpoonLine& line : _guild.combat.lines()) {
    // Keeps the first match in the list's order; later lines on the same ship are passed over.
    if (line.victim == &ship && !lines.hooked_by) lines.hooked_by = line.attacker;
    if (line.attacker == &ship && !lines.prey) lines.prey = line.victim;
  }
  return lines;
}

// --- on lines and on deck -------------------------------------------------------------------------------

void BotCaptain::fight_on_deck(Brain& b) {
  b.activity = Activity::BOARD;
  _helm.heave_to(b);
}

void BotCaptain::be_hooked(Brain& b, Ship& attacker) {
  b.activity = Activity::HARPOONED;
  set_target(_guild, b, attacker);
  _looting.release(b);
  _hooked.answer(b, attacker);
  // Whoever cuts or waits for the boarding gives the enemy no reason to shoot.
  const bool keeps_quiet = b.choice == Choice::CUT || b.choice == Choice::BOARD;
  // Choice is read after the answer to the line, so the guns follow the decision as it stands now.
  if (!keeps_quiet || _guild.is_practice() || is_shot_at(_guild, b)) _gunnery.fire(b);
}

// A prey that is to be boarded is worth more whole, so the guns wait as long as the captain can afford it.
void BotCaptain::reel_in(Brain& b, Ship& prey) {
  const Tuning::Harpoon& tuning = _guild.tuning.harpoon;
  b.activity = Activity::REEL;
  set_target(_guild, b, prey);
  b.reeled = &prey;
  // Renewed at each decision while the line holds, so afterwards it tells when the prey was last
  // held.
  b.reeled_at = _guild.now;
  _gunnery.lie_abeam(b, prey);
  // A hit from before bite_at is no reason to answer, and a captain whose best cannon is above the
  // limit holds his fire even when shot at.
  const bool answers =
      is_shot_at(_guild, b) && b.hit_at >= b.bite_at && best_cannon(b.ship.state) <= tuning.answer_up_to_cannon;
  if (answers || hull_share(b.ship) < tuning.fire_below_hull || storm_share(_guild) >= tuning.fire_from ||
      _guild.is_practice()) {
    _gunnery.fire(b);
  }
}

// --- flight ---------------------------------------------------------------------------------------------

void BotCaptain::flee(Brain& b, const Sighting& seen) {
  const Tuning::Flight& tuning = _guild.tuning.flight;
  if (b.activity != Activity::FLEE) ++_guild.counts.flights;
  // Must come before activity and target are overwritten, as it compares with the old ones. A new
  // flight or a new threat sets the deadline; fleeing on from the same ship does not extend it.
  if (b.activity != Activity::FLEE || b.target != seen.threat) b.flee_until = _guild.now + tuning.commit_s;
  b.activity = Activity::FLEE;
  set_target(_guild, b, *seen.threat);
  _looting.release(b);
  const Vec2 course = bent_inward(_guild, b.ship.pos2(), engine::normalized(seen.away));
  _helm.sail_to(b, b.ship.pos2() + course * static_cast<float>(tuning.leg_m), 3);
  _gunnery.fire(b);
}

void BotCaptain::take_shelter(Brain& b) {
  b.activity = Activity::ROTATE;
  _looting.release(b);
  _helm.take_shelter(b, 3);
  _gunnery.fire(b);
}

// --- the hunt -------------------------------------------------------------------------------------------

bool BotCaptain::hunt(Brain& b, Ship& prey, Urgency urgency) {
  // Fighting back against this prey overrides both a weak hull and the wish to hold fire, as a
  // late hour does.
  const bool answers = answered_attacker(_guild, b) == &prey;
  const bool late = b.licence.late;
  if (hull_share(b.ship) < _guild.tuning.hunt.least_hull && !answers && !late) return false;
  // With a storm coming, prey beyond the next circle is declined unless the licence allows
  // following it there.
  if (urgency != Urgency::NONE && is_outside_next(_guild, prey.pos2()) && !is_worth_the_storm(b, prey)) return false;

  // Counts a hunt once, when it begins; after set_target the change of target could no longer be
  // seen.
  if (b.target != &prey || b.activity != Activity::HUNT) ++_guild.counts.hunts;
  b.activity = Activity::HUNT;
  set_target(_guild, b, prey);
  const double distance = engine::distance(prey.pos2(), b.ship.pos2());
  // Small gains add up because nearest_m stays until the whole step is made: from 300 m with a
  // step of 20, 285 m changes nothing and 279 m is recorded.
  if (distance < b.nearest_m - _guild.tuning.hunt.progress_m) {
    b.nearest_m = distance;
    b.nearer_at = _guild.now;
  }
  _looting.release(b);
  _hunting.follow(b, prey);
  // A hunt meant to end on deck spares the prey's hull unless one of these reasons outweighs that.
  if (!b.boards || answers || late || hull_share(b.ship) < _guild.tuning.harpoon.fire_below_hull) _gunnery.fire(b);
  return true;
}

void BotCaptain::idle(Brain& b, double interval) {
  _idling.idle(b, interval);
  _gunnery.fire(b);
}

}  // namespace kav::bots
