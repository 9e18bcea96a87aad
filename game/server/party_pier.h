// Where captains who set sail together wait for each other, until there are berths for all of them in one harbour.
//
// A party is known by the code of its launch. It doesn't wait long for those who are late, who still find its harbour
// as long as that is open.
#pragma once

#include <list>

#include "engine/clock.h"
#include "game/server/captain.h"

namespace kav {

class PartyPier {
 public:
  explicit PartyPier(const engine::Clock& clock) : _clock(clock) {}

  struct Party {
    std::string code;
    Mode mode = Mode::QUICK;
    int size = 0;               // captains who are expected
    std::int64_t since_ms = 0;  // the first one is here
    std::vector<std::shared_ptr<Captain>> waiting;
    int harbour = -1;           // room where they have berths; −1: they wait
    bool has_gathered = false;  // it left its harbour again, and whoever is late goes back as well
  };
  Party& party_of(const Captain& captain);  // as his passport tells; he may be the first
  void leave(const Captain& captain);       // he doesn't wait any more
  bool is_waiting(const Captain& captain) const;

  // Those for whom it is time: all are here, or they have waited long enough. Who came first stands first.
  std::vector<Party*> due();
  void seated(Party& party, int harbour);
  bool is_hopeless(const Party& party) const;  // it has waited for berths for too long
  void forget(const Party& party);

 private:
  std::int64_t waited_ms(const Party& party) const { return _clock.millis() - party.since_ms; }

  const engine::Clock& _clock;
  std::list<Party> _parties;
};

}  // namespace kav
