// A player's way into a server: finds the port that serves what he wants, has the session connect to it, and tries
// again a few times before it gives up.
#pragma once

#include "game/online/server_question.h"

namespace kav {

class Approach {
 public:
  static constexpr int MOST_ATTEMPTS = 4;

  Approach(engine::Network& network, const engine::Clock& clock, const Build& build, ServerAddress server, Mode mode,
           bool waits_for_others = false);

  // The port to connect to, from when it is found until he does.
  std::optional<std::uint16_t> frame();
  void connects();
  void let_in() { _phase = Phase::IN; }          // and from now on he waits for a room
  void turned_back() { _phase = Phase::FOUND; }  // to try the same once more, with what the server wants to see
  void failed();                                 // this attempt

  int attempt() const { return _attempt + (_phase == Phase::WAITING); }  // from 1, the one that comes next counts
  bool is_unheard() const;  // nobody has answered, and most servers would have
  bool is_hopeless() const { return _phase == Phase::HOPELESS; }

 private:
  enum class Phase { WAITING, ASKING, FOUND, CONNECTING, IN, HOPELESS };

  std::optional<std::uint16_t> find_port();

  engine::Network& _network;
  const engine::Clock& _clock;
  const Build _build;
  const ServerAddress _server;
  const Mode _mode;
  const std::int64_t _start_ms, _patience_ms;
  const int _any_port_from;  // the attempt in which one without the mode will do; the last, where others must go along

  Phase _phase = Phase::WAITING;
  std::int64_t _phase_ms;  // until when it waits; in other phases, since when they are on
  int _attempt = 0;
  std::uint16_t _port = 0;  // that was found
  std::unique_ptr<ServerQuestion> _question;
};

}  // namespace kav
