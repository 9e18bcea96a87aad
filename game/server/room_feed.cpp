#include "game/server/room_feed.h"

namespace kav {
namespace {

constexpr double LET_GO_S = 0.5;  // in which a rudder that nobody holds goes from one side to the middle
const HarpoonTolerance TOLERANCE{.degrees = NET.harpoon_tol_deg, .metres = NET.harpoon_tol_m};

}  // namespace

RoomFeed::RoomFeed(Room& room, const Outside& outside)
    : _room(room),
      _outside(outside),
      _events(room),
      _fleet(*room.match),
      _seats(room, outside.transport, outside.clock),
      _governor(NET.net_budget_ms) {}

// --- orders ------------------------------------------------------------------------------------------------------

void RoomFeed::before_step() {
  for (Session* session : _captains) steer(*session);
}

void RoomFeed::steer(Session& session) {
  Ship& ship = _room.match->sim.ships()[session.ship];
  const Seat* const seat = _room.seat_of(session.ship);
  const bool has_helm = ship.afloat() && ship.state.controller == Controller::PLAYER;  // not a caretaker
  const bool is_held = !seat || seat->state == SeatState::HOLD;
  DirectOrders orders(_room.match->sim, _room.match->combat, ship, TOLERANCE);

  const wire::HelmFrame* const helm = session.input.helm();
  if (has_helm && is_held) {
    ship.rudder = engine::move_toward(ship.rudder, 0.0, STEP / LET_GO_S);
  } else if (has_helm && helm) {
    orders.steer(helm->helm.throttle, helm->helm.rudder);
    orders.cut(helm->held & wire::HOLDS_CUT);
  }
  for (const wire::Action& action : session.orders) {
    const bool done = has_helm && !is_held && _room.runs() && carry_out(action, *session.view, ship, orders);
    ++(done ? _outside.counts.actions : _outside.counts.actions_refused);
  }
  session.orders.clear();
}

// False: refused.
bool RoomFeed::carry_out(const wire::Action& action, const Viewer& view, Ship& ship, DirectOrders& orders) {
  Ship* target = _room.match->sim.ship_by_id(action.target);
  if (target && (target == &ship || !target->afloat() || !view.can_aim_at(action.target))) target = nullptr;
  switch (action.kind) {
    case wire::ActionKind::FIRE: {
      if (!target && !action.aim) return false;
      const engine::Vec2 point = action.aim ? ship.pos2() + *action.aim : target->pos2();
      return orders.fire(action.side, {engine::on_sea(point), target}) == OrderRefusal::NONE;
    }
    case wire::ActionKind::HARPOON:
      return target && orders.harpoon(target) == OrderRefusal::NONE;
    case wire::ActionKind::SHIELD:
    case wire::ActionKind::REPAIR: {
      const bool mends = action.kind == wire::ActionKind::REPAIR;
      const Refusal refusal = orders.use_supply(mends ? SupplyAction::REPAIR : SupplyAction::SHIELD);
      return refusal == Refusal::NONE || refusal == Refusal::CANCELLED;
    }
  }
  return false;
}

// --- news --------------------------------------------------------------------------------------------------------

void RoomFeed::add(Session& session) {
  remove(session);
  _captains.push_back(&session);
  session.view->catch_up(_events.storm());
}

void RoomFeed::after_step() {
  const std::int64_t start = _outside.clock.micros();
  for (Session* session : _captains) {
    session->view->look_out();
    session->view->hear(_events);
  }
  _events.clear();

  bool is_taken = false;
  for (Session* session : _captains) {
    if (!is_due(*session)) continue;
    if (!std::exchange(is_taken, true)) _fleet.take();
    send(*session);
  }
  _seats.step();
  _governor.add(_outside.clock.ms_since(start));
}

// 15 times a second, half of the captains in every other step; who has lost his ship, less often.
bool RoomFeed::is_due(const Session& session) const {
  const int step = _room.step, peer = session.peer;
  const bool spectates = !_room.is_harbour && !_room.match->sim.ships()[session.ship].afloat();
  if (_governor.is_on()) return (step + peer) % (spectates ? 6 : 3) == 0;
  if ((step + peer) % 2 != 0) return false;
  return !spectates || (step / 2 + peer / 2) % (NET.spect_every_steps / 2) == 0;
}

void RoomFeed::send(Session& session) {
  ReplicationCounts& counts = _outside.counts;
  const std::int64_t now_ms = _outside.clock.millis();
  const auto snapshot = session.view->snapshot(_fleet, session.input, now_ms, _outside.with_sum, _paper);
  _outside.transport.send_snapshot(session.peer, snapshot);
  ++counts.snapshots;
  counts.snapshot_bytes += std::ssize(snapshot);

  const wire::EventQueue::Cut cut = session.told.cut(session.view->news, _room.id, now_ms);
  counts.events += cut.events;
  counts.events_dropped += cut.dropped;
  counts.event_bytes += std::ssize(cut.batch);
  if (cut.events > 0) _outside.transport.send_events(session.peer, cut.batch);
}

}  // namespace kav
