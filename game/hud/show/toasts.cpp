#include "game/hud/show/toasts.h"

#include "game/hud/show/chips.h"
#include "game/hud/show/hud_controls.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {
namespace {

using engine::Color, engine::Vec2;

constexpr std::size_t MOST = 3;
constexpr int TEXT_SIZE = 26;
constexpr double LIFE_S = 4.0, RARE_LIFE_S = 6.0;
constexpr int RARE = 3;  // levels from here on stay longer
constexpr double WIDTH = 490.0;
constexpr float ICON = 44.0f;
constexpr Color LEFT_BEHIND{0.7f, 0.68f, 0.64f};

LootLine line_of(const LootResult& result) {
  const ItemRecord& item = result.item;
  const bool leveled = result.applied && Items::is_leveled(item.type) && result.result_level > 0;
  LootLine line{.type = item.type, .taken = result.applied, .icon = Items::icon_key(item)};
  if (leveled) {
    line.level = result.result_level;
    line.text = fmt::format("{} {}", Items::result_name(item.type, line.level, result.slot, result.is_new),
                            Items::result_sep(result.is_new));
  } else {
    line.text = Rules::result_text(result);
  }
  return line;
}

Color text_color(const LootLine& line) { return line.taken ? C_CREAM : LEFT_BEHIND; }

}  // namespace

std::vector<LootLine> loot_lines(std::span<const LootResult> results) {
  std::vector<LootLine> lines;
  for (const LootResult& result : results) {
    LootLine line = line_of(result);
    const auto same = std::ranges::find_if(lines, [&](const LootLine& other) {
      return other.type == line.type && other.taken == line.taken &&
             (is_supply(line.type) || other.text == line.text) && other.level == line.level;
    });
    if (same == lines.end()) {
      lines.push_back(std::move(line));
    } else if (line.taken && is_supply(line.type)) {
      ++same->count;
      same->text = fmt::format("+{} {} ({})", same->count, Items::type_name(line.type), result.count);
    } else if (line.taken) {
      lines.push_back(std::move(line));
    }
  }
  const auto taken = [&](ItemType type) {
    return std::ranges::any_of(lines, [&](const LootLine& line) { return line.taken && line.type == type; });
  };
  std::erase_if(lines, [&](const LootLine& line) { return !line.taken && !is_supply(line.type) && taken(line.type); });
  std::ranges::stable_sort(lines, std::greater(),
                           [](const LootLine& line) { return std::pair(line.taken, line.level); });
  return lines;
}

Toasts::Toasts(const HudBase& base) : _base(base), _column(base, NewsColumn::Corner::BOTTOM_RIGHT, MOST, "C10_Toasts") {
  _taken_at.fill(-engine::INF);
}

void Toasts::listen(MatchEvents& events) {
  events.looted.connect<&Toasts::on_looted>(*this);
  events.supply_used.connect<&Toasts::on_supply_used>(*this);
  events.supply_full.connect<&Toasts::on_supply_full>(*this);
}

void Toasts::on_looted(const Looted& news) {
  if (&news.ship != _base.match.sim.player()) return;
  const double now = _base.match.sim.match_time();
  std::vector<LootLine> lines = loot_lines(news.results);
  // Barrels come one by one. Of a kind that was just taken, the worse ones aren't worth a word.
  std::erase_if(lines, [&](const LootLine& line) {
    return !line.taken && !is_supply(line.type) && now - _taken_at[index_of(line.type)] < LIFE_S;
  });
  for (const LootLine& line : lines) {
    if (line.taken) _taken_at[index_of(line.type)] = now;
  }
  const std::size_t shown = lines.size() > MOST ? MOST - 1 : lines.size();
  for (std::size_t i = 0; i < shown; ++i) show(lines[i]);
  if (shown < lines.size()) show_rest(std::span(lines).subspan(shown));
}

void Toasts::on_supply_used(Ship& ship, const SupplyUseResult& use) {
  if (&ship != _base.match.sim.player() || use.phase != UsePhase::DONE) return;
  add_text(add(bar_color(use.bar), LIFE_S), Rules::use_done_text(use), C_CREAM, WIDTH);
}

void Toasts::on_supply_full(const LootEntity& /*supply*/, Ship& ship) {
  const double now = _base.match.sim.match_time();
  if (&ship != _base.match.sim.player() || now - _full_at < LIFE_S) return;
  _full_at = now;
  add_text(add(LEFT_BEHIND, LIFE_S, false), "Supplies full", LEFT_BEHIND, WIDTH);
}

void Toasts::frame(const HudFrame& frame) {
  _column.set_visible(!frame.chart_open);
  _column.frame(frame.dt);
}

// --- one of them

engine::Row& Toasts::add(const Color& border, double life_s, bool taken) {
  auto glass = std::make_shared<engine::FlatStyle>(*_base.kit.glass(taken ? Glass::USUAL : Glass::GREY, 6.0));
  glass->border.left = 10.0f;
  glass->border_color = border;
  glass->content.left = 18.0f;
  return _column.add(std::move(glass), life_s);
}

void Toasts::add_text(engine::Row& row, std::string_view text, const Color& color, double room) {
  constexpr double OUTLINE = 6.0;
  const double width = _base.kit.font().width(text, TEXT_SIZE) + OUTLINE;
  auto& label = row.make<engine::Label>(text, _base.kit.text(TEXT_SIZE, color));
  label.set_min_size({std::min(width, room), ICON});
  if (width > room) label.set_wrap(engine::Wrap::WORDS);
}

void Toasts::show(const LootLine& line) {
  const Kit& kit = _base.kit;
  const Color border = !line.taken ? LEFT_BEHIND : line.level > 0 ? level_color(line.level) : C_CREAM;
  engine::Row& row = add(border, line.level >= RARE ? RARE_LIFE_S : LIFE_S, line.taken);
  auto& chip = row.make<ChipIcon>(kit);
  chip.set_min_size(Vec2(ICON));
  chip.show(
      {.level = line.level, .icon = kit.icon(line.icon), .plain = line.level == 0, .alpha = line.taken ? 1.0 : 0.45});
  const std::string level = line.level > 0 ? level_label(line.level) : "";
  add_text(row, line.text, text_color(line), WIDTH - ICON - kit.font().width(level, TEXT_SIZE));
  if (line.level == 0) return;
  row.make<engine::Label>(level, kit.text(TEXT_SIZE, level_text_color(line.level)));
  chip.pop(_base.tweens);
}

// "+3 more: Harpoon Lv 2 · Crewmate", as far as there is room.
void Toasts::show_rest(std::span<const LootLine> lines) {
  engine::Row& row = add(C_DIM, LIFE_S);
  const engine::Font& font = _base.kit.font();
  double room = WIDTH;
  const auto fits = [&](std::string_view text) { return (room -= font.width(text, TEXT_SIZE) + 16.0) >= 0.0; };
  const std::string head = fmt::format("+{} more", lines.size());
  fits(head);
  add_text(row, head, C_PARCH, WIDTH);
  for (const LootLine& line : lines) {
    std::string text = line.text;
    if (line.level > 0) {
      const std::string_view name = line.type == ItemType::HULL_PLATING ? "Plating" : Items::type_name(line.type);
      text = fmt::format("{} {}", name, level_label(line.level));
    }
    if (!fits(text)) return;
    add_text(row, text, line.level > 0 ? level_text_color(line.level) : text_color(line), WIDTH);
  }
}

}  // namespace kav
