// What a ship carries, as rows of level marks: its weapons as pills, its gear as chips.
#pragma once

#include "engine/show/ui/tween.h"
#include "game/hud/show/drawn.h"
#include "game/rules/ship_state.h"

namespace kav {

struct HudLoadout {
  engine::FixedList<int, 4> port, starboard, harpoons;  // levels of the weapons mounted
  int cannons_per_side = 0, harpoon_slots = 0;          // room for them; without any nothing is drawn
  Gear gear;
  int crew = 0, crew_max = 0;  // alive, and room for them
  Weapon gun = Weapon::SWORD;  // the captain's
  bool operator==(const HudLoadout&) const = default;
};
HudLoadout loadout_of(const ShipState& ship);

// A row of marks, each of which can pulse when its slot has risen. It takes no more room than it needs.
class SlotRow : public Drawn<HudLoadout> {
 public:
  bool show(const HudLoadout& now);
  void pulse(SlotKey slot, engine::Tweens& tweens);
  std::optional<engine::Rect> slot_rect(SlotKey slot) const;  // none when it isn't drawn

 protected:
  struct Cell {
    SlotKey slot;
    engine::Rect rect;
    int level = 0;
  };
  using Cells = engine::FixedList<Cell, 12>;

  using Drawn::Drawn;
  virtual Cells cells() const = 0;
  engine::Rect swollen(const Cell& cell) const;  // larger while it pulses
  void draw_pulses(engine::Canvas& canvas) const;

 private:
  struct Pulse {
    SlotKey slot;
    double k = 0.0;  // 0 to 1, where it is over
  };
  std::vector<Pulse> _pulses;
};

// Port, starboard and harpoons, all slots that the ship has.
class WeaponRow final : public SlotRow {
 public:
  struct Look {
    engine::Vec2 pill{20.0f, 17.0f};
    double gap = 3.0, icon = 22.0, height = 24.0;
    double width = 0.0;  // to fit into, by narrower pills; 0: any
    double lead = 0.0;   // room to the left that a row of many cannons may use
  };
  WeaponRow(const Kit& kit, const Look& look, std::string row_name = {});

 private:
  // Where everything stands, from the left.
  struct Places {
    double pill = 0.0, icon = 0.0, port = 0.0, divider = 0.0, starboard = 0.0, harpoon_icon = 0.0, harpoons = 0.0,
           end = 0.0;
    double step = 0.0;  // from pill to pill
    bool compact = false;
  };
  Places places() const;
  Cells cells() const override;
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;

  const Look _look;
  const engine::SpriteRef _cannon, _harpoon;
};

// Plating, armour and spyglass; then how many the crew are, and the captain's gun.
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
  int chips() const { return static_cast<int>(GEAR.size()) - !_look.spyglass; }
  std::string crew_text() const;
  double crew_width() const;  // of the text
  double chip_size() const;
  Cells cells() const override;
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;
  void draw_gun(engine::Canvas& canvas, const Cell& cell) const;
  void draw_crew(engine::Canvas& canvas, const engine::Rect& rect) const;

  const Look _look;
};

}  // namespace kav
