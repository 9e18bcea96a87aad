// Shows a newcomer where to go: rings of painted floats, buoys, and arrows over what a step is about.
#pragma once

#include "game/hud/show/hud_frame.h"
#include "game/naval/show/fleet_show.h"
#include "game/presentation/show/kav_fx.h"
#include "game/tutorial/teacher.h"

namespace kav {

struct GuideMark {
  enum class Paint { WAY, TARGET, LOOT };

  engine::Vec3 pos{0.0f};      // on the water, or on the ground of an island
  const Ship* ship = nullptr;  // that it stays with, in place of that
  double ring = 0.0;           // radius; 0: none
  double buoys = 0.0;          // of the circle on which they lie; 0: none
  double arrow = 0.0;          // height over it; 0: none
  Paint paint = Paint::WAY;
  bool operator==(const GuideMark&) const = default;
};
GuideMark waypoint(const engine::Vec3& pos, double radius);
// Of the step that is on.
std::vector<GuideMark> marks_of(const Teacher& teacher, const TutorialSea& sea);

// So large that it can be seen from there.
double arrow_size(double distance, double fov_deg);

// A buoy's place on the waves, so many metres too low.
engine::Mat4 floating_buoy(const Ocean& ocean, const engine::Vec2& at, double sunk = 0.0);

class GuideMarks {
 public:
  GuideMarks(engine::Scene& scene, const Ocean& ocean, const FleetShow& fleet, Fx& fx);

  void show(std::span<const GuideMark> marks);  // from now on, in place of those before
  void celebrate(const Ship& ship) { _bursts.play(_fleet.drawn_ship(ship.id()).at(engine::Vec3(0.0f))); }
  void frame(double dt);
  HudGoals goals() const;  // where they lead

 private:
  struct Shown {
    GuideMark mark;
    double risen = 0.0;  // share of it
    bool stays = true;
  };
  engine::Vec3 place(const GuideMark& mark) const;
  void draw(const Shown& shown);

  const engine::Scene& _scene;
  const Ocean& _ocean;
  const FleetShow& _fleet;
  FxPool _bursts;
  engine::ByKind<GuideMark::Paint, engine::InstancesNode*> _floats, _arrows;
  engine::InstancesNode& _buoys;
  std::vector<Shown> _shown;
  double _time = 0.0;
};

}  // namespace kav
