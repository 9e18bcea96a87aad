#include "game/controls/show/battle_view.h"

#include "game/naval/kav_boarding.h"

namespace kav {
namespace {

// For two ships of level 1; all grows with the longer one. The masts just fit in.
constexpr double DISTANCE_M = 32.0, HEIGHT_M = 13.0;  // of the camera from the point it looks at
constexpr double POINT_M = 5.5;                       // of that point above the sea
constexpr double ASIDE_DEG = 18.0;                    // off the line of the keels

}  // namespace

CameraPose battle_view(const Battle& battle, const Ship& own, double turn) {
  const bool attacks = battle.attacker == &own;
  const double own_yaw = attacks ? own.yaw() : battle.goal_yaw;
  const engine::Vec2 way = (battle.goal_pos - battle.attacker->pos2()) * (attacks ? 1.0f : -1.0f);
  const bool to_port = engine::cross(engine::exact::heading(own_yaw), way) <= 0.0;
  // Toward the stern a ship to port is on the right.
  const double yaw = own_yaw + (to_port ? engine::PI : 0.0) - engine::radians(ASIDE_DEG) + turn;
  const int level = std::max(battle.attacker->level(), battle.defender->level());
  const double size = at_level(SHIP_LEVELS, level).length / SHIP_LEVELS[1].length;
  const engine::Vec2 middle = (battle.attacker->pos2() + battle.goal_pos) * 0.5f;
  return looking_at(engine::on_sea(middle, POINT_M * size), yaw, DISTANCE_M * size, HEIGHT_M * size);
}

}  // namespace kav
