// The meshes and materials that ships are put together from: one of each, shared by every ship of every match.
// Making them takes some ten milliseconds, and as long again for each look when the first ship wears it.
#pragma once

#include "engine/show/mesh.h"
#include "engine/show/triangle_tree.h"
#include "game/naval/kav_models.h"
#include "game/rules/look.h"

namespace kav {

inline constexpr engine::Color REPAIR_COLOR = engine::rgb(0x60ce62);

class ShipParts {
 public:
  explicit ShipParts(const Models& models);

  const Models& models() const { return _models; }

  // With its masts and sails.
  const engine::MeshRef& hull(int level, Look look = Look::CLASSIC) const {
    return at_level(dressed(look).hulls, level);
  }
  const engine::MeshRef& far_hull(int level, Look look = Look::CLASSIC) const {  // without small pieces
    return at_level(dressed(look).far_hulls, level);
  }
  const engine::MeshRef& distant_hull(int level, Look look = Look::CLASSIC) const {  // its shape and colours
    return at_level(dressed(look).distant_hulls, level);
  }
  const engine::MeshRef& cover(int level, Look look = Look::CLASSIC) const {  // the hull, for light on it
    return at_level(dressed(look).covers, level);
  }
  const engine::MeshRef& pennant(int level, Look look = Look::CLASSIC) const {
    return at_level(dressed(look).pennants, level);
  }
  // What hides people, whatever it wears: hull and masts.
  const engine::TriangleTree& body(int level) const { return at_level(_bodies, level); }
  // Armour of every level. An instance's first number says which is worn, from 1 on.
  const engine::MeshRef& plating(int level) const { return at_level(_platings, level); }
  const engine::MeshRef& far_plating(int level) const { return at_level(_far_platings, level); }
  const engine::MeshRef& glint() const { return _glint; }  // of a spyglass
  const engine::MeshRef& cannon(int level) const { return at_level(_cannons, level); }
  const engine::MeshRef& harpoon(int level) const { return at_level(_harpoons, level); }

 private:
  struct Dress {  // what a look changes
    ByLevel<engine::MeshRef> hulls, far_hulls, distant_hulls, covers, pennants;
  };
  const Dress& dressed(Look look) const;

  const Models& _models;
  ByLevel<engine::MeshRef> _platings, _far_platings, _cannons, _harpoons;
  mutable ByLook<std::optional<Dress>> _dresses;  // those that a ship has worn
  ByLevel<engine::TriangleTree> _bodies;
  engine::MeshRef _glint;
};

}  // namespace kav
