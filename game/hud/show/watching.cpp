#include "game/hud/show/watching.h"

#include "game/hud/show/hud_controls.h"
#include "game/online/online_status.h"
#include "game/ui_kits/show/formats.h"

namespace kav {

using engine::Lie, engine::Vec2;

// --- PlacementCard

PlacementCard::PlacementCard(const HudBase& base, engine::Control& parent)
    : _kit(base.kit), _panel(parent.make<engine::Panel>(base.kit.glass(Glass::STRONG, 16.0), "Net_Placement")) {
  _panel.set_lie(Lie::CENTER, Lie::FILL);
  auto& column = _panel.make<engine::Column>(4.0);
  _title = &add_centered(column, "", nullptr);
  _killer = &add_centered(column, "", _kit.text(SIZE_HEAD, engine::rgb(0xffd0c4)));
  _stats = &add_centered(column, "", _kit.text(26, C_PARCH));
}

void PlacementCard::show(const PersonalCard& card, bool compact) {
  if (card.total > 0) {
    write(*_title, "{} — #{} of {}", ending(card), card.place, card.total);
  } else {
    write(*_title, "{} — #{}", ending(card), card.place);
  }
  _title->set_style(_kit.text(compact ? SIZE_NUMBER : 56, C_TEXT, Face::DISPLAY));

  if (card.how == Cause::STORM) {
    _killer->set_text("The storm took your ship");
  } else if (card.killer) {
    write(*_killer, "{} {}", killer_words(card), card.killer->name);
  } else {
    _killer->set_text(killer_words(card));
  }
  _killer->set_visible(!_killer->text().empty());

  _stats->set_visible(!compact);
  if (compact) return;
  write(*_stats, "{} kill{} · {} afloat · {} items · best ship Lv {}", card.eliminations,
        card.eliminations == 1 ? "" : "s", fmt_time(card.time_s), card.items, clamp_level(card.best_level));
}

// --- WatchBar

WatchBar::WatchBar(const HudBase& base, engine::Control& parent)
    : _base(base), _panel(parent.make<engine::Panel>(base.kit.glass(Glass::STRONG, 12.0), "Net_Spectate")) {
  const Kit& kit = base.kit;
  auto& column = _panel.make<engine::Column>(8.0);
  _name = &add_centered(column, "", kit.text(32, C_TEXT, Face::DISPLAY));
  auto& row = column.make<engine::Row>(12.0);
  const auto add = [&](std::string_view words, std::string name) {
    auto& button = row.add(make_glass_button(kit, words, false, std::move(name)));
    button.set_expand(1.0, 0.0);
    return &button;
  };
  previous = add("‹ PREV", "Net_spec_prev");
  killer = add("KILLER", "Net_spec_killer");
  next = add("NEXT ›", "Net_spec_next");
  harbour = &column.add(make_glass_button(kit, "BACK TO HARBOUR", true, "Net_spec_harbour"));
  _keys = &add_centered(column, "", kit.text(MIN_TEXT, C_ROPE));
}

// In the corner that his own ship needs no more, since the one that he watches sails in the middle.
void WatchBar::place() {
  const float margin = hud_margin(_base.screen);
  _base.screen.place(_panel, {0.0f, 1.0f}, {margin, -margin}, Vec2(0.0f), {1.0f, -1.0f});
}

void WatchBar::show(const OnlineStatus& status, const KeyNames& keys) {
  const Ship* const watched = _base.match.sim.ship_by_id(status.match.watched);
  write(*_name, "SPECTATING{}{}", watched ? "  " : "", watched ? watched->state.name : "");
  killer->modulate.a = status.match.killer >= 0 ? 1.0f : 0.45f;  // then it leads to the next one
  const float height = glass_button_height(_base.screen, _panel.scale.y);
  for (engine::Button* button : {previous, killer, next, harbour}) button->set_min_size({0.0f, height});
  _keys->set_visible(_base.screen.kind == ScreenLayout::Kind::DESKTOP);
  _keys->set_text(keys.scheme == ControlScheme::PAD ? "LB / RB switch · Y killer · B back to harbour"
                                                    : keys.in("[A] / [D] switch · [K] killer · [H] back to harbour"));
}

}  // namespace kav
