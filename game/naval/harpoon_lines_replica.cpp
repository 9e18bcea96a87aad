// The lines of a replica, as its server has them.

#include "game/naval/harpoon_lines.h"
#include "game/naval/seats.h"

namespace kav {
namespace {

// How long a snapshot may be at odds with the events, which come later than it shows.
constexpr double ADD_AFTER_S = 1.0;   // a line of which no event tells
constexpr double DROP_AFTER_S = 1.5;  // one whose end no event has told

}  // namespace

const HarpoonLine* HarpoonLines::net_attach(HarpoonLine line, double now) {
  if (std::ranges::any_of(_lines, [&](const HarpoonLine& other) { return other.is(line); })) return nullptr;
  line.attached_at = line.told_at = now;
  return &add(line);
}

// Of several lines between the two, the one that was nearest to it.
std::optional<HarpoonLine> HarpoonLines::net_cut(const Ship& victim, const Ship& attacker) {
  std::optional<std::size_t> weakest;
  for (std::size_t i = 0; i < _lines.size(); ++i) {
    if (_lines[i].victim != &victim || _lines[i].attacker != &attacker) continue;
    if (!weakest || _lines[i].hp < _lines[*weakest].hp) weakest = i;
  }
  if (!weakest) return std::nullopt;
  const HarpoonLine line = _lines[*weakest];
  remove(*weakest);
  return line;
}

void HarpoonLines::net_set_lines(std::span<const HarpoonLine> lines, std::span<const LinePair> pairs,
                                 const Seats& seats, double now) {
  for (const HarpoonLine& told : lines) heed(told, now);
  std::erase_if(_rumours, [&](const HarpoonLine& rumour) { return rumour.told_at != now; });
  for (std::size_t i = _lines.size(); i-- > 0;) {
    const Ship &attacker = *_lines[i].attacker, &victim = *_lines[i].victim;
    // Of a ship out of sight no snapshot tells anything, unless it is lost.
    const bool are_told = seats.is_known(attacker) && seats.is_known(victim);
    const bool is_lost = !attacker.afloat() || !victim.afloat();
    if (is_lost || (are_told && now - _lines[i].told_at >= DROP_AFTER_S)) remove(i);
  }
  for (const LinePair& told : pairs) {
    LinePair* pair = pair_of(*told.attacker, *told.victim);
    if (!pair) continue;
    const LinePair before = std::exchange(*pair, told);
    pair->since = before.since;
    pair->sep = before.sep;
  }
}

void HarpoonLines::heed(const HarpoonLine& told, double now) {
  const auto is_it = [&](const HarpoonLine& line) { return line.is(told); };
  if (const auto line = std::ranges::find_if(_lines, is_it); line != _lines.end()) {
    line->level = told.level;
    line->hp = told.hp;
    line->length = told.length;
    line->told_at = now;
    return;
  }
  auto rumour = std::ranges::find_if(_rumours, is_it);
  if (rumour == _rumours.end()) {
    rumour = _rumours.insert(rumour, told);
    rumour->attached_at = now;
  }
  rumour->told_at = now;
  if (now - rumour->attached_at >= ADD_AFTER_S) net_attach(told, now);
}

}  // namespace kav
