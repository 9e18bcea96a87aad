// The news of a server's rooms: what stands in the Value of each News.
//
// What a client knows already isn't told again. The same seed gives bots the same names everywhere, so a roster lists
// captains alone, and the server's step comes with every snapshot.
#pragma once

#include "game/match/personal_card.h"
#include "game/match/results_table.h"
#include "game/net/messages.h"

namespace kav {

enum class RoomKind { HARBOR, MATCH };
inline constexpr engine::Words<RoomKind> ROOM_KIND_WORDS{"harbor", "match"};

// A captain and his ship. One whose link is down still has it.
struct RosterEntry {
  int id = -1;
  std::string name;
  Looks looks{};
};
constexpr void fields(auto& io, Either<RosterEntry> auto& entry) {
  io("id", entry.id);
  io("name", entry.name);
  io("lk", entry.looks);
}
inline RosterEntry roster_entry(const ShipState& ship) { return {ship.id, ship.name, ship.looks}; }

// ROOM_JOINED: a captain has a ship here, for the first time or again. LAUNCH: the same for a match that his harbour
// sails to; he answers that he is READY.
struct RoomJoined {
  int room_id = -1;
  RoomKind kind = RoomKind::HARBOR;
  Mode mode = Mode::QUICK;  // a harbour's: that of the match it gathers for
  std::uint64_t seed = 0;
  int cap = 0;  // ships
  int your_id = -1;
  int start_step = -1;  // of a match, as in Go
  std::vector<RosterEntry> roster;
  engine::Value::Bytes looks;  // of a match: three for each ship, or none: all look classic
  std::string notice;          // to be shown; mostly ""
};
constexpr void fields(auto& io, Either<RoomJoined> auto& room) {
  io("room_id", room.room_id);
  io("kind", room.kind, ROOM_KIND_WORDS);
  io("mode", room.mode, MODE_WORDS);
  io("seed", room.seed);
  io("cap", room.cap);
  io("your_id", room.your_id);
  io("start_step", room.start_step);
  io("roster", room.roster);
  io("looks", room.looks);
  io("notice", room.notice);
}
// Nothing when no match can be built from it: for want of ships, or because it tells of ships that the room hasn't.
std::optional<RoomJoined> read_room(const engine::Value& value);

// ROSTER_DELTA: to the others in a harbour.
struct RosterDelta {
  int room_id = -1;
  std::vector<RosterEntry> added;
  std::vector<int> removed;  // ids
};
constexpr void fields(auto& io, Either<RosterDelta> auto& delta) {
  io("room_id", delta.room_id);
  io("added", delta.added);
  io("removed", delta.removed);
}

// What the captains of a match are doing, as its harbour hears of it.
struct CrewRoom {
  int room_id = -1;
  int sailing = 0, watching = 0, arriving = 0;
};
constexpr void fields(auto& io, Either<CrewRoom> auto& room) {
  io("room_id", room.room_id);
  io("sailing", room.sailing);
  io("watching", room.watching);
  io("arriving", room.arriving);
}

// LOBBY_STATE: how far a harbour is from sailing.
struct LobbyState {
  int room_id = -1;
  int humans = 0;        // whose links are up
  int launch_step = -1;  // of the harbour's steps; −1: nobody counts down
  bool locked = false;   // whoever comes now sails with the next one
  bool waiting_for_sea = false;
  int sea_alive = -1;  // ships afloat in the match that will be over first, while a sea is waited for; −1: none
  bool start_now_ok = false;  // this captain may send START_NOW
  std::vector<CrewRoom> crew_rooms;
};
constexpr void fields(auto& io, Either<LobbyState> auto& state) {
  io("room_id", state.room_id);
  io("humans", state.humans);
  io("launch_step", state.launch_step);
  io("locked", state.locked);
  io("waiting_for_sea", state.waiting_for_sea);
  io("sea_alive", state.sea_alive);
  io("start_now_ok", state.start_now_ok);
  io("crew_rooms", state.crew_rooms);
}

// GO: the match begins at this step of its room.
struct Go {
  int room_id = -1;
  int start_step = -1;
};
constexpr void fields(auto& io, Either<Go> auto& go) {
  io("room_id", go.room_id);
  io("start_step", go.start_step);
}

constexpr void fields(auto& io, Either<PersonalCard::Other> auto& other) {
  io("name", other.name);
  io("level", other.level);
}
constexpr void fields(auto& io, Either<PersonalCard> auto& card) {
  io("mode", card.mode, MODE_WORDS);
  io("victory", card.victory);
  io("place", card.place);
  io("total", card.total);
  io("eliminations", card.eliminations);
  io("items", card.items);
  io("best_level", card.best_level);
  io("time_s", card.time_s);
  io("how", card.how, CAUSE_WORDS);
  io("killer", card.killer);
  io("winner", card.winner);
}
constexpr void fields(auto& io, Either<ResultsRow> auto& row) {
  io("id", row.id);
  io("name", row.name);
  io("place", row.place);
  io("kills", row.kills);
  io("items", row.items);
  io("best_level", row.best_level);
  io("alive_s", row.alive_s);
  io("crew_sailed", row.crew_sailed);
}

// RESULTS: to a captain whose ship is lost, and to all when the match is over.
struct Results {
  int room_id = -1;
  PersonalCard personal;
  std::vector<ResultsRow> table;  // empty while the match goes on
  std::string match_uid;          // as the account service calls it; "" where there are no accounts
  bool recorded = false;          // it counts for the captain's career
};
constexpr void fields(auto& io, Either<Results> auto& results) {
  io("room_id", results.room_id);
  io("personal", results.personal);
  io("table", results.table);
  io("match_uid", results.match_uid);
  io("recorded", results.recorded);
}

// KICKED.
struct Kicked {
  std::string reason;  // "bad", "idle", "full", "rejoin", "results_over"…
  std::string text;    // to be shown; or ""
};
constexpr void fields(auto& io, Either<Kicked> auto& kicked) {
  io("reason", kicked.reason);
  io("text", kicked.text);
}

// AWAY_REPORT: what became of a ship while its captain's link was down.
struct AwayReport {
  struct Standing {
    int hull = 0, shield = 0, level = 1;
    int alive = 0;  // ships of the match
  };
  double away_s = 0.0, caretaker_s = 0.0;
  Standing before, now;
  int hull_max = 0;
  int kills = 0, items = 0;  // since
  bool rejoined = false;     // over a new connection
};
constexpr void fields(auto& io, Either<AwayReport::Standing> auto& standing) {
  io("hull", standing.hull);
  io("shield", standing.shield);
  io("level", standing.level);
  io("alive", standing.alive);
}
constexpr void fields(auto& io, Either<AwayReport> auto& report) {
  io("away_s", report.away_s);
  io("caretaker_s", report.caretaker_s);
  io("before", report.before);
  io("now", report.now);
  io("hull_max", report.hull_max);
  io("kills", report.kills);
  io("items", report.items);
  io("rejoined", report.rejoined);
}

// NOTICE: to be shown.
struct Notice {
  std::string text;
};
constexpr void fields(auto& io, Either<Notice> auto& notice) { io("text", notice.text); }

}  // namespace kav
