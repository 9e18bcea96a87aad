// The pictures that an unattended run takes of itself, at the times or in the rhythm that its options ask for.
#pragma once

#include "engine/show/image.h"
#include "game/match/launch_options.h"

namespace kav {

class Screenshots {
 public:
  explicit Screenshots(const LaunchOptions& options);  // makes the folder

  bool due(double real_s) const { return real_s >= _next_s; }
  bool all_taken() const { return _next_s == engine::INF; }  // or none can be
  int saved() const { return _saved; }
  void hurry(double real_s);  // the next one then, if it would be later; not with times of the player's own
  // Saves a picture that is due as kav_NUMBER_TAG.png. `moment` tells the log what it shows.
  void take(const engine::Image& picture, double real_s, std::string_view tag, std::string_view moment);

 private:
  void plan_next(double real_s);

  const std::string _folder;
  std::vector<double> _times;  // still to come, ascending
  double _every_s;             // without times
  double _next_s = engine::INF;
  int _count = 0;
  int _saved = 0;
};

}  // namespace kav
