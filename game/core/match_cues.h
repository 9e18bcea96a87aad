// What the simulation says to whoever shows and sounds the match. Empty by default, and free of limits:
// how far a cue reaches is the listener's business.
#pragma once

#include <string_view>

#include "engine/maths.h"
#include "game/core/slot_key.h"

namespace kav {

class Ship;

class MatchCues {
 public:
  virtual ~MatchCues() = default;

  virtual void muzzle(const Ship& /*ship*/, SlotKey /*slot*/, const engine::Vec3& /*pos*/,
                      const engine::Vec3& /*direction*/) {}
  virtual void hit(const Ship& /*ship*/, const engine::Vec3& /*pos*/, const engine::Vec3& /*normal*/,
                   bool /*shield_held*/) {}
  virtual void splash(const engine::Vec3& /*pos*/, bool /*big*/) {}
  virtual void ground_hit(const engine::Vec3& /*pos*/) {}
  virtual void recoil(const Ship& /*ship*/, SlotKey /*slot*/) {}
  virtual void sound(std::string_view /*name*/, const engine::Vec3& /*pos*/) {}
};

}  // namespace kav
