/*
 * Settles what a ship on an enemy's harpoon line does, and acts on it. answer() keeps a choice for
 * a while, then has choose() weigh it anew: the estimates first, then a draw that may upset them,
 * then the storm. Cutting is passed to the combat rules and flight to the helm; with any choice
 * but flight the ship lies abeam of the attacker.
 */
#include "game/bots/hooked.h"

#include "game/bots/estimates.h"
#include "game/bots/storm_sense.h"
#include "game/rules/kav_rules.h"

namespace kav::bots {

using engine::Vec2;

namespace {

Vec2 away_from(const Ship& attacker, const Ship& ship, double distance) {
  return ship.pos2() + engine::normalized(ship.pos2() - attacker.pos2()) * static_cast<float>(distance);
}

// Share of the time by which the own hits hold up the reel.
double reel_stall_share(const ShipState& s) {
  const std::size_t cannons = std::max(s.cannons_port.size(), s.cannons_starboard.size());
  const double stall = std::min(Rules::harpoon().reel_stall_max_s,
                                HIT_SHARE * Rules::harpoon().reel_stall_per_hit_s * static_cast<double>(cannons));
  // The cap keeps the divisor in best_choice() at 0.25 or more, so hits stretch the time to
  // boarding fourfold at most.
  return std::min(0.75, stall / CANNON.reload);
}

}  // namespace

void Hooked::answer(Brain& b, Ship& attacker) {
  if (b.choice == Choice::NONE || _guild.now >= b.choose_at) {
    const Choice choice = choose(b, attacker);
    if (choice != b.choice) ++_guild.counts.choices[choice];
    b.choice = choice;
    b.choose_at = _guild.now + _guild.tuning.hooked.choose_every_s;
  }
  // Told at each call, so that cutting also ends once the choice is another.
  _guild.combat.set_cutting(b.ship, b.choice == Choice::CUT);
  if (b.choice == Choice::FLEE) {
    _helm.sail_to(b, away_from(attacker, b.ship, _guild.tuning.hooked.run_m), 3);
  } else {
    _gunnery.lie_abeam(b, attacker);
  }
}

Choice Hooked::choose(const Brain& b, const Ship& attacker) {
  Choice choice = best_choice(b, attacker);
  // The less skilled sometimes lose their heads.
  if (_guild.rng.unit() > b.character.skill + _guild.tuning.hooked.presence_of_mind) {
    constexpr std::array RASH{Choice::CUT, Choice::SHOOT, Choice::FLEE};
    choice = RASH[static_cast<std::size_t>(_guild.rng.whole(0, 2))];
  }
  // Comes last, so that a rash flight is checked against the storm as well.
  return choice == Choice::FLEE && is_bad_way_out(b, attacker) ? Choice::CUT : choice;
}

Choice Hooked::best_choice(const Brain& b, const Ship& attacker) const {
  const Tuning::Hooked& tuning = _guild.tuning.hooked;
  const ShipState &own = b.ship.state, &enemy = attacker.state;
  const double on_deck = chance_on_deck(own, enemy);
  if (on_deck >= tuning.board_chance) return Choice::BOARD;

  const LineStatus lines = _guild.combat.line_status(b.ship);
  const double cut_share = engine::lerp(tuning.cut_share[0], tuning.cut_share[1], b.character.skill);
  // With a share of 0.8 and a reserve of 2 s, a boarding 20 s away leaves 18 s for the cut.
  if (lines.eta_cut < lines.eta_board * cut_share + tuning.cut_reserve_s) return Choice::CUT;

  const double to_sink = seconds_to_sink(own, enemy);
  const double until_boarded = lines.eta_board / (1.0 - reel_stall_share(own));
  if (to_sink < until_boarded && to_sink < seconds_to_sink(enemy, own) * tuning.gun_share) return Choice::SHOOT;
  return on_deck >= tuning.last_board_chance ? Choice::BOARD : Choice::FLEE;
}

// Out of the harpoon, into the storm.
bool Hooked::is_bad_way_out(const Brain& b, const Ship& attacker) const {
  if (!_guild.storm.enabled() || _guild.is_practice()) return false;
  // The same point that answer() sails to. If one changes, so must the other.
  const Vec2 end = away_from(attacker, b.ship, _guild.tuning.hooked.run_m);
  return storm_urgency(_guild, b) != Urgency::NONE || is_outside_next(_guild, end, storm_margin(_guild)) ||
         _guild.storm.is_inside_storm(end);
}

}  // namespace kav::bots
