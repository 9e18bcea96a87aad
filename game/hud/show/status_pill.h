// One line over the weapon bar: why something was refused, which supply is being used, how far the looting is, or a
// hint. What matters most comes first.
#pragma once

#include "game/hud/show/arrows.h"
#include "game/hud/show/bars.h"
#include "game/hud/show/fader.h"
#include "game/hud/show/hud_frame.h"
#include "game/ui_kits/show/kit_controls.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {

class StatusPill : public engine::Listener {
 public:
  explicit StatusPill(const HudBase& base);
  void listen(MatchEvents& events, Input& input);
  void frame(HudFrame& frame);

  void say(std::string text);  // for as long as it takes to read

 private:
  void on_supply_used(Ship& ship, const SupplyUseResult& use);
  void on_collided(const Impact& impact);
  void on_line_cut(const LineCut& cut);
  void on_hooked(const ShipState& player);

  bool choose(const HudFrame& frame);  // whether there is something to show
  void show_use(const HudFrame& frame);
  void show(const KeyedText& text);
  void show_progress(std::string_view icon, double HudFrame::*done, const engine::Color& color);
  void place(const HudFrame& frame);

  const HudBase _base;
  engine::Panel& _pill;
  Fader _fader;
  engine::Picture* _icon;
  DirArrow* _arrow;
  struct Part {
    Keycap *key, *other_key;
    engine::Label* words;
  };
  std::array<Part, 2> _parts;
  TierLegend* _levels;
  MiniBar* _bar;
  double HudFrame::*_done = &HudFrame::looted;  // that it shows

  std::string _said;
  double _said_s = engine::INF;  // ago
  bool _told_collision = false;  // what was said last
};

}  // namespace kav
