#include "game/hud/show/weapon_bar.h"

#include "game/hud/show/hud_controls.h"

namespace kav {
namespace {

using engine::Label, engine::Lie, engine::Vec2;

constexpr float MISSING = 0.4f, BEHIND_BATTLE = 0.45f;
constexpr double KNOTS = 1.944;                                                                   // to a metre a second
constexpr std::array<std::string_view, 5> SAIL_WORDS{"REVERSE", "STOP", "SLOW", "HALF", "FULL"};  // from −1

// Behind the cannons of the side aimed at.
engine::StyleRef group_style() {
  auto style = std::make_shared<engine::FlatStyle>();
  style->fill = engine::with_alpha(C_CREAM, 0.16);
  style->set_radius(8.0);
  style->content = {4.0f, 0.0f, 4.0f, 0.0f};
  return style;
}

}  // namespace

WeaponPipShown cannon_shown(const ShipState& ship, Side side, std::size_t slot) {
  const auto& cannons = ship.cannons(side);
  if (slot >= cannons.size()) return {};
  return {cannons[slot].level, Rules::cannon_ready_frac(ship, side, slot)};
}

WeaponPipShown launcher_shown(const Match& match, const Ship& ship, std::size_t slot) {
  if (slot >= ship.state.harpoons.size()) return {};
  const WeaponSlot& launcher = ship.state.harpoons[slot];
  const bool has_line = std::ranges::any_of(match.combat.lines(), [&](const HarpoonLine& line) {
    return line.attacker == &ship && line.launcher == static_cast<int>(slot);
  });
  return {launcher.level, engine::clamp(1.0 - launcher.reload / Rules::harpoon().reload, 0.0, 1.0), has_line};
}

WeaponBar::WeaponBar(const HudBase& base)
    : _base(base),
      _player(*base.match.sim.player()),
      _bar(base.root.make<engine::Panel>(base.kit.glass(Glass::USUAL, 8.0), "WeaponBar")),
      _row(_bar.make<engine::Row>(8.0)) {
  const Kit& kit = base.kit;
  add_guns(Side::PORT);
  _cannon_disc = &add_sized<WeaponDisc>(_row, Vec2(40.0f), WeaponDisc::Kind::CANNON);
  add_guns(Side::STARBOARD);
  add_divider(_row);
  _harpoon_disc = &add_sized<WeaponDisc>(_row, Vec2(40.0f), WeaponDisc::Kind::HARPOON);
  _harpoons = add_pips(_row.make<engine::Row>(6.0));
  add_divider(_row);
  _gauge = &add_sized<SailGauge>(_row, {30.0f, 28.0f}, kit);
  _sails = &_row.make<Label>("STOP", kit.text(MIN_TEXT));
  _sails->set_min_size({104.0f, 0.0f});
  _speed = &_row.make<Label>("", kit.text(MIN_TEXT, C_PARCH));
  _speed->set_min_size({70.0f, 0.0f});
  _speed->set_align(engine::Align::END);

  _fire = &add_reminder(*_cannon_disc);
  _harpoon = &add_reminder(*_harpoon_disc);
  _sail = &add_reminder(*_gauge);
}

void WeaponBar::place() {
  _base.screen.place(_bar, {0.5f, 1.0f}, {0.0f, -hud_margin(_base.screen)}, Vec2(0.0f), {0.0f, -1.0f});
}

void WeaponBar::add_guns(Side side) {
  Guns& guns = _guns[index_of(side)];
  const auto add_arrow = [&] { guns.arrow = &add_sized<SideArrow>(_row, {14.0f, 20.0f}, _base.kit, side); };
  if (side == Side::PORT) add_arrow();
  guns.group = &_row.make<engine::Panel>(group_style());
  guns.pips = add_pips(guns.group->make<engine::Row>(6.0));
  if (side == Side::STARBOARD) add_arrow();
}

WeaponBar::Pips WeaponBar::add_pips(engine::Control& group) {
  Pips pips;
  for (WeaponPip*& pip : pips) pip = &group.make<WeaponPip>(_base.kit);
  return pips;
}

// Over the upper edge of the bar.
Keycap& WeaponBar::add_reminder(engine::Control& over) {
  constexpr float ROW = 40.0f;  // as high as its discs
  auto& key = over.make<Keycap>(_base.kit, "");
  key.place_at({0.5f, 0.5f}, {0.0f, -0.5f * ROW}, Vec2(0.0f));
  key.set_grow({0.0f, -1.0f});
  return key;
}

void WeaponBar::listen(MatchEvents& events) {
  events.looted.connect<&WeaponBar::on_looted>(*this);
  events.upgraded.connect<&WeaponBar::on_upgraded>(*this);
}

void WeaponBar::on_looted(const Looted& news) {
  const auto for_it = [](const LootResult& result) {
    return result.applied && (result.item.type == ItemType::CANNON || result.item.type == ItemType::HARPOON);
  };
  if (&news.ship == &_player && std::ranges::any_of(news.results, for_it)) bump(_base.tweens, _row, 1.05);
}

void WeaponBar::on_upgraded(const Upgrade& news) {
  if (&news.ship != &_player) return;
  const SlotKey slot = news.change.slot;
  const Pips* pips = slot.kind == SlotKind::PORT        ? &_guns[0].pips
                     : slot.kind == SlotKind::STARBOARD ? &_guns[1].pips
                     : slot.kind == SlotKind::HARPOON   ? &_harpoons
                                                        : nullptr;
  if (pips) (*pips)[static_cast<std::size_t>(slot.index)]->pulse(_base.tweens);
}

void WeaponBar::frame(const HudFrame& frame) {
  // By touch the weapons are where they are pressed.
  _bar.set_visible(frame.afloat && !frame.chart_open && !frame.spyglass && !_base.screen.by_touch());
  _bar.modulate.a = frame.battle ? BEHIND_BATTLE : 1.0f;
  if (!_bar.visible()) return;
  show_cannons(frame);
  show_harpoons(frame);
  if (!frame.texts_due) return;
  show_sails();
  show_reminders(frame);
}

void WeaponBar::show_cannons(const HudFrame& frame) {
  const ShipState& ship = _player.state;
  const auto room = static_cast<std::size_t>(Rules::caps(ship.level).cannons_per_side);
  const Side aimed = _base.camera.aim_side();
  for (const Side side : {Side::PORT, Side::STARBOARD}) {
    const Guns& guns = _guns[index_of(side)];
    for (std::size_t i = 0; i < guns.pips.size(); ++i) {
      WeaponPip& pip = *guns.pips[i];
      pip.set_visible(i < room);
      pip.frame(cannon_shown(ship, side, i), frame.dt);
    }
    guns.arrow->show({side == aimed});
    guns.group->self_modulate.a = side == aimed ? 1.0f : 0.0f;
  }
  _cannon_disc->self_modulate.a = ship.cannons_port.empty() && ship.cannons_starboard.empty() ? MISSING : 1.0f;
}

void WeaponBar::show_harpoons(const HudFrame& frame) {
  const ShipState& ship = _player.state;
  const auto room = static_cast<std::size_t>(Rules::caps(ship.level).harpoons);
  for (std::size_t i = 0; i < _harpoons.size(); ++i) {
    WeaponPip& pip = *_harpoons[i];
    pip.set_visible(i < room);
    pip.frame(launcher_shown(_base.match, _player, i), frame.dt);
  }
  _harpoon_disc->self_modulate.a = ship.harpoons.empty() ? MISSING : 1.0f;
}

void WeaponBar::show_sails() {
  const int throttle = _player.throttle;
  if (std::exchange(_throttle, throttle) != throttle) {
    _gauge->show({throttle});
    _sails->set_text(SAIL_WORDS[static_cast<std::size_t>(throttle + 1)]);
    _sails->set_style(_base.kit.text(MIN_TEXT, throttle < 0 ? C_DANGER_T : C_TEXT));
  }
  write(*_speed, "{:.0f} kn", std::abs(_player.speed) * KNOTS);
}

void WeaponBar::show_reminders(const HudFrame& frame) {
  const bool calm = !frame.battle && frame.lines.count == 0 && !frame.hint;
  const auto show = [&](Keycap& reminder, std::string_view key, bool due) {
    reminder.set_visible(calm && due);
    reminder.set_key(key);
  };
  show(*_fire, frame.keys.of(Action::FIRE), frame.unlearned.fire);
  show(*_harpoon, frame.keys.of(Action::HARPOON), frame.unlearned.harpoon && !_player.state.harpoons.empty());
  show(*_sail, frame.keys.scheme == ControlScheme::PAD ? "LS" : frame.keys.in("[W] / [S]"), frame.unlearned.sail);
}

}  // namespace kav
