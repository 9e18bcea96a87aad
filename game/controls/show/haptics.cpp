#include "game/controls/show/haptics.h"

namespace kav {
namespace {

using engine::lerp;

constexpr double APART_S = 0.06;                         // or two would feel like one
constexpr double BLOWS_APART_S = 0.25;                   // those of one broadside are one
constexpr double HEAVY_HIT = 100.0;                      // points of damage
constexpr double HEAVY_MS = 40.0, HEAVY_STRENGTH = 0.5;  // that such a hit is felt longer, and more, than a scratch
constexpr double LIGHT = 0.5;

struct Pattern {
  struct Beat {
    double after_ms, ms, strength;
  };
  int rank;      // what matters more wins
  bool is_news;  // felt in light mode, too
  engine::FixedList<Beat, 3> beats;
};

const Pattern& pattern(Buzz buzz) {
  static const engine::ByKind<Buzz, Pattern> PATTERNS{{
      {0, false, {{0, 5, 0.25}}},                                 // TAP
      {1, false, {{0, 10, 0.3}}},                                 // SAIL
      {3, true, {{0, 25, 0.6}}},                                  // ASTERN
      {2, true, {{0, 12, 0.4}}},                                  // LOCK
      {1, false, {{0, 8, 0.3}, {70, 8, 0.3}}},                    // UNLOCK
      {2, false, {{0, 6, 0.3}, {66, 6, 0.3}}},                    // REFUSED
      {5, true, {{0, 40, 0.8}}},                                  // BROADSIDE
      {5, true, {{0, 30, 0.6}}},                                  // HARPOON
      {2, false, {{0, 15, 0.4}}},                                 // OUR_HIT
      {6, true, {{0, 30, 0.5}}},                                  // HIT_TAKEN
      {6, true, {{0, 45, 0.75}, {70, 25, 0.4}}},                  // COLLISION
      {8, true, {{0, 60, 1.0}, {120, 60, 1.0}, {240, 60, 1.0}}},  // HARPOONED
      {6, true, {{0, 50, 0.7}}},                                  // FREE
      {7, true, {{0, 60, 0.8}}},                                  // BOARDING
      {7, true, {{0, 40, 0.7}, {100, 40, 0.7}}},                  // BOARDING_WON
      {8, true, {{0, 150, 1.0}}},                                 // BOARDING_LOST
      {7, true, {{0, 70, 1.0}}},                                  // SANK_SHIP
      {6, true, {{0, 40, 0.8}, {100, 40, 0.8}}},                  // LEVEL_UP
      {4, false, {{0, 18, 0.45}, {90, 28, 0.7}}},                 // UPGRADE
      {5, true, {{0, 100, 0.5}}},                                 // STORM
      {3, true, {{0, 12, 0.35}}},                                 // TICK
      {9, true, {{0, 90, 1.0}, {150, 60, 0.8}}},                  // LAUNCH
  }};
  return PATTERNS[buzz];
}

}  // namespace

// --- Buzzer

void Buzzer::play(Buzz buzz, double heft) {
  const Pattern& wanted = pattern(buzz);
  const bool is_light = strength == TouchSettings::Haptics::LIGHT;
  if (strength == TouchSettings::Haptics::OFF || (is_light && !wanted.is_news)) return;
  const bool is_busy = !_pulses.empty() || _now - _last_at < APART_S;
  if (is_busy && wanted.rank <= _last_rank) return;
  _last_at = _now;
  _last_rank = wanted.rank;
  _pulses.clear();
  for (const auto& [after_ms, ms, beat] : wanted.beats) {
    const double full = beat + HEAVY_STRENGTH * heft;
    _pulses.push_back({_now + after_ms / 1000.0, ms + HEAVY_MS * heft, is_light ? LIGHT * full : full});
  }
}

void Buzzer::frame(double dt) {
  _now += dt;
  for (; !_pulses.empty() && _pulses[0].at <= _now; _pulses.remove(0)) {
    _platform.vibrate(_pulses[0].ms, _pulses[0].strength);
  }
}

// --- Haptics

Haptics::Haptics(Buzzer& buzzer, const Match& match) : _buzzer(buzzer), _match(match), _player(*match.sim.player()) {}

void Haptics::listen(MatchEvents& events, Input& input, Camera& camera) {
  input.fired_broadside.connect(*this, [this](Side, int cannons) {
    if (cannons > 0) play(Buzz::BROADSIDE);
  });
  input.fired_harpoon.connect(*this, [this] { play(Buzz::HARPOON); });
  input.supply_pressed.connect(*this, [this](SupplyAction, Refusal result) {
    if (result != Refusal::NONE && result != Refusal::CANCELLED) play(Buzz::REFUSED);
  });
  camera.lock_changed.connect(*this, [this](const Ship* target) { play(target ? Buzz::LOCK : Buzz::UNLOCK); });
  events.ship_hit.connect<&Haptics::on_hit>(*this);
  events.lobby_hit.connect(*this, [this](const Hit& hit) {
    if (is_mine(hit.attacker) && !is_mine(&hit.target)) play(Buzz::OUR_HIT);
  });
  events.harpooned.connect(*this, [this](const Harpooned& news) {
    if (is_mine(&news.victim)) play(Buzz::HARPOONED);
  });
  events.battle_started.connect(*this, [this](const Battle& battle) {
    if (is_mine(battle.attacker) || is_mine(battle.defender)) play(Buzz::BOARDING);
  });
  events.battle_finished.connect(*this, [this](const Ship& winner, const Ship& loser) {
    if (is_mine(&winner)) play(Buzz::BOARDING_WON);
    if (is_mine(&loser)) play(Buzz::BOARDING_LOST);
  });
  events.eliminated.connect(*this, [this](const Elimination& news) {
    if (is_mine(news.killer) && !is_mine(&news.victim)) play(Buzz::SANK_SHIP);
  });
  events.leveled_up.connect(*this, [this](const Ship& ship, int) {
    if (is_mine(&ship)) play(Buzz::LEVEL_UP);
  });
  events.upgraded.connect(*this, [this](const Upgrade& news) {
    if (is_mine(&news.ship)) play(Buzz::UPGRADE);
  });
  events.collided.connect(*this, [this](const Impact& impact) {
    if (is_mine(&impact.ship)) play(Buzz::COLLISION);
  });
}

void Haptics::on_hit(const Hit& hit) {
  if (is_mine(&hit.target)) {
    if (_now - _blow_at < BLOWS_APART_S) return;
    _blow_at = _now;
    return play(Buzz::HIT_TAKEN, engine::clamp(hit.damage / HEAVY_HIT, 0.0, 1.0));
  }
  if (!is_mine(hit.attacker)) return;
  // A broadside of many guns is no drum roll.
  while (!_hits.empty() && _now - _hits[0] > 1.0) _hits.remove(0);
  if (_hits.full()) return;
  _hits.push_back(_now);
  play(Buzz::OUR_HIT);
}

void Haptics::play(Buzz buzz, double heft) {
  if (_player.afloat() && _player.state.controller == Controller::PLAYER) _buzzer.play(buzz, heft);
}

void Haptics::frame(double dt) {
  _now += dt;
  const bool fights = _match.boarding.battle_of(_player);
  const bool was_held = std::exchange(_held, _match.combat.line_status(_player).count > 0);
  if (was_held && !_held && !fights) play(Buzz::FREE);
  const bool was_in_storm = std::exchange(_in_storm, _match.sim.is_in_storm(_player));
  if (_in_storm && !was_in_storm) play(Buzz::STORM);
}

}  // namespace kav
