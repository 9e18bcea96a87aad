// One sea of a server: its match, and the captains who have a place in it.
//
// A harbour is where captains gather for a mode; each launch makes a match room of its own.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "game/match/match.h"
#include "game/net/room_messages.h"

namespace kav {

struct Captain;
struct Room;

// Who has the helm of a captain's ship.
enum class SeatState {
  LIVE,       // he
  HOLD,       // nobody: it goes on as it went while he is silent for a moment
  CARETAKER,  // a bot, until he is heard again
  GONE,       // nobody any more: the ship is lost
};

// How a ship stood when its captain went away, for what he is told on his return.
struct AwayMark {
  std::int64_t ms = 0;
  double hull = 0.0, shield = 0.0, caretaker_s = 0.0;
  int level = 1, eliminations = 0, items = 0, alive = 0;
};

// A captain's place on a ship. It outlives his connection: he can come back to it.
struct Seat {
  int ship = 0;
  Room* room = nullptr;
  std::shared_ptr<Captain> captain;
  int order = 0;       // in which captains came to the room
  bool ready = false;  // he has built the match and sees it

  bool is_his() const;  // false: he has left for good, and nobody comes back to it
  int peer() const;     // his connection; 0: he isn't here
  bool crew_sailed(double afloat_s) const { return caretaker_s > afloat_s / 2.0; }  // for most of that time

  // Replication's, by its clock.
  SeatState state = SeatState::LIVE;
  bool judged = false;  // silence counts only after he was heard once, or has gone
  std::int64_t heard_ms = 0;
  std::string away;  // why he is away, in his own word; "": he isn't
  std::int64_t away_ms = 0;
  std::optional<std::int64_t> hit_ms;  // when his ship was hit last
  double caretaker_s = 0.0;            // match seconds that a caretaker has sailed for him
  std::optional<AwayMark> mark;        // while he is away
  bool rejoined = false;               // since then, after his link had gone
};

// Those of captains among a room's seats.
class CaptainSeats {
 public:
  explicit CaptainSeats(std::vector<std::optional<Seat>>& seats) : _seats(seats) {}

  class Iterator {
   public:
    using value_type = Seat;
    using difference_type = std::ptrdiff_t;

    Iterator() = default;
    Iterator(std::optional<Seat>* at, std::optional<Seat>* end) : _at(at), _end(end) { pass_free(); }
    Seat& operator*() const { return **_at; }
    Iterator& operator++() {
      ++_at;
      pass_free();
      return *this;
    }
    Iterator operator++(int) {
      const Iterator before = *this;
      ++*this;
      return before;
    }
    bool operator==(const Iterator&) const = default;

   private:
    void pass_free() {
      while (_at != _end && !*_at) ++_at;
    }
    std::optional<Seat>*_at = nullptr, *_end = nullptr;
  };
  Iterator begin() const { return {_seats.data(), _seats.data() + _seats.size()}; }
  Iterator end() const { return {_seats.data() + _seats.size(), _seats.data() + _seats.size()}; }

 private:
  std::vector<std::optional<Seat>>& _seats;
};

struct Room {
  static int steps(double seconds) { return static_cast<int>(std::lround(seconds / STEP)); }

  enum class State {
    HARBOUR,    // open
    LOCKED,     // a harbour that is about to sail
    LAUNCHING,  // a match that its captains are building
    COUNTDOWN,  // to `start_step`
    PLAYING,
    ENDED,  // results are told, and the sea goes on for a while
  };
  static constexpr engine::Words<State> STATE_WORDS{"HARBOUR", "LOCKED", "LAUNCHING", "COUNTDOWN", "PLAYING", "ENDED"};

  Room(int its_id, bool harbour, Mode its_mode, std::unique_ptr<Match> its_match)
      : id(its_id),
        is_harbour(harbour),
        mode(its_mode),
        match(std::move(its_match)),
        seats(match->sim.ships().size()) {}

  RoomKind kind() const { return is_harbour ? RoomKind::HARBOR : RoomKind::MATCH; }
  std::string label() const;  // for the log: "room 7 (quick harbour)" or "room 8"
  int cap() const { return static_cast<int>(seats.size()); }
  bool runs() const { return is_harbour || state == State::PLAYING || state == State::ENDED; }  // its match is stepped

  CaptainSeats captains() { return CaptainSeats(seats); }  // by ship. A seat never moves in memory
  Seat* seat_of(int ship) { return ship >= 0 && ship < cap() && seats[ship] ? &*seats[ship] : nullptr; }
  Seat& add_seat(int ship, Captain& captain);  // not his yet: he may still sit elsewhere

  const int id;
  const bool is_harbour;
  const Mode mode;  // of a harbour: the mode that it gathers for
  const std::unique_ptr<Match> match;
  std::vector<std::optional<Seat>> seats;  // by ship; none: a bot's, or free
  int captains_so_far = 0;

  State state = is_harbour ? State::HARBOUR : State::LAUNCHING;
  int step = 0;         // 30 a second since it was built, whether or not its match runs
  int start_step = -1;  // at which play begins; −1: not known yet
};

}  // namespace kav
