// Lowers the rate of a room's snapshots for as long as telling its captains takes too much of a step.
#pragma once

#include <algorithm>

namespace kav {

class Governor {
 public:
  explicit Governor(double budget_ms) : _budget_ms(budget_ms) {}

  // What one step has cost. One slow step alone changes nothing.
  void add(double cost_ms) {
    _mean_ms += (std::min(cost_ms, 3.0 * _budget_ms) - _mean_ms) / 30.0;
    _is_on = _mean_ms > (_is_on ? 0.6 : 1.0) * _budget_ms;
  }
  bool is_on() const { return _is_on; }
  double mean_ms() const { return _mean_ms; }  // of the last second

 private:
  const double _budget_ms;
  double _mean_ms = 0.0;
  bool _is_on = false;
};

}  // namespace kav
