#include "game/hud/show/toasts.h"

#include "game/hud/show/chips.h"
#include "game/hud/show/hud_controls.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {
namespace {

using engine::Color, engine::Vec2;

constexpr int TEXT_SIZE = 26;
constexpr double LIFE_S = 4.0, BETTER_LIFE_S = 4.5, RARE_LIFE_S = 6.0;  // of all, with a level, with a high one
constexpr int RARE = 3;
constexpr double WIDTH = 490.0;
constexpr float ICON = 44.0f;
constexpr Color LEFT_BEHIND{0.7f, 0.68f, 0.64f};

LootLine line_of(const LootResult& result) {
  const ItemRecord& item = result.item;
  const bool leveled = result.applied && Items::is_leveled(item.type) && result.result_level > 0;
  LootLine line{.type = item.type, .slot = result.slot, .taken = result.applied, .icon = Items::icon_key(item)};
  if (leveled) {
    line.level = result.result_level;
    line.text = fmt::format("{} {}", Items::result_name(item.type, line.level, result.slot, result.is_new),
                            Items::result_sep(result.is_new));
  } else {
    line.text = Rules::result_text(result);
  }
  return line;
}

bool tell_of_one(const LootLine& a, const LootLine& b) {
  if (a.type != b.type || a.taken != b.taken) return false;
  if (is_supply(a.type)) return true;
  return a.taken ? a.slot == b.slot && a.slot.kind != SlotKind::NONE : a.text == b.text;
}

Color text_color(const LootLine& line) { return line.taken ? C_CREAM : LEFT_BEHIND; }

// --- many in one line

std::string short_name(const LootLine& line, bool with_side) {
  if (is_supply(line.type)) return line.text;
  std::string name(line.type == ItemType::HULL_PLATING    ? "Plating"
                   : line.type == ItemType::CAPTAIN_ARMOR ? "Armour"
                   : line.type == ItemType::CREW_ARMOR    ? "Crew armour"
                                                          : Items::type_name(line.type));
  if (with_side && line.slot.kind == SlotKind::PORT) name = "Port " + name;
  if (with_side && line.slot.kind == SlotKind::STARBOARD) name = "Stbd " + name;
  return line.level > 0 ? fmt::format("{} {}", name, level_label(line.level)) : name;
}

struct Summary {
  std::vector<ColoredWords> words;
  std::size_t named = 0;  // lines
};

Summary summary(std::span<const LootLine> lines, bool with_sides, const engine::Font& font, double width) {
  struct Entry {
    ColoredWords words;
    std::size_t times = 0;
  };
  std::vector<Entry> entries;
  for (const LootLine& line : lines) {
    const std::string name = short_name(line, with_sides);
    auto same = std::ranges::find(entries, name, [](const Entry& entry) { return entry.words.text; });
    if (same == entries.end()) {
      const Color color = line.level > 0 ? level_text_color(line.level) : text_color(line);
      same = entries.insert(entries.end(), Entry{.words = {name, color}});
    }
    ++same->times;
  }

  Summary summary{.words = {{fmt::format("+{} more", lines.size()), C_PARCH}}};
  std::string all = summary.words[0].text;
  const auto others = [&](std::size_t named) {
    const std::size_t left = lines.size() - named;
    return left == 0 ? std::string() : fmt::format(" · {} other{}", left, left == 1 ? "" : "s");
  };
  for (const auto& [words, times] : entries) {
    const std::string_view joint = summary.named == 0 ? ":" : " ·";
    const std::string text = fmt::format(" {}{}", words.text, times > 1 ? fmt::format(" ×{}", times) : "");
    all = fmt::format("{}{}{}", all, joint, text);
    if (font.width(all + others(summary.named + times), TEXT_SIZE) > width) break;
    summary.words.push_back({std::string(joint), C_PARCH});
    summary.words.push_back({text, words.color});
    summary.named += times;
  }
  if (summary.named > 0) summary.words.push_back({others(summary.named), C_PARCH});
  return summary;
}

}  // namespace

std::vector<ColoredWords> summed_up(std::span<const LootLine> lines, const engine::Font& font, double width) {
  Summary with_sides = summary(lines, true, font, width), without = summary(lines, false, font, width);
  return without.named > with_sides.named ? std::move(without.words) : std::move(with_sides.words);
}

