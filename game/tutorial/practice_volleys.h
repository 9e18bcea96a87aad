// What the instructor fires at the player so that he learns what a shield is for: a volley that halves his hull, and
// one that a shield takes whole, as soon as he has one up. Nothing is left to chance: no ball flies, and each blow
// falls when and as hard as it should.
#pragma once

#include "game/tutorial/instructor.h"

namespace kav {

class PracticeVolleys {
 public:
  PracticeVolleys(Match& match, Instructor& instructor);

  void begin();
  void end();
  bool tick(bool has_supplies);  // with which the player can heed a warning. True: he should be warned, now

 private:
  enum class Phase { OFF, READY, WARNED, HULL_HIT, SHIELD_UP };
  struct Blow {
    double fired_at = 0.0;  // match seconds
    double damage = 0.0;
    bool spares_hull = false;
    bool heard = false;
  };

  void go_on(Phase phase);
  bool has_shield() const;
  bool is_raising_shield() const;
  double hull_damage() const;
  bool warn();
  void fire_at_hull();
  void fire_at_shield();
  void fire(int shots, double damage, bool spares_hull);
  void let_blows_fall();

  Sim& _sim;
  Combat& _combat;
  Instructor& _instructor;
  Ship& _player;
  Phase _phase = Phase::OFF;
  double _since = 0.0;  // match seconds
  bool _shield_tried = false;
  engine::FixedList<Blow, 4> _blows;
};

}  // namespace kav
