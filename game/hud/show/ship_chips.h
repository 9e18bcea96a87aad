// Two chips over the ship's strip: the supplies aboard with the keys that use them, and the captain's health for as
// long as it is poor.
#pragma once

#include "game/hud/show/bars.h"
#include "game/hud/show/hud_frame.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {

class ShipChips {
 public:
  explicit ShipChips(const HudBase& base);
  void place();
  void frame(HudFrame& frame);

 private:
  struct Cell {
    engine::Control* all;
    engine::Label* count;
  };
  struct Group {  // the supplies that one key uses
    engine::Control* all;
    Keycap* key;
  };
  void build_captain();
  void build_supplies();
  void show_captain(const HudFrame& frame);
  void show_supplies(const HudFrame& frame);

  const HudBase _base;
  engine::Column& _chips;
  engine::Panel *_captain, *_supplies;
  engine::Label* _captain_words;
  MiniBar* _captain_bar;
  engine::ByKind<Supply, Cell> _cells;
  engine::ByKind<SupplyAction, Group> _groups;
  engine::Control* _divider;
  double _well_s = engine::INF;  // for which the captain has been well
};

}  // namespace kav
