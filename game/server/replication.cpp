#include "game/server/replication.h"

#include "engine/log.h"
#include "game/server/room_feed.h"

namespace kav {
namespace {

constexpr int BAD_KICK_AT = 20;  // packets that no client of ours sends
constexpr int TIDY_EVERY_MS = 1000;
constexpr std::size_t LONGEST_REASON = 16;
constexpr int SILENT_MS = 4;  // times the liveness

void log_traffic(int peer, const Session& session) {
  const double seconds = std::max(1.0, static_cast<double>(session.gone_ms - session.since_ms) / 1000.0);
  const wire::SeatInput::Counts& input = session.input.counts();
  engine::log_detail(
      "[net] peer {} was here for {:.0f} s: {} snapshots, {:.0f} bytes/s to him; {} packets from him, {} of {} frames "
      "missing",
      peer, seconds, session.snapshots, static_cast<double>(session.bytes) / seconds, input.packets,
      input.frames_missing, input.frames + input.frames_missing);
}

}  // namespace

Replication::Replication(ServerTransport& transport, const engine::Clock& clock, ReplicationSetup setup)
    : _transport(transport), _clock(clock), _setup(std::move(setup)) {}
Replication::~Replication() = default;

// --- rooms -------------------------------------------------------------------------------------------------------

void Replication::attach(Room& room) {
  _feeds[room.id] = std::make_unique<RoomFeed>(room, RoomFeed::Outside{_transport, _clock, _counts, _setup});
}

void Replication::detach(Room& room) {
  for (const auto& [token, session] : _sessions) {
    if (session->room != room.id) continue;
    take_seat_from(*session);
    session->room = session->ship = -1;
  }
  _feeds.erase(room.id);
  engine::log_detail("[net] room {} is over; so far {}", room.id, engine::to_json(engine::to_value(_counts)));
}

void Replication::before_step(Room& room) { _feeds.at(room.id)->before_step(); }

void Replication::after_step(Room& room) {
  _feeds.at(room.id)->after_step();
  if (_clock.millis() - _tidied_ms >= TIDY_EVERY_MS) forget_old_sessions();
}

// --- connections -------------------------------------------------------------------------------------------------

int Replication::joined(int peer, const Arrival& captain) {
  std::unique_ptr<Session>& session = _sessions[captain.token];
  if (!session) session = std::make_unique<Session>(captain.token, captain.ev_ack);
  const int old = std::exchange(session->peer, peer);
  _peers.erase(old);
  _peers[peer] = session.get();
  // The same program goes on counting its packets where it was.
  if (old == 0 || session->cid != captain.cid) session->input = new_input();
  session->cid = captain.cid;
  session->known_event = captain.ev_ack;
  session->since_ms = _clock.millis();
  session->bad_packets = 0;
  session->snapshots = session->bytes = 0;
  ++_counts.connections;
  _counts.replaced += old != 0;
  return old;
}

void Replication::left(int peer) {
  Session* const session = find(peer);
  if (!session) return;
  take_seat_from(*session);
  session->peer = 0;
  session->gone_ms = _clock.millis();
  log_traffic(peer, *session);
  _peers.erase(peer);
}

void Replication::input(int peer, std::span<const std::uint8_t> bytes) {
  Session* const session = find(peer);
  if (!session) return;
  ++_counts.packets;
  _counts.packet_bytes += std::ssize(bytes);
  const auto packet = wire::read_input(bytes);
  if (!packet) return bad_packet(peer);

  const std::int64_t now_ms = _clock.millis();
  // After a silence the link may be another one, and the transport wants to know how fast it is.
  if (now_ms - std::exchange(session->input_ms, now_ms) >= NET.liveness_ms) _transport.ping(peer);
  const auto news = session->input.accept(*packet, now_ms);
  if (!news || !session->view) return;  // without a ship there is nothing to order
  session->orders.insert(session->orders.end(), news->actions.begin(), news->actions.end());
  Seat* const seat = seat_of(*session);
  if (seat && news->frames > 0) _feeds.at(session->room)->seats().is_back(*seat);
}

void Replication::bad_packet(int peer) {
  Session* const session = find(peer);
  if (!session) return;
  ++_counts.bad_packets;
  if (++session->bad_packets != BAD_KICK_AT) return;
  ++_counts.kicked;
  _transport.kick(peer, "bad");
}

Session* Replication::find(int peer) const {
  const auto session = _peers.find(peer);
  return session == _peers.end() ? nullptr : session->second;
}

// --- seats -------------------------------------------------------------------------------------------------------

void Replication::bind(int peer, Room& room, Seat& seat) {
  Session* const session = find(peer);
  if (!session) return;
  const std::int64_t now_ms = _clock.millis();
  const bool knows_room = session->room == room.id;
  const int watched = session->view && session->ship == seat.ship ? session->view->watched() : -1;
  take_seat_from(*session);
  if (!knows_room) session->told.clear();
  session->room = room.id;
  session->ship = seat.ship;
  session->orders.clear();

  seat.peer = peer;
  seat.token = session->token;
  seat.heard_ms = now_ms;
  seat.rejoined = seat.mark.has_value();
  Seats& seats = room.match->sim.seats;
  Ship& ship = room.match->sim.ships()[seat.ship];
  seats.set_human(ship, true);
  if (!seats.has_caretaker(ship)) seats.set_controller(ship, Controller::PLAYER);

  const std::uint32_t known = std::max(session->known_event, session->input.event_ack());
  session->told.repeat(known, now_ms, [&](auto batch) { _transport.send_events(peer, batch); });
  session->view = std::make_unique<Viewer>(room, seat.ship, peer, session->next_snapshot);
  session->view->watch(knows_room ? watched : -1);
  _feeds.at(room.id)->add(*session);
}

void Replication::unbind(int peer) {
  if (Session* const session = find(peer)) take_seat_from(*session);
}

// It stays his, but nobody sails there until he comes back.
void Replication::take_seat_from(Session& session) {
  if (!session.view) return;
  _feeds.at(session.room)->remove(session);
  session.close_view(_clock.millis());
  Seat* const seat = seat_of(session);
  if (!seat) return;
  seat->peer = 0;
  seat->judged = true;
}

// None: it is no longer his.
Seat* Replication::seat_of(const Session& session) const {
  const auto feed = _feeds.find(session.room);
  Seat* const seat = feed == _feeds.end() ? nullptr : feed->second->room().seat_of(session.ship);
  return seat && seat->token == session.token ? seat : nullptr;
}

void Replication::hand_over(Room& room, Seat& seat, SeatState to) { _feeds.at(room.id)->seats().hand_over(seat, to); }

void Replication::watch(int peer, int ship) {
  Session* const session = find(peer);
  if (session && session->view) session->view->watch(ship);
}

void Replication::heard(int peer) {
  const Session* const session = find(peer);
  if (Seat* const seat = session ? seat_of(*session) : nullptr) seat->heard_ms = _clock.millis();
}

void Replication::away(int peer, std::string_view reason) {
  const Session* const session = find(peer);
  Seat* const seat = session ? seat_of(*session) : nullptr;
  if (!seat) return;
  seat->away = reason.substr(0, LONGEST_REASON);
  seat->away_ms = _clock.millis();
  seat->judged = true;
}

bool Replication::is_silent(const Seat& seat) const {
  const std::int64_t now_ms = _clock.millis();
  // Who has only put his game away for a moment comes back to the same connection.
  if (!seat.away.empty() && now_ms - seat.away_ms < NET.resume_reconnect_s * 1000.0) return false;
  return now_ms - seat.heard_ms > SILENT_MS * NET.liveness_ms;
}

// Without a connection a session is only good for the events that are still to be repeated.
void Replication::forget_old_sessions() {
  const std::int64_t now_ms = _tidied_ms = _clock.millis();
  std::erase_if(_sessions, [&](const auto& entry) {
    const Session& session = *entry.second;
    return session.peer == 0 && now_ms - session.gone_ms > NET.event_replay_s * 1000.0;
  });
}

}  // namespace kav
