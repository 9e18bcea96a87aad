// Ships and crews for tests.
#pragma once

#include <initializer_list>

#include "game/rules/kav_rules.h"

namespace kav {

inline ShipState new_ship() { return Rules::new_ship(0, "Molly", Controller::PLAYER); }

inline engine::FixedList<WeaponSlot, 4> slots(std::initializer_list<int> levels) {
  engine::FixedList<WeaponSlot, 4> list;
  for (const int level : levels) list.push_back({.level = level});
  return list;
}

inline void add_crew(ShipState& s, std::initializer_list<Weapon> weapons) {
  for (const Weapon weapon : weapons) s.crew.push_back({DECK.crew_hp, weapon});
}

// A ship of a level with a whole hull and one cannon.
inline ShipState ship_of_level(int level) {
  ShipState s = new_ship();
  s.level = level;
  s.hull_hp = s.hull_max = Rules::caps(level).hull_hp;
  s.shield_max = Rules::shield_max_for(level);
  return s;
}

}  // namespace kav
