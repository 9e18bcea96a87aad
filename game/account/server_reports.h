// What a game server lets the account service know: how its matches ended, and which captains it has.
//
// Each report is a file in a folder that both know, signed with the master key of their tickets. So nothing gets lost
// while the service is away, and a match's file goes once the match has been counted.
#pragma once

#include "engine/value_fields.h"
#include "game/account/ticket.h"

namespace kav {

// What a captain did in one match.
struct Deeds {
  int kills = 0, cannon_kills = 0, ram_kills = 0, giant_kills = 0;  // giants: ships of a higher level than his
  int boardings = 0, repelled = 0;                                  // deck battles that he won
  int hits = 0, hits_taken = 0;                                     // of cannons
  int harpoons = 0, lines_cut = 0;
  int items = 0, chests = 0, best_item = 0;  // the highest level that he found
  int absorbed = 0, repaired = 0;            // damage
  int level = 1, gold_s = 0;                 // of his ship; after so many seconds it was golden, if it was

  bool operator==(const Deeds&) const = default;
};
constexpr void fields(auto& io, engine::Either<Deeds> auto& deeds) {
  io("kills", deeds.kills);
  io("cannon_kills", deeds.cannon_kills);
  io("ram_kills", deeds.ram_kills);
  io("giant_kills", deeds.giant_kills);
  io("boardings", deeds.boardings);
  io("repelled", deeds.repelled);
  io("hits", deeds.hits);
  io("hits_taken", deeds.hits_taken);
  io("harpoons", deeds.harpoons);
  io("lines_cut", deeds.lines_cut);
  io("items", deeds.items);
  io("chests", deeds.chests);
  io("best_item", deeds.best_item);
  io("absorbed", deeds.absorbed);
  io("repaired", deeds.repaired);
  io("level", deeds.level);
  io("gold_s", deeds.gold_s);
}

struct MatchReport {
  struct Captain {
    std::string account;
    int place = 0;
    bool lost = false;  // his ship
    int afloat_s = 0;
    bool crew_sailed = false;       // for most of that time, in his place
    std::string party;              // with whom he came, by the code of their launch
    std::vector<std::string> sunk;  // other captains' accounts
    Deeds deeds;
  };
  std::string match;  // an id that no other match has
  Mode mode = Mode::QUICK;
  int ships = 0;
  std::vector<Captain> captains;  // who have an account
};
constexpr void fields(auto& io, engine::Either<MatchReport::Captain> auto& captain) {
  io("account", captain.account);
  io("place", captain.place);
  io("lost", captain.lost);
  io("afloat_s", captain.afloat_s);
  io("crew_sailed", captain.crew_sailed);
  io("party", captain.party);
  io("sunk", captain.sunk);
  io("deeds", captain.deeds);
}
constexpr void fields(auto& io, engine::Either<MatchReport> auto& report) {
  io("match", report.match);
  io("mode", report.mode, MODE_WORDS);
  io("ships", report.ships);
  io("captains", report.captains);
}

// Where a captain is. He has one ship, until it sinks, he leaves it, or he sets sail anew.
enum class Whereabouts {
  ASHORE,
  HARBOUR,  // his ship waits for others
  SEA,      // he sails, and on no other device
  AWAY,     // his ship sails without him: nobody hears him any more. He comes back to it, or sets sail anew
};

// Where captains are who have an account, written anew every few seconds.
struct ServerReport {
  static constexpr std::int64_t GOOD_S = 15;  // older ones are of a server that has ended

  std::int64_t at = 0;  // unix seconds
  std::string build;
  std::vector<std::string> in_harbour, at_sea, away;  // before there was `away`, these were at sea, too
};
constexpr void fields(auto& io, engine::Either<ServerReport> auto& report) {
  io("at", report.at);
  io("build", report.build);
  io("in_harbour", report.in_harbour);
  io("at_sea", report.at_sea);
  io("away", report.away);
}

inline constexpr std::string_view MATCH_REPORT = "match-", SERVER_REPORT = "server-";  // how their files' names begin

std::string report_folder(const std::string& key_file);  // beside the master key
bool write_report(const std::string& path, const engine::Value& report, const TicketKeys& keys);
std::optional<engine::Value> read_report(const std::string& path, const TicketKeys& keys);  // nothing: it isn't genuine

}  // namespace kav
