#include "game/tutorial/lesson_progress.h"

#include "engine/key_file.h"
#include "engine/value_fields.h"

namespace kav {

static constexpr std::string_view SECTION = "tutorial";

constexpr void fields(auto& io, engine::Either<LessonProgress> auto& progress) {
  io("offered", progress.offered);
  io("done", progress.done);
  io("skipped", progress.skipped);
  io("best_step", progress.best_step);
  io("runs", progress.runs);
  io("exits", progress.exits);
  io("last_step", progress.last_step);
}

LessonProgress load_progress(const std::string& path) {
  constexpr int MOST = 1'000'000;  // so that it can be counted on
  auto progress = engine::from_value<LessonProgress>(engine::KeyFile::load(path).section(SECTION));
  for (int* const count : {&progress.runs, &progress.exits}) {
    *count = std::clamp(*count, 0, MOST);
  }
  return progress;
}

void save_progress(const std::string& path, const LessonProgress& progress) {
  if (path.empty()) return;
  engine::KeyFile::change(path, [&](engine::KeyFile& file) { file.set(SECTION, engine::to_value(progress)); });
}

}  // namespace kav
