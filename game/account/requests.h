// What a game asks of the account service, and what each question is answered with.
//
// Each request is a struct that names its answer. Where the service refuses, an AccountRefusal takes the answer's
// place. A member that is empty isn't sent.
#pragma once

#include <tl/expected.hpp>

#include "game/account/captain_records.h"

namespace kav {

// The service's word, or the client's own: "timeout", "auth", "bad_request", "unknown_op", "version", and for signing
// in through a page "id_off", "id_bad", "cancel" and "expired".
struct AccountRefusal {
  std::string err;
  std::string why;          // more of it, for some words
  std::int64_t wait_s = 0;  // until it may work
  std::string name;         // "has_account": of the captain that would come to this device
  // The game's own.
  int wrong_codes = 0;     // that were typed before a sign-in through a page ended
  bool codes_out = false;  // and the last one was one too many
};
constexpr void fields(auto& io, Either<AccountRefusal> auto& refusal) {
  io("err", refusal.err);
  io("why", refusal.why);
  io("wait_s", refusal.wait_s);
  io("name", refusal.name);
  io.leave_out(refusal.wrong_codes, refusal.codes_out);
}

template <class Reply>
using AccountAnswer = tl::expected<Reply, AccountRefusal>;

struct Done {};
constexpr void fields(auto& /*io*/, Either<Done> auto& /*done*/) {}

// To whatever makes a captain of this device.
struct SignedIn {
  std::string name, code;
  AccountSync sync;
};
constexpr void fields(auto& io, Either<SignedIn> auto& captain) {
  io("name", captain.name);
  io("code", captain.code);
  io("sync", captain.sync);
}

inline constexpr int WORDS_VERSION = 1;  // raised when an older game couldn't make sense of the service any more

// By which the service knows a device again. Nobody else ever sees its key.
struct DeviceProof {
  std::optional<int> version;
  std::string device, key;
  std::string build;  // of the game
};
constexpr void fields(auto& io, Either<DeviceProof> auto& proof) {
  io("v", proof.version);
  io("dev", proof.device);
  io("key", proof.key);
  io("build", proof.build);
}

// What a captain does when he isn't at sea.
struct Presence {
  std::string state = "menu";  // or "busy": in a match against bots
  std::int64_t idle_s = 0;
  std::string rejoin;  // the mode of the match in which he has a ship, on board or not
};
constexpr void fields(auto& io, Either<Presence> auto& presence) {
  io("st", presence.state);
  io("idle_s", presence.idle_s);
  io("rj", presence.rejoin);
}

inline constexpr std::string_view PLATFORM = "all";  // looks and rules may differ between stores

namespace ask {

// --- the connection -------------------------------------------------------------------------------------------------

struct Hello {  // binds the connection to a captain
  static constexpr std::string_view OP = "hello";
  using Reply = SignedIn;
  DeviceProof proof;
  Presence presence;
};
constexpr void fields(auto& io, Either<Hello> auto& ask) {
  io(ask.proof);
  io(ask.presence);
}

struct KnowsDevice {  // which the service has to show before it hears the device's key
  static constexpr std::string_view OP = "device.known";
  struct Reply {
    std::string proof;  // key_proof()
  };
  std::string device, question;
};
constexpr void fields(auto& io, Either<KnowsDevice> auto& ask) {
  io("dev", ask.device);
  io("q", ask.question);
}
constexpr void fields(auto& io, Either<KnowsDevice::Reply> auto& reply) { io("proof", reply.proof); }

struct Ping {
  static constexpr std::string_view OP = "ping";
  struct Reply {
    std::int64_t now = 0;  // unix seconds
  };
  std::int64_t idle_s = 0;
};
constexpr void fields(auto& io, Either<Ping> auto& ask) { io("idle_s", ask.idle_s); }
constexpr void fields(auto& io, Either<Ping::Reply> auto& reply) { io("t", reply.now); }

struct SetPresence {
  static constexpr std::string_view OP = "presence.set";
  using Reply = Done;
  Presence presence;
};
constexpr void fields(auto& io, Either<SetPresence> auto& ask) { io(ask.presence); }

struct Bye {  // is never answered
  static constexpr std::string_view OP = "bye";
  using Reply = Done;
  std::string why;
};
constexpr void fields(auto& io, Either<Bye> auto& ask) { io("why", ask.why); }

// --- the captain ----------------------------------------------------------------------------------------------------

struct SuggestName {
  static constexpr std::string_view OP = "name.suggest";
  struct Reply {
    std::string name;  // that is free
  };
  std::string hint;
};
constexpr void fields(auto& io, Either<SuggestName> auto& ask) { io("hint", ask.hint); }
constexpr void fields(auto& io, Either<SuggestName::Reply> auto& reply) { io("name", reply.name); }

struct Create {
  static constexpr std::string_view OP = "acct.create";
  using Reply = SignedIn;
  std::string name;
  DeviceProof proof;  // here and below the game's end fills it in
};
constexpr void fields(auto& io, Either<Create> auto& ask) {
  io("name", ask.name);
  io(ask.proof);
}

struct Rename {
  static constexpr std::string_view OP = "name.set";
  struct Reply {
    std::string name;
    std::int64_t wait_s = 0;  // until the next change
  };
  std::string name;
};
constexpr void fields(auto& io, Either<Rename> auto& ask) { io("name", ask.name); }
constexpr void fields(auto& io, Either<Rename::Reply> auto& reply) {
  io("name", reply.name);
  io("name_wait_s", reply.wait_s);
}

struct Delete {
  static constexpr std::string_view OP = "acct.delete";
  using Reply = Done;
  std::string confirm;  // his name
};
constexpr void fields(auto& io, Either<Delete> auto& ask) { io("confirm", ask.confirm); }

// --- his devices ----------------------------------------------------------------------------------------------------

struct LinkCode {
  static constexpr std::string_view OP = "link.code";
  struct Reply {
    std::string code;  // to be typed on the other device
    std::int64_t ttl_s = 300;
  };
};
constexpr void fields(auto& /*io*/, Either<LinkCode> auto& /*ask*/) {}
constexpr void fields(auto& io, Either<LinkCode::Reply> auto& reply) {
  io("code", reply.code);
  io("ttl_s", reply.ttl_s);
}

struct Redeem {
  static constexpr std::string_view OP = "link.redeem";
  using Reply = SignedIn;
  std::string code;
  bool replace = false;  // the captain that this device has
  DeviceProof proof;
};
constexpr void fields(auto& io, Either<Redeem> auto& ask) {
  io("code", ask.code);
  io("replace", ask.replace);
  io(ask.proof);
}

struct SignOutOthers {
  static constexpr std::string_view OP = "devices.signout_others";
  using Reply = Done;
  std::string key;  // that this device has from now on
};
constexpr void fields(auto& io, Either<SignOutOthers> auto& ask) { io("key", ask.key); }

struct Acknowledge {
  static constexpr std::string_view OP = "ack";
  using Reply = Done;
  std::string what = "linked_new";
};
constexpr void fields(auto& io, Either<Acknowledge> auto& ask) { io("k", ask.what); }

// --- friends --------------------------------------------------------------------------------------------------------

struct AddFriend {
  static constexpr std::string_view OP = "friend.add";
  struct Reply {
    std::string state;  // "friends", "party", or "sent"
  };
  std::string who;  // a name, his code, or the code of a party
};
constexpr void fields(auto& io, Either<AddFriend> auto& ask) { io("q", ask.who); }
constexpr void fields(auto& io, Either<AddFriend::Reply> auto& reply) { io("state", reply.state); }

// What is done to a captain by his name.
struct ByName {
  using Reply = Done;
  std::string name;
};
template <class T>
requires std::derived_from<std::remove_const_t<T>, ByName>
constexpr void fields(auto& io, T& ask) { io("name", ask.name); }
struct AcceptFriend : ByName {
  static constexpr std::string_view OP = "friend.accept";
};
struct DeclineFriend : ByName {
  static constexpr std::string_view OP = "friend.decline";
};
struct CancelRequest : ByName {
  static constexpr std::string_view OP = "friend.cancel";
};
struct RemoveFriend : ByName {
  static constexpr std::string_view OP = "friend.remove";
};
struct Block : ByName {
  static constexpr std::string_view OP = "friend.block";
};
struct Unblock : ByName {
  static constexpr std::string_view OP = "friend.unblock";
};
struct Report : ByName {  // a name that nobody should have
  static constexpr std::string_view OP = "report";
};

// --- parties ----------------------------------------------------------------------------------------------------

struct InviteToParty {
  static constexpr std::string_view OP = "party.invite";
  using Reply = Done;
  std::string name;
  std::optional<Mode> mode;
};
constexpr void fields(auto& io, Either<InviteToParty> auto& ask) {
  io("name", ask.name);
  io("mode", ask.mode, MODE_WORDS);
}

struct JoinParty {
  static constexpr std::string_view OP = "party.accept";
  using Reply = Done;
  std::string from;  // who has invited him
};
constexpr void fields(auto& io, Either<JoinParty> auto& ask) { io("from", ask.from); }

struct DeclineInvite {
  static constexpr std::string_view OP = "party.decline";
  using Reply = Done;
  std::string from;
};
constexpr void fields(auto& io, Either<DeclineInvite> auto& ask) { io("from", ask.from); }

struct LeaveParty {
  static constexpr std::string_view OP = "party.leave";
  using Reply = Done;
};
constexpr void fields(auto& /*io*/, Either<LeaveParty> auto& /*ask*/) {}

struct KickFromParty : ByName {
  static constexpr std::string_view OP = "party.kick";
};
struct PromoteInParty : ByName {
  static constexpr std::string_view OP = "party.promote";
};

struct SetPartyMode {
  static constexpr std::string_view OP = "party.mode";
  using Reply = Done;
  Mode mode = Mode::BR;
};
constexpr void fields(auto& io, Either<SetPartyMode> auto& ask) { io("mode", ask.mode, MODE_WORDS); }

struct OpenParty {  // that others join by its code
  static constexpr std::string_view OP = "party.code";
  using Reply = Done;
  std::optional<Mode> mode;
};
constexpr void fields(auto& io, Either<OpenParty> auto& ask) { io("mode", ask.mode, MODE_WORDS); }

struct SailParty {
  static constexpr std::string_view OP = "party.go";
  struct Reply {
    PartyLaunch launch;
    std::vector<Party::Member> left_out;  // who can't sail
  };
  Mode mode = Mode::BR;
};
constexpr void fields(auto& io, Either<SailParty> auto& ask) { io("mode", ask.mode, MODE_WORDS); }
constexpr void fields(auto& io, Either<SailParty::Reply> auto& reply) {
  io(reply.launch);
  io("left_out", reply.left_out);
}

// --- tickets, by which a game server knows a captain -----------------------------------------------------------------

struct Tickets {
  static constexpr std::string_view OP = "ticket.get";
  struct Reply {
    std::vector<std::string> tickets;  // each is good for one try within a minute
  };
  Mode mode = Mode::BR;
};
constexpr void fields(auto& io, Either<Tickets> auto& ask) { io("mode", ask.mode, MODE_WORDS); }
constexpr void fields(auto& io, Either<Tickets::Reply> auto& reply) { io("tk", reply.tickets); }

struct PartyTickets {  // for a launch whose first ones have been used up
  static constexpr std::string_view OP = "party.reticket";
  using Reply = Tickets::Reply;
  std::string code;  // of the launch
};
constexpr void fields(auto& io, Either<PartyTickets> auto& ask) { io("go", ask.code); }

// --- careers ----------------------------------------------------------------------------------------------------

struct GetProfile {
  static constexpr std::string_view OP = "profile.get";
  using Reply = Profile;
  std::string name;                 // "": one's own
  std::int64_t badges_version = 0;  // that one has already
};
constexpr void fields(auto& io, Either<GetProfile> auto& ask) {
  io("name", ask.name);
  io("defs_v", ask.badges_version);
}

struct GetBoard {
  static constexpr std::string_view OP = "board.get";
  using Reply = Leaderboard;
  Ranking board = Ranking::WINS;
};
constexpr void fields(auto& io, Either<GetBoard> auto& ask) { io("b", ask.board, RANKING_WORDS); }

// --- the shop ---------------------------------------------------------------------------------------------------

struct GetShop {
  static constexpr std::string_view OP = "shop.get";
  using Reply = Catalogue;
  int level = 1;  // of what this game understands
  std::string platform{PLATFORM};
};
constexpr void fields(auto& io, Either<GetShop> auto& ask) {
  io("cap", ask.level);
  io("pf", ask.platform);
}

struct Buy {
  static constexpr std::string_view OP = "shop.buy";
  using Reply = Done;
  std::string item;
  std::int64_t price = 0;  // that the captain has seen
  std::string once;        // a word of his own: asked twice with the same one, he pays once
  int level = 1;
  std::string platform{PLATFORM};
};
constexpr void fields(auto& io, Either<Buy> auto& ask) {
  io("item", ask.item);
  io("price", ask.price);
  io("rid", ask.once);
  io("cap", ask.level);
  io("pf", ask.platform);
}

struct Wear {
  static constexpr std::string_view OP = "look.set";
  using Reply = Done;
  std::string ship, captain, crew;  // "": as before
};
constexpr void fields(auto& io, Either<Wear> auto& ask) {
  io("ship", ask.ship);
  io("captain", ask.captain);
  io("crew", ask.crew);
}

// --- the season's hunt ------------------------------------------------------------------------------------------

struct HuntRules {
  static constexpr std::string_view OP = "hunt.rules";
  struct Reply {
    std::int64_t version = 0;
    std::string text;
  };
  std::string platform{PLATFORM};
};
constexpr void fields(auto& io, Either<HuntRules> auto& ask) { io("pf", ask.platform); }
constexpr void fields(auto& io, Either<HuntRules::Reply> auto& reply) {
  io("v", reply.version);
  io("text", reply.text);
}

struct JoinHunt {
  static constexpr std::string_view OP = "hunt.join";
  using Reply = Done;
  std::int64_t rules_version = 0;  // to which the captain agrees
};
constexpr void fields(auto& io, Either<JoinHunt> auto& ask) { io("rules_v", ask.rules_version); }

struct SeeHunt {  // he has been told of it
  static constexpr std::string_view OP = "hunt.seen";
  using Reply = Done;
};
constexpr void fields(auto& /*io*/, Either<SeeHunt> auto& /*ask*/) {}

// --- signing in through a page --------------------------------------------------------------------------------------

struct BeginSignIn {
  static constexpr std::string_view OP = "id.begin";
  struct Reply {
    std::string flow;  // its id
    std::string page;  // to be opened
  };
  std::string purpose;   // "link" or "signin"
  std::string provider;  // of those that the service offers
  std::string kind = "web", system = "other";
  DeviceProof proof;
};
constexpr void fields(auto& io, Either<BeginSignIn> auto& ask) {
  io("purpose", ask.purpose);
  io("provider", ask.provider);
  io("flow", ask.kind);
  io("r", ask.system);
  io(ask.proof);
}
constexpr void fields(auto& io, Either<BeginSignIn::Reply> auto& reply) {
  io("sid", reply.flow);
  io("url", reply.page);
}

struct FinishSignIn {
  static constexpr std::string_view OP = "id.finish";
  struct Reply {
    bool pending = false;  // the page hasn't been done yet
    bool confirm = false;  // it shows six digits, which are wanted
    std::string linked;    // the provider, once it is
    SignedIn captain;      // of a sign-in that has worked
  };
  std::string flow, digits;
  bool replace = false;  // the captain that this device has
  DeviceProof proof;
};
constexpr void fields(auto& io, Either<FinishSignIn> auto& ask) {
  io("sid", ask.flow);
  io("confirm", ask.digits);
  io("replace", ask.replace);
  io(ask.proof);
}
constexpr void fields(auto& io, Either<FinishSignIn::Reply> auto& reply) {
  io("pending", reply.pending);
  io("confirm", reply.confirm);
  io("linked", reply.linked);
  io(reply.captain);
}

struct SignIns {
  static constexpr std::string_view OP = "id.list";
  struct Reply {
    std::vector<std::string> offered;  // "provider:kind"
    std::vector<std::string> linked;   // providers that save this captain
  };
};
constexpr void fields(auto& /*io*/, Either<SignIns> auto& /*ask*/) {}
constexpr void fields(auto& io, Either<SignIns::Reply> auto& reply) {
  io("avail", reply.offered);
  io("ids", reply.linked);
}

struct Unlink {
  static constexpr std::string_view OP = "id.unlink";
  struct Reply {
    std::vector<std::string> linked;
  };
  std::string provider;
};
constexpr void fields(auto& io, Either<Unlink> auto& ask) { io("provider", ask.provider); }
constexpr void fields(auto& io, Either<Unlink::Reply> auto& reply) { io("ids", reply.linked); }

// What can be asked by somebody who has no captain yet.
inline constexpr std::array FOR_STRANGERS{KnowsDevice::OP, Hello::OP,        Create::OP,
                                          Redeem::OP,      SuggestName::OP,  Ping::OP,
                                          BeginSignIn::OP, FinishSignIn::OP, SignIns::OP};

}  // namespace ask
}  // namespace kav
