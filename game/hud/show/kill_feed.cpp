#include "game/hud/show/kill_feed.h"

#include "game/hud/show/hud_controls.h"

#include "game/hud/show/chips.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {
namespace {

constexpr double LIFE_S = 5.0, LEGEND_LIFE_S = 7.0;
constexpr double WIDTH = 470.0;

// It ends before what stands at the top of the screen: of long names only the beginnings are told.
std::string sentence(const engine::Font& font, std::string_view who, std::string_view deed,
                     std::string_view whom = {}) {
  const auto width = [&](std::string_view text) { return font.width(text, MIN_TEXT); };
  const double room = WIDTH - width(deed);
  const auto told = [&](std::string_view name, std::string_view other) {
    const double most = std::max(room / 2.0, room - width(other));
    return layout_text(name, font, MIN_TEXT, most, engine::Wrap::NONE, 1, engine::Overrun::ELLIPSIS).lines[0].text;
  };
  return fmt::format("{}{}{}", told(who, whom), deed, whom.empty() ? "" : told(whom, who));
}

std::string words(const engine::Font& font, const Elimination& news) {
  constexpr engine::Words<Cause> BY_ANOTHER{" sank ", " boarded ", "", " rammed "},
      ALONE{" sank", " sank", " was lost to the storm", " wrecked on the rocks"};
  const std::string& victim = news.victim.state.name;
  const std::string_view deed = BY_ANOTHER[news.how];
  if (news.killer && !deed.empty()) return sentence(font, news.killer->state.name, deed, victim);
  if (news.how == Cause::STORM && victim == "You") return sentence(font, victim, " were lost to the storm");
  return sentence(font, victim, ALONE[news.how]);
}

}  // namespace

KillFeed::KillFeed(const HudBase& base) : _base(base), _column(base, "KillFeed") {}

void KillFeed::listen(MatchEvents& events) {
  events.eliminated.connect<&KillFeed::on_eliminated>(*this);
  events.leveled_up.connect<&KillFeed::on_leveled_up>(*this);
}

void KillFeed::place() {
  constexpr float BELOW_CAPTAIN = 66.0f;
  const ScreenLayout& screen = _base.screen;
  const float margin = hud_margin(screen), top = screen.by_touch() ? below_strip(screen).y + BELOW_CAPTAIN : margin;
  _column.place(screen, {engine::Vec2(0.0f), {margin, top}, engine::Lie::START, {-40.0f, 0.0f}});
}

void KillFeed::on_eliminated(const Elimination& news) {
  const Ship* player = _base.match.sim.player();
  if (news.killer == player) return;
  constexpr engine::Words<Cause> ICONS{"skull", "sword", "storm", "skull"};
  const Kit& kit = _base.kit;
  engine::Row& row = _column.add(kit.glass(&news.victim == player ? Glass::USUAL : Glass::PLAIN, 4.0), LIFE_S);
  row.make<engine::Picture>(kit.icon(ICONS[news.how])).set_min_size(engine::Vec2(28.0f));
  row.make<engine::Label>(words(kit.font(), news), kit.text(MIN_TEXT));
}

void KillFeed::on_leveled_up(Ship& ship, int level) {
  if (level < MAX_LEVEL || &ship == _base.match.sim.player()) return;
  const Kit& kit = _base.kit;
  auto glass = std::make_shared<engine::FlatStyle>(*kit.glass(Glass::USUAL, 4.0));
  glass->border_color = level_color(level);
  engine::Row& row = _column.add(std::move(glass), LEGEND_LIFE_S);
  auto& chip = row.make<ChipIcon>(kit);
  chip.set_min_size(engine::Vec2(30.0f));
  chip.show({.level = level, .icon = kit.icon("ship_l3")});
  std::string news = fmt::format("{} reached SHIP LEVEL {}!", ship.state.name, level);
  if (kit.font().width(news, MIN_TEXT) > WIDTH) {
    news = sentence(kit.font(), ship.state.name, fmt::format(" · SHIP LV {}!", level));
  }
  row.make<engine::Label>(news, kit.text(MIN_TEXT, level_text_color(level)));
}

void KillFeed::frame(const HudFrame& frame) {
  _column.set_visible(!frame.chart_open);
  _column.frame(frame.dt);
}

}  // namespace kav
