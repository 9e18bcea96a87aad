// All that the player's ship carries, and what it still needs for its next level.
#pragma once

#include "game/hud/show/bars.h"
#include "game/hud/show/chips.h"
#include "game/hud/show/discs.h"
#include "game/hud/show/hud_frame.h"
#include "game/hud/show/token.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {

class ShipLog final : public engine::Panel {
 public:
  enum class Form { TALL, WIDE };
  ShipLog(const Kit& kit, Form form);
  void show(const ShipState& ship, Mode mode, const KeyNames& keys);

 private:
  struct Goal {
    engine::Control* all;
    CheckMark* mark;
    engine::Label* words;
  };
  struct GearLine {  // one thing aboard that has a level
    ChipIcon* chip;
    engine::Label* words;
  };
  struct FilledBar {
    HullBar* bar;
    engine::Label* words;
  };
  using Tiles = std::array<Tile*, 4>;

  void build_level(engine::Column& column);
  void build_weapons(engine::Column& column);
  void build_hull(engine::Column& column);
  void build_captain(engine::Column& column);
  void build_supplies(engine::Column& column);
  engine::Row& add_section(engine::Control& column, std::string_view title);
  GearLine add_gear(engine::Control& row, float size);
  FilledBar add_bar(engine::Control& row, float width);

  void show_level(const ShipState& ship, Mode mode);
  void show_weapons(const ShipState& ship);
  void show_hull(const ShipState& ship);
  void show_captain(const ShipState& ship);
  void show_spyglass(const ShipState& ship, const KeyNames& keys);
  void show_supplies(const ShipState& ship, const KeyNames& keys);
  void show_tiles(const Tiles& tiles, std::span<const WeaponSlot> weapons, ItemType type, int room, int next_room,
                  int level) const;
  void show_gear(const GearLine& gear, std::string_view icon, std::string_view name, std::string_view none,
                 int level) const;
  void show_health(const FilledBar& shown, double hp, double most) const;

  const Kit& _kit;
  engine::Picture* _ship;
  engine::Label *_title, *_left, *_note;
  MiniBar* _progress;
  std::array<Goal, 3> _goals;     // cannons, harpoons, upgrades
  std::array<Tiles, 3> _weapons;  // port, starboard, harpoons
  GearLine _plating, _crew_armor, _captain_armor, _gun, _spyglass;
  FilledBar _hull, _captain;
  std::array<Token*, 10> _crew;
  engine::Label *_crew_words, *_spyglass_note;
  Keycap *_spyglass_key, *_shield_key, *_repair_key;
  engine::Row* _supply_keys;
  engine::Label* _supply_note;  // by touch, in their place
  ShieldBar* _shield;
  engine::Label* _shield_words;
  struct Count {
    engine::Picture* icon;
    engine::Label* words;
  };
  std::array<Count, 4> _supplies;  // by Supply
};

}  // namespace kav
