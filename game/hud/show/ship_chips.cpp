#include "game/hud/show/ship_chips.h"

#include "game/hud/show/hud_controls.h"

namespace kav {
namespace {

using engine::Label, engine::Lie, engine::Vec2;

constexpr float ABOVE_STRIP = 128.0f;
constexpr double MARGIN = 5.0;
constexpr double WELL = 0.6, POOR = 0.3;  // shares of the captain's health
constexpr double WELL_SHOWN_S = 4.0;
constexpr float OF_NO_USE = 0.45f;

}  // namespace

ShipChips::ShipChips(const HudBase& base) : _base(base), _chips(base.root.make<engine::Column>(8.0, "CaptainHolder")) {
  build_captain();
  build_supplies();
}

void ShipChips::place() {
  const ScreenLayout& screen = _base.screen;
  if (screen.by_touch()) return screen.place(_chips, Vec2(0.0f), below_strip(screen) + Vec2(0.0f, 6.0f));
  screen.place(_chips, {0.0f, 1.0f}, {hud_margin(screen), -ABOVE_STRIP}, Vec2(0.0f), {1.0f, -1.0f});
}

void ShipChips::build_captain() {
  const Kit& kit = _base.kit;
  _captain = &_chips.make<engine::Panel>(kit.glass(Glass::USUAL, MARGIN), "CaptainChip");
  _captain->set_lie(Lie::START, Lie::FILL);
  auto& row = _captain->make<engine::Row>(6.0);
  add_sized<engine::Picture>(row, Vec2(36.0f), kit.icon("captain"));
  auto& column = row.make<engine::Column>(2.0);
  auto& words = column.make<engine::Row>(8.0);
  words.make<Label>("Captain", kit.text(MIN_TEXT, C_ROPE));
  _captain_words = &words.make<Label>();
  _captain_bar = &column.make<MiniBar>(kit);
  _captain_bar->set_min_size({0.0f, 8.0f});
}

void ShipChips::build_supplies() {
  const Kit& kit = _base.kit;
  _supplies = &_chips.make<engine::Panel>(kit.glass(Glass::USUAL, MARGIN), "Supplies");
  _supplies->set_lie(Lie::START, Lie::FILL);
  auto& row = _supplies->make<engine::Row>(8.0);
  for (const SupplyAction action : engine::ALL<SupplyAction>) {
    if (action == SupplyAction::REPAIR) _divider = &add_divider(row);
    auto& group = row.make<engine::Row>(6.0);
    _groups[action] = {&group, &group.make<Keycap>(kit, "")};
    for (const Supply kind : engine::ALL<Supply>) {
      if (SUPPLIES[kind].action != action) continue;
      auto& cell = group.make<engine::Row>(4.0);
      add_sized<engine::Picture>(cell, Vec2(34.0f), kit.icon(word(kind)));
      _cells[kind] = {&cell, &cell.make<Label>()};
    }
  }
}

void ShipChips::frame(HudFrame& frame) {
  _chips.set_visible(frame.afloat && !frame.chart_open);
  frame.add_corner(_chips);
  _well_s += frame.dt;
  if (!frame.afloat || !frame.texts_due) return;
  show_captain(frame);
  show_supplies(frame);
}

void ShipChips::show_captain(const HudFrame& frame) {
  const double hp = frame.player->state.captain.hp, frac = engine::clamp(hp / DECK.captain_hp, 0.0, 1.0);
  if (frac < WELL) _well_s = 0.0;
  _captain->set_visible(_well_s < WELL_SHOWN_S && !frame.battle);
  write(*_captain_words, "{:.0f}/{:.0f}", std::ceil(hp), DECK.captain_hp);
  _captain_words->set_style(_base.kit.text(MIN_TEXT, frac <= POOR ? C_DANGER_T : condition_color(frac)));
  _captain_bar->show({frac, condition_color(frac)});
}

void ShipChips::show_supplies(const HudFrame& frame) {
  const ShipState& ship = frame.player->state;
  for (std::size_t kind = 0; kind < _cells.size(); ++kind) {
    const Cell& cell = _cells[kind];
    const bool in_use = ship.use_kind && index_of(*ship.use_kind) == kind;
    cell.all->set_visible(ship.supplies[kind] > 0);
    write(*cell.count, "{}", ship.supplies[kind]);
    cell.count->set_style(_base.kit.text(MIN_TEXT, in_use ? bar_color(SUPPLIES[kind].bar) : C_PARCH));
  }
  for (const auto& [action, key] :
       {std::pair(SupplyAction::SHIELD, Action::SHIELD), {SupplyAction::REPAIR, Action::REPAIR}}) {
    const Group& group = _groups[action];
    const Refusal refusal = _base.match.sim.action_refusal(*frame.player, action);
    group.all->set_visible(Rules::supplies_total(ship, action) > 0);
    group.all->modulate.a = refusal == Refusal::HOOKED || refusal == Refusal::STORM ? OF_NO_USE : 1.0f;
    group.key->set_key(frame.keys.of(key));
  }
  _divider->set_visible(_groups[0].all->visible() && _groups[1].all->visible());
  _supplies->set_visible(Rules::supplies_total(ship) > 0 && !_base.screen.by_touch());  // there buttons show them
}

}  // namespace kav
