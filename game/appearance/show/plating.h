// The armour on a ship's sides, which grows out of the hull when it is new.
#pragma once

#include "engine/show/node.h"
#include "game/appearance/show/growth.h"
#include "game/appearance/show/ship_parts.h"

namespace kav {

class Plating {
 public:
  Plating(engine::Node3& parent, const ShipParts& parts);

  // `plating`: the level of the armour, 0 for none.
  void refresh(int hull_level, int plating, bool may_grow);
  void show_closely(bool on);  // with its rivets
  void frame(double dt);

 private:
  void choose_mesh();

  const ShipParts* _parts;
  engine::MeshNode* _node;
  int _hull_level = 0, _plating = 0;
  bool _closely = true;
  Growth _growth;
};

}  // namespace kav
