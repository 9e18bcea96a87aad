// A ship in a match: its record, its helm, where it is and how it sails.
//
// Ships live as long as their match and never move in memory; elsewhere a ship is a reference or an id.
// Drawn poses, sinking hulls and the like belong to whoever shows the ship.
#pragma once

#include <array>
#include <optional>

#include "engine/maths.h"
#include "game/naval/kav_models.h"
#include "game/rules/ship_state.h"

namespace kav {

// How the lesson sea keeps a ship from harm.
struct Guard {
  double floor = -1.0;           // a share of its hull below which it never falls, and so it can't be lost; −1: none
  bool allows_boarding = false;  // but it can be lost to a boarding
  bool no_harm = false;          // cannonballs do it nothing
  bool no_hook = false;
};

class Ship {
 public:
  Ship(ShipState record, const Models& models);

  ShipState state;
  int throttle = 0;                     // −1 astern to 3 full ahead
  double rudder = 0.0;                  // −1 to 1; positive turns the bow to starboard and lowers the yaw
  double speed = 0.0;                   // along the heading, negative astern
  bool locked = false;                  // held still in a deck battle
  bool cutting = false;                 // the crew cuts harpoon lines; Combat::set_cutting sets it
  std::optional<double> aim_error_deg;  // of the bot captain; counts only while a bot sails the ship
  Guard guard;
  double reel_factor = 1.0;  // on the speed at which its harpoon lines draw

  int id() const { return state.id; }
  bool afloat() const { return state.alive; }
  bool can_act() const { return afloat() && !locked; }

  // One fixed step of sailing. A locked or sunk ship stands still.
  void tick(double dt);
  void collision_bump(double factor);
  int effective_throttle() const;
  void hold_floor();  // of its guard

  const engine::Vec2& pos2() const { return _pos; }
  engine::Vec3 position() const { return {_pos.x, 0.0f, _pos.y}; }
  double yaw() const { return _yaw; }
  const engine::Vec2& heading() const { return _heading; }              // (x, z)
  engine::Vec2 port_beam() const { return {_heading.y, -_heading.x}; }  // (x, z)
  engine::Vec2 beam(Side side) const { return side == Side::PORT ? port_beam() : -port_beam(); }
  const engine::Vec2& velocity() const { return _velocity; }
  double off_bow(const engine::Vec2& point) const;  // 0 to π: the angle between the heading and the way there

  void teleport(const engine::Vec2& pos, double yaw);
  void shift(const engine::Vec2& delta) { _pos += delta; }
  void set_yaw(double yaw);
  // Of a replica: where its server has the ship, which `drift` carries beyond what it sails.
  void apply_net_pose(const engine::Vec2& pos, double yaw, double way, const engine::Vec2& drift);

  // Takes over a changed level and counts the change, so that whoever draws the ship can follow.
  void refresh();
  int refreshes() const { return _refreshes; }

  int level() const { return _level; }
  double hull_length() const { return _hull->length; }
  double masthead() const { return _hull->overall_height; }  // above the sea
  double radius() const { return _radius; }
  // Bow, middle and stern; each circle has radius().
  std::array<engine::Vec2, 3> keel_circles() const;
  double reach() const { return _reach; }  // from its place to the farthest edge of these

  Mount mount_local(SlotKey slot) const;
  engine::Vec3 to_world(const engine::Vec3& local) const;  // from the ship's frame
  engine::Vec3 direction_to_world(const engine::Vec3& local) const;

 private:
  void apply_level();
  void change_speed(double dt);
  void turn(double dt);
  void drift(double dt);

  const Models* _models;
  const HullInfo* _hull = nullptr;
  int _level = 0;
  int _refreshes = 0;
  double _radius = 0.0;
  double _keel_step = 0.0;
  double _reach = 0.0;
  std::array<double, 5> _stage_speeds{};  // for throttle −1 to 3
  engine::Vec2 _pos{0.0f}, _velocity{0.0f}, _heading{0.0f, 1.0f};
  double _yaw = 0.0;
  double _grip_dt = 0.0;  // the step length that _grip was worked out for
  float _grip = 0.0f;     // share of the way that the velocity goes toward the heading in one step
};

}  // namespace kav
