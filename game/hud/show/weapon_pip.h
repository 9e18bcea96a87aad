// One cannon or harpoon launcher on the weapon bar: empty, loaded, reloading, or with its line out.
#pragma once

#include "engine/show/ui/tween.h"
#include "game/hud/show/drawn.h"

namespace kav {

struct WeaponPipShown {
  int level = 0;       // 0: an empty slot
  double ready = 0.0;  // 0 to 1
  bool line_out = false;
  void settle() { ready = settled_share(ready, 0.008); }
  bool operator==(const WeaponPipShown&) const = default;
};
class WeaponPip final : public Drawn<WeaponPipShown> {
 public:
  using Drawn::Drawn;

  void frame(const WeaponPipShown& now, double dt);  // show(), and flashes when a reload has just ended
  void pulse(engine::Tweens& tweens);                // a better weapon has been mounted

 private:
  engine::Vec2 content_size() const override;
  void draw(engine::Canvas& canvas) override;
  void draw_face(engine::Canvas& canvas, const engine::Vec2& center, const engine::Color& color) const;
  void draw_pulse(engine::Canvas& canvas, const engine::Vec2& center, const engine::Color& color) const;

  double _flash_s = 0.0;  // that are left
  double _pulse = 1.0;    // 0 to 1; 1: none runs
};

}  // namespace kav
