// What a captain does with nothing to do: hunters roam, all others sail round an island inside the next circle.
#pragma once

#include "game/bots/helm.h"
#include "game/bots/lookout.h"

namespace kav::bots {

class Idling {
 public:
  Idling(Guild& guild, Helm& helm, Lookout& lookout);

  void idle(Brain& b, double interval);
  void leave_camp(Brain& b);

 private:
  // Where to stay at this hour.
  struct Area {
    engine::Vec2 center;
    double radius;
  };

  Area area() const;
  bool roams(const Brain& b) const;
  void roam(Brain& b);
  void camp(Brain& b);
  void sail_round(Brain& b);
  engine::Vec2 roaming_goal(const Brain& b);
  void find_camp(Brain& b, const Area& around, const Ship* feared);
  int roomiest_island(const engine::Vec2& pos, const Area& area, const Ship* feared);  // −1: none

  Guild& _guild;
  Helm& _helm;
  Lookout& _lookout;
  std::vector<int> _campers;  // by island
};

}  // namespace kav::bots