std::vector<LootLine> loot_lines(std::span<const LootResult> results) {
  std::vector<LootLine> lines;
  for (const LootResult& result : results) {
    LootLine line = line_of(result);
    const auto same = std::ranges::find_if(lines, [&](const LootLine& other) { return tell_of_one(line, other); });
    if (same == lines.end()) {
      lines.push_back(std::move(line));
    } else if (line.taken && is_supply(line.type)) {
      ++same->count;
      same->text = fmt::format("+{} {} ({})", same->count, Items::type_name(line.type), result.count);
    } else if (line.taken) {  // better and better; what was new stays so
      same->level = line.level;
      same->icon = std::move(line.icon);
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

Toasts::Toasts(const HudBase& base) : _base(base), _column(base, "Toasts") { _taken_at.fill(-engine::INF); }

// By touch the middle of the view's upper half is the only place that no thumb and no other readout needs.
void Toasts::place(float top_foot) {
  constexpr float ABOVE_EDGE = 200.0f;  // clear of what stands at the lower edge, however wide that is
  constexpr double BELOW_EDGE_PT = 84.0, GAP_PT = 8.0;
  const ScreenLayout& screen = _base.screen;
  if (screen.by_touch()) {
    const float foot = (top_foot - screen.covered.top) / static_cast<float>(screen.scale) + screen.points(GAP_PT);
    const float from_top = std::max(screen.points(BELOW_EDGE_PT), foot);
    return _column.place(screen, {{0.5f, 0.0f}, {0.0f, from_top}, engine::Lie::CENTER, {0.0f, -24.0f}});
  }
  _column.place(screen, {Vec2(1.0f), {-hud_margin(screen), -ABOVE_EDGE}, engine::Lie::END, {40.0f, 0.0f}});
}

void Toasts::listen(MatchEvents& events) {
  events.looted.connect<&Toasts::on_looted>(*this);
  events.supply_used.connect<&Toasts::on_supply_used>(*this);
  events.supply_full.connect<&Toasts::on_supply_full>(*this);
  events.crew_lost.connect<&Toasts::on_crew_lost>(*this);
}

void Toasts::on_looted(const Looted& news) {
  if (&news.ship != _base.match.sim.player()) return;
  const double now = _base.match.sim.match_time();
  std::vector<LootLine> lines = loot_lines(news.results);
  // Barrels come one by one. Of a kind that was just taken, the worse ones aren't worth a word.
  std::erase_if(lines, [&](const LootLine& line) {
    return !line.taken && !is_supply(line.type) && now - _taken_at[line.type] < LIFE_S;
  });
  for (const LootLine& line : lines) {
    if (line.taken) _taken_at[line.type] = now;
  }
  const std::size_t shown = lines.size() > _column.room() ? _column.room() - 1 : lines.size();
  for (std::size_t i = 0; i < shown; ++i) show(lines[i]);
  if (shown == lines.size()) return;
  auto& rest = add(C_DIM, LIFE_S).make<engine::Row>();
  for (const ColoredWords& words : summed_up(std::span(lines).subspan(shown), _base.kit.font(), WIDTH)) {
    rest.make<engine::Label>(words.text, _base.kit.text(TEXT_SIZE, words.color)).set_min_size({0.0f, ICON});
  }
}

void Toasts::on_supply_used(Ship& ship, const SupplyUseResult& use) {
  if (&ship != _base.match.sim.player() || use.phase != UsePhase::DONE) return;
  show({.type = item_of(use.kind),
        .taken = true,
        .text = Rules::use_done_text(use),
        .icon = std::string(word(use.kind))});
}

void Toasts::on_supply_full(const LootEntity& supply, Ship& ship) {
  const double now = _base.match.sim.match_time();
  if (&ship != _base.match.sim.player() || now - _full_at < LIFE_S) return;
  _full_at = now;
  const ItemRecord& item = supply.items[0];
  show(line_of({.item = item, .action = ItemAction::LEAVE, .count = ship.state.supplies[supply_of(item.type)]}));
}

void Toasts::on_crew_lost(Ship& ship, int left) {
  if (&ship != _base.match.sim.player()) return;
  show({.taken = true,
        .text = left > 0 ? "The storm took a crewmate" : "The storm took your last crewmate",
        .icon = "crewmate"});
}

// By touch they would lie over a deck battle, or over the reticle while much else stands above it. So they wait.
void Toasts::frame(HudFrame& frame) {
  const float foot = frame.top_foot + _column.height() * static_cast<float>(_base.screen.scale);
  const bool hides_reticle = frame.reticle.has_area() && foot > frame.reticle.pos.y;
  const bool wait = _base.screen.by_touch() && (frame.battle || hides_reticle);
  _column.set_visible(!frame.chart_open && !wait);
  if (frame.texts_due && _base.screen.by_touch()) place(frame.top_foot);
  if (!wait) _column.frame(frame.dt);
  frame.loot_news = _column.covers();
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
  const double life_s = line.level >= RARE ? RARE_LIFE_S : line.level > 0 ? BETTER_LIFE_S : LIFE_S;
  engine::Row& row = add(border, life_s, line.taken);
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

}  // namespace kav
