// How the levels of ships and items look, everywhere alike: a colour, a word and a number of dots.
//
// The marks draw into any canvas: a badge beside a name, a chip that is an item's slot with its icon, a slim pill for
// slots in a row, and the dashed place of a slot that is empty. Level 0 is an empty slot; other levels are clamped.
// A faded mark has no glow.
#pragma once

#include "engine/show/ui/tween.h"
#include "game/ui_kits/show/kav_ui_kit.h"

namespace kav {

engine::Color level_text_color(int level);  // light enough to read on dark glass

// --- marks
engine::Vec2 tier_badge_size(double height, int level);
void draw_tier_badge(engine::Canvas& canvas, const engine::Vec2& center, double height, int level, double alpha = 1.0);
void draw_level_chip(engine::Canvas& canvas, const engine::Rect& rect, int level, const engine::SpriteRef& icon,
                     double alpha = 1.0, bool with_dots = true);
void draw_level_pill(engine::Canvas& canvas, const engine::Rect& rect, int level, double alpha = 1.0);
void draw_empty_slot(engine::Canvas& canvas, const engine::Rect& rect, double radius, double alpha = 1.0);
// Two rings that run outward while k goes from 0 to 1.
void draw_tier_pulse(engine::Canvas& canvas, const engine::Vec2& center, double radius, double k, int level,
                     double spread = 22.0);

// --- dots with a dark rim, up to 4 in a row of `diameter`
double dot_gap(double diameter);
void draw_level_dots(engine::Canvas& canvas, const engine::Vec2& center, double diameter, int count, double alpha = 1.0,
                     const engine::Color& fill = C_CREAM);

// A badge in a row of other things. Level 0 takes no room.
class TierBadge final : public engine::Control {
 public:
  explicit TierBadge(std::string badge_name = {});
  void set_level(int level, double height = 26.0);
  void pulse(engine::Tweens& tweens);  // the level has risen

 private:
  void draw(engine::Canvas& canvas) override;

  int _level = 0;
  double _height = 26.0;
  double _pulse = 1.0;  // 0 to 1; 1: none runs
};

// All levels side by side, so that a newcomer learns the colours.
class TierLegend final : public engine::Control {
 public:
  enum class Words { LEVELS, HUES };  // "Rare Lv 2", "blue 2"
  struct Look {
    Words words = Words::LEVELS;
    int text_size = MIN_TEXT;
    double badge_height = 26.0;  // 0: no badges
    double gap = 6.0;            // from a badge to its word
    double separation = 16.0;    // around the points between the levels
  };
  TierLegend(const Kit& kit, const Look& look, std::string legend_name = {});
  void set_look(const Look& look);

 private:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;

  const Kit& _kit;
  Look _look;
  std::array<std::string, 4> _words;
};

}  // namespace kav
