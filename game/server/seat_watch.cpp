#include "game/server/seat_watch.h"

#include "game/net/net_config.h"
#include "game/net/room_messages.h"

namespace kav {

SeatState next_state(const Seat& seat, std::int64_t now_ms, bool afloat, bool is_harbour) {
  if (!afloat) return SeatState::GONE;
  if (seat.state == SeatState::CARETAKER) return SeatState::CARETAKER;  // until the captain steers
  const std::int64_t quiet_ms = now_ms - seat.heard_ms;
  const bool is_quiet = quiet_ms >= NET.liveness_ms;
  if (is_harbour) return is_quiet || !seat.away.empty() ? SeatState::HOLD : SeatState::LIVE;

  if (seat.away == "background" || seat.away == "call" || seat.away == "menu") return SeatState::CARETAKER;
  if (!is_quiet && seat.away != "focus") return SeatState::LIVE;
  const bool under_fire = seat.hit_ms && now_ms - *seat.hit_ms <= NET.damage_recent_s * 1000.0;
  return under_fire || quiet_ms >= NET.hold_until_ms ? SeatState::CARETAKER : SeatState::HOLD;
}

SeatWatch::SeatWatch(Room& room, ServerTransport& transport, const engine::Clock& clock)
    : _room(room), _transport(transport), _clock(clock) {
  room.match->events.ship_hit.connect(*this, [this](const Hit& hit) {
    if (Seat* const seat = _room.seat_of(hit.target.id())) seat->hit_ms = _clock.millis();
  });
}

// Before a match and after it nothing can happen to a ship that nobody steers.
bool SeatWatch::judges() const {
  return _room.is_harbour || _room.state == Room::State::COUNTDOWN || _room.state == Room::State::PLAYING;
}

void SeatWatch::step() {
  if (!judges()) return;
  const std::int64_t now_ms = _clock.millis();
  for (Seat& seat : _room.captains()) {
    if (seat.state == SeatState::CARETAKER && _room.runs()) seat.caretaker_s += STEP;
    if (!seat.judged) continue;
    const bool afloat = _room.match->sim.ships()[seat.ship].afloat();
    hand_over(seat, next_state(seat, now_ms, afloat, _room.is_harbour));
  }
}

void SeatWatch::is_back(Seat& seat) {
  seat.heard_ms = _clock.millis();
  seat.judged = true;
  seat.away.clear();
  if (seat.state != SeatState::GONE) hand_over(seat, SeatState::LIVE);
}

void SeatWatch::hand_over(Seat& seat, SeatState to) {
  const SeatState from = std::exchange(seat.state, to);
  if (from == to) return;
  Ship& ship = _room.match->sim.ships()[seat.ship];
  if (to == SeatState::LIVE) {
    if (seat.mark) report(seat);
    if (from == SeatState::CARETAKER) _room.match->sim.seats.set_controller(ship, Controller::PLAYER);
  } else if (to == SeatState::GONE) {
    seat.mark.reset();
  } else {
    if (from == SeatState::LIVE && !seat.mark && !_room.is_harbour) seat.mark = mark(seat);
    if (to == SeatState::CARETAKER) _room.match->sim.seats.set_controller(ship, Controller::BOT, true);
  }
}

// --- what a captain hears when he is back --------------------------------------------------------------------------

AwayMark SeatWatch::mark(const Seat& seat) const {
  const Sim& sim = _room.match->sim;
  const ShipState& s = sim.ships()[seat.ship].state;
  return {.ms = _clock.millis(),
          .hull = s.hull_hp,
          .shield = s.shield,
          .caretaker_s = seat.caretaker_s,
          .level = s.level,
          .eliminations = s.eliminations,
          .items = s.items_collected,
          .alive = sim.alive_count()};
}

void SeatWatch::report(Seat& seat) {
  const AwayMark then = *std::exchange(seat.mark, std::nullopt), now = mark(seat);
  const bool rejoined = std::exchange(seat.rejoined, false);
  const double away_s = static_cast<double>(now.ms - then.ms) / 1000.0;
  if (away_s < NET.away_report_min_s) return;
  const auto standing = [](const AwayMark& mark) {
    const auto whole = [](double points) { return static_cast<int>(engine::round_half_away(points)); };
    return AwayReport::Standing{whole(mark.hull), whole(mark.shield), mark.level, mark.alive};
  };
  const auto tenths = [](double seconds) { return engine::round_half_away(seconds * 10.0) / 10.0; };
  const AwayReport report{
      .away_s = tenths(away_s),
      .caretaker_s = tenths(now.caretaker_s - then.caretaker_s),
      .before = standing(then),
      .now = standing(now),
      .hull_max = static_cast<int>(engine::round_half_away(_room.match->sim.ships()[seat.ship].state.hull_max)),
      .kills = now.eliminations - then.eliminations,
      .items = now.items - then.items,
      .rejoined = rejoined};
  _transport.send(seat.peer(), News::AWAY_REPORT, engine::to_value(report));
}

}  // namespace kav
