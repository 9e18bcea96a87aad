// The decisions of a bot captain: what he does until he next thinks about it.
//
// One object serves all captains of a match; what is a captain's own stands in his brain.
#pragma once

#include "game/bots/caretaker.h"
#include "game/bots/hooked.h"
#include "game/bots/hunting.h"
#include "game/bots/idling.h"
#include "game/bots/looting.h"
#include "game/bots/supplies.h"

namespace kav::bots {

class BotCaptain {
 public:
  explicit BotCaptain(Guild& guild) : _guild(guild) {}

  void decide(Brain& b, double interval);
  void steer(Brain& b, double dt) { _helm.steer(b, dt); }
  // Gives back what he keeps other bots from: his loot and his camp.
  void leave(Brain& b);

 private:
  // Of the harpoon lines, the oldest on the ship and the oldest from it.
  struct Lines {
    Ship* hooked_by = nullptr;
    Ship* prey = nullptr;
  };

  Lines lines_of(const Ship& ship) const;
  void fight_on_deck(Brain& b);
  void be_hooked(Brain& b, Ship& attacker);
  void reel_in(Brain& b, Ship& prey);
  void flee(Brain& b, const Sighting& seen);
  bool hunt(Brain& b, Ship& prey, Urgency urgency);
  void take_shelter(Brain& b);
  void idle(Brain& b, double interval);

  Guild& _guild;
  Helm _helm{_guild};
  Gunnery _gunnery{_guild, _helm};
  Lookout _lookout{_guild};
  Supplies _supplies{_guild, _gunnery};
  Hunting _hunting{_guild, _helm, _gunnery};
  Hooked _hooked{_guild, _helm, _gunnery};
  Looting _looting{_guild, _helm};
  Idling _idling{_guild, _helm, _lookout};
  Caretaker _caretaker{_guild, _helm, _gunnery};
};

}  // namespace kav::bots
