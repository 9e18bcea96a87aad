// What a ship carries, as rows of level marks: its weapons as pills, its gear as chips.
#pragma once

#include "engine/show/ui/tween.h"
#include "game/hud/show/drawn.h"
#include "game/rules/ship_state.h"

namespace kav {

struct HudLoadout {
  engine::FixedList<int, 4> port, starboard, harpoons;  // levels of the weapons mounted
  int cannons_per_side = 0, harpoon_slots = 0;          // that the ship has room for; none: nothing is drawn
  int plating = 0, crew_armor = 0, captain_armor = 0, spyglass = 0;  // 0: none
  int crew = 0, crew_max = 0;
  Weapon gun = Weapon::SWORD;  // the captain's
  bool operator==(const HudLoadout&) const = default;
};
HudLoadout loadout_of(const ShipState& ship);

// A row of marks, each of which can pulse when its slot has risen.
class SlotRow : public Drawn<HudLoadout> {
 public:
  void pulse(SlotKey slot, engine::Tweens& tweens);
  bool pulsing(SlotKey slot) const;
  std::optional<engine::Rect> slot_rect(SlotKey slot) const;  // as it is drawn

 protected:
  struct Cell {
    SlotKey slot;
    engine::Rect rect;
    int level = 0;
  };
  using Cells = engine::FixedList<Cell, 16>;
  explicit SlotRow(std::string row_name);
  virtual Cells cells() const = 0;
  void draw_swollen(engine::Canvas& canvas, const Cell& cell,
                    const std::function<void(const engine::Rect&)>& mark) const;
  void draw_rings(engine::Canvas& canvas) const;  // over all marks

 private:
  struct Pulse {
    SlotKey slot;
    double k = 0.0;
  };
  std::vector<Pulse> _pulses;
};

class WeaponRow final : public SlotRow {
 public:
  struct Look {
    engine::Vec2 pill{20.0f, 17.0f};
    double gap = 3.0, icon = 22.0, height = 24.0;
    double width = 0.0;  // to fit into, by narrower pills; 0: any
    double lead = 0.0;   // room on the left that a row of many cannons may use
  };
  WeaponRow(const Kit& kit, const Look& look, std::string row_name = {});

 private:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;
  Cells cells() const override;

  const Look _look;
  const engine::SpriteRef _cannon, _harpoon;
};

class GearRow final : public SlotRow {
 public:
  struct Look {
    double chip = 30.0, gap = 5.0, section_gap = 10.0;
    double width = 0.0;  // to fit into, by smaller chips; 0: any
    bool spyglass = true, crew = true, gun = true;
    bool dots = true;
    int text_size = MIN_TEXT;
  };
  GearRow(const Kit& kit, const Look& look, std::string row_name = {});

 private:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;
  Cells cells() const override;

  const Kit& _kit;
  const Look _look;
};

}  // namespace kav
