#include "game/hud/show/loadout.h"

#include "game/hud/show/chips.h"
#include "game/rules/kav_rules.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {
namespace {

using engine::Canvas, engine::clamp, engine::Color, engine::Rect, engine::SpriteRef, engine::Vec2, engine::with_alpha;

constexpr double PULSE_S = 1.6;

engine::FixedList<int, 4> levels(const engine::FixedList<WeaponSlot, 4>& slots) {
  engine::FixedList<int, 4> levels;
  for (const WeaponSlot& slot : slots) levels.push_back(slot.level);
  return levels;
}

Rect square(double x, double y, double side) { return {Vec2(x, y), Vec2(side)}; }

}  // namespace

HudLoadout loadout_of(const ShipState& ship) {
  const ShipCaps caps = Rules::caps(ship.level);
  return {.port = levels(ship.cannons_port),
          .starboard = levels(ship.cannons_starboard),
          .harpoons = levels(ship.harpoons),
          .cannons_per_side = caps.cannons_per_side,
          .harpoon_slots = caps.harpoons,
          .gear = ship,
          .crew = Rules::living_crew(ship),
          .crew_max = caps.crew,
          .gun = ship.captain.weapon};
}

// --- SlotRow

bool SlotRow::show(const HudLoadout& now) {
  if (!Drawn::show(now)) return false;
  rearrange();
  return true;
}

void SlotRow::pulse(SlotKey slot, engine::Tweens& tweens) {
  const auto same = [slot](const Pulse& pulse) { return pulse.slot == slot; };
  tweens.start(*this).count(to_text(slot), 0.0, 1.0, PULSE_S, engine::Curve::LINEAR, [this, slot, same](double k) {
    std::erase_if(_pulses, same);
    _pulses.push_back({slot, k});
    repaint();
  });
}

std::optional<Rect> SlotRow::slot_rect(SlotKey slot) const {
  for (const Cell& cell : cells()) {
    if (cell.slot == slot) return cell.rect;
  }
  return std::nullopt;
}

Rect SlotRow::swollen(const Cell& cell) const {
  for (const Pulse& pulse : _pulses) {
    if (pulse.slot != cell.slot) continue;
    const Vec2 size = cell.rect.size * static_cast<float>(1.0 + 0.35 * std::max(0.0, 1.0 - 3.0 * pulse.k));
    return {cell.rect.center() - size * 0.5f, size};
  }
  return cell.rect;
}

void SlotRow::draw_pulses(Canvas& canvas) const {
  for (const Pulse& pulse : _pulses) {
    for (const Cell& cell : cells()) {
      if (cell.slot != pulse.slot) continue;
      const double side = std::max(cell.rect.size.x, cell.rect.size.y);
      draw_tier_pulse(canvas, cell.rect.center(), side / 2.0, pulse.k, std::max(cell.level, 1), 0.9 * side);
    }
  }
}

// --- WeaponRow

WeaponRow::WeaponRow(const Kit& kit, const Look& look, std::string row_name)
    : SlotRow(kit, std::move(row_name)),
      _look(look),
      _cannon(kit.icon("cannon_l1")),
      _harpoon(kit.icon("harpoon_l1")) {}

namespace {

// What stands between the pills. A ship with many cannons in a narrow row does without the cannon's icon.
struct Spacing {
  double gap, around_divider, before_harpoons, icon, after_icon;
};
constexpr double DIVIDER = 1.5, LEAST_PILL = 12.0, COMPACT_BELOW = 16.0;
constexpr int COMPACT_CANNONS = 4;

}  // namespace

WeaponRow::Places WeaponRow::places() const {
  const int per_side = _shown.cannons_per_side, harpoons = _shown.harpoon_slots, pills = 2 * per_side + harpoons;
  const auto pill_in = [&](const Spacing& between, double room) {
    const double gaps = (2 * std::max(per_side - 1, 0) + std::max(harpoons - 1, 0)) * between.gap;
    const double others =
        2.0 * between.around_divider + DIVIDER + between.before_harpoons + between.icon + between.after_icon;
    return clamp<double>((room - others - gaps) / std::max(pills, 1), LEAST_PILL, _look.pill.x);
  };
  Spacing between{_look.gap, 5.0, 9.0, _look.icon, 3.0};
  const double cannon_icon = _look.icon + between.after_icon;

  Places places;
  places.pill = _look.width > 0.0 ? pill_in(between, _look.width - cannon_icon) : _look.pill.x;
  places.compact = places.pill < COMPACT_BELOW && per_side >= COMPACT_CANNONS;
  if (places.compact) {
    between = {2.0, 3.5, 5.0, 16.0, 2.0};
    places.pill = pill_in(between, _look.width + _look.lead);
  }
  places.step = places.pill + between.gap;
  places.icon = between.icon;
  places.port = places.compact ? -_look.lead : cannon_icon;
  places.divider = places.port + per_side * places.step - between.gap + between.around_divider;
  places.starboard = places.divider + DIVIDER + between.around_divider;
  places.harpoon_icon = places.starboard + per_side * places.step - between.gap + between.before_harpoons;
  places.harpoons = places.harpoon_icon + between.icon + between.after_icon;
  places.end = places.harpoons + harpoons * places.step - between.gap;
  return places;
}

