#include "game/naval/harpoon_lines.h"

#include "game/rules/kav_rules.h"

namespace kav {

using engine::Vec2;
using engine::Vec3;

namespace {

constexpr double FULL_STRAIN = 9.0;    // m/s of the ships against the reel at which a line is taut
constexpr double REEL_TENSION = 0.35;  // a running reel keeps its lines at least this tight

// Whether a line or a pair ties these two, whichever is the attacker.
template <class Tie>
bool joins(const Tie& tie, const Ship& a, const Ship& b) {
  return (tie.attacker == &a && tie.victim == &b) || (tie.attacker == &b && tie.victim == &a);
}

bool is_young(const LinePair& pair, double now) { return now - pair.since < Rules::harpoon().board_min_line_s; }

// A world point in the ship's own frame.
Vec3 to_local(const Ship& ship, const Vec3& pos) {
  const Vec2 offset = engine::flat(pos) - ship.pos2();
  return {glm::dot(offset, ship.port_beam()), pos.y, glm::dot(offset, ship.heading())};
}

double seconds_to_board(const LinePair& pair, double gap, double now) {
  if (pair.reel_base <= 0.0) return engine::INF;
  const Harpoon& rules = Rules::harpoon();
  const double stalled = std::max(0.0, pair.stall_until - now);
  const double reeling = std::max(0.0, gap - rules.board_gap) / pair.reel_base;
  return std::max(stalled + reeling, rules.board_min_line_s - (now - pair.since));
}

}  // namespace

double hull_gap(const Ship& a, const Ship& b) {
  double nearest = engine::INF;
  for (const Vec2& p : a.keel_circles()) {
    for (const Vec2& q : b.keel_circles()) nearest = std::min(nearest, engine::distance(p, q));
  }
  return nearest - a.radius() - b.radius();
}

HarpoonLines::HarpoonLines() {
  _lines.reserve(128);
  _pairs.reserve(128);
  _cut.reserve(32);
  _close.reserve(32);
  _strengths.reserve(32);
  _rumours.reserve(32);
}

// --- questions ------------------------------------------------------------------------------------

bool HarpoonLines::held(const Ship& ship) const {
  return std::ranges::any_of(_lines, [&](const HarpoonLine& line) { return line.victim == &ship; });
}

bool HarpoonLines::held_by(const Ship& ship, const Ship& attacker) const {
  return std::ranges::any_of(
      _lines, [&](const HarpoonLine& line) { return line.victim == &ship && line.attacker == &attacker; });
}

bool HarpoonLines::held_by_other(const Ship& ship, const Ship& other) const {
  return std::ranges::any_of(_lines,
                             [&](const HarpoonLine& line) { return line.victim == &ship && line.attacker != &other; });
}

bool HarpoonLines::linked(const Ship& a, const Ship& b) const {
  return std::ranges::any_of(_pairs, [&](const LinePair& pair) { return joins(pair, a, b); });
}

unsigned HarpoonLines::launchers_in_use(const Ship& attacker) const {
  unsigned used = 0;
  for (const HarpoonLine& line : _lines) {
    if (line.attacker == &attacker) used |= 1u << line.launcher;
  }
  return used;
}

LineStatus HarpoonLines::status(const Ship& ship, double now) const {
  LineStatus status;
  if (!ship.afloat()) return status;
  status.cutting = ship.cutting;
  double cut_wait = 0.0;
  for (const HarpoonLine& line : _lines) {
    if (line.attacker == &ship) ++status.lines_out;
    if (line.victim != &ship) continue;
    ++status.count;
    status.hp += line.hp;
    status.hp_max += line.hp_max;
    cut_wait = std::max(cut_wait, Rules::cut_delay() - (now - line.attached_at));
  }
  const double cut_rate = status.count > 0 ? Rules::cut_rate(ship.state) : 0.0;
  if (cut_rate > 0.0) status.eta_cut = status.hp / cut_rate + cut_wait;
  add_next_boarding(status, ship, now);
  return status;
}

void HarpoonLines::add_next_boarding(LineStatus& status, const Ship& ship, double now) const {
  const LinePair* soonest = nullptr;
  for (const LinePair& pair : _pairs) {
    if (pair.attacker != &ship && pair.victim != &ship) continue;
    const double gap = hull_gap(*pair.attacker, *pair.victim);
    const double eta = seconds_to_board(pair, gap, now);
    if (soonest && eta >= status.eta_board) continue;
    soonest = &pair;
    status.gap = gap;
    status.eta_board = eta;
  }
  if (!soonest) return;
  status.reel_speed = soonest->reel_base;
  status.stalled = std::max(0.0, soonest->stall_until - now);
  status.fleeing = soonest->fleeing && soonest->victim == &ship;
}

// --- lines come and go ----------------------------------------------------------------------------

const HarpoonLine& HarpoonLines::attach(Ship& attacker, Ship& victim, int launcher, const Vec3& pos, double now) {
  return add({.attacker = &attacker,
              .victim = &victim,
              .level = attacker.state.harpoons[static_cast<std::size_t>(launcher)].level,
              .launcher = launcher,
              .attached_at = now,
              .hit_local = to_local(victim, pos)});
}

const HarpoonLine& HarpoonLines::attach_holding(Ship& attacker, Ship& victim, int launcher, const Vec3& pos, double hp,
                                                double now) {
  attach(attacker, victim, launcher, pos, now);
  pair_of(attacker, victim)->holds = true;
  HarpoonLine& line = _lines.back();
  line.hp = line.hp_max = hp;
  return line;
}

LinePair* HarpoonLines::pair_of(const Ship& a, const Ship& b) {
  const auto pair = std::ranges::find_if(_pairs, [&](const LinePair& p) { return joins(p, a, b); });
  return pair == _pairs.end() ? nullptr : &*pair;
}

const HarpoonLine& HarpoonLines::add(HarpoonLine line) {
  const LinePair* pair = pair_of(*line.attacker, *line.victim);
  if (!pair) {
    pair = &_pairs.emplace_back(LinePair{.attacker = line.attacker,
                                         .victim = line.victim,
                                         .since = line.attached_at,
                                         .sep = engine::distance(line.attacker->pos2(), line.victim->pos2()),
                                         .reel_base = Rules::reel_speed({&line.level, 1}, false)});
  }
  line.hp = line.hp_max = Rules::line_hp(line.level);
  line.length = pair->sep;
  return _lines.emplace_back(line);
}

void HarpoonLines::remove(std::size_t index) {
  Ship& attacker = *_lines[index].attacker;
  Ship& victim = *_lines[index].victim;
  _lines.erase(_lines.begin() + static_cast<std::ptrdiff_t>(index));
  const auto ties_both = [&](const auto& tie) { return joins(tie, attacker, victim); };
  if (std::ranges::none_of(_lines, ties_both)) std::erase_if(_pairs, ties_both);
  if (!held(victim)) victim.cutting = false;
}

void HarpoonLines::drop_lines_of(const Ship& ship) {
  for (std::size_t i = _lines.size(); i-- > 0;) {
    if (_lines[i].attacker == &ship || _lines[i].victim == &ship) remove(i);
  }
}

void HarpoonLines::drop_idle() {
  for (std::size_t i = _lines.size(); i-- > 0;) {
    if (!_lines[i].attacker->can_act() || !_lines[i].victim->can_act()) remove(i);
  }
}

// --- the step -------------------------------------------------------------------------------------

std::span<const HarpoonLine> HarpoonLines::cut(double dt, double now) {
  for (auto line = _lines.begin(); line != _lines.end(); ++line) {
    const auto same_victim = [&](const HarpoonLine& other) { return other.victim == line->victim; };
    const bool first_on_victim = std::none_of(_lines.begin(), line, same_victim);
    if (line->victim->cutting && first_on_victim) wear_down_lines_on(*line->victim, dt, now);
  }
  _cut.clear();
  for (std::size_t i = 0; i < _lines.size();) {
    if (_lines[i].hp > 0.0) {
      ++i;
    } else {
      _cut.push_back(_lines[i]);
      remove(i);
    }
  }
  return _cut;
}

void HarpoonLines::wear_down_lines_on(const Ship& victim, double dt, double now) {
  _strengths.clear();
  for (HarpoonLine& line : _lines) {
    if (line.victim == &victim && now - line.attached_at >= Rules::cut_delay()) _strengths.push_back(&line.hp);
  }
  Rules::apply_cut(_strengths, Rules::cut_rate(victim.state), dt);
}

std::span<const LinePair> HarpoonLines::reel(double dt, double now) {
  _close.clear();
  for (LinePair& pair : _pairs) {
    follow_lines(pair);
    pull(pair, dt, now);
    for (HarpoonLine& line : _lines) {
      if (joins(line, *pair.attacker, *pair.victim)) line.length = pair.sep;
    }
    const bool close = hull_gap(*pair.attacker, *pair.victim) <= Rules::harpoon().board_gap;
    if (close && !pair.holds && !is_young(pair, now)) _close.push_back(pair);
  }
  return _close;
}

// The oldest line says who reels in whom; all of them together say how fast.
void HarpoonLines::follow_lines(LinePair& pair) const {
  const Ship &a = *pair.attacker, &b = *pair.victim;
  engine::FixedList<int, 8> levels;  // each ship has at most four launchers
  for (const HarpoonLine& line : _lines) {
    if (!joins(line, a, b)) continue;
    if (levels.empty()) {
      pair.attacker = line.attacker;
      pair.victim = line.victim;
      pair.since = line.attached_at;
    }
    levels.push_back(line.level);
  }
  const Ship& victim = *pair.victim;
  const Vec2 away = victim.pos2() - pair.attacker->pos2();
  pair.fleeing = !victim.cutting && Rules::is_fleeing(victim.heading(), away, victim.throttle);
  pair.reel_base = pair.holds ? 0.0 : Rules::reel_speed(levels, pair.fleeing) * pair.attacker->reel_factor;
}

// Moves both ships to the distance that the reel has reached, together or apart: a line neither gives nor bends.
void HarpoonLines::pull(LinePair& pair, double dt, double now) {
  const Harpoon& rules = Rules::harpoon();
  const Vec2 away = pair.victim->pos2() - pair.attacker->pos2();
  const double distance = std::sqrt(engine::length_squared(away));
  const Vec2 axis = distance > 0.001 ? away / static_cast<float>(distance) : Vec2{1.0f, 0.0f};

  pair.reel = now < pair.stall_until ? 0.0 : pair.reel_base;
  double sep = std::max(0.0, pair.sep - pair.reel * dt);
  if (is_young(pair, now)) {  // not yet drawn closer than the boarding gap
    const double at_board_gap = distance - hull_gap(*pair.attacker, *pair.victim) + rules.board_gap;
    sep = std::max(sep, std::min(pair.sep, at_board_gap));
  }
  const double pull = distance - sep;
  pair.victim->shift(axis * static_cast<float>(-pull * rules.victim_share));
  pair.attacker->shift(axis * static_cast<float>(pull * rules.attacker_share));

  const double strain = engine::clamp(std::abs(distance - pair.sep) / dt / FULL_STRAIN, 0.0, 1.0);
  pair.tension = pair.reel > 0.0 ? std::max(REEL_TENSION, strain) : strain;
  pair.sep = sep;
}

double HarpoonLines::stall(const Ship& shooter, const Ship& struck, double now) {
  const auto pair =
      std::ranges::find_if(_pairs, [&](const LinePair& p) { return p.victim == &shooter && p.attacker == &struck; });
  if (pair == _pairs.end()) return 0.0;
  const Harpoon& rules = Rules::harpoon();
  pair->stall_until =
      std::min(std::max(pair->stall_until, now) + rules.reel_stall_per_hit_s, now + rules.reel_stall_max_s);
  return pair->stall_until - now;
}

}  // namespace kav
