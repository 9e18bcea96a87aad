// On a phone the chart and the ship's log have a page each, or nobody could read them.
#pragma once

#include "game/hud/show/hud_frame.h"
#include "game/hud/show/sea_map.h"
#include "game/hud/show/ship_log.h"

namespace kav {

class PhoneChart {
 public:
  enum class Page { SEA, LOG };
  PhoneChart(const HudBase& base, const MapSight& sight);

  void place(const engine::Rect& fight = {});  // the panel at the lower edge that tells of one, if it does
  void open(Page page);                        // the next time that the chart is shown, or now
  void frame(const HudFrame& frame);
  engine::Rect chart() const { return _chart->canvas_rect(); }

 private:
  const HudBase _base;
  engine::Control& _screen;
  engine::ByKind<Page, engine::Button*> _tabs;
  engine::ByKind<Page, engine::Control*> _pages;

  SeaChart* _chart;
  engine::Column* _beside;  // the chart
  engine::Label *_match_line, *_storm_line;
  engine::Control* _controls;
  ShipLog* _log;

  Page _page = Page::SEA;
};

}  // namespace kav
