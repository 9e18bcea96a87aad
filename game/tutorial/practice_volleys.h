// What the instructor fires at the player so that he learns what a shield is for: a volley that halves his hull, and
// once he has raised a shield, one that the shield takes whole. Nothing is left to chance: no ball flies, and each blow
// falls when and as hard as it should.
#pragma once

#include "game/tutorial/instructor.h"

namespace kav {

class PracticeVolleys {
 public:
  enum class News { NONE, SOON, FIRED };

  PracticeVolleys(Match& match, Instructor& instructor);

  void begin() { go_on(Phase::READY); }
  void end();
  News tick(bool has_supplies);  // and so the player knows what to do about the first

 private:
  enum class Phase { OFF, READY, WARNED, FIRED, SHIELD_UP, OVER };
  struct Blow {
    double fired_at = 0.0;  // match seconds
    double damage = 0.0;
    bool heard = false;
  };

  void go_on(Phase phase);
  double hull_damage() const;
  News warn();
  News fire_at_hull();
  News fire_at_shield();
  void fire(int shots, double damage);
  void let_blows_fall();

  Sim& _sim;
  Combat& _combat;
  Instructor& _instructor;
  Ship& _player;
  Phase _phase = Phase::OFF;
  double _since = 0.0;  // match seconds
  engine::FixedList<Blow, 4> _blows;
};

}  // namespace kav
