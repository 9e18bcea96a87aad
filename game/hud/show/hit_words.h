// "HIT!" over ships near by that other captains strike where no shot does harm, as in a harbour.
#pragma once

#include "game/hud/show/hud_frame.h"

namespace kav {

class HitWords final : public engine::Listener {
 public:
  explicit HitWords(const HudBase& base);
  void listen(MatchEvents& events) { events.lobby_hit.connect<&HitWords::on_hit>(*this); }
  void frame(const HudFrame& frame);

 private:
  struct Word {
    engine::Label* label;
    const Ship* ship = nullptr;
    engine::Vec3 off{0.0f};  // from its middle
    double age = engine::INF;
  };
  void on_hit(const Hit& hit);

  const HudBase _base;
  engine::Control& _layer;
  std::array<Word, 5> _words;
};

}  // namespace kav
