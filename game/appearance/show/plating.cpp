#include "game/appearance/show/plating.h"

namespace kav {

Plating::Plating(engine::Node3& parent, const ShipParts& parts)
    // With a mesh from the start its program is ready before the first armour.
    : _parts(&parts), _node(&parent.make<engine::MeshNode>("Plating", parts.far_plating(1))) {
  _node->casts_shadow = false;  // it lies on the hull, which does
}

void Plating::refresh(int hull_level, int plating, bool may_grow) {
  if (hull_level == _hull_level && plating == _plating) return;
  _hull_level = hull_level;
  _plating = plating;
  choose_mesh();
  if (may_grow) _growth.start(NEW_PLATES);
}

void Plating::show_closely(bool on) {
  _closely = on;
  choose_mesh();
}

void Plating::frame(double dt) {
  if (_growth.frame(dt)) _node->place(engine::Vec3(0.0f), 0.0, _growth.size());
}

void Plating::choose_mesh() {
  _node->visible = _plating > 0;
  if (_plating == 0) return;
  _node->mesh = _closely ? _parts->plating(_hull_level) : _parts->far_plating(_hull_level);
  _node->extra.x = static_cast<float>(_plating);
}

}  // namespace kav
