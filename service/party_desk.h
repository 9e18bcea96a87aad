// Captains who sail together. Parties live as long as the service does.
#pragma once

#include "service/game_servers.h"

namespace kav::service {

class PartyDesk {
 public:
  PartyDesk(Hall& hall, GameServers& servers) : _hall(hall), _servers(servers) {}

  AccountAnswer<Done> invite(Session& who, const ask::InviteToParty& what);
  AccountAnswer<Done> accept(Session& who, const ask::JoinParty& what);
  AccountAnswer<Done> decline(Session& who, const ask::DeclineInvite& what);
  AccountAnswer<Done> leave(Session& who, const ask::LeaveParty& what);
  AccountAnswer<Done> kick(Session& who, const ask::KickFromParty& what);
  AccountAnswer<Done> promote(Session& who, const ask::PromoteInParty& what);
  AccountAnswer<Done> set_mode(Session& who, const ask::SetPartyMode& what);
  AccountAnswer<Done> open(Session& who, const ask::OpenParty& what);
  std::optional<AccountAnswer<Done>> join_by_code(Session& who, std::string_view code);  // nothing: no party has it

  AccountAnswer<ask::SailParty::Reply> sail(Session& who, const ask::SailParty& what);
  AccountAnswer<ask::Tickets::Reply> tickets(Session& who, const ask::Tickets& what);
  AccountAnswer<ask::Tickets::Reply> party_tickets(Session& who, const ask::PartyTickets& what);

  std::vector<CaptainId> members_with(CaptainId captain);  // of his party; empty: he has none
  void pass();       // every second: who is gone for good leaves, and invitations end
  void touch_all();  // another version of the game can sail now
  void fill(AccountSync& sync, const Session& who);

 private:
  struct Company {
    std::string code;
    std::vector<CaptainId> members;  // the first one leads
    Mode mode = Mode::BR;
    PartyLaunch launch;  // the last one, without its tickets
  };
  struct Invitation {
    CaptainId from, to;
    std::int64_t until;
  };

  Company* company_of(CaptainId captain);
  tl::expected<Company*, AccountRefusal> led_by(CaptainId captain);
  Company& found(CaptainId captain, std::optional<Mode> mode);
  bool is_welcome(const Company& company, CaptainId captain);  // none of it has blocked him, which he isn't told
  AccountAnswer<Done> join(Company& company, CaptainId captain);
  void part(CaptainId captain);
  void replace_leader(Company& company);
  void touch(const Company& company);                           // tells all whom it concerns
  bool end_invitation(CaptainId from, CaptainId to);            // false: there was none
  std::string why_ashore(CaptainId captain);                    // he can't sail, in a word; "" when he can
  bool is_awaited(const Company& company, const Session& who);  // in the harbour of its last launch

  Hall& _hall;
  GameServers& _servers;
  std::vector<std::unique_ptr<Company>> _companies;
  std::vector<Invitation> _invitations;
  std::map<CaptainId, std::int64_t> _gone;  // since when nobody has heard of a member
};

}  // namespace kav::service
