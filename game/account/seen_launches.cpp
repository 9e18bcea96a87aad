/*
 * Remembers launches by their code, the followed one in memory and those left behind in a note of
 * the account file.
 */
#include "game/account/seen_launches.h"

namespace kav {
namespace {

constexpr std::size_t MOST_REMEMBERED = 16;
constexpr std::string_view NOTE = "left_launches";

}  // namespace

void SeenLaunches::leave(const std::string& code) {
  // back_at_title() empties _followed before it calls this; otherwise knows() would find the code
  // there and it would never be noted.
  if (code.empty() || knows(code)) return;
  engine::Value::List launches = _file.note(NOTE).list();
  // The oldest stands in front, so a 17th launch pushes out the first.
  if (launches.size() >= MOST_REMEMBERED) launches.erase(launches.begin());
  launches.emplace_back(code);
  _file.set_note(NOTE, std::move(launches));
}

bool SeenLaunches::knows(const std::string& code) const {
  const auto is_it = [&](const engine::Value& left) { return left.text() == code; };
  return code == _followed || std::ranges::any_of(_file.note(NOTE).list(), is_it);
}

}  // namespace kav
