// Who is whose friend, who would like to be, and who wants to hear no more of somebody.
#pragma once

#include "service/hall.h"

namespace kav::service {

class PartyDesk;
class GameServers;

class FriendDesk {
 public:
  FriendDesk(Hall& hall, PartyDesk& parties, const GameServers& servers)
      : _hall(hall), _parties(parties), _servers(servers) {}

  AccountAnswer<ask::AddFriend::Reply> add(Session& who, const ask::AddFriend& what);
  AccountAnswer<Done> accept(Session& who, const ask::AcceptFriend& what);
  AccountAnswer<Done> decline(Session& who, const ask::DeclineFriend& what);
  AccountAnswer<Done> cancel(Session& who, const ask::CancelRequest& what);
  AccountAnswer<Done> remove(Session& who, const ask::RemoveFriend& what);
  AccountAnswer<Done> block(Session& who, const ask::Block& what);
  AccountAnswer<Done> unblock(Session& who, const ask::Unblock& what);

  void fill(AccountSync& sync, CaptainId captain);

 private:
  AccountAnswer<Done> befriend(CaptainId me, CaptainId other);
  // Of the tables that pair captains with others.
  bool has(std::string_view table, CaptainId captain, CaptainId other);
  bool forget(std::string_view table, CaptainId captain, CaptainId other);  // false: there was nothing
  void touch(CaptainId one, CaptainId other);

  Hall& _hall;
  PartyDesk& _parties;
  const GameServers& _servers;
};

}  // namespace kav::service
