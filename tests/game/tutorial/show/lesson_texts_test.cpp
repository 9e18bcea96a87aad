#include "game/tutorial/show/lesson_texts.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(LessonTexts, TellWhatTheRulesSay) {
  const auto tells = [](LessonStep step, const std::string& what) {
    return std::ranges::any_of(lesson_lines(step, ControlScheme::KBM, false),
                               [&](std::string_view line) { return line.find(what) != std::string_view::npos; });
  };
  EXPECT_TRUE(tells(LessonStep::CANNONS, fmt::format("({} s)", CANNON.reload)));
  EXPECT_TRUE(tells(LessonStep::HARPOON, fmt::format(" {} m,", Rules::harpoon().range)));
  EXPECT_TRUE(tells(LessonStep::ONLINE, fmt::format("{} ships", mode_row(Mode::QUICK).ships)));
  EXPECT_TRUE(tells(LessonStep::ONLINE, fmt::format("ROYALE = {}", mode_row(Mode::BR).ships)));
}

}  // namespace
}  // namespace kav
