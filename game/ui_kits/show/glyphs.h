// Small pictures made of a few shapes: weapons and tools, and the touch controls with what each of them does.
#pragma once

#include "game/ui_kits/show/kav_ui_kit.h"

namespace kav {

enum class TouchControl { LEVER, HELM, LOOK, FIRE, HARPOON, CUT, SPY, LOCK, SHIELD, REPAIR, MAP };

// What a newcomer is to use now, and the colour of the ring around it.
struct MarkedControl {
  TouchControl control;
  engine::Color color = C_CREAM;
  std::optional<int> sails = {};  // of the lever, what to set, as Ship::throttle; none: as they are
  bool operator==(const MarkedControl&) const = default;
};

struct TouchLegendRow {
  TouchControl control;
  std::string_view text;
};
extern const std::array<TouchLegendRow, 9> TOUCH_LEGEND;

void draw_touch_glyph(engine::Canvas& canvas, TouchControl control, const engine::Rect& rect);
// To be laid on a dark disc of this radius.
void draw_cannon_glyph(engine::Canvas& canvas, const engine::Vec2& center, double radius, const engine::Color& color);
void draw_harpoon_glyph(engine::Canvas& canvas, const engine::Vec2& center, double radius, const engine::Color& color);
void draw_scissors_glyph(engine::Canvas& canvas, const engine::Vec2& center, double radius, const engine::Color& color);

// The whole legend, with its sentences in one or more columns; a width of 0 doesn't wrap them.
struct TouchLegendLook {
  int text_size = MIN_TEXT, glyph_size = 36;
  bool on_light = false;
  double width = 0.0;
  int columns = 1;
};
std::unique_ptr<engine::Control> make_touch_legend(const Kit& kit, const TouchLegendLook& look);

}  // namespace kav
