// The whole screen about the match: the sea chart, what the player's ship carries, and the keys.
#pragma once

#include "game/hud/show/hud_frame.h"
#include "game/hud/show/sea_map.h"
#include "game/hud/show/ship_log.h"

namespace kav {

// How the match and its storm stand, each in a line.
void tell_sea(const HudBase& base, const HudFrame& frame, engine::Label& match_line, engine::Label& storm_line);

class TabScreen {
 public:
  TabScreen(const HudBase& base, const MapSight& sight);
  void place();
  void frame(const HudFrame& frame);
  engine::Rect chart() const { return _chart->canvas_rect(); }

 private:
  void add_keys(engine::Column& column);
  void show_keys(const KeyNames& names);

  const HudBase _base;
  engine::Control &_screen, &_sheet;
  SeaChart* _chart;
  engine::Column* _column;
  ShipLog* _log;
  struct Key {
    Keycap* key;
    engine::Label* words;
  };
  std::array<Key, 10> _keys;
  engine::Control *_controls, *_key_grid, *_touch_legend;  // the last two by what he plays with
};

}  // namespace kav
