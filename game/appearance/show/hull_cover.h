// Light that runs over a ship's hull: where a shield takes a blow, when it breaks, and when a supply has done its work.
// One at a time; a weightier one takes the place of another.
#pragma once

#include "engine/show/node.h"
#include "game/appearance/show/ship_parts.h"

namespace kav {

enum class Cover { HIT, SHIELD_FILLED, REPAIRED, BREAK };

class HullCover {
 public:
  // `mesh`: the hull's. There is one from the start, so that its program is ready before the first blow.
  HullCover(engine::Node3& parent, const engine::MeshRef& mesh) : _node(&parent.make<engine::MeshNode>("Cover", mesh)) {
    _node->casts_shadow = _node->visible = false;
  }

  // `at`: where the blow fell, in the ship's frame.
  void start(Cover cover, const engine::MeshRef& mesh, const engine::Vec3& at);
  void frame(double dt);

 private:
  engine::MeshNode* _node;
  Cover _cover = Cover::HIT;
  double _age = 1.0;  // 0 to 1
};

}  // namespace kav
