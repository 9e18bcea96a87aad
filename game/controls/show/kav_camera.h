// The eyes of a match: follows a ship, looks where the player turns them, and tells what he aims at.
//
// Moves once a frame, after the steps, so that a step aims by the view that the player saw. Blows shake the
// picture alone, never the aim.
#pragma once

#include <functional>

#include "engine/show/scene.h"
#include "engine/signal.h"
#include "game/controls/show/camera_pose.h"
#include "game/controls/show/camera_rig.h"
#include "game/controls/show/camera_shake.h"
#include "game/controls/show/player_actions.h"
#include "game/controls/show/spyglass.h"
#include "game/controls/show/target_lock.h"
#include "game/naval/kav_sim.h"

namespace kav {

struct ShownFighter;

// What the camera has to know of the drawn match.
struct DrawnMatch {
  std::function<double(double x, double z)> sea_height;
  std::function<double(const engine::Vec2&)> ground_height;  // below the sea off the islands
  std::function<ShipPose(const Ship&)> pose;
  std::function<const BattleSight*(const Ship&)> battle;  // that the ship is in; none when it isn't shown
  std::function<ShownFighter(const Ship&, std::size_t person)> fighter;  // the captain is 0
  engine::Vec2 sun{0.0f, 1.0f};                                          // toward it
};

class Camera : public engine::Listener {
 public:
  // Follows the player's ship and writes its view into the scene's.
  Camera(engine::CameraView& view, const Sim& sim, const engine::Actions& actions, DrawnMatch drawn);

  // Follows whom the match follows, and is shaken by what happens near.
  void listen(MatchEvents& events, Viewpoint& view);
  void handle(const engine::InputEvent& event);  // what the user interface left over
  void frame(double dt);

  // --- whom it follows ----------------------------------------------------------------------------------
  Ship& ship() const { return *_ship; }
  void set_target(Ship& ship);  // glides to one that is near, jumps to any other
  ShipPose drawn(const Ship& ship) const { return _drawn.pose(ship); }  // where any ship is seen in this frame

  ShownFighter fighter(const Ship& ship, std::size_t person) const;  // in a deck battle; the captain is 0

  // --- looking around -----------------------------------------------------------------------------------
  bool controls_enabled = true;  // for mouse, stick and keys
  bool mouse_look = false;       // the mouse is captured, and its motion turns the view
  double sensitivity = 1.0;
  bool invert_y = false;
  double recenter_s;           // without a look until the view turns ahead again; infinite: never
  bool hold_recenter = false;  // not as long as this is set
  bool look_active = false;    // a finger is turning the view, and a lock doesn't

  void look_by(double right_deg, double down_deg);  // by finger; one that turns far away from a lock ends it
  void zoom_by(double metres);
  void recenter();
  double yaw_offset() const { return _yaw_offset; }  // of the view from the ship's bow, −π to π; port is positive

  // --- aiming -------------------------------------------------------------------------------------------
  engine::Vec3 aim_point() const;  // on the waves
  Side aim_side() const;           // the broadside that faces the view
  // The ship that the player means; nullptr for none. Without a range, as far as cannons or the spyglass make sense.
  Ship* aim_target(double max_range = 0.0) const;

  // The view turns toward a locked ship, and aiming prefers it. It ends with either ship, out of sight or reach.
  void set_lock(Ship* ship);
  Ship* lock_target() const { return _lock.ship(); }
  engine::Signal<Ship*> lock_changed;
  void set_assist_target(Ship* ship, double seconds);  // meant when the player looks at none

  // --- the spyglass -------------------------------------------------------------------------------------
  void set_spyglass(int level) { _spyglass.set(level); }  // 0 lowers it
  bool is_spyglass() const { return _spyglass.raised(); }
  double spy_range() const;
  bool in_spyglass_view(const engine::Vec3& pos) const;

 private:
  void on_focus_changed(Ship& ship);  // lets the player see his ship sink first
  void on_collided(const Impact& impact);
  void on_shot(const Shot& shot);
  void on_hit(const Hit& hit);
  void on_harpooned(const Harpooned& news);
  void feel(const engine::Vec3& pos, double strength);

  void find_ship();
  void jump();

  void look(double right_deg, double down_deg);
  void look_by_stick(double dt);
  void limit_look();
  void recenter_slowly(double dt);

  engine::Vec2 way_to_lock() const;
  double turn_to_lock() const;
  void follow_lock(double dt);
  void look_at_lock(double dt);

  CameraPose wanted_pose(double dt);
  CameraPose battle_pose(const BattleSight& sight) const;
  CameraPose ship_pose(double dt);
  CameraPose chase_pose() const;
  CameraPose spyglass_pose() const;
  CameraPose wreck_pose(double dt);
  CameraPose triumph_pose(double dt) const;
  double triumph_bearing(double distance) const;
  CameraPose over_trees(const engine::Vec3& point, double yaw, double distance, double height) const;
  void move_to(const CameraPose& wanted, double dt);

  double magnification() const;

  engine::CameraView& _view;
  const Sim& _sim;
  const engine::Actions& _actions;
  const DrawnMatch _drawn;

  Ship* _ship;
  ShipPose _at;  // where it's drawn in this frame
  CameraRig _rig;
  double _time = 0.0;    // view seconds
  bool _placed = false;  // else the next frame jumps to the wanted pose
  CameraPose _pose;
  double _wanted_yaw = 0.0;

  double _yaw_offset = 0.0, _pitch_offset_deg = 0.0;  // from the view at rest
  double _zoom;                                       // m behind the smallest ship
  double _idle_s = 0.0;                               // since the last look
  double _wreck_s = 0.0;                              // spent on a sunk ship
  Ship* _next = nullptr;                              // followed after that
  bool _in_battle = false, _at_bow = false;
  double _battle_blend = 0.0, _battle_fov_deg;

  TargetLock _lock;
  Ship* _assist = nullptr;
  double _assist_until = 0.0;
  Spyglass _spyglass;
  CameraShake _shake;
};

}  // namespace kav
