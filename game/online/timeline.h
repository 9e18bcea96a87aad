// What the time is on the server, as far as a client can tell, and how long ago he shows it.
//
// Others are shown a little in the past, so that the snapshot after that moment has mostly come. How far depends on how
// evenly snapshots arrive. All times are in steps of the room, 30 a second.
#pragma once

#include <cstdint>

namespace kav {

class Timeline {
 public:
  // A snapshot made at `step` has arrived. `round_trip_ms` is what its time echo tells, if anything.
  void heard(std::uint32_t step, double round_trip_ms, std::int64_t now_ms);
  void advance();                                   // by a step
  void begins_at(int step) { _start_step = step; }  // the match; −1: not known yet

  bool is_known() const { return _server_step >= 0.0; }  // else the rest means nothing
  double server_step() const { return _server_step; }
  double render_step() const { return _server_step - steps(_delay_ms); }
  double helm_step() const { return _server_step + steps(_round_trip_ms / 2.0); }      // of what the captain does now
  double arriving_step() const { return _server_step - steps(_round_trip_ms / 2.0); }  // of what comes in now
  int start_step() const { return _start_step; }
  double steps_played() const;  // of the match, by the moment that is shown
  double delay_ms() const { return _delay_ms; }
  double round_trip_ms() const { return _round_trip_ms; }  // 0: not known yet

 private:
  static double steps(double ms) { return ms * 0.03; }
  void measure_gap(std::uint32_t step, std::int64_t now_ms);

  int _start_step = -1;
  double _server_step = -1.0;
  double _round_trip_ms = 0.0;
  double _delay_ms = 135.0;
  double _spacing_ms = 200.0 / 3.0;  // between snapshots, as the server sends them
  double _jitter_ms = 8.0;           // by which they come early or late
  std::int64_t _last_ms = -1;
  std::uint32_t _last_step = 0;
};

}  // namespace kav
