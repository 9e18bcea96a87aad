// What the account service tells a captain of himself and his friends.
#pragma once

#include "game/account/career.h"
#include "game/account/shop.h"

namespace kav {

struct AccountMe {
  std::string name, code;                // the code by which friends find him
  std::int64_t name_wait_s = 0;          // until he may change his name again
  std::int64_t devices = 1;              // on which he is signed in
  std::int64_t new_device_s = 0;         // until this one may do what can't be undone
  bool linked_new = false;               // another device has come in, and he hasn't been told
  std::optional<Standing> standing;      // none before his first battle royale
  std::optional<Wallet> coins;           // none: there is no shop
  std::vector<std::string> owned, held;  // looks, and those that a debt keeps him from wearing
  Outfit looks;                          // that he wears
  std::optional<Hunt::Mine> hunt;        // none: he doesn't take part
  std::int64_t shop_version = 0;         // of the catalogue; 0: there is none

  bool operator==(const AccountMe&) const = default;
};
constexpr void fields(auto& io, Either<AccountMe> auto& me) {
  io("name", me.name);
  io("code", me.code);
  io("name_wait_s", me.name_wait_s);
  io("devices", me.devices);
  io("new_device_s", me.new_device_s);
  io("linked_new", me.linked_new);
  io("cr", me.standing);
  io("coins", me.coins);
  io("owned", me.owned);
  io("held", me.held);
  io("look", me.looks);
  io("hunt", me.hunt);
  io("shop_v", me.shop_version);
}

struct Friend {
  enum class State { OFF, ON, HARBOUR, SEA };
  std::string name;
  State state = State::OFF;

  bool operator==(const Friend&) const = default;
};
inline constexpr engine::Words<Friend::State> FRIEND_STATE_WORDS{"off", "on", "hb", "sea"};
constexpr void fields(auto& io, Either<Friend> auto& its) {
  io("n", its.name);
  io("st", its.state, FRIEND_STATE_WORDS);
}

struct Invite {
  std::string from;
  std::optional<Mode> mode;  // none: any
  std::int64_t ttl_s = 0;    // how long it still stands

  bool operator==(const Invite&) const = default;
};
constexpr void fields(auto& io, Either<Invite> auto& invite) {
  io("from", invite.from);
  io("mode", invite.mode, MODE_WORDS);
  io("ttl_s", invite.ttl_s);
}

// A party sets sail: each of its captains joins the same harbour with his own tickets.
struct PartyLaunch {
  std::string code;  // "": there is none
  Mode mode = Mode::QUICK;
  int size = 1;                      // captains
  std::vector<std::string> tickets;  // none: they have to be asked for

  bool operator==(const PartyLaunch&) const = default;
};
constexpr void fields(auto& io, Either<PartyLaunch> auto& launch) {
  io("go", launch.code);
  io("mode", launch.mode, MODE_WORDS);
  io("n", launch.size);
  io("tk", launch.tickets);
}

// Captains who sail together.
struct Party {
  static constexpr std::int64_t GATHERING_S = 10;  // that a launch has for all to come
  static constexpr std::int64_t HELD_S = 120;      // the place of a member whose link is down

  struct Member {
    std::string name;
    bool can_sail = true;
    std::string why;  // he can't: "sea", "away" or "update"

    bool operator==(const Member&) const = default;
  };
  std::string code, leader;
  std::vector<Member> members;
  Mode mode = Mode::BR;
  PartyLaunch launch;  // to where others of them wait for him now

  bool operator==(const Party&) const = default;
};
constexpr void fields(auto& io, Either<Party::Member> auto& member) {
  io("n", member.name);
  io("sail", member.can_sail);
  io("why", member.why);
}
constexpr void fields(auto& io, Either<Party> auto& party) {
  io("code", party.code);
  io("leader", party.leader);
  io("members", party.members);
  io("mode", party.mode, MODE_WORDS);
  io("call", party.launch);  // "launch" is an older service's last one, which may have sailed
}

// All of it, told whenever any of it has changed.
struct AccountSync {
  AccountMe me;
  std::vector<Friend> friends;
  std::vector<std::string> requests_in, requests_out, blocked;
  std::vector<Invite> invites;
  std::optional<Party> party;
  std::vector<MatchGains> added;  // the newest matches, oldest first
};
constexpr void fields(auto& io, Either<AccountSync> auto& sync) {
  io("me", sync.me);
  io("friends", sync.friends);
  io("requests_in", sync.requests_in);
  io("requests_out", sync.requests_out);
  io("blocked", sync.blocked);
  io("invites", sync.invites);
  io("party", sync.party);
  io("added", sync.added);
}

}  // namespace kav
