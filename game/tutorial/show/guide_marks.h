// Shows a newcomer where to go: rings on the water, and arrows over what a lesson is about.
#pragma once

#include "engine/show/scene.h"
#include "game/tutorial/teacher.h"

namespace kav {

struct GuideMark {
  engine::Vec3 pos{0.0f};  // on the water, or on the ground of an island
  double ring = 0.0;       // radius; 0: none
  double arrow = 0.0;      // height over it; 0: none
};
// Of the step that is on.
std::vector<GuideMark> marks_of(const Teacher& teacher, const TutorialSea& sea);

// So large that it can be seen from there.
double arrow_size(double distance, double fov_deg);

class GuideMarks {
 public:
  explicit GuideMarks(engine::Scene& scene);

  void frame(double dt, std::span<const GuideMark> marks);

 private:
  const engine::Scene& _scene;
  engine::InstancesNode &_rings, &_arrows;
  double _time = 0.0;
};

}  // namespace kav
