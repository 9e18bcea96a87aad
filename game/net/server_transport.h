// The server's end of all its connections: lets captains in, carries what they send and what they are told.
//
// It knows nothing of rooms and ships; whoever does is its Users. All calls of Users come out of poll(), which wants
// to be called before a frame's steps, as flush() after them.
#pragma once

#include <deque>
#include <map>

#include "engine/net/connections.h"
#include "engine/rate_limit.h"
#include "game/net/build.h"
#include "game/net/messages.h"

namespace kav {

// Where a session goes on.
struct Rejoin {
  enum class How {
    NONE,  // nowhere: it is new
    SEAT,  // on a ship whose captain had left
    PEER,  // on one whose captain's old connection still stands
  } how = How::NONE;
  int room = -1, ship = -1;
};

// Who has been let in. The texts have been cut.
struct Arrival {
  std::string name, want, token, plat, input, cid;
  std::uint32_t ev_ack = 0;
  Rejoin rejoin;
};

class ServerTransport {
 public:
  class Users {
   public:
    virtual ~Users() = default;

    virtual Rejoin recognise(const std::string& token) = 0;
    virtual std::vector<RoomInfo> rooms() = 0;  // harbours first

    virtual void joined(int peer, const Arrival& captain) = 0;
    virtual void left(int peer) = 0;
    virtual void input(int peer, std::span<const std::uint8_t> packet) = 0;  // as it came
    virtual void bad_packet(int peer) = 0;                                   // one that no client of ours sends
    virtual void request(int peer, const Request& request) = 0;
  };

  struct Setup {
    std::uint16_t port = 0;  // 0: any
    int max_clients = 0;
    Build build;
  };
  static tl::expected<std::unique_ptr<ServerTransport>, std::string> open(engine::Network& network,
                                                                          const engine::Clock& clock,
                                                                          const Setup& setup, Users& users);

  void poll();
  void flush() { _connections.flush(); }
  std::uint16_t port() const { return _port; }

  // To whoever has left, nothing is sent.
  void send_snapshot(int peer, std::span<const std::uint8_t> packet);
  void send_events(int peer, std::span<const std::uint8_t> packet);
  void send(int peer, Control news, const engine::Value& value);

  void kick(int peer, std::string_view reason, std::string_view text = "");  // he hears why, and left() follows
  void drop(int peer);  // at once and without left(): another connection has taken his place
  void ping(int peer) { _connections.ping(peer); }

  struct Counts {
    std::int64_t bytes_in = 0, bytes_out = 0;
    int admitted = 0, refused = 0, requests_dropped = 0;
  };
  const Counts& counts() const { return _counts; }

 private:
  struct Peer {
    enum class State {
      NEW,      // hasn't said who he is
      INVITED,  // may come, and hasn't said that he does
      IN,
      OUT,  // refused or kicked; nothing that he still sends counts
    } state = State::NEW;
    bool joined = false;  // the users know of him
    Arrival captain;
    engine::RateLimit requests;
  };
  struct Newcomer {
    int peer;
    std::int64_t until_ms;  // by when he has to be in
  };

  ServerTransport(std::unique_ptr<engine::Socket> socket, const engine::Clock& clock, const Setup& setup, Users& users);

  void drop_silent();
  void on_event(const engine::Connections::Event& event);
  void on_gone(int id);
  void on_message(int id, Peer& peer, std::span<const std::uint8_t> bytes);
  void on_auth(int id, Peer& peer, const AuthRequest& request);
  void answer(int id, Peer& peer, AuthReply reply);
  std::string_view refusal(const AuthRequest& request, bool is_back) const;
  void send(int peer, Channel channel, std::span<const std::uint8_t> bytes, engine::Delivery delivery);

  const engine::Clock& _clock;
  const Setup _setup;
  Users& _users;
  const std::uint16_t _port;
  engine::Connections _connections;
  std::map<int, Peer> _peers;
  std::deque<Newcomer> _newcomers;  // who came first stands first
  Counts _counts;
};

}  // namespace kav
