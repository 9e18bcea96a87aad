// The card that tells a newcomer what to do now, and which of it he has done.
#pragma once

#include "engine/show/ui/ui.h"
#include "game/hud/show/kav_hud.h"
#include "game/tutorial/show/lesson_texts.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {

class LessonCard final : public engine::Listener {
 public:
  LessonCard(engine::Ui& ui, const Kit& kit, Teacher& teacher);
  ~LessonCard() { _layer.free(); }

  void frame(double dt, const Pupil& pupil, const Hud& hud);
  void set_shown(bool on) { _layer.set_visible(on); }
  // On the canvas; empty while it isn't shown.
  engine::Rect place() const { return _card && _card->shown() ? _card->canvas_rect() : engine::Rect(); }

  engine::Signal<> left;  // by the cross

 private:
  void read_on(double dt, const Hud& hud);
  void build(bool has_room);  // for more than what to do
  void place(const Hud& hud);
  void add_line(engine::Control& below, std::string_view text, int size, const engine::Color& ink);
  engine::Button& add_button(engine::Control& row, std::string_view text, std::string name);

  engine::Ui& _ui;
  const Kit& _kit;
  Teacher& _teacher;
  engine::Control& _layer;
  engine::Control& _outline;                // around a readout
  const engine::Control* _about = nullptr;  // that the step is about; none: it isn't about one
  engine::Control& _place;                  // of the card
  engine::Panel* _card = nullptr;
  std::vector<Keycap*> _keys;  // of its lines, which throb
  Pupil _pupil;
  std::vector<std::string_view> _lines;
  double _read_s = 0.0;  // how long they have stood there
  bool _is_folded = false;
  bool _is_stale = true;
  double _time = 0.0;
};

}  // namespace kav
