// What the simulation says to whoever shows and sounds the match. Empty by default, and free of limits:
// how far a cue reaches is the listener's business.
#pragma once

#include <string_view>

#include "engine/maths.h"
#include "game/rules/slot_key.h"

namespace kav {

class Ship;

class MatchCues {
 public:
  virtual ~MatchCues() = default;

  // A weapon goes off: fire and smoke at its mouth.
  virtual void muzzle(const Ship& /*ship*/, SlotKey /*slot*/, const engine::Vec3& /*pos*/,
                      const engine::Vec3& /*direction*/) {}
  virtual void recoil(const Ship& /*ship*/, SlotKey /*slot*/) {}

  // Something strikes a ship. Of its damage, `shield` was absorbed and `hull` went through; a harpoon does none.
  virtual void hit(const Ship& /*ship*/, const engine::Vec3& /*pos*/, const engine::Vec3& /*normal*/, double /*shield*/,
                   double /*hull*/) {}
  virtual void hull_flash(const Ship& /*ship*/) {}  // the whole hull lights up
  virtual void flash(const engine::Vec3& /*pos*/, double /*size*/) {}
  virtual void spark(const engine::Vec3& /*pos*/) {}
  virtual void splash(const engine::Vec3& /*pos*/) {}  // on the flat sea; the waves are the listener's

  virtual void shake(const engine::Vec3& /*pos*/, double /*strength*/) {}  // as felt at the place itself
  virtual void sound(std::string_view /*name*/, const engine::Vec3& /*pos*/, double /*volume_db*/ = 0.0) {}
};

}  // namespace kav
