// The symbols of the sea maps, the same on the minimap, on the chart and in its legend. Angles: 0 is north.
#pragma once

#include "game/hud/show/drawn.h"

namespace kav {

// What a crate holds, by colour.
struct CrateSymbol {
  int level = 1;
  bool supplies = false;  // nothing else
  bool faded = false;     // nothing that the player's ship could use
};

void draw_ship_arrow(engine::Canvas& canvas, const engine::Vec2& at, double angle, double length);
void draw_enemy_dot(engine::Canvas& canvas, const engine::Vec2& at, double radius, bool legendary = false);
void draw_legend_pip(engine::Canvas& canvas, const engine::Vec2& at, double radius);
void draw_crate(engine::Canvas& canvas, const engine::Vec2& at, double radius, const CrateSymbol& crate);
void draw_dashed_circle(engine::Canvas& canvas, const engine::Vec2& center, double radius, const engine::Color& color,
                        double width, int dashes);

// One symbol of the chart's legend.
class MapSwatch final : public engine::Control {
 public:
  enum class Kind { SAFE, NEXT, YOU, ENEMY, LOOT };
  explicit MapSwatch(Kind kind, std::string swatch_name = {});

 private:
  void draw(engine::Canvas& canvas) override;
  const Kind _kind;
};

}  // namespace kav
