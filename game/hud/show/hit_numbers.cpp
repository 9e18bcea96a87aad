#include "game/hud/show/hit_numbers.h"

#include "game/hud/show/on_screen.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {
namespace {

using engine::Rect, engine::Vec2;

constexpr int SIZE = 34, TAG_SIZE = 26;
constexpr double LIFE_S = 1.1, MERGE_S = 0.75;
constexpr double RISE_PER_S = 60.0;
constexpr double GAP = 6.0;
constexpr float FROM_TOP = 4.0f;
constexpr double LEAST = 0.5;  // a smaller part isn't told apart

}  // namespace

HitNumbers::HitNumbers(const HudBase& base) : _base(base), _layer(base.root.make<engine::Control>("HitNumbers")) {
  const Kit& kit = base.kit;
  _layer.fill_parent();
  for (Number& number : _numbers) {
    auto& root = _layer.make<engine::Column>();
    root.set_visible(false);
    auto& broken = root.make<engine::Label>("SHIELD BROKEN", kit.text(TAG_SIZE, SHIELD.color, Face::DISPLAY));
    auto& row = root.make<engine::Row>(14.0);
    row.set_align(engine::Lie::CENTER);
    auto& shield = row.make<engine::Label>("", kit.text(SIZE, SHIELD.color, Face::DISPLAY));
    auto& hull = row.make<engine::Label>("", kit.text(SIZE, C_CREAM, Face::DISPLAY));
    number = {&root, &broken, &shield, &hull};
  }
}

void HitNumbers::listen(MatchEvents& events) {
  events.ship_hit.connect<&HitNumbers::on_hit>(*this);
  events.collided.connect<&HitNumbers::on_collided>(*this);
}

void HitNumbers::on_hit(const Hit& hit) {
  const Ship* player = _base.match.sim.player();
  if (hit.attacker != player || &hit.target == player) return;
  Number& number = add(hit.target, hit.damage, hit.shield);
  if (hit.shield > 0.0 && hit.target.state.shield <= 0.0) number.broken->set_visible(true);
}

void HitNumbers::on_collided(const Impact& impact) {
  if (impact.other == _base.match.sim.player() && impact.damage > 0.0) add(impact.ship, impact.damage, 0.0);
}

// Blows that follow one another add up, as long as they strike the same ship.
HitNumbers::Number& HitNumbers::add(const Ship& ship, double damage, double absorbed) {
  Number& number = number_for(ship);
  number.damage += damage;
  number.absorbed += absorbed;
  number.age = 0.0;
  write_damage(number);
  return number;
}

HitNumbers::Number& HitNumbers::number_for(const Ship& ship) {
  Number& newest = _numbers[_newest];
  if (newest.ship == &ship && newest.age < MERGE_S) {
    bump(_base.tweens, *newest.root, 1.15, 0.2);
    return newest;
  }
  _newest = (_newest + 1) % _numbers.size();
  Number& next = _numbers[_newest];
  next = {next.root, next.broken, next.shield, next.hull, &ship};
  next.broken->set_visible(false);
  return next;
}

void HitNumbers::write_damage(const Number& number) {
  const double shield = std::min(number.absorbed, number.damage), hull = number.damage - shield;
  const bool both = shield >= LEAST && hull >= LEAST, only_shield = shield >= LEAST && !both;
  number.shield->set_visible(shield >= LEAST);
  number.hull->set_visible(!only_shield);
  write(*number.shield, "−{:.0f}", engine::round_half_away(both ? shield : number.damage));
  write(*number.hull, "−{:.0f}", engine::round_half_away(both ? hull : number.damage));
}

void HitNumbers::frame(const HudFrame& frame) {
  _layer.set_visible(!frame.chart_open);
  for (Number& number : _numbers) {
    if (!number.ship) continue;
    number.root->set_visible(number.age < LIFE_S);
    if (number.age >= LIFE_S) {
      number.ship = nullptr;
      continue;
    }
    place(number, frame);
    number.root->modulate.a = static_cast<float>(engine::clamp(1.4 - 1.3 * number.age, 0.0, 1.0));
    number.age += frame.dt;
  }
}

// --- where they stand

Rect HitNumbers::beside(const Rect& home, Spot spot, const Vec2& size) {
  constexpr float BESIDE = 12.0f, NAME_HEIGHT = 30.0f;
  const float name_y = home.pos.y + std::min(home.size.y, NAME_HEIGHT) / 2.0f - size.y / 2.0f;
  const float centered = home.center().x - size.x / 2.0f;
  const std::array<Vec2, 4> places{Vec2(centered, home.pos.y - static_cast<float>(GAP) - size.y),
                                   Vec2(home.end().x + BESIDE, name_y), Vec2(home.pos.x - BESIDE - size.x, name_y),
                                   Vec2(centered, home.end().y + static_cast<float>(GAP))};
  return {places[static_cast<std::size_t>(spot)], size};
}

void HitNumbers::place(Number& number, const HudFrame& frame) {
  const Vec2 size = number.root->min_size();
  const Rect home = home_of(*number.ship, frame);
  if (!number.spot || !is_free(beside(home, *number.spot, size), frame)) {
    number.spot = choose_spot(home, size, frame);
  }
  Rect rect = beside(home, *number.spot, size);
  if (number.spot == Spot::ABOVE) {
    rect.pos.y -= static_cast<float>(RISE_PER_S * number.age);
    rect.pos.y -= lift_clear(frame, rect, GAP);
  }
  number.root->place(glm::max(rect.pos, Vec2(FROM_TOP)));
}

// Its name, or where that would be; beside the reticle for a ship out of sight.
Rect HitNumbers::home_of(const Ship& ship, const HudFrame& frame) const {
  for (const HudFrame::Plate& plate : frame.plates) {
    if (plate.ship == &ship) return plate.rect;
  }
  const std::optional<Vec2> mast = screen_of(_base, ship, name_height(ship));
  if (mast && Rect{Vec2(0.0f), _layer.size()}.contains(*mast)) return {*mast, Vec2(0.0f)};
  return {_layer.size() * 0.5f + Vec2(135.0f, -46.0f), Vec2(0.0f)};
}

// The first that is free; above, for all of the way that the number rises.
HitNumbers::Spot HitNumbers::choose_spot(const Rect& home, const Vec2& size, const HudFrame& frame) const {
  const Rect above = beside(home, Spot::ABOVE, size);
  const auto way = static_cast<float>(RISE_PER_S * LIFE_S);
  if (is_free(above.grown({0.0f, way, 0.0f, 0.0f}), frame)) return Spot::ABOVE;
  for (const Spot spot : {Spot::RIGHT, Spot::LEFT, Spot::BELOW}) {
    if (is_free(beside(home, spot, size), frame)) return spot;
  }
  return Spot::ABOVE;
}

bool HitNumbers::is_free(const Rect& rect, const HudFrame& frame) const {
  const Rect canvas{Vec2(0.0f), _layer.size()};
  const auto covers = [&](const Rect& readout) { return readout.overlaps(rect); };
  return canvas.contains(rect.pos) && canvas.contains(rect.end()) && std::ranges::none_of(frame.corners, covers) &&
         !in_the_way(frame, rect, GAP - 0.5);
}

}  // namespace kav
