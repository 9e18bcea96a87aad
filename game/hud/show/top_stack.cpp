#include "game/hud/show/top_stack.h"

#include "game/hud/show/hud_controls.h"
#include "game/ui_kits/show/formats.h"

namespace kav {

using engine::Label, engine::Lie;

// --- StormWarning

StormWarning::StormWarning(const HudBase& base) : TopPanel(base, Glass::RED, 10.0, "StormWarn") {
  const Kit& kit = base.kit;
  auto& row = _panel.make<engine::Row>(12.0);
  row.make<Label>("IN THE STORM", kit.text(SIZE_HEAD, C_DANGER_T, Face::DISPLAY));
  _damage = &row.make<Label>("", kit.text(MIN_TEXT));
  _arrow = &add_sized<DirArrow>(row, engine::Vec2(32.0f), kit);
}

bool StormWarning::has_news(const HudFrame& frame) {
  if (!frame.afloat || !frame.in_storm || frame.chart_open) return false;
  write(*_damage, "−{} hull/s", short_number(_base.match.storm.damage_per_second()));
  return true;
}

void StormWarning::animate(const HudFrame& frame) {
  _panel.self_modulate.a = static_cast<float>(0.8 + 0.2 * wave(frame.now, 0.8));
  _arrow->show({.angle = frame.storm.bearing, .color = C_DANGER_T});
}

// --- ReelingChip

ReelingChip::ReelingChip(const HudBase& base) : TopPanel(base, Glass::USUAL, 10.0, "Reeling") {
  auto& column = _panel.make<engine::Column>(4.0);
  _words = &add_centered(column, "", base.kit.text(26));
  _warning = &add_centered(column, "Without a crewmate you will lose", base.kit.text(26, C_DANGER_T));
}

bool ReelingChip::has_news(const HudFrame& frame) {
  const LineStatus& lines = frame.lines;
  if (lines.lines_out == 0 || lines.count > 0 || frame.chart_open) return false;
  const auto& all = _base.match.combat.lines();
  const Ship& victim = *std::ranges::find(all, frame.player, &HarpoonLine::attacker)->victim;
  if (std::isfinite(lines.eta_board)) {
    write(*_words, "Reeling in {} · boarding in ~{:.0f} s", victim.state.name, std::ceil(lines.eta_board));
  } else {
    write(*_words, "Reeling in {}", victim.state.name);
  }
  _warning->set_visible(Rules::loses_unfought(frame.player->state, victim.state));
  return true;
}

// --- WatchingChip

WatchingChip::WatchingChip(const HudBase& base) : TopPanel(base, Glass::USUAL, 10.0, "Spectate") {
  const Kit& kit = base.kit;
  auto& column = _panel.make<engine::Column>(6.0);
  _name = &add_centered(column, "", kit.text(SIZE_HEAD, C_TEXT, Face::DISPLAY));
  auto& row = column.make<engine::Row>(8.0);
  row.set_align(Lie::CENTER);
  _key = &row.make<Keycap>(kit, "");
  _how = &row.make<Label>("", kit.text(MIN_TEXT, C_PARCH));
  _leave = &column.add(make_glass_button(kit, "LEAVE MATCH", true, "LeaveMatch"));
  _leave->set_lie(Lie::CENTER, Lie::FILL);
  _leave->pressed.connect([this] { left.emit(); });
}

bool WatchingChip::has_news(const HudFrame& frame) {
  const bool is_online = _base.match.sim.role() == Role::REPLICA;  // there he can do more
  if (is_online || frame.afloat || frame.followed == frame.player || frame.chart_open) return false;
  write(*_name, "SPECTATING  {}", frame.followed->state.name);
  _key->set_key(frame.keys.of(Action::PAUSE));
  const bool by_touch = _base.screen.by_touch();
  _key->set_visible(!by_touch);
  _leave->set_visible(by_touch);
  _how->set_text(by_touch ? "Tap LEAVE to see your results" : "Menu · leave match");
  return true;
}

// --- TopStack

TopStack::TopStack(const HudBase& base)
    : _base(base),
      _boarding(base),
      _harpooned(base),
      _storm(base),
      _reeling(base),
      _banner(base),
      _watching(base),
      _panels{&_boarding, &_harpooned, &_storm, &_reeling, &_banner, &_watching} {}

void TopStack::listen(MatchEvents& events) {
  _boarding.listen(events);
  _harpooned.listen(events);
  _banner.listen(events);
}

// Bad news doesn't wait until the storm or a harpoon lets go of the ship: by then the server may have closed.
void TopStack::announce(std::string_view title, std::string_view sub, Ribbon tone) {
  constexpr double SECONDS = 4.0;  // nobody expects it
  if (tone == Ribbon::RED) {
    _banner.interrupt(title, sub, tone, SECONDS);
  } else {
    _banner.show(title, sub, tone, SECONDS);
  }
}

void TopStack::frame(HudFrame& frame) {
  constexpr float FROM_TOP = 64.0f;
  if (std::exchange(_on_chart, frame.chart_open) != frame.chart_open || frame.texts_due) choose(frame);
  const ScreenLayout& screen = _base.screen;
  const float from_top = std::max(screen.by_touch() ? hud_margin(screen) : FROM_TOP, frame.taken_above);
  if (_shown && frame.chart_open) {
    _shown->place(frame, Edge::LOWER, hud_margin(screen));
  } else if (_shown) {
    _shown->place(frame, Edge::UPPER, from_top);
  }
  for (TopPanel* panel : _panels) {
    panel->animate(frame);
    panel->fader.frame(frame.dt);
  }
  frame.top_panel = _shown ? _shown->panel().canvas_rect() : engine::Rect();
  frame.top_width = _shown ? _shown->panel().min_size().x : 0.0f;
  frame.top_foot = _shown ? _shown->foot() : screen.covered.top + frame.taken_above * static_cast<float>(screen.scale);
}

// One that takes another's place does so at once, and so does the chart. The last one fades. To who has won nothing
// else matters.
void TopStack::choose(const HudFrame& frame) {
  TopPanel* chosen = nullptr;
  const bool only_banner = frame.has_won || _banner.interrupts();
  for (TopPanel* panel : _panels) {
    const bool matters = !only_banner || panel == &_banner;
    if (!chosen && matters && panel->has_news(frame)) chosen = panel;
  }
  if (chosen == _shown) return;
  for (TopPanel* panel : _panels) {
    if (panel == chosen) continue;
    panel->fader.on = false;
    if (chosen || frame.chart_open) panel->fader.cut();
  }
  if (chosen) chosen->fader.on = true;
  _shown = chosen;
}

}  // namespace kav
