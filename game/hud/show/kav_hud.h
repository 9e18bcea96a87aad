// All that a player reads while he sails. It finds out what a frame shows, and calls the readouts one after the other.
//
// It is hidden until play begins. Its clock runs only while it is called and to be seen, so everything in it stands
// still in a pause.
#pragma once

#include "engine/show/glide.h"
#include "engine/show/ui/ui.h"
#include "game/hud/show/battle_marks.h"
#include "game/hud/show/hints.h"
#include "game/hud/show/hit_numbers.h"
#include "game/hud/show/hit_words.h"
#include "game/hud/show/hud_controls.h"
#include "game/hud/show/hud_frame.h"
#include "game/hud/show/kill_feed.h"
#include "game/hud/show/map_watch.h"
#include "game/hud/show/nameplates.h"
#include "game/hud/show/online_overlay.h"
#include "game/hud/show/phone_chart.h"
#include "game/hud/show/screen_edges.h"
#include "game/hud/show/sea_map.h"
#include "game/hud/show/ship_chips.h"
#include "game/hud/show/ship_strip.h"
#include "game/hud/show/sights.h"
#include "game/hud/show/spyglass_card.h"
#include "game/hud/show/status_pill.h"
#include "game/hud/show/storm_column.h"
#include "game/hud/show/tab_screen.h"
#include "game/hud/show/toasts.h"
#include "game/hud/show/top_stack.h"
#include "game/hud/show/weapon_bar.h"

namespace kav {

class Hud {
 public:
  Hud(engine::Ui& ui, const Kit& kit, const Match& match, const engine::CameraView& view, const Camera& camera,
      const Input& input, std::string hints_path);
  ~Hud();

  void listen(MatchEvents& events, Input& input);
  void go_online(const OnlineStatus& status, OnlineFlow& online);  // the match is a server's
  bool handle(const engine::InputEvent& event);                    // a key that means something here
  void frame(double dt);                                           // after the camera's
  void set_screen(ScreenLayout screen, const TouchSettings& touch = {});
  const ScreenLayout& screen() const { return _screen; }
  void set_shown(bool on);
  const engine::Control* part(std::string_view name) const { return _root.find(name); }  // none: no such readout
  void open_chart(bool on);  // over the whole screen, with what the ship carries
  bool chart_open() const { return _frame.chart_open; }
  // Places something else at the middle of the upper edge, if need be so much narrower.
  void place_on_top(engine::Control& panel, float width, float from_top) const;
  const engine::Control* top_panel() const { return _top.shown(); }  // none: nothing matters so much now
  void announce(std::string_view title, std::string_view sub, Ribbon tone) { _top.announce(title, sub, tone); }
  HarpoonedPanel& harpooned() { return _top.harpooned(); }
  WatchingChip& watching() { return _top.watching(); }
  const HudFrame& shown() const { return _frame; }             // last
  Ship* ship_at(const engine::Vec2& point, double pad) const;  // px of the canvas; nullptr: none is drawn there
  float taken_above = 0.0f;                                    // px of the canvas at the middle of its upper edge
  engine::Rect lesson_card;                                    // on the canvas; empty: none is shown
  HudGoals goals;                                              // while none is in the picture, an arrow leads there

 private:
  void look(double dt);
  void watch_ship();
  void watch_crew();
  void watch_storm();

  engine::Control& _root;
  engine::Control& _readouts;  // all but the top stack, which has the victory's picture to itself
  ScreenLayout _screen;
  TouchSettings _touch;
  engine::Tweens _tweens;
  const HudBase _base;
  HudFrame _frame;
  engine::Glide _used, _looted, _cut;
  double _texts_age;
  MapWatch _map_watch;
  Hints _hints;

  // The later ones lie in front.
  ScreenEdges _edges;
  SpyglassCard _spyglass;
  Nameplates _nameplates;
  BattleMarks _battle_marks;
  Sights _sights;
  HitNumbers _hit_numbers;
  HitWords _hit_words;
  Minimap& _minimap;
  TapArea& _map_tap;
  StormColumn _storm_column;
  ShipStrip _strip;
  ShipChips _chips;
  WeaponBar _weapon_bar;
  StatusPill _pill;
  KillFeed _kill_feed;
  Toasts _toasts;
  TabScreen _tab_screen;
  PhoneChart _phone_chart;
  TapArea& _close_chart;
  TopStack _top;
  std::optional<OnlineOverlay> _online;
};

}  // namespace kav
