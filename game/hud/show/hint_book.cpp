#include "game/hud/show/hint_book.h"

#include "engine/log.h"

namespace kav {

static constexpr std::string_view SECTION = "hints";

HintBook::HintBook(std::string path) : _path(std::move(path)), _file(load()) {}

engine::KeyFile HintBook::load() const {
  if (_path.empty()) return {};
  auto file = engine::KeyFile::load(_path);
  if (file) return *file;
  engine::log_error("{}", file.error());
  return {};
}

int HintBook::count(std::string_view what) const {
  const auto added = std::ranges::find(_added, what, &std::pair<std::string, int>::first);
  return static_cast<int>(_file.get(SECTION, what).integer(0)) + (added == _added.end() ? 0 : added->second);
}

void HintBook::add(std::string_view what) {
  const auto added = std::ranges::find(_added, what, &std::pair<std::string, int>::first);
  if (added == _added.end()) {
    _added.emplace_back(what, 1);
  } else {
    ++added->second;
  }
}

void HintBook::save() {
  if (_path.empty() || _added.empty()) return;
  _file = load();
  for (const auto& [what, times] : _added) _file.set(SECTION, what, _file.get(SECTION, what).integer(0) + times);
  _added.clear();
  _file.save(_path);
}

}  // namespace kav
