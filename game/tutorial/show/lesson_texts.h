// What the cards of the lessons say, on each kind of controls.
//
// In a text, [W] is a key and {2} a mark in the colour of that level.
#pragma once

#include "game/controls/show/key_names.h"
#include "game/controls/show/touch_settings.h"
#include "game/tutorial/teacher.h"
#include "game/ui_kits/show/glyphs.h"

namespace kav {

std::string_view lesson_title(LessonStep step);
std::string_view lesson_readout(LessonStep step);                     // of the HUD, that it is about; ""
std::optional<MarkedControl> lesson_control(const Teacher& teacher);  // to be used now, by touch

// Whom they are told: what he plays with, whether he has been hooked by now, and whether he cuts himself free.
struct Pupil {
  KeyNames keys;
  TouchSettings touch = {};  // while he plays by touch
  bool was_hooked = false, is_cutting = false;
  bool operator==(const Pupil&) const = default;
};
std::vector<std::string_view> lesson_lines(LessonStep step, const Pupil& pupil);
std::string_view goal_text(LessonStep step, LessonGoal goal, const Pupil& pupil);

}  // namespace kav
