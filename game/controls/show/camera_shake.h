// Blows that shake the picture.
#pragma once

#include "engine/maths.h"

namespace kav {

class CameraShake {
 public:
  void add(double strength);      // up to 1.5; a weaker blow adds nothing to a stronger one
  engine::Vec2 frame(double dt);  // by how many metres the eye is off its place, sideways and up

 private:
  double _strength = 0.0, _phase = 0.0;
};

}  // namespace kav
