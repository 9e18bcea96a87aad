// Asks a server on all ports where it may be who is there.
#pragma once

#include "game/net/inquiry.h"
#include "game/online/server_address.h"
#include "game/rules/words.h"

namespace kav {

class ServerQuestion {
 public:
  ServerQuestion(engine::Network& network, const engine::Clock& clock, const Build& build, const ServerAddress& server,
                 double patience_s);

  void poll();

  struct Answer {
    std::uint16_t port = 0;
    AuthReply reply;  // which may be a refusal
    std::int64_t came_ms = 0;

    bool serves(Mode mode) const;
    bool is_for_all_ports() const;  // on the others there is nothing else
  };
  const std::vector<Answer>& answers() const { return _answers; }  // as they come
  bool is_over() const { return _asked.empty(); }

 private:
  struct Asked {
    std::uint16_t port;
    std::unique_ptr<Inquiry> inquiry;
  };
  const engine::Clock& _clock;
  std::vector<Asked> _asked;  // who haven't answered yet
  std::vector<Answer> _answers;
};

}  // namespace kav
