// A captain's session: what goes on when he changes rooms or connections. Its token is his only proof that it is his.
#pragma once

#include "game/net/net_config.h"
#include "game/server/event_log.h"
#include "game/server/viewer.h"

namespace kav {

inline wire::SeatInput new_input() { return {NET.max_packets_per_s, NET.max_actions_per_s}; }

struct Session {
  // A captain who is back after his session was forgotten goes on counting his events.
  Session(std::string its_token, std::uint32_t event) : token(std::move(its_token)), known_event(event), told(event) {}

  const std::string token;
  std::string cid;           // of the program that he plays with
  int peer = 0;              // his connection; 0: it is gone
  std::int64_t gone_ms = 0;  // since when
  int room = -1, ship = -1;  // where his seat is

  // Of this connection.
  std::int64_t since_ms = 0;
  int bad_packets = 0;
  std::int64_t snapshots = 0, bytes = 0;  // sent to him

  wire::SeatInput input = new_input();
  std::int64_t input_ms = 0;         // when the last packet came
  std::vector<wire::Action> orders;  // for the next step

  std::uint32_t known_event;  // the newest that he had when this connection began
  EventLog told;
  std::uint16_t next_snapshot = 0;
  std::unique_ptr<Viewer> view;  // none while he has no connection or no seat

  // Whatever he hasn't been sent yet waits in the log for his next connection.
  void close_view(std::int64_t now_ms) {
    if (!view) return;
    while (told.cut(view->news, room, now_ms).events > 0) continue;
    next_snapshot = view->next_snapshot();
    view.reset();
  }
};

}  // namespace kav
