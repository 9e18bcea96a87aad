// What the player's ship has taken aboard or had to leave, what a supply has done, and whom the storm has taken.
#pragma once

#include "game/hud/show/news_column.h"

namespace kav {

// One thing that a pickup has brought.
struct LootLine {
  ItemType type = ItemType::CANNON;
  SlotKey slot;        // to which it went
  int level = 0;       // that the ship has there now; 0: it has none
  bool taken = false;  // else it stays in the water
  std::string text;    // but for the level
  std::string icon;
  int count = 1;
};
// What matters most comes first. Each slot has one line, and so has each kind of supply.
std::vector<LootLine> loot_lines(std::span<const LootResult> results);

// Those for which there is no place, in one line that is at most so wide: "+5 more: Harpoon Lv 2 · Plating Lv 3 · 3
// others".
struct ColoredWords {
  std::string text;
  engine::Color color;
};
std::vector<ColoredWords> summed_up(std::span<const LootLine> lines, const engine::Font& font, double width);

class Toasts : public engine::Listener {
 public:
  explicit Toasts(const HudBase& base);
  void listen(MatchEvents& events);
  void place() { place(0.0f); }
  void frame(HudFrame& frame);

 private:
  void place(float top_foot);
  void on_looted(const Looted& news);
  void on_supply_used(Ship& ship, const SupplyUseResult& use);
  void on_supply_full(const LootEntity& supply, Ship& ship);
  void on_crew_lost(Ship& ship, int left);

  void show(const LootLine& line);
  engine::Row& add(const engine::Color& border, double life_s, bool taken = true);
  void add_text(engine::Row& row, std::string_view text, const engine::Color& color, double room);

  const HudBase _base;
  NewsColumn _column;
  ByItem<double> _taken_at;        // match seconds
  double _full_at = -engine::INF;  // the last time that it said so
};

}  // namespace kav
