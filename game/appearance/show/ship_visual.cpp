#include "game/appearance/show/ship_visual.h"

#include <glm/gtc/matrix_transform.hpp>

namespace kav {
namespace {

using engine::Mat4;
using engine::radians;
using engine::smoothstep;
using engine::Vec3;

constexpr double SINK_ROLL_DEG = 38.0, SINK_PITCH_DEG = 16.0;
constexpr double SINK_CLEAR_M = 2.0;  // under the water above the mastheads when it is over

}  // namespace

ShipVisual::ShipVisual(engine::Node& parent, const Ship& ship, const ShipParts& parts)
    : _ship(&ship),
      _parts(&parts),
      _root(&parent.make<engine::Node3>(fmt::format("Ship_{:03}", ship.id()))),
      _hull(&_root->make<engine::MeshNode>("Hull", nullptr)),
      _details(&_root->make<engine::Node3>("Details")),
      _pennant(&_details->make<engine::MeshNode>("Pennant", nullptr)),
      _guns(&_details->make<engine::Node3>("Guns")) {
  _pennant->casts_shadow = false;
  _pennant->extra.x = static_cast<float>(2.4 * ship.id());  // so that neighbours' flags don't wave in step
  for (engine::MeshNode*& weapon : _weapons) weapon = &_guns->make<engine::MeshNode>("Weapon", nullptr);
  refresh();
}

void ShipVisual::refresh() {
  if (_refreshes == _ship->refreshes() && _level == _ship->level()) return;
  _refreshes = _ship->refreshes();
  if (_level != _ship->level()) {
    _level = _ship->level();
    _hull->mesh = _closely ? _parts->hull(_level) : _parts->far_hull(_level);
    _pennant->mesh = _parts->pennant(_level);
    _pennant->place(_parts->models().hull_mounts(_level).pennant.position);
  }
  mount_weapons();
}

void ShipVisual::show_closely(bool on) {
  if (on == _closely) return;
  _closely = on;
  _guns->visible = on;
  _hull->mesh = on ? _parts->hull(_level) : _parts->far_hull(_level);
}

void ShipVisual::mount_weapons() {
  const HullMounts& mounts = _parts->models().hull_mounts(_level);
  auto piece = _weapons.begin();
  const auto mount = [&](SlotKind kind, const auto& carried, std::size_t places) {
    for (std::size_t i = 0; i < carried.room(); ++i) {
      engine::MeshNode& weapon = **piece++;
      weapon.visible = i < carried.size() && i < places;
      if (!weapon.visible) continue;
      const Mount at = _ship->mount_local({kind, static_cast<int>(i)});
      weapon.mesh = kind == SlotKind::HARPOON ? _parts->harpoon(carried[i].level) : _parts->cannon(carried[i].level);
      weapon.casts_shadow = kind == SlotKind::HARPOON;  // eight guns would cost more than theirs are worth
      weapon.place(at.position, at.yaw);
    }
  };
  mount(SlotKind::PORT, _ship->state.cannons_port, mounts.cannons_port.size());
  mount(SlotKind::STARBOARD, _ship->state.cannons_starboard, mounts.cannons_starboard.size());
  mount(SlotKind::HARPOON, _ship->state.harpoons, mounts.harpoons.size());
}

Mat4 ShipVisual::sink_pose(double t, double duration) const {
  const HullInfo& hull = _parts->models().hull_info(_level);
  const double k = engine::clamp(t / duration, 0.0, 1.0);
  const double side = _ship->id() % 2 == 0 ? 1.0 : -1.0;  // with +1 port rises
  const double roll = radians(SINK_ROLL_DEG) * smoothstep(0.0, 0.55, k) * side;
  const double pitch = -radians(SINK_PITCH_DEG) * smoothstep(0.25, 1.0, k);  // the bow rises
  const double depth = (hull.overall_height + hull.draft + SINK_CLEAR_M) * std::pow(smoothstep(0.1, 1.0, k), 1.6);
  const Mat4 down = glm::translate(Mat4(1.0f), Vec3(0.0f, -depth, 0.0f));
  const Mat4 tilted = glm::rotate(down, static_cast<float>(pitch), Vec3(1.0f, 0.0f, 0.0f));
  return glm::rotate(tilted, static_cast<float>(roll), Vec3(0.0f, 0.0f, 1.0f));
}

}  // namespace kav
