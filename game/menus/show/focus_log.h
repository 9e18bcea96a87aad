// For whoever hunts a lost focus: writes what the player presses in the menus, and where the focus is whenever that has
// changed. What he writes stays his own.
#pragma once

#include "engine/clock.h"
#include "game/menus/show/kav_ui.h"

namespace kav {

class FocusLog {
 public:
  FocusLog(const MenuLayer& menus, const engine::Clock& clock) : _menus(menus), _clock(clock) {}

  void hear(const engine::InputEvent& event);  // before anybody uses it
  void frame();                                // when all of it has been drawn

 private:
  void write(std::string_view kind, std::string_view what);
  std::string state() const;

  const MenuLayer& _menus;
  const engine::Clock& _clock;
  std::string _state;  // as it was written last
  int _frame = 0;
  std::int64_t _second = -1;
  int _lines = 0;  // of this second, with those that were too many
};

}  // namespace kav
