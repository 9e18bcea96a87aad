// What a captain sees around him: whom to flee from and whom to attack.
#pragma once

#include "game/bots/guild.h"

namespace kav::bots {

struct Sighting {
  Ship* threat = nullptr;  // the nearest
  double threat_m = FAR_AWAY;
  engine::Vec2 away{0.0f};  // from all threats, the nearer the more
  Ship* prey = nullptr;     // the best
  double prey_worth = -FAR_AWAY;
};

class Lookout {
 public:
  explicit Lookout(Guild& guild);

  Sighting look(const Brain& b);
  Ship* nearest_weaker(const Brain& b);  // for a hunter who has nobody in sight

 private:
  // A ship as the captain judges it.
  struct Contact {
    Ship& ship;
    double distance;
    double ratio;  // of its power to his
  };
  // When one captain has had one ship in sight, without a gap.
  struct Sight {
    double first = LONG_AGO, last = LONG_AGO;
  };
  struct Power {
    double value = 0.0, at = LONG_AGO;
  };

  double power(const Ship& ship);
  Contact contact(const Brain& b, Ship& ship);
  const std::vector<Ship*>& ships_around(const Brain& b);
  bool notices(const Brain& b, const Ship& ship);
  double close_r(const Brain& b) const;
  bool is_threat(const Brain& b, const Contact& c) const;
  bool waits_for_loot(const Brain& b, const Contact& c) const;
  static void add_threat(const Brain& b, const Contact& c, Sighting& seen);
  bool has_given_up(const Brain& b, const Contact& c) const;
  bool is_prey(const Brain& b, const Contact& c) const;
  double worth(const Brain& b, const Contact& c) const;
  void judge_attacker(const Brain& b, Ship& attacker, Sighting& seen);

  Guild& _guild;
  std::vector<Power> _powers;  // by ship id
  std::vector<Sight> _sights;  // by captain and ship
  std::vector<Ship*> _near;
};

}  // namespace kav::bots
