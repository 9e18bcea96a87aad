#include "game/hud/show/ship_strip.h"

#include "game/hud/show/hud_controls.h"
#include "game/hud/show/level_up.h"

namespace kav {
namespace {

using engine::Color, engine::Label, engine::Vec2;

constexpr Vec2 SIZE{396.0f, 96.0f};
constexpr float BARS_X = 180.0f, BARS_WIDTH = 206.0f;
constexpr double GHOST_S = 0.6, COLLISION_S = 0.5, BREAK_S = 0.7;
constexpr double LOW_HULL = 0.3;
constexpr double PREVIEW_HZ = 1.5;

Color faint_shield() { return {0.62f * SHIELD.color.r, 0.66f * SHIELD.color.g, 0.72f * SHIELD.color.b}; }

void draw_shield_sign(engine::Control& sign, engine::Canvas& canvas) {
  const Vec2 size = sign.size();
  const std::array shield{Vec2(0.0f),         Vec2(0.5f, 0.1f), Vec2(1.0f, 0.0f),   Vec2(1.0f, 0.5f),
                          Vec2(0.82f, 0.78f), Vec2(0.5f, 1.0f), Vec2(0.18f, 0.78f), Vec2(0.0f, 0.5f)};
  std::array<Vec2, shield.size()> points;
  std::ranges::transform(shield, points.begin(), [&](const Vec2& point) { return point * size; });
  draw_outline(canvas, points, 4.0, ink(0.9));
  canvas.draw_colored_polygon(points, {}, true);
}

// What a bar will show once the supply in use is through; negative for none.
double preview(const ShipState& ship, Bar bar, double value, double most) {
  if (!ship.use_kind || SUPPLIES[*ship.use_kind].bar != bar) return -1.0;
  return share(value + Rules::supply_gain(ship, *ship.use_kind), most);
}

}  // namespace

double BarGhost::frame(double frac, double dt) {
  constexpr double SEEN = 0.0005;
  _since += dt;
  if (frac < _frac - SEEN) {
    _since = 0.0;
    _ghost = std::max(_ghost, _frac);
  }
  _frac = frac;
  if (_since > GHOST_S) _ghost -= _per_second * dt;
  return _ghost = std::max(_ghost, frac);
}

ShipStrip::ShipStrip(const HudBase& base)
    : _base(base),
      _player(*base.match.sim.player()),
      _strip(base.root.make<engine::Control>("ShipStrip")),
      _hull_ghost(1.0),
      _shield_ghost(1.2) {
  const Kit& kit = base.kit;
  _strip.make<engine::Panel>(kit.glass()).fill_parent();
  _rim = &add_rim(_strip, kit, Glass::USUAL);

  _medallion = &_strip.make<Medallion>(kit);
  _medallion->place({0.0f, 0.0f}, {SIZE.y, SIZE.y});
  const auto add_words = [&](std::string_view text, const Vec2& pos, const Vec2& size, engine::Align align) {
    auto& label = _strip.make<Label>(text, kit.text(MIN_TEXT));
    label.set_align(align);
    label.place(pos, size);
    return &label;
  };
  _shield = &_strip.make<ShieldBar>(kit);
  _shield->place({BARS_X, 6.0f}, {BARS_WIDTH, 14.0f});
  auto& shield = _strip.make<engine::Row>(7.0);  // over the word for the hull, so it needs a sign of its own
  shield.place({100.0f, 0.0f}, {72.0f, 32.0f});
  shield.set_align(engine::Lie::END);
  _shield_sign = &add_sized<engine::Control>(shield, {16.0f, 19.0f});
  _shield_sign->painter = draw_shield_sign;
  _shield_words = &shield.make<Label>("", kit.text(MIN_TEXT));
  _hull = &_strip.make<HullBar>(kit);
  _hull->place({BARS_X, 24.0f}, {BARS_WIDTH, 30.0f});
  add_words("HULL", {104.0f, 23.0f}, {68.0f, 32.0f}, engine::Align::END)->set_style(kit.text(MIN_TEXT, C_ROPE));
  _hull_words = add_words("", {BARS_X, 23.0f}, {BARS_WIDTH, 32.0f}, engine::Align::CENTER);
  _gear = &_strip.make<GearRow>(kit, GearRow::Look{.chip = 32.0, .gap = 4.0, .width = 284.0}, "Gear");
  _gear->place({104.0f, 58.0f});
  _weapons = &_strip.make<WeaponRow>(kit, WeaponRow::Look{.width = 284.0}, "Weapons");
  _weapons->place({104.0f, 94.0f});
  _tap_area = &_strip.make<TapArea>("StripTap");
  _tap_area->fill_parent();
  _tap_area->tapped.connect([this] { tapped.emit(); });
}

void ShipStrip::listen(MatchEvents& events) {
  events.looted.connect<&ShipStrip::on_looted>(*this);
  events.collided.connect<&ShipStrip::on_collided>(*this);
  events.shield_broke.connect<&ShipStrip::on_shield_broke>(*this);
  events.upgraded.connect<&ShipStrip::on_upgraded>(*this);
}

void ShipStrip::place() {
  const ScreenLayout& screen = _base.screen;
  _weapons->set_visible(screen.by_touch());
  _tap_area->set_visible(screen.by_touch());
  if (screen.by_touch()) {
    const Vec2 foot = below_strip(screen);
    screen.place(_strip, Vec2(0.0f), foot - Vec2(0.0f, STRIP_BY_TOUCH.y), STRIP_BY_TOUCH);
  } else {
    const float margin = hud_margin(screen);
    screen.place(_strip, {0.0f, 1.0f}, {margin, -margin - SIZE.y}, SIZE);
  }
}

void ShipStrip::on_looted(const Looted& news) {
  if (&news.ship != &_player) return;
  for (const LootResult& result : news.results) {
    if (!result.applied) continue;
    switch (result.item.type) {
      case ItemType::CANNON:
      case ItemType::HARPOON:
        break;
      case ItemType::HULL_PLATING:
      case ItemType::CREWMATE:
      case ItemType::REVOLVER:
      case ItemType::RIFLE:
      case ItemType::CREW_ARMOR:
        bump(_base.tweens, *_gear, 1.05);
        break;
      case ItemType::CAPTAIN_ARMOR:
      case ItemType::SPYGLASS:
      case ItemType::SHIELD_SMALL:
      case ItemType::SHIELD_BIG:
      case ItemType::REPAIR_SMALL:
      case ItemType::REPAIR_BIG:
        bump(_base.tweens, *_medallion);
    }
  }
}

void ShipStrip::on_collided(const Impact& impact) {
  if (&impact.ship == &_player) _since_collision = 0.0;
}

void ShipStrip::on_shield_broke(Ship& ship) {
  if (&ship != &_player) return;
  _since_break = 0.0;
  bump(_base.tweens, *_shield, 1.06);
}

void ShipStrip::on_upgraded(const Upgrade& news) {
  if (&news.ship != &_player) return;
  for (SlotRow* const row : std::initializer_list<SlotRow*>{_gear, _weapons}) {
    row->show(loadout_of(_player.state));
    row->pulse(news.change.slot, _base.tweens);
  }
}

void ShipStrip::frame(HudFrame& frame) {
  _since_collision += frame.dt;
  _since_break += frame.dt;
  _strip.set_visible(frame.afloat && !frame.chart_open);
  frame.add_corner(_strip);
  if (!frame.afloat) return;
  show_bars(frame);
  show_rim(frame);
  if (frame.texts_due) show_words(_player.state);
}

void ShipStrip::show_bars(const HudFrame& frame) {
  const ShipState& ship = _player.state;
  const double hull = share(ship.hull_hp, ship.hull_max), shield = share(ship.shield, ship.shield_max);
  const double pulse = ship.use_kind ? wave(frame.now, PREVIEW_HZ) : 0.0;
  _hull->show({.frac = hull,
               .ghost = _hull_ghost.frame(hull, frame.dt),
               .preview = preview(ship, Bar::HULL, ship.hull_hp, ship.hull_max),
               .pulse = pulse,
               .flash = engine::clamp(1.0 - _since_collision / COLLISION_S, 0.0, 1.0),
               .color = condition_color(hull)});
  _shield->show({.frac = shield,
                 .ghost = _shield_ghost.frame(shield, frame.dt),
                 .preview = preview(ship, Bar::SHIELD, ship.shield, ship.shield_max),
                 .pulse = pulse,
                 .crack = engine::clamp(1.0 - _since_break / BREAK_S, 0.0, 1.0)});
}

// It flashes when the ship runs into something, and warns while little is left of the hull.
void ShipStrip::show_rim(const HudFrame& frame) {
  constexpr Color WARM{1.0f, 0.93f, 0.8f};
  const bool low = share(_player.state.hull_hp, _player.state.hull_max) < LOW_HULL;
  const bool struck = _since_collision < COLLISION_S;
  _rim->set_visible(struck || low);
  _rim->modulate = struck ? engine::mixed(WARM, C_DANGER, _since_collision / COLLISION_S)
                          : engine::with_alpha(C_DANGER, wave(frame.now, 1.0));
}

void ShipStrip::show_words(const ShipState& ship) {
  const Kit& kit = _base.kit;
  write(*_hull_words, "{:.0f} / {:.0f}", std::ceil(ship.hull_hp), ship.hull_max);
  write(*_shield_words, "{:.0f}", std::ceil(ship.shield));
  const Color shield = ship.shield > 0.0 ? SHIELD.color : faint_shield();
  _shield_words->set_style(kit.text(MIN_TEXT, shield));
  _shield_sign->modulate = shield;
  _medallion->show({ship.level, level_up_share(ship)});
  if (std::exchange(_level, ship.level) != ship.level && _level > 1) bump(_base.tweens, *_medallion, 1.15, 0.4);
  _gear->show(loadout_of(ship));
  _weapons->show(loadout_of(ship));
}

}  // namespace kav
