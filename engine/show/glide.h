// Shows evenly what is told in steps, be it those of a match, a server's news or readings that are taken now and then.
// It is shown as late as the steps are apart.
#pragma once

#include <algorithm>
#include <utility>

#include "engine/maths.h"

namespace engine {

class Glide {
 public:
  double frame(double told, double dt) {  // which may be what it was
    _since += dt;
    if (told != _to) {
      _from = now();
      _to = told;
      _takes_s = std::min(std::exchange(_since, 0.0), LONGEST_S);
    }
    return now();
  }

 private:
  static constexpr double LONGEST_S = 0.25;  // what changes after a rest isn't kept back for longer

  double now() const { return _since < _takes_s ? lerp(_from, _to, _since / _takes_s) : _to; }

  double _from = 0.0, _to = 0.0;
  double _since = 0.0, _takes_s = 0.0;  // the last step, and from one to the next
};

}  // namespace engine
