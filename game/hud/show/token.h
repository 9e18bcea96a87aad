// One fighter of a deck battle: portrait, weapon, armour, health.
#pragma once

#include "game/hud/show/drawn.h"

namespace kav {

struct TokenShown {
  engine::SpriteRef who;
  engine::SpriteRef weapon, armor;  // beside the portrait; none: nothing there
  int gun_level = 0;                // above 0: the weapon lies on the portrait, as a chip of this level
  std::optional<double> health;     // share; none: no bar
  bool down = false;
  void settle() {
    if (health) health = settled_share(*health, 0.005);
  }
  bool operator==(const TokenShown&) const = default;
};
class Token final : public Drawn<TokenShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
  void draw_health(engine::Canvas& canvas) const;
};

}  // namespace kav
