#include "service/hall.h"

namespace kav::service {

Outfit Hall::outfit_of(CaptainId captain) {
  const auto row = db.one<std::string, std::string, std::string>(
      "SELECT ship_look, captain_look, crew_look FROM captains WHERE id = ?", captain);
  return row ? Outfit{std::get<0>(*row), std::get<1>(*row), std::get<2>(*row)} : Outfit();
}

Session* Hall::session_in_use(CaptainId captain) {
  const std::vector<Session*> sessions = sessions_of(captain);
  const auto last = std::ranges::max_element(sessions, {}, &Session::acted_at);
  return last == sessions.end() ? nullptr : *last;
}

void Hall::push(CaptainId captain, std::string_view what, const engine::Value& news) {
  for (Session* const session : sessions_of(captain)) push(*session, what, news);
}

}  // namespace kav::service
