#include "game/online/server_question.h"

namespace kav {

ServerQuestion::ServerQuestion(engine::Network& network, const engine::Clock& clock, const Build& build,
                               const ServerAddress& server, double patience_s)
    : _clock(clock) {
  for (const std::uint16_t port : server.ports) {
    _asked.push_back(
        {port, std::make_unique<Inquiry>(network, clock, build, server.host, port, AuthRequest(), patience_s)});
  }
}

void ServerQuestion::poll() {
  std::erase_if(_asked, [&](Asked& asked) {
    const auto& answer = asked.inquiry->poll();
    if (answer && *answer) _answers.push_back({asked.port, **answer, _clock.millis()});
    return answer.has_value();
  });
}

bool ServerQuestion::Answer::serves(Mode mode) const {
  return std::ranges::any_of(reply.rooms,
                             [&](const RoomInfo& room) { return room.kind == "harbor" && room.mode == word(mode); });
}

bool ServerQuestion::Answer::is_for_all_ports() const {
  return reply.rooms.empty() || reply.rooms[0].only_port;  // to another version none tells of rooms
}

}  // namespace kav
