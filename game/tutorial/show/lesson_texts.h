// What the cards of the lessons say, on each kind of controls.
//
// In a text, [W] is a key and {2} a mark in the colour of that level.
#pragma once

#include "game/controls/show/kav_input.h"
#include "game/tutorial/teacher.h"
#include "game/ui_kits/show/glyphs.h"

namespace kav {

std::string_view lesson_title(LessonStep step);
std::string_view lesson_readout(LessonStep step);                    // of the HUD, that it is about; ""
std::optional<TouchControl> lesson_control(const Teacher& teacher);  // to be used now, by touch

// Whom they are told: what he plays with, and whether he has been hooked by now.
struct Pupil {
  KeyNames keys;
  bool holds_spyglass = false, holds_cut = false;  // by touch; else he taps
  bool was_hooked = false;
  bool operator==(const Pupil&) const = default;
};
std::vector<std::string_view> lesson_lines(LessonStep step, const Pupil& pupil);
std::string_view goal_text(LessonStep step, LessonGoal goal, const Pupil& pupil);

}  // namespace kav
