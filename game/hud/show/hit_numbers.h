// What the player's blows have done, as numbers that rise from the ships he strikes.
#pragma once

#include "game/hud/show/hud_frame.h"

namespace kav {

class HitNumbers : public engine::Listener {
 public:
  explicit HitNumbers(const HudBase& base);
  void listen(MatchEvents& events);
  void frame(const HudFrame& frame);

 private:
  enum class Spot { ABOVE, RIGHT, LEFT, BELOW };  // beside the ship's name
  struct Number {
    engine::Column* root;
    engine::Label *broken, *shield, *hull;
    const Ship* ship = nullptr;  // none: not in use
    double damage = 0.0, absorbed = 0.0;
    double age = 0.0;
    std::optional<Spot> spot = {};
  };

  void on_hit(const Hit& hit);
  void on_collided(const Impact& impact);
  Number& add(const Ship& ship, double damage, double absorbed);
  Number& number_for(const Ship& ship);
  void write_damage(const Number& number);

  void place(Number& number, const HudFrame& frame);
  static engine::Rect beside(const engine::Rect& home, Spot spot, const engine::Vec2& size);
  engine::Rect home_of(const Ship& ship, const HudFrame& frame) const;
  Spot choose_spot(const engine::Rect& home, const engine::Vec2& size, const HudFrame& frame) const;
  bool is_free(const engine::Rect& rect, const HudFrame& frame) const;

  const HudBase _base;
  engine::Control& _layer;
  std::array<Number, 8> _numbers;
  std::size_t _newest = 0;
};

}  // namespace kav
