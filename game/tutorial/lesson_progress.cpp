#include "game/tutorial/lesson_progress.h"

#include "engine/key_file.h"

namespace kav {
namespace {

constexpr std::string_view SECTION = "tutorial";

void fields(auto&& io, auto& progress) {
  io("offered", progress.offered);
  io("done", progress.done);
  io("skipped", progress.skipped);
  io("best_step", progress.best_step);
  io("runs", progress.runs);
  io("exits", progress.exits);
  io("last_step", progress.last_step);
}

struct Reader {
  void operator()(std::string_view key, bool& value) const { value = section[key].boolean(value); }
  void operator()(std::string_view key, int& value) const {
    value = static_cast<int>(std::clamp<std::int64_t>(section[key].integer(value), 0, MOST));
  }
  static constexpr std::int64_t MOST = 1'000'000;  // so that it can be counted on
  const engine::Value& section;
};

}  // namespace

LessonProgress load_progress(const std::string& path) {
  LessonProgress progress;
  const engine::KeyFile file = engine::KeyFile::load(path);
  fields(Reader{file.section(SECTION)}, progress);
  return progress;
}

void save_progress(const std::string& path, const LessonProgress& progress) {
  if (path.empty()) return;
  engine::KeyFile::change(path, [&](engine::KeyFile& file) {
    fields([&](std::string_view key, const auto& value) { file.set(SECTION, key, value); }, progress);
  });
}

}  // namespace kav
