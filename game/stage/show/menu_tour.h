// All that there is to see in the menus, one place after the other: for pictures, and for whoever checks that
// everything fits and can be reached.
#pragma once

#include "game/menus/show/kav_ui.h"

namespace kav {

struct MenuPlace {
  std::string_view name;
  ScreenKey screen;
  std::vector<std::string_view> presses = {};  // of buttons, by name, one in each frame; the last leads there
};
std::span<const MenuPlace> menu_places();

class MenuTour {
 public:
  explicit MenuTour(MenuLayer& menus) : _menus(menus) { go(); }

  const MenuPlace& place() const { return menu_places()[_at]; }
  void frame();  // until it is there
  bool is_there() const { return _pressed == place().presses.size(); }
  bool next();  // false: that was the last
  bool is_over() const { return _is_over; }

 private:
  void go();

  MenuLayer& _menus;
  std::size_t _at = 0, _pressed = 0;
  bool _is_over = false;
};

}  // namespace kav
