#include "game/account/seen_launches.h"

#include "game/account/captain_records.h"

namespace kav {
namespace {

constexpr double REMEMBERED_S = Party::JOINABLE_S;
constexpr double SAME_MOMENT_S = 2.0;   // between giving up a seat and the title
constexpr double CLOCKS_APART_S = 1.0;  // since the service tells ages in whole seconds
constexpr std::size_t MOST_REMEMBERED = 16;
constexpr std::string_view NOTE = "left_launches";

}  // namespace

void SeenLaunches::follow(const std::string& code) {
  see(code);
  _followed = code;
  _followed_at = _clock.unix_seconds();
}

void SeenLaunches::give_up_seat() { _seat_given_up_at = _clock.unix_seconds(); }

void SeenLaunches::back_at_title() {
  const double now = _clock.unix_seconds();
  if (!_followed.empty() && now - _followed_at < REMEMBERED_S) leave(_followed);
  _followed.clear();
  if (now - _seat_given_up_at <= SAME_MOMENT_S) _seat_left_at = _seat_given_up_at;
  _seat_given_up_at = 0.0;
}

bool SeenLaunches::calls(const std::string& code, double age_s) {
  if (code.empty() || !_seen.insert(code).second) return false;
  if (std::ranges::count(left(), code, &Left::code) > 0) return false;
  const double now = _clock.unix_seconds();
  if (now - _seat_left_at >= REMEMBERED_S || now - age_s - CLOCKS_APART_S > _seat_left_at) return true;
  leave(code);  // the match that he has given up was this one's
  return false;
}

void SeenLaunches::leave(const std::string& code) {
  std::vector<Left> launches = left();
  std::erase_if(launches, [&](const Left& old) { return old.code == code; });
  if (launches.size() >= MOST_REMEMBERED) launches.erase(launches.begin());
  launches.push_back({code, _clock.unix_seconds()});
  _file.set_note(NOTE, engine::to_value(launches));
}

std::vector<SeenLaunches::Left> SeenLaunches::left() const {
  std::vector<Left> launches;
  engine::read_value(_file.note(NOTE), launches);
  std::erase_if(launches, [&](const Left& old) { return std::abs(_clock.unix_seconds() - old.at) >= REMEMBERED_S; });
  return launches;
}

}  // namespace kav
