// What client and server say to each other beside the game's packets: admission, requests, and the rooms' news.
//
// These go as maps of a Value, so that they may grow. The texts in them come from a peer: they are arguments and never
// formats, and whoever keeps one cuts it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/value_fields.h"
#include "game/rules/ship_state.h"

namespace kav {

using engine::Either;

// --- admission: one message each way, then the client's word that it comes --------------------------------------

// What a server that knows accounts has found out about a newcomer. It is never sent.
struct Passport {
  std::string account;  // "": he is a guest
  Looks looks{};
  std::string party;  // with whom he sets sail, by the code of their launch; "": alone
  int party_size = 0;
  std::shared_ptr<void> guest;  // his place among the guests, for as long as somebody holds this
};

struct AuthRequest {
  std::string name;
  std::string want = "quick";  // mode
  std::string token;           // of the session that this one goes on; "" for a new one
  std::string plat, input;     // operating system; "touch", "pad" or "mouse"
  std::string ticket;          // of the account service, good for one admission; "" for a guest
  std::uint32_t ev_ack = 0;    // the last event that arrived
  std::string cid;             // the same for all connections of one program
  // The transport fills in these.
  int protocol = -1;
  std::string build, rules;

  Passport passport;
};
constexpr void fields(auto& io, Either<AuthRequest> auto& request) {
  io("name", request.name);
  io("want", request.want);
  io("token", request.token);
  io("plat", request.plat);
  io("input", request.input);
  io("tk", request.ticket);
  io("ev_ack", request.ev_ack);
  io("cid", request.cid);
  io("p", request.protocol);
  io("b", request.build);
  io("r", request.rules);
  io.leave_out(request.passport);
}

// A harbour or a match of the server.
struct RoomInfo {
  std::string mode, kind, state;  // kind: "harbor" or "match"
  int room = -1;
  int humans = 0, cap = 0, alive = 0;
  double remaining_s = -1.0;  // until a harbour sails; −1: it doesn't yet
  std::string boot;           // of the server's program, another after each start
  bool only_port = false;     // all that the server has is on this port
};
constexpr void fields(auto& io, Either<RoomInfo> auto& room) {
  io("mode", room.mode);
  io("kind", room.kind);
  io("state", room.state);
  io("room", room.room);
  io("humans", room.humans);
  io("cap", room.cap);
  io("alive", room.alive);
  io("remaining_s", room.remaining_s);
  io("boot", room.boot);
  io("only_port", room.only_port);
}

struct AuthReply {
  bool ok = false;
  std::string reason;           // of a refusal: "bad", "update" or "full"
  std::string token;            // of the session, from now on
  std::string rejoin;           // "seat" or "peer": it goes on where the token left; "": it is new
  std::string name;             // by which the others know him
  std::string acct;             // where there are accounts: "ok" for the holder of one, or "guest"
  std::string why;              // a ticket is refused
  std::string text;             // to be shown, of a refusal; mostly ""
  std::vector<RoomInfo> rooms;  // none when he speaks another protocol or plays by other rules
  std::string build, rules;
  int protocol = -1;
  double build_time = 0.0;
  bool client_newer = false;  // of an "update", where the protocol tells it

  std::string boot() const { return rooms.empty() ? "" : rooms[0].boot; }
};
constexpr void fields(auto& io, Either<AuthReply> auto& reply) {
  io("ok", reply.ok);
  io("reason", reply.reason);
  io("session_token", reply.token);
  io("rejoin", reply.rejoin);
  io("name", reply.name);
  io("acct", reply.acct);
  io("why", reply.why);
  io("text", reply.text);
  io("rooms", reply.rooms);
  io("server_build", reply.build);
  io("server_rules", reply.rules);
  io("protocol", reply.protocol);
  io("server_time", reply.build_time);
  io("client_newer", reply.client_newer);
}

// --- what a captain asks for -----------------------------------------------------------------------------------

// Whoever answers them, or hears the server's news below, does so in a switch over all kinds. What only a newer peer
// knows falls out of it.
struct Request {
  enum class Kind : std::uint8_t { QUEUE, START_NOW, READY, SPECTATE, LEAVE, BACK_TO_LOBBY, AWAY };
  static constexpr int NEXT_SHIP = -1, KILLER = -2, PREVIOUS_SHIP = -3;

  Kind kind = Kind::QUEUE;
  std::string mode;                // QUEUE, LEAVE, BACK_TO_LOBBY
  int room_id = -1;                // READY
  std::uint32_t world_digest = 0;  // READY
  int ship = NEXT_SHIP;            // SPECTATE: its number, or one of those above
  std::string reason = "focus";    // AWAY
};
constexpr void fields(auto& io, Either<Request> auto& request) {
  io.leave_out(request.kind);  // it stands in the Message
  io("mode", request.mode);
  io("room_id", request.room_id);
  io("world_digest", request.world_digest);
  io("ship", request.ship);
  io("reason", request.reason);
}

// --- what the server tells --------------------------------------------------------------------------------------

// Each with a map of its own, which belongs to whoever sends it.
enum class News : std::uint8_t {
  ROOM_JOINED,
  ROSTER_DELTA,
  LOBBY_STATE,
  LAUNCH,
  GO,
  RESULTS,
  KICKED,  // out of his room, or out of the server: the reason tells
  AWAY_REPORT,
  NOTICE,
};

// --- how they travel, on a channel of their own --------------------------------------------------------------------

enum class Channel { SESSION, SNAPSHOTS, EVENTS, INPUT };
inline constexpr int CHANNELS = engine::KINDS<Channel>;

enum class MessageKind : std::uint8_t { AUTH, REPLY, COMING, REQUEST, NEWS };
struct Message {
  MessageKind kind = MessageKind::AUTH;
  std::uint8_t what = 0;  // of a request or of the server's news: which
  engine::Value value;
};
std::vector<std::uint8_t> write_message(const Message& message);
std::optional<Message> read_message(std::span<const std::uint8_t> bytes);  // nothing when the bytes are none

// A captain's name as everybody sees it: not longer than LONGEST_NAME, and printable; or `otherwise` when there
// is nothing to see.
std::string sanitize_name(std::string_view name, std::string_view otherwise);

}  // namespace kav