SlotRow::Cells WeaponRow::cells() const {
  const Places places = this->places();
  const double top = (_look.height - _look.pill.y) / 2.0;
  Cells cells;
  const auto add = [&](SlotKind kind, const engine::FixedList<int, 4>& levels, int slots, double x) {
    for (int i = 0; i < slots; ++i, x += places.step) {
      const auto at = static_cast<std::size_t>(i);
      cells.push_back(
          {{kind, i}, {Vec2(x, top), Vec2(places.pill, _look.pill.y)}, at < levels.size() ? levels[at] : 0});
    }
  };
  add(SlotKind::PORT, _shown.port, _shown.cannons_per_side, places.port);
  add(SlotKind::STARBOARD, _shown.starboard, _shown.cannons_per_side, places.starboard);
  add(SlotKind::HARPOON, _shown.harpoons, _shown.harpoon_slots, places.harpoons);
  return cells;
}

Vec2 WeaponRow::content_size() const { return {_shown.cannons_per_side > 0 ? places().end : 0.0, _look.height}; }

void WeaponRow::draw(Canvas& canvas) {
  if (_shown.cannons_per_side == 0) return;
  constexpr double MISSING = 0.45;  // opacity of the icon when the ship has none of these
  const Places places = this->places();
  const auto draw_kind = [&](const SpriteRef& icon, double x, double side, bool any) {
    draw_icon(canvas, icon, square(x, (_look.height - side) / 2.0, side), with_alpha({}, any ? 1.0 : MISSING));
  };
  if (!places.compact) draw_kind(_cannon, 0.0, places.icon, !_shown.port.empty() || !_shown.starboard.empty());
  draw_kind(_harpoon, places.harpoon_icon, places.icon, !_shown.harpoons.empty());
  const double height = _look.pill.y + 2.0;
  canvas.draw_rect({Vec2(places.divider, (_look.height - height) / 2.0), Vec2(DIVIDER, height)},
                   with_alpha(C_TEXT, 0.35));
  for (const Cell& cell : cells()) draw_level_pill(canvas, swollen(cell), cell.level);
  draw_pulses(canvas);
}

// --- GearRow

GearRow::GearRow(const Kit& kit, const Look& look, std::string row_name)
    : SlotRow(kit, std::move(row_name)), _look(look) {}

namespace {

constexpr double CREW_ICON = 0.9;  // of a chip
constexpr double AFTER_CREW_ICON = 4.0;

}  // namespace

std::string GearRow::crew_text() const { return fmt::format("{}/{}", _shown.crew, _shown.crew_max); }
double GearRow::crew_width() const { return _kit.font().width(crew_text(), _look.text_size); }

double GearRow::chip_size() const {
  constexpr double LEAST = 20.0;
  if (_look.width <= 0.0) return _look.chip;
  double fixed = (chips() - 1) * _look.gap, whole = chips();  // the second: in chips
  if (_look.crew) {
    fixed += _look.section_gap + AFTER_CREW_ICON + crew_width();
    whole += CREW_ICON;
  }
  if (_look.gun) {
    fixed += _look.section_gap;
    whole += 1.0;
  }
  return clamp((_look.width - fixed) / whole, LEAST, _look.chip);
}

SlotRow::Cells GearRow::cells() const {
  const double side = chip_size();
  Cells cells;
  double x = 0.0;
  for (const GearSlot& gear : GEAR) {
    if (gear.slot == SlotKind::SPYGLASS && !_look.spyglass) continue;
    cells.push_back({{gear.slot}, square(x, 0.0, side), _shown.gear.*gear.level});
    x += side + _look.gap;
  }
  x += _look.section_gap - _look.gap;
  if (_look.crew) {
    const double width = CREW_ICON * side + AFTER_CREW_ICON + crew_width();
    cells.push_back({{SlotKind::CREW, 0}, {Vec2(x, 0.0), Vec2(width, side)}, 1});
    x += width + _look.section_gap;
  }
  if (_look.gun)
    cells.push_back({{SlotKind::CAPTAIN_WEAPON, 0}, square(x, 0.0, side), Rules::weapon_level(_shown.gun)});
  return cells;
}

Vec2 GearRow::content_size() const {
  return {_shown.cannons_per_side > 0 ? cells().back().rect.end().x : 0.0f, static_cast<float>(_look.chip)};
}

void GearRow::draw(Canvas& canvas) {
  if (_shown.cannons_per_side == 0) return;
  for (const Cell& cell : cells()) {
    if (cell.slot.kind == SlotKind::CREW) {
      draw_crew(canvas, cell.rect);
    } else if (cell.slot.kind == SlotKind::CAPTAIN_WEAPON) {
      draw_gun(canvas, cell);
    } else {
      const ItemRecord item{*Items::type_in(cell.slot.kind), static_cast<std::int8_t>(cell.level)};
      draw_level_chip(canvas, swollen(cell), cell.level, _kit.icon(Items::icon_key(item)), 1.0, _look.dots);
    }
  }
  draw_pulses(canvas);
}

void GearRow::draw_gun(Canvas& canvas, const Cell& cell) const {
  const SpriteRef icon = _kit.icon(word(_shown.gun == Weapon::GOLD_RIFLE ? Weapon::RIFLE : _shown.gun));
  if (cell.level <= 1) return draw_plain_item(canvas, _kit, cell.rect, icon);
  draw_level_chip(canvas, swollen(cell), cell.level, icon, 1.0, _look.dots);
}

void GearRow::draw_crew(Canvas& canvas, const Rect& rect) const {
  const float side = CREW_ICON * rect.size.y, width = crew_width();
  draw_icon(canvas, _kit.icon("crewmate"), square(rect.pos.x, (rect.size.y - side) / 2.0, side));
  const Color& color = _shown.crew > 0 ? C_TEXT : C_DANGER_T;  // without any, whoever boards him has won
  draw_centered(canvas, _kit, {rect.end().x - width / 2.0f, rect.center().y}, crew_text(),
                {.size = _look.text_size, .color = color});
}

}  // namespace kav
