#include "game/tutorial/show/lesson_cues.h"

#include <gtest/gtest.h>

#include "tests/game/presentation/show/heard.h"
#include "tests/game/tutorial/first_voyage.h"

namespace kav {
namespace {

// Each has a level of its own, in hundredths, and is over after a tenth of a second.
constexpr std::array<std::pair<std::string_view, int>, 4> CUES{
    {{"prompt", 1}, {"done", 2}, {"skip", 4}, {"complete", 8}}};

struct LessonSounds : SoundFolder {
  LessonSounds()
      : SoundFolder(R"({"sounds": {"tut_prompt": {"files": ["prompt"]}, "tut_done": {"files": ["done"]},
                                   "tut_skip": {"files": ["skip"]}, "tut_complete": {"files": ["complete"]}}})") {
    for (const auto& [name, level] : CUES) add(name, 0.1, 0.01 * level, 0.01 * level);
  }
};

struct LessonCuesTest : testing::Test {
  // What begins within so many seconds, and in which twentieth of one.
  std::string hear(double seconds) {
    std::string all;
    int before = 0;
    for (int i = 1; i <= std::lround(20.0 * seconds); ++i) {
      const int level = static_cast<int>(std::lround(100.0 * heard.after(0.05)));
      const auto cue = std::ranges::find(CUES, level, &std::pair<std::string_view, int>::second);
      if (level != before && cue != CUES.end()) all += fmt::format("{} {:.2f} ", cue->first, 0.05 * (i - 1));
      before = level;
    }
    return all;
  }

  const LessonSounds folder;
  Heard heard{folder};
  FirstVoyage voyage;
  Teacher teacher{voyage.sea, voyage, ""};
  LessonCues cues{heard.audio, teacher, voyage};
};

TEST_F(LessonCuesTest, LeaveEachOtherRoom) {
  teacher.start(LessonStep::STORM);
  EXPECT_EQ(hear(1.0), "prompt 0.00 ");
  teacher.skip_step();
  EXPECT_EQ(hear(1.0), "skip 0.00 prompt 0.30 ");
  teacher.understood();
  voyage.run(0.1);
  EXPECT_EQ(hear(1.6), "done 0.00 ");
  voyage.run(1.6);
  EXPECT_EQ(hear(1.0), "complete 0.00 ");
}

TEST_F(LessonCuesTest, LetLootBeHeardFirst) {
  teacher.start(LessonStep::ONLINE);
  hear(1.0);
  voyage.events.leveled_up.emit(voyage.player, 2);
  hear(0.2);
  teacher.understood();
  voyage.run(0.1);
  EXPECT_EQ(hear(2.0), "done 1.40 ");
}

}  // namespace
}  // namespace kav
