// Who may come to the servers of a program that knows accounts: captains by their tickets, and so many guests.
//
// There is one for all ports, each of which runs on a thread of its own: a ticket serves once, a captain sails in one
// place, and guests are counted, wherever they knock. What the account service has to know goes into files by write();
// since a disk may take its time, no port calls it.
#pragma once

#include <map>
#include <mutex>
#include <set>

#include "engine/clock.h"
#include "engine/net/datagrams.h"
#include "engine/random.h"
#include "game/account/server_reports.h"
#include "game/net/build.h"
#include "game/net/messages.h"

namespace kav {

inline constexpr std::string_view ELSEWHERE = "This captain is sailing on another device";

class AccountGate {
 public:
  AccountGate(std::string key_file, const Build& build, const engine::Clock& clock);
  ~AccountGate();  // outlives all captains

  const std::string& fault() const { return _fault; }  // why no ticket can be checked, and all are guests; "": they can

  // --- at the door. Fills in the newcomer's passport and name, or gives the reply a reason against him
  void admit(AuthRequest& newcomer, const engine::Ip& from, AuthReply& reply);
  // Somebody has come in with an account, and older sessions of it don't count any more.
  void arrived(int port, const std::string& account, const std::string& token);

  // --- what a port tells, several times a second
  struct Present {
    Whereabouts place = Whereabouts::ASHORE;
    std::string account, token;
  };
  // Where its captains are. Back come the sessions among them that newer ones have replaced.
  std::vector<std::string> tell(int port, std::vector<Present> present);
  void count(const MatchReport& match);
  std::vector<Looks> draw_looks(Mode mode, int ships);  // as captains wear them who play it

  void write();

 private:
  struct GuestPlace;

  void admit_captain(AuthRequest& newcomer, const Ticket& ticket, AuthReply& reply);
  void admit_guest(AuthRequest& newcomer, const engine::Ip& from, AuthReply& reply);
  bool is_at_sea(const std::string& account) const;
  bool is_present(const std::string& account) const;

  const std::string _folder, _build;
  const engine::Clock& _clock;
  TicketKeys _keys;
  std::string _fault;
  const std::string _report;  // this program's own file

  mutable std::mutex _mutex;  // of all that follows
  UsedTickets _used;
  std::int64_t _start;                           // unix seconds: older tickets may have been used before
  std::map<std::string, std::string> _newest;    // session, by account
  std::map<int, std::vector<Present>> _present;  // by port
  std::map<Mode, std::vector<WearShare>> _worn;
  engine::Random _rng;
  std::set<GuestPlace*> _guests;
  std::vector<MatchReport> _matches;  // that aren't written yet
  ServerReport _written;
};

}  // namespace kav
