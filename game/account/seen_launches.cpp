#include "game/account/seen_launches.h"

#include "engine/value_fields.h"

namespace kav {
namespace {

constexpr std::size_t MOST_REMEMBERED = 16;
constexpr std::string_view NOTE = "left_launches";

std::vector<std::string> left(const AccountFile& file) {
  return engine::from_value<std::vector<std::string>>(file.note(NOTE));
}

}  // namespace

void SeenLaunches::leave(const std::string& code) {
  if (code.empty() || knows(code)) return;
  std::vector<std::string> launches = left(_file);
  if (launches.size() >= MOST_REMEMBERED) launches.erase(launches.begin());
  launches.push_back(code);
  _file.set_note(NOTE, engine::to_value(launches));
}

bool SeenLaunches::knows(const std::string& code) const {
  return code == _followed || std::ranges::count(left(_file), code) > 0;
}

}  // namespace kav
