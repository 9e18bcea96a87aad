// The meshes and materials that ships are put together from: one of each, shared by every ship of every match.
// Making them takes some ten milliseconds.
#pragma once

#include "engine/show/mesh.h"
#include "game/naval/kav_models.h"

namespace kav {

inline constexpr engine::Color REPAIR_COLOR = engine::rgb(0x60ce62);

class ShipParts {
 public:
  explicit ShipParts(const Models& models);

  const Models& models() const { return _models; }

  const engine::MeshRef& hull(int level) const { return at_level(_hulls, level); }          // with its masts and sails
  const engine::MeshRef& far_hull(int level) const { return at_level(_far_hulls, level); }  // without small pieces
  const engine::MeshRef& cover(int level) const { return at_level(_covers, level); }        // the hull, for light on it
  const engine::MeshRef& pennant(int level) const { return at_level(_pennants, level); }
  // Armour of every level. An instance's first number says which is worn, from 1 on.
  const engine::MeshRef& plating(int level) const { return at_level(_platings, level); }
  const engine::MeshRef& far_plating(int level) const { return at_level(_far_platings, level); }
  const engine::MeshRef& glint() const { return _glint; }  // of a spyglass
  const engine::MeshRef& cannon(int level) const { return at_level(_cannons, level); }
  const engine::MeshRef& harpoon(int level) const { return at_level(_harpoons, level); }

 private:
  const Models& _models;
  ByLevel<engine::MeshRef> _hulls, _far_hulls, _covers, _platings, _far_platings, _pennants, _cannons, _harpoons;
  engine::MeshRef _glint;
};

}  // namespace kav
