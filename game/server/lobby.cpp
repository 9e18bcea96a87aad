#include "game/server/lobby.h"

#include <algorithm>

#include "engine/log.h"
#include "engine/secrets.h"
#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr std::uint64_t HARBOUR_SEEDS = 100000;  // from here on, away from those of matches
constexpr std::int64_t IDLE_MS = 300000;         // a captain may be nowhere
constexpr int STATE_EVERY = 30;                  // steps in which a harbour hears how far it is

RoomJoined welcome(Room& room, const Seat& seat, std::string_view notice) {
  RoomJoined news{.room_id = room.id,
                  .kind = room.is_harbour ? RoomKind::HARBOR : RoomKind::MATCH,
                  .mode = room.mode,
                  .seed = room.match->setup.seed,
                  .cap = room.cap(),
                  .your_id = seat.ship,
                  .start_step = room.start_step,
                  .notice = std::string(notice)};
  for (const Seat& captain : room.captains()) news.roster.push_back({captain.ship, captain.name});
  return news;
}

}  // namespace

Lobby::Lobby(LobbySetup setup, const Models& models, ServerTransport& transport, Replication& replication,
             const engine::Clock& clock)
    : _setup(std::move(setup)),
      _models(models),
      _transport(transport),
      _replication(replication),
      _clock(clock),
      _boot(engine::new_token().substr(0, 12)) {
  for (const Mode mode : _setup.modes) open_harbour(mode);
}

Lobby::~Lobby() {
  for (Room* room : rooms()) _replication.detach(*room);
}

// --- who sits where -------------------------------------------------------------------------------------------------

Lobby::Place Lobby::find_place(const std::string& token) const {
  for (const auto& match : _matches) {
    for (Seat& seat : match->captains()) {
      const bool is_his = seat.token == token && (seat.peer != 0 || match->can_return(seat));
      if (is_his) return {.match = match.get(), .seat = &seat};
    }
  }
  for (const auto& harbour : _harbours) {
    for (Seat& seat : harbour->captains()) {
      if (seat.token == token) return {.harbour = harbour.get(), .seat = &seat};
    }
  }
  return {};
}

Rejoin Lobby::recognise(const std::string& token) const {
  const Place place = find_place(token);
  if (!place.seat) return {};
  return {place.seat->peer != 0 ? Rejoin::How::PEER : Rejoin::How::SEAT, place.room().id, place.seat->ship};
}

void Lobby::joined(int peer, const Arrival& captain, int replaced) {
  engine::log_detail("[lobby] {} has come as peer {}{}", captain.name, peer,
                     replaced != 0 ? fmt::format(" in place of peer {}", replaced) : "");
  _guests.erase(replaced);
  _guests[peer] = {
      .name = captain.name, .mode = mode_of(captain.want, _setup.modes.front()), .nowhere_ms = _clock.millis()};
  if (captain.rejoin.how == Rejoin::How::NONE) return;
  const Place place = find_place(captain.token);
  if (!place.seat) {  // lost while he was on his way
    return _transport.send(peer, Control::KICKED, engine::to_value(Kicked{"rejoin", "Your match has ended"}));
  }
  sit(peer, place, Control::ROOM_JOINED);
  if (place.harbour) tell_state(*place.harbour);
}

void Lobby::left(int peer) {
  const auto guest = _guests.find(peer);
  if (guest == _guests.end()) return;
  engine::log_detail("[lobby] {}, peer {}, has gone", guest->second.name, peer);
  Harbour* const harbour = guest->second.place.harbour;
  get_up(peer);
  _guests.erase(guest);
  if (harbour) tell_state(*harbour);
}

void Lobby::sit(int peer, const Place& place, Control how, std::string_view notice) {
  Guest& guest = _guests.at(peer);
  guest.place = place;
  _transport.send(peer, how, engine::to_value(welcome(place.room(), *place.seat, notice)));
  _replication.bind(peer, place.room(), *place.seat);
}

void Lobby::get_up(int peer) {
  Guest& guest = _guests.at(peer);
  if (!guest.place.seat) return;
  _replication.unbind(peer);
  guest.place = {};
  guest.watched = -1;
  guest.nowhere_ms = _clock.millis();
}

void Lobby::leave(int peer) {
  const Place place = _guests.at(peer).place;
  get_up(peer);
  if (place.match) place.match->give_up(*place.seat);
  if (place.harbour) {
    place.harbour->release(*place.seat);
    tell_state(*place.harbour);
  }
}

void Lobby::send_off() {
  const std::int64_t now = _clock.millis();
  std::vector<int> peers;
  for (const auto& [peer, guest] : _guests) {
    const bool is_idle = !guest.place.seat && now - guest.nowhere_ms >= IDLE_MS;
    const bool has_to_go = _end_ms && (!guest.place.match || now >= *_end_ms);
    if (is_idle || has_to_go) peers.push_back(peer);
  }
  for (const int peer : peers) {
    if (_end_ms) {
      _transport.kick(peer, "closing", "The server is closing. Join again in a while.");
    } else {
      _transport.kick(peer, "idle");
    }
    left(peer);
  }
}

