/*
 * Keeps the scene nodes of one ship in line with its record. refresh() compares the record with
 * what was last shown and swaps meshes only after a change, while frame() moves on what runs with
 * time: growth, flashes, and the animation of weapons, armour and cover. The hull's `extra`
 * carries four numbers to its program: wind, the share of the rig left out, damage and flash.
 * Which of three hull meshes is shown depends on two switches, level and look.
 */
#include "game/appearance/show/ship_visual.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/show/color.h"

namespace kav {
namespace {

using engine::Mat4;
using engine::radians;
using engine::smoothstep;
using engine::Vec3;

constexpr double FLASH_S = 0.14, SOFT_FLASH_S = 0.2;
constexpr double GLINT_RANGE_M = 160.0;
constexpr Vec3 AT_BELT{0.58f, 1.05f, 0.6f};  // the captain's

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
      _glint(&_details->make<engine::MeshNode>("Glint", parts.glint())),
      _armament(*_details, ship, parts),
      _plating(*_details, parts),
      _cover(*_details, parts.cover(1)) {
  _pennant->casts_shadow = false;
  _pennant->extra.x = static_cast<float>(2.4 * ship.id());  // so that neighbours' flags don't wave in step
  _glint->range_end = GLINT_RANGE_M;
  refresh();
}

void ShipVisual::refresh() {
  const Look look = known_look(_ship->state.looks[0]);
  if (_refreshes == _ship->refreshes() && _level == _ship->level() && _look == look) return;
  // The counter starts at -1, so only the first refresh finds a negative number and lets nothing
  // grow.
  const bool may_grow = std::exchange(_refreshes, _ship->refreshes()) >= 0;  // a ship that is new starts complete
  // This comes first because it sets _level, which the plating and the glint read below.
  if (_level != _ship->level() || _look != look) change_hull(look, may_grow);
  _armament.refresh(may_grow);
  _plating.refresh(_level, _ship->state.plating, may_grow);
  place_glint();
}

void ShipVisual::change_hull(Look look, bool may_grow) {
  // A change of look alone, or a fall in level, swaps the hull without growth.
  if (may_grow && _ship->level() > _level) _growth.start(NEW_HULL);
  _level = _ship->level();
  _look = look;
  choose_hull();
  _pennant->mesh = _parts->pennant(_level, _look);
  _pennant->place(_parts->models().hull_mounts(_level).pennant.position);
}

void ShipVisual::place_glint() {
  const int spyglass = _ship->state.spyglass;
  _glint->visible = spyglass > 0;
  if (spyglass == 0) return;
  const Vec3 captain = _parts->models().hull_mounts(_level).captain.position;
  // The square is 2 wide before scaling, so a spyglass of level 1 gives a glint 0.65 m wide and
  // one of level 3 gives 1.05 m.
  _glint->place(captain + AT_BELT, 0.0, 0.5 * (0.45 + 0.2 * spyglass));
  const engine::Vec4 light = engine::linear(engine::lightened(level_color(spyglass), 0.4));
  _glint->extra = engine::Vec4(Vec3(light), 1.3f * static_cast<float>(_ship->id()));  // neighbours flash in turn
}

void ShipVisual::frame(double dt) {
  _armament.frame(dt);
  _plating.frame(dt);
  _cover.frame(dt);
  if (_growth.frame(dt)) _hull->place(Vec3(0.0f), 0.0, _growth.size());
  // Falls from 1 to 0 within FLASH_S: a frame of 0.035 s takes away a quarter.
  _flash = std::max(0.0, _flash - dt / FLASH_S);
  _soft_flash = std::max(0.0, _soft_flash - dt / SOFT_FLASH_S);
  const ShipState& state = _ship->state;
  // The share of the hull that is lost: 30 points left of 120 give 0.75. The lower bound of 1
  // avoids dividing by zero.
  _hull->extra.z = static_cast<float>(engine::clamp(1.0 - state.hull_hp / std::max(1.0, state.hull_max), 0.0, 1.0));
  // One number carries both flashes: above zero for a hit that harms, below for one that doesn't.
  // The harmful one goes first if both are running.
  _hull->extra.w = static_cast<float>(_flash > 0.0 ? _flash : -_soft_flash);
}

void ShipVisual::show_closely(bool on) {
  if (on == _closely) return;
  _closely = on;
  _armament.show(on);
  _plating.show_closely(on);
  choose_hull();
}

void ShipVisual::show_distant(bool on) {
  if (std::exchange(_distant, on) != on) choose_hull();
}

void ShipVisual::choose_hull() {
  // Closeness wins over distance, so _distant matters only once the ship is no longer shown
  // closely.
  _hull->mesh = _closely   ? _parts->hull(_level, _look)
                : _distant ? _parts->distant_hull(_level, _look)
                           : _parts->far_hull(_level, _look);
}

// Roll is complete at 0.55 of the time, while the bow starts to rise at 0.25 and the descent at
// 0.1. At 0.55 the ship is about a third of the way down. `duration` must be above zero.
Mat4 ShipVisual::sink_pose(double t, double duration) const {
  const HullInfo& hull = _parts->models().hull_info(_level);
  const double k = engine::clamp(t / duration, 0.0, 1.0);
  const double side = _ship->id() % 2 == 0 ? 1.0 : -1.0;  // with +1 port rises
  const double roll = radians(SINK_ROLL_DEG) * smoothstep(0.0, 0.55, k) * side;
  const double pitch = -radians(SINK_PITCH_DEG) * smoothstep(0.25, 1.0, k);  // the bow rises
  const double depth = (hull.overall_height + hull.draft + SINK_CLEAR_M) * std::pow(smoothstep(0.1, 1.0, k), 1.6);
  // Each glm call multiplies on the right, so a point is rolled first, then pitched, then lowered.
  // The descent thus stays vertical however far the ship leans.
  const Mat4 down = glm::translate(Mat4(1.0f), Vec3(0.0f, -depth, 0.0f));
  const Mat4 tilted = glm::rotate(down, static_cast<float>(pitch), Vec3(1.0f, 0.0f, 0.0f));
  return glm::rotate(tilted, static_cast<float>(roll), Vec3(0.0f, 0.0f, 1.0f));
}

}  // namespace kav
