// Notes what the captains of a match do, for their careers.
#pragma once

#include "game/account/server_reports.h"
#include "game/server/room.h"

namespace kav {

class MatchTally final : public engine::Listener {
 public:
  explicit MatchTally(Match& match);

  // Of those who have an account. Whose ship still floats when its match is abandoned shares the next place.
  MatchReport report(const std::string& id, Mode mode, const CaptainSeats& captains) const;

 private:
  struct Notes {
    Deeds deeds;
    std::vector<int> sunk;  // ships
    bool boards = false;    // he began the deck battle that he fights
    double lost_s = -1.0;   // when his ship was lost; −1: it floats
  };
  void on_eliminated(const Elimination& news);
  void on_hit(const Hit& hit);
  void on_looted(const Looted& news);
  void on_battle(const Battle& battle);
  void on_battle_won(Ship& winner, Ship& loser);
  Notes& of(const Ship& ship) { return _notes[static_cast<std::size_t>(ship.id())]; }

  Match& _match;
  std::vector<Notes> _notes;  // by ship
};

}  // namespace kav
