// The captain and crew of one ship: at their posts while it sails, at the rail while they fight on deck.
//
// They follow the ship's record, and what a battle tells them to do they do in their own time. The match knows nothing
// of it.
#pragma once

#include "game/appearance/show/deck_plan.h"
#include "game/appearance/show/figures.h"
#include "game/naval/kav_ship.h"
#include "game/naval/show/match_fx.h"

namespace kav {

using DeckPlans = ByLevel<DeckPlan>;

// One who fights on deck, as he is drawn now.
struct ShownFighter {
  engine::Vec3 over_head{0.0f}, chest{0.0f};
  double health = 0.0;  // 0 to 1
  bool stands = false;
  bool hidden = false;  // behind a hull
};

// In seconds from the start of a round: its blows follow one another.
double blow_begins(std::size_t index, std::size_t count);
double blow_lands(std::size_t index, std::size_t count);

class DeckCrew {
 public:
  DeckCrew(const Ship& ship, const DeckPlans& plans, MatchFx& fx, FxPool& shots);

  // `hull`: from the ship's frame to the world, as it is drawn.
  void frame(double dt, const engine::Mat4& hull, bool own, Figures& figures);
  void cheer();
  void look_out();  // the captain, through his spyglass, as long as this is called

  // --- a deck battle; people count from the captain, who is 0 -------------------------------------------------
  void go_to_rail(Side side, double seconds);
  void strike(std::size_t person, double delay);
  void suffer(std::size_t person, double delay, bool killed);
  void celebrate() { _celebrates = true; }
  void give_up();  // all who still stand fall
  void return_to_posts();
  bool at_rail() const { return _rail.has_value(); }

  ShownFighter fighter(std::size_t person) const;

 private:
  struct Person {
    FigureLook look;
    FigureMotion motion;
    DeckPlace from, to;
    double way_s = 0.0, walked_s = 0.0;
    double yaw = 0.0;
    double size = 0.0;                                      // newcomers grow
    double strike_in = engine::INF, shot_in = engine::INF;  // s; infinite: it won't
    double hurt_in = engine::INF, fall_in = engine::INF;
    double lunge_s = engine::INF;  // since it began
    double health = 1.0;
    double flash = 0.0;  // of a blow, 1 to 0
    bool down = false;
  };

  const DeckPlan& plan() const { return at_level(*_plans, _ship->level()); }
  const DeckPlace& post(std::size_t person) const;  // or its place at the rail
  const Fighter& record(std::size_t person) const;
  void sync();
  void dress(std::size_t person);
  engine::Vec3 spot(const Person& person) const;
  void go(Person& person, const DeckPlace& to, double seconds);
  void walk(Person& person, double dt);
  void fight(Person& person, double dt);
  void strike_now(Person& person);
  void show_health(std::size_t person, double dt);
  void fidget(double dt);
  void flee_fire();
  Clip idle(std::size_t person) const;
  engine::Mat4 place(const Person& person) const;

  const Ship* _ship;
  const DeckPlans* _plans;
  MatchFx* _fx;
  FxPool* _shots;  // smoke of small guns
  engine::Random _rng;
  engine::FixedList<Person, 11> _people;  // the captain first
  int _level = 0;
  double _rudder = 0.0, _next_fidget;
  std::optional<Side> _rail;  // where they fight
  bool _celebrates = false, _flees = false;
  engine::Mat4 _hull{1.0f};
};

}  // namespace kav
