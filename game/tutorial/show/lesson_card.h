// The card that tells a newcomer what to do now, and which of it he has done.
#pragma once

#include "engine/show/ui/ui.h"
#include "game/tutorial/teacher.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {

class LessonCard final : public engine::Listener {
 public:
  LessonCard(engine::Ui& ui, const Kit& kit, Teacher& teacher);
  ~LessonCard() { _layer.free(); }

  // `pad`: he plays with one. `about`: the readout that the step is about, or none. `above`: what the card makes way
  // for at the top of the screen, or none.
  void frame(double dt, bool pad, const engine::Control* about, const engine::Control* above);
  void set_shown(bool on) { _layer.set_visible(on); }

  engine::Signal<> left;  // by the cross

 private:
  void build();
  void add_line(engine::Control& below, std::string_view text, int size, const engine::Color& ink);
  engine::Button& add_button(engine::Control& row, std::string_view text, std::string name);

  engine::Ui& _ui;
  const Kit& _kit;
  Teacher& _teacher;
  engine::Control& _layer;
  engine::Control& _outline;  // around a readout
  engine::Control& _place;    // of the card
  engine::Panel* _card = nullptr;
  std::vector<Keycap*> _keys;  // of its lines, which throb
  bool _pad = false, _is_stale = true;
  double _time = 0.0;
};

}  // namespace kav
