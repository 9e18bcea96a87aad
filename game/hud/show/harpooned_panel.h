// Harpoon lines hold the player's ship: how long until it is boarded, and his three ways out.
#pragma once

#include "game/hud/show/bars.h"
#include "game/hud/show/discs.h"
#include "game/hud/show/top_panel.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {

bool cuts_too_late(const LineStatus& lines);  // they will have boarded by then

class HarpoonedPanel final : public TopPanel, public engine::Listener {
 public:
  explicit HarpoonedPanel(const HudBase& base);
  void listen(MatchEvents& events);
  bool has_news(const HudFrame& frame) override;
  void animate(const HudFrame& frame) override;

  engine::Signal<> cut_tapped, flee_tapped;  // these ways out can be taken here, too

 private:
  struct Card {
    engine::Panel* panel;
    engine::Label* title;
    Keycap* key;
    engine::Label* words;
    void light(const Kit& kit, bool on) const;
  };
  Card add_card(engine::Row& row, std::string_view title);
  void add_tap(const Card& card, std::string name, engine::Signal<>& tapped);
  void on_fired(const Broadside& news);
  void show_shoot(const HudFrame& frame);
  void show_cut(const HudFrame& frame);
  void show_flee(const HudFrame& frame);

  engine::Control* _rim;
  engine::Label *_title, *_board_words;
  CountRing* _ring;
  engine::Row* _cards;
  Card _shoot, _cut, _flee;
  engine::Control* _cut_glyph;  // by touch, in place of the key
  MiniBar* _cut_bar;
  engine::Control* _flee_rim;
  // Seconds since a line last held the ship, and since it last fired.
  double _free_s = engine::INF, _fired_s = engine::INF;
};

}  // namespace kav
