// An online match, or a harbour, as one player has it on his machine, with or without pictures: a replica of the
// server's match, and his orders to it.
//
// The replica's own modules decide nothing. In each step its ships, storm and clock are brought to where the server had
// them a little while ago, and what happened until then is told.
#pragma once

#include "game/match/played_match.h"
#include "game/online/online_orders.h"
#include "game/online/server_events.h"
#include "game/online/shown_fleet.h"

namespace kav {

class OnlineMatch final : public PlayedMatch {
 public:
  // Of the room that the session has entered. A server that waits for it hears in the first step that it is ready.
  OnlineMatch(const RoomJoined& room, const Models& models, ClientSession& session);

  ShipOrders& orders() override { return _orders; }
  void step() override;

  const Timeline& timeline() const { return _timeline; }

 private:
  void take_seat(const RosterEntry& captain);
  void on_roster_changed(const RosterDelta& delta);
  void on_room_joined(const RoomJoined& room);
  void on_went(const Go& go);
  void read_snapshot();
  void take_helm();
  void run_storm();

  OnlineOrders _orders;
  ClientSession& _session;
  const int _room_id;
  Timeline _timeline;
  wire::SnapshotBook _book;
  ShownFleet _fleet{match, _timeline};
  ServerEvents _events{match, _fleet};
  std::optional<std::uint16_t> _newest;  // snapshot, by its number
  bool _is_ready = false;                // and the server has been told so
};

}  // namespace kav
