// A newcomer's first voyage: lesson by lesson on a sea of his own, from whose end he goes into his first match.
#pragma once

#include "game/stage/show/local_play.h"
#include "game/tutorial/show/guide_marks.h"
#include "game/tutorial/show/lesson_card.h"
#include "game/tutorial/show/lesson_cues.h"
#include "game/tutorial/show/practice_sea.h"

namespace kav {

class LessonPlay final : public LocalPlay {
 public:
  // `from` is for the log: "auto", "menu" or "offer".
  LessonPlay(const Stage& stage, std::string_view from, LessonStep first = LessonStep::SAILS);

  Teacher* teacher() override { return _lesson ? &_lesson->teacher : nullptr; }
  void begin() override;
  void leave_for(std::string_view next) override;
  void run(double dt) override;

 private:
  void on_built() override;
  void on_cleared() override { _lesson.reset(); }
  void see_end() override;
  void see_keys();
  void look_ahead();

  struct Lesson {
    Lesson(const Stage& stage, LocalMatch& match, ShownMatch& shown);
    TutorialSea sea;
    Teacher teacher;
    PracticeSea fittings;
    GuideMarks marks;
    LessonCard card;
    std::optional<LessonCues> cues;  // none: nothing is heard
  };
  std::string_view _from;             // "restart": his ship was lost
  LessonStep _first, _step = _first;  // that he began with, and is at
  std::unique_ptr<Lesson> _lesson;
  double _again_in = engine::INF;  // s, after his ship is lost
};

}  // namespace kav
