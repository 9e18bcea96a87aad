// What has happened in a server's match, brought into its replica: changes what the event changes, and fires the same
// signals as the real thing.
#pragma once

#include "game/match/match.h"
#include "game/net/event_batch.h"

namespace kav {

// Events wait here until the ships are shown where it happened.
class ServerEvents {
 public:
  explicit ServerEvents(Match& match) : _match(match) {}

  void add(wire::NetEvent event) { _waiting.push_back(std::move(event)); }
  // Tells what has happened up to this step, and at once what isn't seen on the water. Of the ship `told_in_full`
  // snapshots tell how many it has sunk.
  void tell(double step, int told_in_full);

 private:
  Match& _match;
  std::vector<wire::NetEvent> _waiting, _due;
};

}  // namespace kav