// --- what captains ask for ------------------------------------------------------------------------------------------

Mode Lobby::mode_of(std::string_view text, Mode otherwise) const {
  const std::optional<Mode> mode = kind_of<Mode>(MODE_WORDS, text);
  return mode && std::ranges::count(_setup.modes, *mode) ? *mode : otherwise;
}

void Lobby::request(int peer, const Request& request) {
  const auto found = _guests.find(peer);
  if (found == _guests.end()) return;
  Guest& guest = found->second;
  const Place place = guest.place;
  switch (request.kind) {
    case Request::Kind::LEAVE:
      leave(peer);
      if (!place.match || request.mode == "quit") return;
      [[fallthrough]];
    case Request::Kind::QUEUE:
    case Request::Kind::BACK_TO_LOBBY:
      guest.mode = mode_of(request.mode, guest.mode);
      if (guest.place.harbour && guest.place.harbour->mode == guest.mode) {  // he has his berth
        return _transport.send(peer, Control::ROOM_JOINED, engine::to_value(welcome(place.room(), *place.seat, "")));
      }
      leave(peer);
      return enter_harbour(peer);
    case Request::Kind::START_NOW:
      if (!place.harbour || !may_start_now(*place.harbour) || place.seat != place.harbour->first_here()) return;
      place.harbour->sail_within(NET.start_now_s);
      return tell_state(*place.harbour);
    case Request::Kind::READY:
      if (place.match && place.match->id == request.room_id) place.match->ready(*place.seat, request.world_digest);
      return;
    case Request::Kind::SPECTATE:
      if (!place.match) return;
      guest.watched = place.match->ship_to_watch(*place.seat, guest.watched, request.ship);
      return _replication.watch(peer, guest.watched);
    case Request::Kind::AWAY:
      return _replication.away(peer, request.reason);
  }
}

// --- harbours -------------------------------------------------------------------------------------------------------

Harbour& Lobby::open_harbour(Mode mode) {
  for (const auto& harbour : _harbours) {
    if (harbour->mode == mode && harbour->state == Room::State::HARBOUR) return *harbour;
  }
  const std::uint64_t seed = _setup.seed + HARBOUR_SEEDS + static_cast<std::uint64_t>(++_harbours_so_far);
  Harbour& harbour = *_harbours.emplace_back(std::make_unique<Harbour>(++_last_room, mode, seed, _models, _transport));
  _replication.attach(harbour);
  return harbour;
}

void Lobby::enter_harbour(int peer, std::string_view notice) {
  const Guest& guest = _guests.at(peer);
  Harbour& harbour = open_harbour(guest.mode);
  for (Seat* seat : harbour.in_order()) {
    // Who is gone makes room when there is none left, or for himself, come back without his token.
    if (seat->peer == 0 && (harbour.is_full() || seat->name == guest.name)) harbour.release(*seat);
  }
  Seat* const seat = harbour.seat_captain(guest.name);
  if (!seat) return _transport.send(peer, Control::KICKED, engine::to_value(Kicked{"full", "Server full"}));
  sit(peer, {.harbour = &harbour, .seat = seat}, Control::ROOM_JOINED, notice);
  harbour.count_down(captains_heard(harbour));
  tell_state(harbour);
  if (harbour.is_to_lock()) lock(harbour);  // whoever comes next finds room in another
}

int Lobby::captains_heard(Harbour& harbour) const {
  const auto is_heard = [&](const Seat& seat) { return seat.peer != 0 && !_replication.is_silent(seat); };
  return static_cast<int>(std::ranges::count_if(harbour.captains(), is_heard));
}

bool Lobby::may_start_now(const Harbour& harbour) const {
  return _setup.lan && harbour.is_counting() && harbour.state == Room::State::HARBOUR;
}

void Lobby::tell_state(Harbour& harbour) {
  LobbyState news;
  for (const auto& match : _matches) {
    if (match->mode != harbour.mode) continue;
    const CrewRoom crew = match->crew();
    if (crew.sailing + crew.watching + crew.arriving > 0) news.crew_rooms.push_back(crew);
    const int alive = match->match->sim.alive_count();
    const bool is_next = match->state != Room::State::ENDED && (news.sea_alive < 0 || alive < news.sea_alive);
    if (harbour.waits_for_sea && is_next) news.sea_alive = alive;
  }
  harbour.tell(news, may_start_now(harbour));
}

// --- from harbour to match ------------------------------------------------------------------------------------------

void Lobby::run_timers(Harbour& harbour) {
  if (harbour.is_to_lock()) lock(harbour);
  if (harbour.is_to_sail()) return launch(harbour);
  if (harbour.is_counting() && harbour.step % STATE_EVERY == 0) tell_state(harbour);
}

bool Lobby::has_free_sea() const {
  const auto is_locked = [](const auto& harbour) { return harbour->state == Room::State::LOCKED; };
  return static_cast<int>(_matches.size()) + std::ranges::count_if(_harbours, is_locked) < _setup.max_matches;
}

