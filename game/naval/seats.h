// Who sails which ship: the player of this machine, the captains who are connected to it, or bots; and which ships are
// in play at all.
#pragma once

#include <string>
#include <vector>

#include "game/naval/kav_ship.h"

namespace kav {

class Sim;

class Seats {
 public:
  explicit Seats(Sim& sim);

  void set_local_player(Ship& ship);
  void set_human(const Ship& ship, bool on);  // on a server: a captain has this seat, even while a bot sails for him
  void set_controller(Ship& ship, Controller controller, bool caretaker = false);
  bool has_caretaker(const Ship& ship) const { return _seats[ship.id()].caretaker; }

  bool is_human(const Ship& ship) const;
  void human_ships(std::vector<Ship*>& out) const;  // afloat
  // Whether a human captain is within r of a place. Where there is only one, what he looks at counts.
  bool is_watched(const engine::Vec2& pos, double r) const;

  void activate(Ship& ship, const std::string& name);  // a harbour ship comes into play
  void deactivate(Ship& ship);                         // and goes, without a trace in the statistics
  // A replica has seen the ship, or lost sight of it. An unknown ship floats on, but nobody meets it.
  void set_known(Ship& ship, bool known);
  bool is_known(const Ship& ship) const { return !_seats[ship.id()].unknown; }

 private:
  struct Seat {
    bool human = false, caretaker = false, unknown = false;
  };

  Sim& _sim;
  std::vector<Seat> _seats;  // by ship id
};

}  // namespace kav
