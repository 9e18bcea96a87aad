#include "game/hud/show/hit_words.h"

#include "game/hud/show/on_screen.h"

namespace kav {
namespace {

using engine::Vec2, engine::Vec3;

constexpr int SIZE = 48, OUTLINE = 11;
constexpr double FARTHEST_M = 260.0, LIFE_S = 0.95;
constexpr double ABOVE_M = 4.0, RISES_M = 2.8;

// It bursts in, larger than it stays.
double size_at(double share) {
  constexpr double LARGEST_AT = 0.1, SETTLED_AT = 0.24;
  if (share < LARGEST_AT) return engine::lerp(0.35, 1.3, share / LARGEST_AT);
  return engine::lerp(1.3, 1.0, std::min((share - LARGEST_AT) / (SETTLED_AT - LARGEST_AT), 1.0));
}

}  // namespace

HitWords::HitWords(const HudBase& base) : _base(base), _layer(base.root.make<engine::Control>("HitWords")) {
  _layer.fill_parent();
  for (Word& word : _words) {
    word.label = &_layer.make<engine::Label>("HIT!", base.kit.text(SIZE, C_CREAM, Face::DISPLAY, OUTLINE));
    word.label->set_visible(false);
  }
}

void HitWords::on_hit(const Hit& hit) {
  const Ship* const player = _base.match.sim.player();  // he has other signs for his own
  if (hit.attacker == player || &hit.target == player || glm::distance(_base.view.pos, hit.pos) > FARTHEST_M) return;
  Word& oldest = *std::ranges::max_element(_words, {}, &Word::age);
  oldest = {oldest.label, &hit.target, hit.pos - hit.target.position(), 0.0};
}

void HitWords::frame(const HudFrame& frame) {
  _layer.set_visible(!frame.chart_open);
  for (Word& word : _words) {
    const double share = word.age / LIFE_S;
    word.age += frame.dt;
    std::optional<Vec2> at;
    if (share < 1.0) {
      const double left = 1.0 - share;
      const double height = ABOVE_M + RISES_M * (1.0 - left * left);
      at = screen_of(_base, engine::on_sea(_base.camera.drawn(*word.ship).pos, height) + word.off);
    }
    word.label->set_visible(at.has_value());
    if (!at) continue;
    word.label->place(*at - word.label->min_size() * 0.5f);
    word.label->scale = Vec2(size_at(share));
    word.label->modulate.a = static_cast<float>(1.0 - engine::smoothstep(0.6, 1.0, share));
  }
}

}  // namespace kav
