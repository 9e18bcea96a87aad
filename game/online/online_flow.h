// The way online: from the title into a server's harbour, through a match to the results, and back; and what becomes of
// it when the link breaks or the server sends the player away.
//
// A program has one for as long as it runs. It calls frame(), shows status(), and hands on what its player wants. The
// match that belongs to all that is match(); whoever shows it lets go of it when match_ends.
#pragma once

#include "game/account/account.h"
#include "game/net/client_transport.h"
#include "game/net/session_recording.h"
#include "game/online/approach.h"
#include "game/online/harbour_board.h"
#include "game/online/lost_link.h"
#include "game/online/online_match.h"
#include "game/online/online_prefs.h"
#include "game/online/party_watch.h"
#include "game/online/saved_seat.h"

namespace kav {

class OnlineFlow final : public engine::Listener {
 public:
  struct Setup {
    Build build;
    std::string plat, input;            // as in AuthRequest
    std::string prefs_path, seat_path;  // "": nothing is kept
    GivenServers servers;
    bool may_come_back = true;  // to a ship that he has left without a word
    bool sure_start = true;     // as for ClientTransport

    std::string record_to;  // what the servers say, in this file; "": nowhere
    struct {
      std::vector<std::uint8_t> recording;  // that is played in place of a server; empty: none
      double speed = 1.0, skip_s = 0.0;
    } replay;
  };
  // Without an account he is a guest wherever there are accounts.
  OnlineFlow(engine::Network& network, const engine::Clock& clock, const Models& models, Setup setup,
             Account* account = nullptr);

  void frame();  // the account, the link, the match and the status, by the time that has passed
  const OnlineStatus& status() const { return _status; }
  std::optional<Mode> ship_at_sea() const;  // that he left without a word; play() in this mode leads back to it
  engine::Signal<> changed;                 // another state, or another error

  OnlineMatch* match() { return _match.get(); }  // a harbour is one, too; null: there is none now
  engine::Signal<> match_ends;

  // --- what the player wants. What makes no sense now does nothing
  void play(std::string_view name, Mode mode);  // or goes on with it, if his ship still sails there
  void leave_ship();                            // that is at sea without him
  void retry();                                 // after an error
  void quit();                                  // to the title. A ship that he has is given up
  void back_to_harbour();                       // out of a match
  void start_now();
  void watch(int ship);            // by its number, or as in Request: the next, the one before, whoever sank him
  void set_busy(bool in_a_match);  // against bots, out of which no party calls him

  // --- what his phone tells
  void away(std::string_view why);  // "focus" or "background": he can't see the game
  void back();

  std::string new_name() const;  // for a captain who has none
  bool serves_accounts() const;  // the server to which play() leads knows captains by their accounts
  OnlinePrefs prefs;
  HarbourBoard& harbours() { return _harbours; }  // of the server to which play() leads

 private:
  std::unique_ptr<SessionRecorder> recorder();
  void set_state(OnlineState state);
  void set_error(OnlineError error);
  void tell(std::string_view text, std::string_view detail = "");
  void update_status();
  void read_link();
  void read_harbour();

  // --- the way to a server, and the link
  void set_out(std::string_view name, Mode mode);
  void join(const PartyLaunch* launch = nullptr);
  const SavedSeat* ship_at(const ServerAddress& server) const;
  void travel();
  void stop_travelling();
  void connect(std::uint16_t port);
  AuthRequest request() const;
  void on_answered(const AuthReply& reply);
  bool lose_ship(std::string_view why);
  void leave_server();

  // --- his account
  struct Pass {
    bool is_wanted = false;            // the server is to know him by his account
    std::vector<std::string> tickets;  // one for each attempt
    bool had_tickets = false, is_refused = false;
    std::string launch;                 // of his party, that he follows; "": none
    std::optional<std::int64_t> until;  // when he waits for tickets no longer; none: he doesn't
    int asked = 0;                      // the request that he waits for; 0: none yet
  };
  bool uses_account() const;
  void run_account();
  void report_seat();
  void read_gains();
  void wait_for_tickets();
  void on_tickets(const AccountAnswer<ask::Tickets::Reply>& answer);
  void lack_tickets(std::string_view why);
  void refuse_ticket(std::string_view why);
  void go_on_as_guest(std::int64_t in_ms);
  void lose_party();
  void on_party_launch(const PartyLaunch& launch);
  void follow(const PartyLaunch& launch);
  void go_to_party();
  void go_ashore(std::string_view why);

  void on_link_changed(LinkState link);
  void on_kicked(const Kicked& news);
  void watch_link(double dt);
  void watch_address();
  LostPlace place() const;
  void lose_link();
  void lose_seat(const AuthReply& reply);
  void keep_results();

  // --- its rooms
  bool is_on() const;
  bool is_in_match() const;
  bool has_results() const;
  void enter(const RoomJoined& room);
  void on_room_joined(const RoomJoined& room);
  void on_lobby_state(const LobbyState& news);
  void on_results(const Results& news);
  void on_notice(const Notice& news) { tell(news.text); }
  void tell_busy(int ships);
  void build();
  void end_match();
  void run_match(double dt);
  void see_end();
  void read_match();

  engine::Network& _network;
  const engine::Clock& _clock;
  const Models& _models;
  const Setup _setup;
  HarbourBoard _harbours{_network, _clock, _setup.build, prefs};
  OnlineStatus _status;
  std::int64_t _frame_us, _state_ms = 0;  // since when

  ServerAddress _server;  // with the one port that he is on
  std::string _token;     // of the ship to which he comes back
  Account* const _account;
  PartyWatch _party{_clock};
  Pass _pass;
  int _requests = 0;  // for tickets, so far
  bool _is_busy = false;
  std::string _gather_note;  // why his party goes back ashore
  std::string _boot;         // of the server's program
  ClientSession _session{_clock};
  std::unique_ptr<SessionRecorder> _recorder;
  ClientTransport _link;
  std::unique_ptr<SessionReplay> _replay;
  std::optional<Approach> _approach;
  std::optional<LostLink> _lost;
  std::optional<std::int64_t> _queue_ms;  // when he asks for a berth in a harbour
  double _bad_link_s = 0.0;
  std::optional<std::int64_t> _leave_ms;  // when the link is closed, after a last word
  std::optional<engine::Ip> _own_ip;      // from which it goes to the server
  std::int64_t _address_ms = 0;           // when that was looked at
  std::string _away;                      // why he is; "": he isn't
  double _away_since = 0.0;               // unix seconds: a phone that sleeps may stop the other clock
  SeatKeeper _seats;

  std::unique_ptr<OnlineMatch> _match;
  RoomJoined _room;        // of it
  LobbyState _harbour;     // as it was told last
  int _last_match = -1;    // a room
  std::string _match_uid;  // as his account calls it; "": not known
  int _frames_to_build = 0;
};

}  // namespace kav
