// What goes on in the harbours of the server that would be played on, for whoever chooses a mode.
#pragma once

#include "game/online/online_prefs.h"
#include "game/online/server_question.h"

namespace kav {

class HarbourBoard {
 public:
  HarbourBoard(engine::Network& network, const engine::Clock& clock, const Build& build, const OnlinePrefs& prefs)
      : _network(network), _clock(clock), _build(build), _prefs(prefs) {}

  void look();  // in every frame in which somebody does. Asks now and then

  struct News {
    bool is_closed = false;  // the server answers, and has no such harbour
    int captains = 0;
    std::optional<double> sails_in_s;  // none: nobody counts down
    bool is_leaving = false;           // too late for this one
  };
  News of(Mode mode) const;

 private:
  const ServerQuestion::Answer* answer_of(Mode mode) const;

  engine::Network& _network;
  const engine::Clock& _clock;
  const Build& _build;
  const OnlinePrefs& _prefs;

  std::string _server;  // that was asked
  std::int64_t _asked_ms = 0;
  std::unique_ptr<ServerQuestion> _question, _last;  // the last one's answers count until there are new ones
};

}  // namespace kav
