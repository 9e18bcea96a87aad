#include "game/tutorial/show/guide_marks.h"

#include <gtest/gtest.h>

#include "tests/game/tutorial/first_voyage.h"

namespace kav {
namespace {

TEST(GuideMarks, CanBeSeenFromNearAndFar) {
  const GuideMark least = waypoint({}, 2.0);
  EXPECT_EQ(least.ring, 4.0);
  EXPECT_EQ(least.buoys, 7.0);
  for (const auto& [distance, size] : {std::pair(10.0, 10.0), {100.0, 11.55}, {1000.0, 90.0}}) {
    EXPECT_NEAR(arrow_size(distance, 60.0), size, 0.01) << distance;
  }
}

TEST(GuideMarks, ShowWhereEachStepLeads) {
  FirstVoyage voyage;
  Teacher teacher(voyage.sea, voyage, "");
  teacher.start();
  constexpr std::array<std::size_t, STEP_WORDS.size()> MARKS{0, 1, 0, 1, 2, 2, 1, 1, 1, 1, 1, 0};
  for (const std::size_t marks : MARKS) {
    voyage.run(0.1);
    EXPECT_EQ(marks_of(teacher, voyage.sea).size(), marks) << word(teacher.step());
    teacher.skip_step();
  }
}

TEST(GuideMarks, LeadWhoHasFiredToOneSideToTheOtherTarget) {
  FirstVoyage voyage;
  Teacher teacher(voyage.sea, voyage, "");
  teacher.start(LessonStep::CANNONS);
  voyage.events.fired.emit({.ship = voyage.player, .side = Side::PORT});
  const std::vector<GuideMark> marks = marks_of(teacher, voyage.sea);
  ASSERT_EQ(marks.size(), 1u);
  EXPECT_EQ(marks[0].ship, voyage.sea.place(LessonStep::CANNONS).other);
  voyage.events.fired.emit({.ship = voyage.player, .side = Side::STARBOARD});
  EXPECT_EQ(marks_of(teacher, voyage.sea).size(), 2u) << "he has hit neither";
}

}  // namespace
}  // namespace kav