// From now on it is settled who sails, if anybody is there to do so and a match can be had.
void Lobby::lock(Harbour& harbour) {
  if (!harbour.first_here()) {
    for (Seat* seat : harbour.in_order()) harbour.release(*seat);
    return;
  }
  const int heard = captains_heard(harbour);
  const bool waited = std::exchange(harbour.waits_for_sea, heard > 0 && !has_free_sea());
  if (heard == 0 || harbour.waits_for_sea) {
    harbour.hold();
    if (harbour.waits_for_sea && !waited) tell_state(harbour);
    return;
  }
  harbour.lock();
  for (Seat* seat : harbour.in_order()) {  // who isn't here to sail stays behind
    const int peer = seat->peer;
    if (peer == 0) {
      harbour.release(*seat);
    } else if (_replication.is_silent(*seat)) {
      leave(peer);
      enter_harbour(peer, "You missed the launch");
    }
  }
  tell_state(harbour);
}

void Lobby::launch(Harbour& harbour) {
  const std::vector<Seat*> captains = harbour.in_order();
  if (captains.empty()) return remove(harbour);
  const std::uint64_t seed = _setup.seed + static_cast<std::uint64_t>(++_matches_so_far);
  MatchRoom& match = *_matches.emplace_back(
      std::make_unique<MatchRoom>(++_last_room, harbour.mode, seed, _models, _transport, _replication));
  _replication.attach(match);
  for (const Seat* seat : captains) match.add_captain(*seat);  // all, since each is told of all
  for (Seat& seat : match.captains()) {
    const int peer = captains[seat.ship]->peer;
    if (peer == 0) continue;
    get_up(peer);
    sit(peer, {.match = &match, .seat = &seat}, Control::LAUNCH);
  }
  engine::log("[lobby] room {}: a {} match with seed {} and captains: {}", match.id, word(match.mode), seed,
              captains.size());
  remove(harbour);
}

// --- rooms ----------------------------------------------------------------------------------------------------------

std::vector<Room*> Lobby::rooms() const {
  std::vector<Room*> result;
  for (const auto& harbour : _harbours) result.push_back(harbour.get());
  for (const auto& match : _matches) result.push_back(match.get());
  return result;
}

std::vector<RoomInfo> Lobby::infos() const {
  std::vector<RoomInfo> result;
  for (Room* room : rooms()) {
    result.push_back({.mode = std::string(word(room->mode)),
                      .kind = std::string(ROOM_KIND_WORDS[room->is_harbour ? 0 : 1]),
                      .state = std::string(Room::STATE_WORDS[index_of(room->state)]),
                      .room = room->id,
                      .humans = static_cast<int>(std::ranges::distance(room->captains())),
                      .cap = room->cap(),
                      .alive = room->match->sim.alive_count(),
                      .boot = _boot});
  }
  for (std::size_t i = 0; i < _harbours.size(); ++i) result[i].remaining_s = _harbours[i]->seconds_left();
  return result;
}

void Lobby::step() {
  for (Room* room : rooms()) {
    if (!step(*room)) cancel(*room);
  }
  // Backwards, since a list may grow at its end and lose the one that is looked at.
  for (std::size_t i = _harbours.size(); i-- > 0;) run_timers(*_harbours[i]);
  for (std::size_t i = _matches.size(); i-- > 0;) {
    _matches[i]->run_timers();
    if (_matches[i]->is_over()) remove(*_matches[i]);
  }
  for (const Mode mode : _setup.modes) open_harbour(mode);
  send_off();
}

// False when it can't go on. That takes no other room with it.
bool Lobby::step(Room& room) {
  try {
    _replication.before_step(room);
    ++room.step;
    if (room.runs()) room.match->step();
    _replication.after_step(room);
    return true;
  } catch (const std::exception& error) {
    engine::log_error("[lobby] room {} is cancelled in step {}: {}", room.id, room.step, error.what());
    return false;
  }
}

void Lobby::cancel(Room& room) {
  std::vector<int> peers;
  for (const Seat& seat : room.captains()) {
    if (seat.peer != 0) peers.push_back(seat.peer);
  }
  remove(room);
  for (const int peer : peers) enter_harbour(peer, "Match cancelled");
}

void Lobby::remove(Room& room) {
  for (const Seat& seat : room.captains()) {
    if (seat.peer != 0) get_up(seat.peer);
  }
  _replication.detach(room);
  const auto is_it = [&](const auto& other) { return other.get() == &room; };
  std::erase_if(_harbours, is_it);
  std::erase_if(_matches, is_it);
}

// --- the server's end -----------------------------------------------------------------------------------------------

void Lobby::close(double seconds) {
  _end_ms = _clock.millis() + static_cast<std::int64_t>(seconds * 1000.0);
  const engine::Value notice = engine::to_value(Notice{fmt::format("The server closes in {:.0f} s", seconds)});
  for (const auto& [peer, guest] : _guests) _transport.send(peer, Control::NOTICE, notice);
}

}  // namespace kav
