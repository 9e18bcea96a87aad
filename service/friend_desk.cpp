#include "service/friend_desk.h"

#include "engine/text.h"
#include "service/game_servers.h"
#include "service/party_desk.h"

namespace kav::service {
namespace {

constexpr int MOST_FRIENDS = 100, MOST_REQUESTS = 50;
constexpr std::size_t CODE_SIZE = 8;

}  // namespace

AccountAnswer<ask::AddFriend::Reply> FriendDesk::add(Session& who, const ask::AddFriend& what) {
  const std::string query(engine::trimmed(what.who));
  std::string typed = query;
  std::erase(typed, '-');  // which is only shown
  const std::string code = engine::raised(typed);
  if (const auto joined = _parties.join_by_code(who, code)) {
    return joined->map([](Done) { return ask::AddFriend::Reply{"party"}; });
  }
  auto other = _hall.db.value<CaptainId>("SELECT id FROM captains WHERE code = ?", code);
  if (other == 0) other = _hall.captain_named(query);
  const bool is_code = typed.size() == CODE_SIZE && typed.find_first_not_of(CODE_LETTERS) == typed.npos;
  if (other == 0) return refuse(is_code ? "code_bad" : "not_found");
  if (other == who.captain) return refuse("self");

  const CaptainId me = who.captain;
  if (has("friends", me, other)) return refuse("already");
  if (has("friend_requests", other, me)) {
    return befriend(me, other).map([](Done) { return ask::AddFriend::Reply{"friends"}; });
  }
  const ask::AddFriend::Reply sent{"sent"};
  if (has("blocks", other, me)) return sent;  // which nobody is told
  if (_hall.db.value<int>("SELECT count(*) FROM friend_requests WHERE captain = ?", me) >= MOST_REQUESTS ||
      _hall.db.value<int>("SELECT count(*) FROM friend_requests WHERE other = ?", other) >= MOST_REQUESTS) {
    return refuse("requests_max");
  }
  _hall.db.run("DELETE FROM blocks WHERE captain = ? AND other = ?", me, other);
  _hall.db.run("INSERT OR IGNORE INTO friend_requests(captain, other) VALUES(?, ?)", me, other);
  touch(me, other);
  return sent;
}

bool FriendDesk::has(std::string_view table, CaptainId captain, CaptainId other) {
  return _hall.db.value<bool>(fmt::format("SELECT 1 FROM {} WHERE captain = ? AND other = ?", table), captain, other);
}

bool FriendDesk::forget(std::string_view table, CaptainId captain, CaptainId other) {
  return _hall.db.run(fmt::format("DELETE FROM {} WHERE captain = ? AND other = ?", table), captain, other) > 0;
}

void FriendDesk::touch(CaptainId one, CaptainId other) {
  _hall.touch(one);
  _hall.touch(other);
}

AccountAnswer<Done> FriendDesk::befriend(CaptainId me, CaptainId other) {
  for (const CaptainId captain : {me, other}) {
    if (_hall.db.value<int>("SELECT count(*) FROM friends WHERE captain = ?", captain) >= MOST_FRIENDS) {
      return refuse("friends_max");
    }
  }
  forget("friend_requests", other, me);
  _hall.db.run("INSERT INTO friends(captain, other) VALUES(?1, ?2), (?2, ?1)", me, other);
  touch(me, other);
  return Done();
}

AccountAnswer<Done> FriendDesk::accept(Session& who, const ask::AcceptFriend& what) {
  const CaptainId other = _hall.captain_named(what.name);
  if (!has("friend_requests", other, who.captain)) return refuse("not_found");
  return befriend(who.captain, other);
}

AccountAnswer<Done> FriendDesk::decline(Session& who, const ask::DeclineFriend& what) {
  const CaptainId other = _hall.captain_named(what.name);
  if (!forget("friend_requests", other, who.captain)) return refuse("not_found");
  touch(who.captain, other);
  return Done();
}

AccountAnswer<Done> FriendDesk::cancel(Session& who, const ask::CancelRequest& what) {
  const CaptainId other = _hall.captain_named(what.name);
  if (!forget("friend_requests", who.captain, other)) return refuse("not_found");
  touch(who.captain, other);
  return Done();
}

AccountAnswer<Done> FriendDesk::remove(Session& who, const ask::RemoveFriend& what) {
  const CaptainId other = _hall.captain_named(what.name);
  touch(who.captain, other);  // as long as they know each other
  if (!forget("friends", who.captain, other)) return refuse("not_found");
  forget("friends", other, who.captain);
  return Done();
}

AccountAnswer<Done> FriendDesk::block(Session& who, const ask::Block& what) {
  const CaptainId me = who.captain, other = _hall.captain_named(what.name);
  if (other == 0 || other == me) return refuse("not_found");
  touch(me, other);
  for (const std::string_view table : {"friends", "friend_requests"}) {
    forget(table, me, other);
    forget(table, other, me);
  }
  _hall.db.run("INSERT OR IGNORE INTO blocks(captain, other) VALUES(?, ?)", me, other);
  return Done();
}

AccountAnswer<Done> FriendDesk::unblock(Session& who, const ask::Unblock& what) {
  if (!forget("blocks", who.captain, _hall.captain_named(what.name))) return refuse("not_found");
  _hall.touch(who.captain);
  return Done();
}

void FriendDesk::fill(AccountSync& sync, CaptainId captain) {
  for (const auto& [name, other] : _hall.db.all<std::string, CaptainId>(
           "SELECT name, id FROM friends JOIN captains ON id = other WHERE friends.captain = ? ORDER BY name",
           captain)) {
    Friend::State state = _hall.sessions_of(other).empty() ? Friend::State::OFF : Friend::State::ON;
    const Whereabouts where = _servers.where_is(other);
    if (where != Whereabouts::ASHORE) state = where >= Whereabouts::SEA ? Friend::State::SEA : Friend::State::HARBOUR;
    sync.friends.push_back({name, state});
  }
  const auto names = [&](std::string_view sql) {
    std::vector<std::string> result;
    for (const auto& [name] : _hall.db.all<std::string>(sql, captain)) result.push_back(name);
    return result;
  };
  sync.requests_in = names("SELECT name FROM friend_requests r JOIN captains c ON c.id = r.captain WHERE r.other = ?");
  sync.requests_out = names("SELECT name FROM friend_requests r JOIN captains c ON c.id = r.other WHERE r.captain = ?");
  sync.blocked = names("SELECT name FROM blocks b JOIN captains c ON c.id = b.other WHERE b.captain = ?");
}

}  // namespace kav::service
