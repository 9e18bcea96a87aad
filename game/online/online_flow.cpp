#include "game/online/online_flow.h"

#include "engine/log.h"
#include "game/account/captain_names.h"
#include "game/net/net_config.h"
#include "game/net/watching.h"

namespace kav {
namespace {

constexpr double DEAD_S = 3.0, WON_S = 3.5;  // before he watches others, and before the results
constexpr double IDLE_S = 600.0;             // with the results
constexpr double BAD_LINK_S = 16.0, LONGEST_FRAME_S = 0.5;
constexpr std::int64_t LAST_WORD_MS = 250;  // for it to arrive, before the link is closed
constexpr std::int64_t ROOM_MS = 3000;      // in which a server has a room for whoever is in
constexpr std::int64_t ADDRESS_EVERY_MS = 1000;
constexpr std::int64_t FIRST_TICKETS_MS = 3000, MORE_TICKETS_MS = 1500;  // until they have come
constexpr std::int64_t EARLY_MS = 1100;  // for a server that has just started, to take tickets of that second
constexpr std::int64_t GUEST_MS = 300;
constexpr int FRAMES_BEFORE_BUILDING = 2;  // or nobody would see what takes so long

constexpr std::string_view GUEST = "Guest · stats not saved";

std::string_view short_name(Mode mode) { return mode == Mode::BR ? "Battle Royale" : "Quick"; }

std::string countdown_text(double seconds) {
  const int whole = static_cast<int>(std::ceil(seconds - 1e-6));
  return fmt::format("SETTING SAIL IN {}:{:02}", whole / 60, whole % 60);
}

double countdown(int start_step, const Timeline& timeline) {
  const double whole = NET.go_delay_steps * STEP;
  if (start_step < 0 || !timeline.is_known()) return whole;
  return engine::clamp((start_step - timeline.server_step()) * STEP, 0.0, whole);
}

}  // namespace

OnlineFlow::OnlineFlow(engine::Network& network, const engine::Clock& clock, const Models& models, Setup setup,
                       Account* account)
    : prefs(setup.prefs_path, setup.servers),
      _network(network),
      _clock(clock),
      _models(models),
      _setup(std::move(setup)),
      _frame_us(clock.micros()),
      _account(account),
      _recorder(recorder()),
      _link(network, clock, _setup.build, _recorder ? static_cast<ServerLink::User&>(*_recorder) : _session,
            _setup.sure_start),
      _seats(_setup.seat_path, clock) {
  _session.answered.connect<&OnlineFlow::on_answered>(*this);
  _session.state_changed.connect<&OnlineFlow::on_link_changed>(*this);
  _session.kicked.connect<&OnlineFlow::on_kicked>(*this);
  _session.room_joined.connect<&OnlineFlow::on_room_joined>(*this);
  _session.launched.connect<&OnlineFlow::enter>(*this);
  _session.lobby_state.connect<&OnlineFlow::on_lobby_state>(*this);
  _session.results.connect<&OnlineFlow::on_results>(*this);
  _session.notice.connect<&OnlineFlow::on_notice>(*this);
  if (_account) _account->party_launch.connect<&OnlineFlow::on_party_launch>(*this);
  const auto& [recording, speed, skip_s] = _setup.replay;
  if (!recording.empty()) _replay = std::make_unique<SessionReplay>(recording, clock, speed, skip_s, _session);
}

std::unique_ptr<SessionRecorder> OnlineFlow::recorder() {
  if (_setup.record_to.empty()) return nullptr;
  return std::make_unique<SessionRecorder>(
      _setup.record_to, _clock, _setup.build, prefs.server().text, request(), [this] { return _status.link.ping_ms; },
      _session);
}

void OnlineFlow::frame() {
  const double dt = _clock.ms_since(_frame_us) / 1000.0;
  _frame_us = _clock.micros();
  if (_account) run_account();
  _session.poll();
  if (_leave_ms && _clock.millis() >= *_leave_ms) {
    _leave_ms.reset();
    _session.end();
  }
  travel();
  watch_address();
  watch_link(std::min(dt, LONGEST_FRAME_S));
  run_match(dt);
  update_status();
  _link.flush();
}

// --- the status ----------------------------------------------------------------------------------------------------

void OnlineFlow::set_state(OnlineState state) {
  _status.state = state;
  _state_ms = _clock.millis();
  update_status();
  changed.emit();
}

void OnlineFlow::set_error(OnlineError error) {
  stop_travelling();
  _session.end();
  end_match();
  engine::log("[online] {}: {}", error.text, error.detail);
  _status.error = std::move(error);
  set_state(OnlineState::ERROR);
}

void OnlineFlow::tell(std::string_view text, std::string_view detail) {
  _status.notice = {shown_text(text), std::string(detail), _status.notice.number + 1};
}

void OnlineFlow::update_status() {
  const OnlineState state = _status.state;
  const auto& error = _status.error.reason;
  const bool is_old = error == OnlineError::Reason::OLDER || error == OnlineError::Reason::UPDATE;
  const Ship* const own = _match ? _match->match.sim.player() : nullptr;
  _status.can = {.retry = state == OnlineState::ERROR && !is_old,
                 .start_now = state == OnlineState::HARBOUR && _harbour.start_now_ok,
                 .back_to_harbour = is_in_match(),
                 .watch = is_in_match() && own && !own->afloat()};
  read_link();
  if (state == OnlineState::HARBOUR) read_harbour();
}

void OnlineFlow::read_link() {
  const LinkMeter& meter = _session.meter();
  _status.link = {.state = _session.state(),
                  .loss_pct = meter.rates().loss_pct,
                  .down_kbs = meter.rates().down_kbs,
                  .up_kbs = meter.rates().up_kbs,
                  .match_mb = static_cast<double>(meter.room_bytes()) / 1e6};
  if (!_match) return;
  const Timeline& timeline = _match->timeline();
  _status.link.delay_ms = timeline.delay_ms();
  if (timeline.round_trip_ms() > 0.0) _status.link.ping_ms = timeline.round_trip_ms();
}

void OnlineFlow::read_harbour() {
  auto& shown = _status.harbour;
  shown = {.captains = _harbour.humans,
           .berths = _room.cap,
           .is_locked = _harbour.locked,
           .waits_for_sea = _harbour.waiting_for_sea,
           .captains_text = fmt::format("CAPTAINS {} / {}", _harbour.humans, _room.cap)};
  const Timeline& timeline = _match->timeline();
  if (_harbour.launch_step >= 0 && timeline.is_known()) {
    shown.sails_in_s = std::max(0.0, (_harbour.launch_step - timeline.server_step()) * STEP);
  }
  shown.countdown_text = shown.waits_for_sea ? "Waiting for a free sea…"
                         : shown.sails_in_s  ? countdown_text(*shown.sails_in_s)
                                             : "Waiting for captains…";
}

std::string OnlineFlow::new_name() const { return new_captain_name(_clock); }

// --- the way to a server -------------------------------------------------------------------------------------------

void OnlineFlow::play(std::string_view name, Mode mode) {
  set_out(name, mode);
  join();
}

void OnlineFlow::set_out(std::string_view name, Mode mode) {
  _status.mode = mode == Mode::BR ? Mode::BR : Mode::QUICK;
  prefs.joined(sanitize_name(name, new_captain_name(_clock)), _status.mode);
  leave_server();
}

void OnlineFlow::leave_ship() {
  if (const auto mode = ship_at_sea()) play(prefs.remembered().name, *mode);
  if (_status.state == OnlineState::JOINING) _status.joining = {OnlineGoal::ASHORE, "Leaving…", ""};
}

void OnlineFlow::retry() {
  if (!_status.can.retry) return;
  _status.joining.goal == OnlineGoal::ASHORE ? leave_ship() : join();
}

void OnlineFlow::join(const PartyLaunch* launch) {
  stop_travelling();
  _leave_ms.reset();
  end_match();
  const auto server = prefs.server().address;
  if (!server) return set_error({OnlineError::Reason::UNREACHABLE, "Can't reach the server", server.error(), ""});
  _server = *server;

  const SavedSeat* const ship = launch ? nullptr : ship_at(_server);
  const bool is_his = ship && ship->mode == _status.mode;
  _token = is_his ? ship->token : "";
  if (is_his) _server.ports = {ship->port};
  _pass = {.is_wanted = !is_his && uses_account()};
  if (launch) {
    _pass.launch = launch->code;
    _pass.tickets = launch->tickets;
  }
  if (_replay) {
    _session.start(*_replay, "", 0, {});
  } else {
    _approach.emplace(_network, _clock, _setup.build, _server, _status.mode, launch != nullptr);
  }
  const bool has_others = launch && launch->size >= 2;
  _status.joining = {is_his       ? OnlineGoal::SHIP
                     : has_others ? OnlineGoal::PARTY
                                  : OnlineGoal::HARBOUR,
                     is_his ? "Rejoining…" : "Joining…", ""};
  set_state(OnlineState::JOINING);
}

std::optional<Mode> OnlineFlow::ship_at_sea() const {
  const auto server = prefs.server().address;
  const SavedSeat* const ship = server ? ship_at(*server) : nullptr;
  return ship ? std::optional(ship->mode) : std::nullopt;
}

const SavedSeat* OnlineFlow::ship_at(const ServerAddress& server) const {
  const SavedSeat* const ship = _setup.may_come_back ? _seats.ship() : nullptr;
  const bool is_there =
      ship && is_same_host(ship->host, server.host) && std::ranges::count(server.ports, ship->port) > 0;
  return is_there ? ship : nullptr;
}

void OnlineFlow::stop_travelling() {
  _pass.until.reset();
  _approach.reset();
  _queue_ms.reset();
  _lost.reset();
}

void OnlineFlow::travel() {
  if (_approach) {
    if (const auto port = _approach->frame()) connect(*port);
    if (_approach->is_hopeless()) return set_error(unreachable(_server.host));
    if (const int attempt = _approach->attempt(); attempt > 1) {
      _status.joining.text = fmt::format("Joining… (try {} of {})", attempt, Approach::MOST_ATTEMPTS);
      // Until its player allows it, that system lets no program reach a server in the same house.
      if (_setup.plat == "iOS" && is_nearby(_server.host)) {
        _status.joining.hint = "Allow Local Network in Settings → Privacy & Security → Local Network";
      }
    }
  }
  if (_queue_ms && _clock.millis() >= *_queue_ms) {
    *_queue_ms += ROOM_MS;
    _session.send({.kind = Request::Kind::QUEUE, .mode = std::string(word(_status.mode))});
  }
  if (!_lost) return;
  if (const auto verdict = _lost->frame()) set_error(*verdict);
}

void OnlineFlow::connect(std::uint16_t port) {
  _server.ports = {port};
  _queue_ms.reset();
  AuthRequest request = this->request();
  if (_pass.is_wanted) {
    if (_pass.tickets.empty()) {
      _session.end();  // or an earlier attempt might still come through
      _pass.until = _clock.millis() + (_pass.had_tickets ? MORE_TICKETS_MS : FIRST_TICKETS_MS);
      _pass.asked = 0;
      return;
    }
    _pass.had_tickets = true;
    request.ticket = std::move(_pass.tickets.back());
    _pass.tickets.pop_back();
  }
  _session.start(_link, _server.host, port, request);
}

AuthRequest OnlineFlow::request() const {
  return {.name = prefs.remembered().name,
          .want = std::string(word(_status.mode)),
          .token = _token,
          .plat = _setup.plat,
          .input = _setup.input};
}

void OnlineFlow::on_answered(const AuthReply& reply) {
  if (!is_on()) return;
  const auto server_ip = _link.server_ip();
  _own_ip = server_ip ? _network.own_ip(*server_ip) : std::nullopt;
  if (!reply.ok && reply.reason == "ticket" && _approach && _pass.is_wanted) return refuse_ticket(reply.why);
  if (!reply.ok) return set_error(refused(reply, _setup.build));
  if (_session.state() == LinkState::LOST) return lose_seat(reply);
  if (std::exchange(_boot, reply.boot()) != _boot) _last_match = -1;
  if (!_approach) return;  // he is back in his room
  _approach->let_in();
  const bool is_back = !reply.rejoin.empty();
  if (!_token.empty() && !is_back) {
    if (!lose_ship("Your last match is over")) return;
    if (uses_account()) return join();  // this time with a ticket
  }
  if (_pass.is_wanted && reply.acct != "ok") {
    if (!_pass.launch.empty()) return lose_party();
    if (reply.acct == "guest") tell(GUEST);
  }
  _queue_ms = _clock.millis() + (is_back ? ROOM_MS : 0);
}

// The ship to which he was on his way. False: he has no other goal.
bool OnlineFlow::lose_ship(std::string_view why) {
  _seats.forget();
  tell(why);
  if (_status.joining.goal == OnlineGoal::ASHORE) return quit(), false;
  _status.joining = {OnlineGoal::HARBOUR, "Joining…", ""};
  return true;
}

// --- his account ---------------------------------------------------------------------------------------------------

// Accounts belong to the game's own server, or to the one that was named along with their service.
bool OnlineFlow::serves_accounts() const {
  using From = ServerChoice::From;
  if (!_account || _account->state().link == AccountLink::OFF) return false;
  const From from = prefs.server().from;
  return from != From::ENVIRONMENT && from != From::PLAYER;
}

bool OnlineFlow::uses_account() const { return serves_accounts() && _account->state().has_captain(); }

void OnlineFlow::run_account() {
  _account->poll();
  report_seat();
  const std::string newcomer = _party.frame(_account->state());
  if (!newcomer.empty() && _status.state == OnlineState::HARBOUR && !_harbour.locked && uses_account()) {
    _gather_note = fmt::format("{} joined the party", newcomer);
    _session.send({.kind = Request::Kind::LEAVE, .mode = "gather"});
  }
  if (_pass.until) wait_for_tickets();
  read_gains();
}

void OnlineFlow::read_gains() {
  auto& gains = _status.match.gains;
  if (_match_uid.empty() || gains || !is_in_match()) return;
  const auto& added = _account->state().added;
  const auto its = std::ranges::find(added, _match_uid, &MatchGains::match);
  if (its == added.end()) return;
  gains = *its;
  const std::size_t badges = gains->unlocked.size();
  if (badges == 0 || _status.state == OnlineState::RESULTS) return;  // which show them
  tell(badges == 1 ? fmt::format("Achievement: {}", gains->unlocked[0].title) : fmt::format("{} achievements", badges));
}

void OnlineFlow::report_seat() {
  const SavedSeat* const ship = _setup.may_come_back ? _seats.ship() : nullptr;
  _account->set_rejoin(ship ? std::optional(ship->mode) : std::nullopt);
}

void OnlineFlow::set_busy(bool in_a_match) {
  if (std::exchange(_is_busy, in_a_match) != in_a_match && _account) _account->set_busy(in_a_match);
}

void OnlineFlow::wait_for_tickets() {
  const AccountState& account = _account->state();
  if (_clock.millis() >= *_pass.until) return lack_tickets("timeout");
  if (_pass.asked != 0) return;
  if (!account.is_signed_in) {
    if (account.link != AccountLink::CONNECTING) lack_tickets("down");
    return;
  }
  if (_pass.launch.empty() && _party.is_in(account)) return go_to_party();
  const int asked = _pass.asked = ++_requests;
  const auto answered = [this, asked](const auto& answer) {
    if (_pass.until && _pass.asked == asked) on_tickets(answer);
  };
  _pass.launch.empty() ? _account->ask(*this, ask::Tickets{_status.mode}, answered)
                       : _account->ask(*this, ask::PartyTickets{_pass.launch}, answered);
}

void OnlineFlow::on_tickets(const AccountAnswer<ask::Tickets::Reply>& answer) {
  if (!answer || answer->tickets.empty()) return lack_tickets(answer ? "" : answer.error().err);
  _pass.tickets = answer->tickets;
  _pass.until.reset();
  _approach->again_in(0);
}

void OnlineFlow::lack_tickets(std::string_view why) {
  if (!_pass.launch.empty()) return lose_party();
  if (!_pass.had_tickets) {
    if (why == "at_sea") return go_ashore("Your ship is still at sea");
    if (why == "rate") return go_ashore("Slow down a moment");
    if (why == "not_leader" || _party.is_in(_account->state())) return go_to_party();
  }
  go_on_as_guest(0);
}

// By the server. Those that came with it are no better.
void OnlineFlow::refuse_ticket(std::string_view why) {
  if (std::exchange(_pass.is_refused, true)) return _pass.launch.empty() ? go_on_as_guest(GUEST_MS) : lose_party();
  _pass.tickets.clear();
  _approach->again_in(why == "early" ? EARLY_MS : 0);
}

void OnlineFlow::go_on_as_guest(std::int64_t in_ms) {
  if (_party.has_others(_account->state())) return go_to_party();
  _pass = {};
  tell(GUEST);
  _approach->again_in(in_ms);
}

void OnlineFlow::lose_party() { set_error({OnlineError::Reason::REFUSED, "Can't reach your party", "", ""}); }

void OnlineFlow::on_party_launch(const PartyLaunch& launch) {
  const OnlineState state = _status.state;
  _party.remember(launch, _account->state());
  const bool is_at_sea = state >= OnlineState::LOADING && state <= OnlineState::PLAYING;
  if (!uses_account() || _is_busy || is_at_sea) return;
  if (is_on() && _pass.launch == launch.code) {
    if (_pass.until && !launch.tickets.empty()) on_tickets(ask::Tickets::Reply{launch.tickets});
    return;
  }
  if (launch.tickets.empty() && _seats.ship()) return;  // which he may want back first
  if (!launch.tickets.empty()) _seats.forget();
  follow(launch);
}

void OnlineFlow::follow(const PartyLaunch& launch) {
  set_out(prefs.remembered().name, launch.mode);
  join(&launch);
}

// Where it is bound for, or else to the title, where it gathers.
void OnlineFlow::go_to_party() {
  if (const auto launch = _party.launch()) return follow(*launch);
  go_ashore(_account->state().is_signed_in ? "" : "Can't reach the server");
}

void OnlineFlow::go_ashore(std::string_view why) {
  if (!why.empty()) tell(why);
  _seats.forget();
  quit();
  _status.sails_again = true;
}

// --- the link ------------------------------------------------------------------------------------------------------

void OnlineFlow::on_link_changed(LinkState link) {
  if (link != LinkState::LOST || !is_on()) return;
  if (_status.state != OnlineState::JOINING) return lose_link();
  _approach ? _approach->failed() : join();
}

void OnlineFlow::watch_link(double dt) {
  const bool is_bad = _match && !_status.match.is_offline && _session.state() != LinkState::LIVE;
  _bad_link_s = is_bad ? _bad_link_s + dt : 0.0;
  if (_bad_link_s >= BAD_LINK_S) lose_link();
}

LostPlace OnlineFlow::place() const {
  const bool is_match = _room.kind == RoomKind::MATCH;
  const bool is_afloat = is_match && _status.state <= OnlineState::PLAYING;
  return {_boot, _setup.may_come_back ? _session.token() : "", _room.room_id, is_match, is_afloat};
}

void OnlineFlow::lose_link() {
  if (has_results()) return keep_results();
  const LostPlace where = place();
  set_error(lost(where, LossCause::CHECKING));
  if (_status.state != OnlineState::ERROR) return;  // whoever heard it has gone on
  _lost.emplace(_network, _clock, _setup.build, _server.host, _server.ports.front(), where);
}

// The server is there, but knows nothing of him any more.
void OnlineFlow::lose_seat(const AuthReply& reply) {
  if (has_results()) return keep_results();
  const bool restarted = reply.boot() != _boot;
  _seats.forget();
  if (is_in_match()) return set_error(lost(place(), reply));
  join();
  if (restarted) tell("The server restarted");
}

void OnlineFlow::keep_results() {
  _status.match.is_offline = true;
  _session.end();
}

void OnlineFlow::on_kicked(const Kicked& news) {
  if (!is_on()) return;
  if (news.reason == "results_over") {
    if (has_results()) keep_results();
  } else if (news.reason == "gather") {
    go_ashore(std::exchange(_gather_note, ""));
  } else if (news.reason == "party_gone") {
    go_ashore(news.text);
  } else if (news.reason == "rejoin" && _status.state == OnlineState::JOINING) {
    if (lose_ship(news.text)) _queue_ms = _clock.millis();
  } else if (news.reason == "rejoin") {
    _seats.forget();
    set_error(lost(place(), LossCause::MATCH_OVER));
  } else {
    set_error(sent_away(news));
  }
}

// Others come and go. With its own, the link is gone before it falls silent.
void OnlineFlow::watch_address() {
  if (!is_on() || !_own_ip || _clock.millis() - _address_ms < ADDRESS_EVERY_MS) return;
  _address_ms = _clock.millis();
  const std::vector<engine::Ip> all = _network.own_ips();
  if (all.empty() || std::ranges::count(all, *_own_ip) > 0) return;
  _own_ip.reset();
  _session.reconnect();
}

void OnlineFlow::away(std::string_view why) {
  if (_away.empty()) _away_since = _clock.unix_seconds();
  if (_away != "background") _away = why;
  if (!is_on()) return;
  _session.send({.kind = Request::Kind::AWAY, .reason = _away});
  _link.flush();  // there may be no other frame
  _seats.renew();
}

void OnlineFlow::back() {
  if (std::exchange(_away, "").empty()) return;
  if (_clock.unix_seconds() - _away_since >= NET.resume_reconnect_s) _session.reconnect();
}

// --- going ---------------------------------------------------------------------------------------------------------

void OnlineFlow::quit() {
  leave_server();
  stop_travelling();
  end_match();
  _pass = {};
  if (_account && _status.state != OnlineState::TITLE) {
    report_seat();  // first, since a ship given up just now is one that he won't be called back to
    _account->set_busy(false);
  }
  _status = {.mode = _status.mode, .notice = _status.notice};
  set_state(OnlineState::TITLE);
}

void OnlineFlow::leave_server() {
  const bool has_ship = _status.state == OnlineState::HARBOUR || is_in_match();
  if (!has_ship || _status.match.is_offline) return _session.end();
  if (_room.kind == RoomKind::MATCH) _seats.forget();
  _session.send({.kind = Request::Kind::LEAVE, .mode = "quit"});
  _link.flush();
  _leave_ms = _clock.millis() + LAST_WORD_MS;
}

void OnlineFlow::back_to_harbour() {
  if (!_status.can.back_to_harbour) return;
  if (uses_account() && _party.is_in(_account->state())) return go_ashore("");
  if (_status.match.is_offline) return join();
  _seats.forget();
  _session.send({.kind = Request::Kind::BACK_TO_LOBBY, .mode = std::string(word(_status.mode))});
  end_match();
  _status.joining = {OnlineGoal::BACK, "Joining…", ""};
  _queue_ms = _clock.millis() + ROOM_MS;
  set_state(OnlineState::JOINING);
}

void OnlineFlow::watch(int ship) {
  if (!_status.can.watch) return;
  Sim& sim = _match->match.sim;
  Ship* const wanted = sim.ship_by_id(ship_to_watch(sim, sim.player()->id(), sim.view.focus_ship()->id(), ship));
  if (wanted) sim.view.set_spectate(*wanted);
  if (_status.state == OnlineState::DEAD) return set_state(OnlineState::SPECTATE);
  _state_ms = _clock.millis();  // somebody is there
}

void OnlineFlow::start_now() {
  if (!_status.can.start_now) return;
  _session.send({.kind = Request::Kind::START_NOW});
  _harbour.start_now_ok = false;  // until the server says so again
}

// --- rooms ---------------------------------------------------------------------------------------------------------

void OnlineFlow::on_room_joined(const RoomJoined& room) {
  if (!is_on()) return;
  const bool is_joining = _status.state == OnlineState::JOINING;
  if (is_joining && _status.joining.goal == OnlineGoal::BACK && room.kind == RoomKind::MATCH) {
    // The server hasn't heard that he wants out.
    return _session.send({.kind = Request::Kind::QUEUE, .mode = std::string(word(_status.mode))});
  }
  if (is_joining && _status.joining.goal == OnlineGoal::ASHORE) {
    enter(room);  // only from there it can be left
    return quit();
  }
  const bool is_back = is_joining && _status.joining.goal == OnlineGoal::SHIP && room.kind == RoomKind::MATCH;
  if (is_back) tell("Back on board");
  if (!room.notice.empty()) {
    tell(room.notice);
  } else if (room.mode != _status.mode) {
    tell(fmt::format("{} opens soon: sailing {}", short_name(_status.mode), short_name(room.mode)));
  }
  enter(room);
}

void OnlineFlow::enter(const RoomJoined& room) {
  if (!is_on()) return;
  stop_travelling();
  _status.mode = room.mode;
  _seats.keep({.host = _server.host,
               .port = _server.ports.front(),
               .room = room.room_id,
               .kind = room.kind,
               .mode = room.mode,
               .token = _session.token()});
  const bool is_same = _match && room.room_id == _room.room_id && room.your_id == _room.your_id;
  _room = room;
  if (is_same) return;  // only his link was new
  _gather_note.clear();
  _match_uid.clear();
  end_match();
  _status.match = {.ships = room.cap, .my_ship = room.your_id};
  if (room.kind == RoomKind::MATCH) {
    _last_match = room.room_id;
    _frames_to_build = FRAMES_BEFORE_BUILDING;
    return set_state(OnlineState::LOADING);
  }
  _harbour = {.humans = 1};  // himself
  build();
  set_state(OnlineState::HARBOUR);
}

void OnlineFlow::build() { _match = std::make_unique<OnlineMatch>(*_session.room(), _models, _session); }

void OnlineFlow::end_match() {
  if (!_match) return;
  match_ends.emit();
  _match.reset();
}

void OnlineFlow::on_lobby_state(const LobbyState& news) {
  if (news.room_id != _room.room_id) return;
  if (news.waiting_for_sea && !_harbour.waiting_for_sea) tell_busy(news.sea_alive);
  const auto last = std::ranges::find(news.crew_rooms, _last_match, &CrewRoom::room_id);
  if (last != news.crew_rooms.end() && last->sailing > 0) {
    tell("Your match is still at sea", "They join the next harbour");
    _last_match = -1;  // once is enough
  }
  _harbour = news;
}

void OnlineFlow::tell_busy(int ships) {
  const std::string_view other = short_name(_room.mode == Mode::BR ? Mode::QUICK : Mode::BR);
  tell(fmt::format("{} sea is busy", short_name(_room.mode)),
       ships > 0 ? fmt::format("{} ship{} still afloat: wait, or sail {}", ships, ships == 1 ? "" : "s", other)
                 : fmt::format("Wait here, or sail {}", other));
}

void OnlineFlow::on_results(const Results& news) {
  if (!is_in_match() || news.room_id != _room.room_id) return;
  _seats.forget();
  _status.match.card = news.personal;
  _match_uid = news.match_uid;
  for (auto* other : {&_status.match.card->killer, &_status.match.card->winner}) {
    if (*other) (*other)->name = sanitize_name((*other)->name, "Captain");
  }
  _status.match.table = news.table;
  for (ResultsRow& row : _status.match.table) row.name = sanitize_name(row.name, "Captain");
}

bool OnlineFlow::is_on() const { return _status.state != OnlineState::TITLE && _status.state != OnlineState::ERROR; }

bool OnlineFlow::is_in_match() const {
  return _status.state >= OnlineState::LOADING && _status.state <= OnlineState::RESULTS;
}

bool OnlineFlow::has_results() const {
  return _status.state == OnlineState::WON || _status.state == OnlineState::RESULTS;
}

// --- the match -----------------------------------------------------------------------------------------------------

void OnlineFlow::run_match(double dt) {
  if (_status.state == OnlineState::LOADING && !_match) {
    if (--_frames_to_build < 0) build();
    return;  // its pictures are built before it goes on
  }
  if (!_match) return;
  _match->run(dt);
  if (!is_in_match()) return;
  read_match();
  if (!_status.match.table.empty() && !has_results()) return see_end();
  const double in_state_s = static_cast<double>(_clock.millis() - _state_ms) / 1000.0;
  switch (_status.state) {
    case OnlineState::LOADING:
      if (_session.room() && _session.room()->start_step >= 0) set_state(OnlineState::COUNTDOWN);
      return;
    case OnlineState::COUNTDOWN:
      if (_status.match.starts_in_s <= 0.0) set_state(OnlineState::PLAYING);
      return;
    case OnlineState::PLAYING:
      if (!_match->match.sim.player()->afloat()) set_state(OnlineState::DEAD);
      return;
    case OnlineState::DEAD:
      if (in_state_s >= DEAD_S) set_state(OnlineState::SPECTATE);
      return;
    case OnlineState::WON:
      if (in_state_s >= WON_S) set_state(OnlineState::RESULTS);
      return;
    case OnlineState::RESULTS:
      if (in_state_s >= IDLE_S) quit();
      return;
    default:
      return;
  }
}

void OnlineFlow::see_end() {
  const bool has_won = _status.match.card->victory;
  // The event that tells it comes later, or went down with a link.
  if (has_won) _match->match.sim.referee.net_won(*_match->match.sim.player());
  set_state(has_won ? OnlineState::WON : OnlineState::RESULTS);
}

void OnlineFlow::read_match() {
  auto& shown = _status.match;
  if (_session.room()) shown.starts_in_s = countdown(_session.room()->start_step, _match->timeline());
  const Sim& sim = _match->match.sim;
  const Ship& own = *sim.player();
  if (own.afloat()) return;
  shown.killer = sim.referee.stats(own).killer_id;
  const int watched = sim.view.focus_ship()->id();
  if (watched == own.id() || std::exchange(shown.watched, watched) == watched) return;
  _session.send({.kind = Request::Kind::SPECTATE, .ship = watched});  // and is told all that lies around it
}

}  // namespace kav
