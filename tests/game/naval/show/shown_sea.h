// Ships on their sea with all that is seen of them, for tests that turn the view's clock by hand.
#pragma once

#include "engine/files.h"
#include "game/naval/show/combat_show.h"
#include "game/naval/show/match_fx.h"
#include "game/presentation/show/kav_ocean.h"
#include "tests/game/naval/sea.h"

namespace kav {

inline const Models& with_looks() {
  static const Models models{engine::Value(), load_skins(engine::Files())};
  return models;
}

struct ShownSea : Sea {
  explicit ShownSea(int ships) : Sea(Mode::PRACTICE, ships) {
    fleet.listen(events);
    fight.listen(events);
    match_fx.listen(events);
    for (Ship& ship : sim.ships()) place(ship, engine::Vec2(500.0f * static_cast<float>(ship.id()), 0.0f));
  }

  // Where it stands before anybody looks.
  void place(Ship& ship, const engine::Vec2& pos, double yaw = 0.0) {
    ship.teleport(pos, yaw);
    frame(0.0, 1);
  }
  void frame(double dt, int steps = 0, double since_step = 0.0) {
    scene.time += dt;
    ocean.frame(dt, scene.camera.pos);
    fleet.frame(dt, steps, since_step, *sim.view.focus_ship());
    fight.frame(dt, since_step);
    fx.frame(dt);
  }
  void sail() {  // all ships, for a step
    for (Ship& ship : sim.ships()) ship.shift(ship.heading() * static_cast<float>(ship.speed * STEP));
    frame(STEP, 1);
  }
  const DrawnShip& view(const Ship& ship) const { return fleet.drawn_ship(ship.id()); }
  // All of one kind that are drawn now, by the name of their node.
  const std::vector<engine::InstancesNode::Instance>& instances(std::string_view name) const {
    const auto& nodes = scene.root.children();
    const auto node = std::ranges::find(nodes, name, [](const auto& child) { return child->name; });
    return static_cast<const engine::InstancesNode&>(**node).instances;
  }
  const std::vector<engine::InstancesNode::Instance>& sprites() const { return instances("FxSprites"); }

  static const SeaTextures& textures() {
    static const SeaTextures textures;
    return textures;
  }
  static const ShipParts& parts() {
    static const ShipParts parts(with_looks());
    return parts;
  }

  engine::Scene scene;
  Ocean ocean{scene, textures()};
  FleetShow fleet{scene, sim, boarding, parts(), ocean};
  CombatShow fight{scene, combat, fleet, no_models()};
  Fx fx{scene, FxTextures()};
  MatchFx match_fx{fx, fleet, ocean};
};

}  // namespace kav
