// What the raised spyglass shows: its lens, how strong it is, and beside the ship under it a card with all that can be
// made out aboard.
#pragma once

#include "game/hud/show/bars.h"
#include "game/hud/show/chips.h"
#include "game/hud/show/hud_frame.h"
#include "game/hud/show/loadout.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {

class SpyglassCard {
 public:
  explicit SpyglassCard(const HudBase& base);
  void place();
  void frame(const HudFrame& frame);  // once the ships have their names

 private:
  void add_head(engine::Column& column);
  void add_bars(engine::Column& column);
  void add_cargo(engine::Column& column);

  void fill(const HudFrame& frame);
  void show_name(const std::string& name);
  void stand_beside_ship(const HudFrame& frame);

  const HudBase _base;
  engine::Control& _view;
  engine::Label* _zoom;
  engine::Panel* _card;
  engine::Label *_name, *_level, *_distance;
  TierBadge* _badge;
  engine::Label *_shield_words, *_hull_words;
  ShieldBar* _shield;
  HullBar* _hull;
  WeaponRow* _weapons;
  GearRow* _gear;
  engine::Label* _crew;
  CrewPills* _guns;
  struct SupplyCell {
    engine::Row* root;
    engine::Label* count;
  };
  engine::ByKind<Supply, SupplyCell> _supplies;
};

}  // namespace kav
