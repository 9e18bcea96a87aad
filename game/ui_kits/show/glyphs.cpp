#include "game/ui_kits/show/glyphs.h"

#include "engine/fixed_list.h"
#include "engine/show/ui/containers.h"
#include "game/ui_kits/show/shapes.h"

namespace kav {

using engine::Canvas, engine::Color, engine::Rect, engine::Vec2;

const std::array<TouchLegendRow, 9> TOUCH_LEGEND{{
    {TouchControl::LEVER, "SAILS lever: push up to sail faster, pull down to stop or reverse"},
    {TouchControl::HELM, "HELM: slide left or right to steer"},
    {TouchControl::LOOK, "Drag anywhere else to look around · pinch to zoom"},
    {TouchControl::FIRE, "FIRE: shoots the side you are looking at"},
    {TouchControl::HARPOON, "HARPOON: glows cyan when a ship is in reach"},
    {TouchControl::CUT, "CUT: cuts the harpoon lines on you"},
    {TouchControl::SPY, "SPY: look far and read other ships"},
    {TouchControl::LOCK, "Tap a ship or LOCK to lock it · NEXT switches"},
    {TouchControl::SHIELD, "SHIELD / REPAIR: use a keg or a kit (they show while you carry one)"},
}};

namespace {

constexpr Color DARK = ink(0.94), DISC = ink(0.88);

// Draws on a square of 2 by 2 around the middle of a rectangle.
class Glyph {
 public:
  Glyph(Canvas& canvas, const Rect& rect)
      : _canvas(canvas), _center(rect.center()), _unit(std::min(rect.size.x, rect.size.y) / 2.0f) {}

  const Vec2& center() const { return _center; }
  double unit() const { return _unit; }
  double line() const { return std::max(0.1, 2.0 / _unit); }  // at least 2 px
  void disc(const Vec2& at, double radius, const Color& color) { draw_disc(_canvas, on(at), radius * _unit, color); }
  void ring(const Vec2& at, double radius, double width, const Color& color) {
    draw_ring(_canvas, on(at), radius * _unit, width * _unit, color);
  }
  void stroke(std::initializer_list<Vec2> points, double width, const Color& color) {
    draw_stroke(_canvas, placed(points), width * _unit, color);
  }
  void outline(std::initializer_list<Vec2> points, double width, const Color& color) {
    draw_outline(_canvas, placed(points), width * _unit, color);
  }
  void fill(std::initializer_list<Vec2> points, const Color& color) {
    _canvas.draw_colored_polygon(placed(points), color, true);
  }
  void box(const Vec2& from, const Vec2& size, double border, const Color& color) {
    _canvas.draw_rect(Rect{on(from), size * _unit}.grown(border * _unit), color);
  }
  // The round button that most controls are.
  void button(const Color& rim) {
    disc(Vec2(0.0f), 0.95, DARK);
    disc(Vec2(0.0f), 0.82, DISC);
    ring(Vec2(0.0f), 0.86, line(), rim);
  }

 private:
  Vec2 on(const Vec2& at) const { return _center + at * _unit; }
  std::span<const Vec2> placed(std::initializer_list<Vec2> points) {
    _points.clear();
    for (const Vec2& point : points) _points.push_back(on(point));
    return _points;
  }

  Canvas& _canvas;
  const Vec2 _center;
  const float _unit;
  engine::FixedList<Vec2, 12> _points;
};

void draw_lever(Glyph& glyph) {
  const double line = glyph.line();
  glyph.stroke({{0.0f, -0.9f}, {0.0f, 0.9f}}, 2.4 * line, DARK);
  glyph.stroke({{0.0f, -0.9f}, {0.0f, 0.9f}}, line, C_TRIM);
  for (int notch = 0; notch < 5; ++notch) {
    const float y = -0.8f + 0.4f * static_cast<float>(notch);
    glyph.stroke({{-0.28f, y}, {0.28f, y}}, 0.7 * line, notch == 4 ? C_DANGER : C_TRIM);
  }
  glyph.box({-0.6f, -0.62f}, {1.2f, 0.5f}, 0.6 * line, DARK);
  glyph.box({-0.6f, -0.62f}, {1.2f, 0.5f}, 0.0, READY_COLOR);
}

void draw_helm(Glyph& glyph) {
  constexpr Vec2 HUB{0.15f, -0.05f};
  constexpr float WHEEL = 0.5f;
  const double line = glyph.line();
  glyph.stroke({{-0.95f, 0.35f}, {0.95f, 0.35f}}, 2.2 * line, DARK);
  glyph.stroke({{-0.95f, 0.35f}, {0.95f, 0.35f}}, line, C_TRIM);
  glyph.disc(HUB, WHEEL + line, DARK);
  glyph.ring(HUB, WHEEL, 1.2 * line, READY_COLOR);
  for (int spoke = 0; spoke < 8; ++spoke) {
    const Vec2 way = pointing(spoke * engine::TAU / 8.0) * WHEEL;
    glyph.stroke({HUB + way * 0.2f, HUB + way * 1.35f}, 0.8 * line, READY_COLOR);
  }
  glyph.disc(HUB, 0.22 * WHEEL, READY_COLOR);
}

void draw_look(Glyph& glyph) {
  const auto at = [](int step) {
    const float t = static_cast<float>(step) / 8.0f;
    return Vec2(-0.85f + 1.7f * t, 0.25 - 0.55 * std::sin(engine::PI * t));
  };
  const auto arch = {at(0), at(1), at(2), at(3), at(4), at(5), at(6), at(7), at(8)};
  glyph.stroke(arch, 2.4 * glyph.line(), DARK);
  glyph.stroke(arch, glyph.line(), C_PARCH);
  glyph.fill({at(8) + Vec2(0.28f, 0.0f), at(8) + Vec2(-0.12f, 0.22f), at(8) - Vec2(0.12f, 0.22f)}, C_PARCH);
  glyph.disc(at(0), 0.2, DARK);
  glyph.disc(at(0), 0.14, READY_COLOR);
}

void draw_spyglass(Glyph& glyph) {
  constexpr Vec2 WAY{0.8944f, -0.4472f};
  glyph.button(READY_COLOR);
  glyph.stroke({WAY * -0.62f, WAY * -0.2f}, 0.14, C_PARCH);  // pulled out in three parts
  glyph.stroke({WAY * -0.24f, WAY * 0.2f}, 0.24, C_PARCH);
  glyph.stroke({WAY * 0.16f, WAY * 0.6f}, 0.36, C_PARCH);
  glyph.stroke({WAY * 0.52f, WAY * 0.62f}, 0.48, C_PARCH);
}

void draw_lock(Glyph& glyph) {
  constexpr float FAR = 0.45f, NEAR = 0.45f * FAR;
  glyph.button(READY_COLOR);
  for (const Vec2& corner : {Vec2(-1.0f, -1.0f), Vec2(1.0f, -1.0f), Vec2(1.0f, 1.0f), Vec2(-1.0f, 1.0f)}) {
    glyph.stroke({corner * Vec2(NEAR, FAR), corner * FAR, corner * Vec2(FAR, NEAR)}, glyph.line(), C_PARCH);
  }
  glyph.disc(Vec2(0.0f), 0.12, C_PARCH);
}

void draw_shield(Glyph& glyph) {
  const auto outline = {Vec2(-0.5f, -0.46f), Vec2(0.5f, -0.46f),   Vec2(0.5f, -0.08f), Vec2(0.275f, 0.26f),
                        Vec2(0.0f, 0.46f),   Vec2(-0.275f, 0.26f), Vec2(-0.5f, -0.08f)};
  glyph.button(SHIELD.color);
  glyph.fill(outline, SHIELD.color);
  glyph.outline(outline, 0.6 * glyph.line(), DARK);
}

// Two arrows, out to the corners.
void draw_map(Glyph& glyph) {
  constexpr float TIP = 0.46f, HEAD = 0.36f;
  glyph.disc(Vec2(0.0f), 0.95, DARK);
  glyph.disc(Vec2(0.0f), 0.8, C_TRIM);
  for (const float way : {-1.0f, 1.0f}) {
    const Vec2 tip = way * Vec2(TIP, -TIP);
    glyph.stroke({0.2f * tip, tip}, 0.16, DARK);
    glyph.stroke({tip - way * Vec2(HEAD, 0.0f), tip, tip + way * Vec2(0.0f, HEAD)}, 0.16, DARK);
  }
}

class TouchGlyph final : public engine::Control {
 public:
  explicit TouchGlyph(TouchControl control) : _control(control) {}

 private:
  void draw(Canvas& canvas) override { draw_touch_glyph(canvas, _control, {Vec2(0.0f), size()}); }
  const TouchControl _control;
};

}  // namespace

void draw_touch_glyph(Canvas& canvas, TouchControl control, const Rect& rect) {
  Glyph glyph(canvas, rect);
  switch (control) {
    case TouchControl::LEVER:
      return draw_lever(glyph);
    case TouchControl::HELM:
      return draw_helm(glyph);
    case TouchControl::LOOK:
      return draw_look(glyph);
    case TouchControl::FIRE:
      glyph.button(READY_COLOR);
      return draw_cannon_glyph(canvas, glyph.center(), glyph.unit(), C_PARCH);
    case TouchControl::HARPOON:
      glyph.button(C_CYAN);
      return draw_harpoon_glyph(canvas, glyph.center(), glyph.unit(), C_PARCH);
    case TouchControl::CUT:
      glyph.button(C_DANGER);
      return draw_scissors_glyph(canvas, glyph.center(), glyph.unit(), C_PARCH);
    case TouchControl::SPY:
      return draw_spyglass(glyph);
    case TouchControl::LOCK:
      return draw_lock(glyph);
    case TouchControl::SHIELD:
    case TouchControl::REPAIR:
      return draw_shield(glyph);
    case TouchControl::MAP:
      return draw_map(glyph);
  }
}

// They are cut on a disc of 20 units.
static engine::Transform2 on_disc(const Vec2& center, double radius, double turn) {
  using engine::Transform2;
  return Transform2::moved(center) * Transform2::scaled(Vec2(radius / 20.0)) * Transform2::turned(turn);
}

void draw_cannon_glyph(Canvas& canvas, const Vec2& center, double radius, const Color& color) {
  constexpr Vec2 AXLE{-3.0f, 7.0f};
  canvas.push_transform(on_disc(center, radius, -0.22));
  canvas.draw_colored_polygon(
      std::array{Vec2(-11.0f, -6.0f), Vec2(11.0f, -3.6f), Vec2(11.0f, 3.6f), Vec2(-11.0f, 5.0f)}, color, true);
  canvas.draw_rect({{10.0f, -5.2f}, {3.4f, 10.4f}}, color);  // the muzzle's lip
  draw_disc(canvas, {-12.6f, -0.5f}, 2.4, color);
  draw_disc(canvas, AXLE, 6.8, ink(1.0));
  draw_ring(canvas, AXLE, 4.8, 1.8, color);
  for (int spoke = 0; spoke < 3; ++spoke) {
    const Vec2 way = pointing(spoke * engine::PI / 3.0) * 4.8f;
    draw_stroke(canvas, std::array{AXLE - way, AXLE + way}, 1.3, color);
  }
  canvas.pop_transform();
}

void draw_harpoon_glyph(Canvas& canvas, const Vec2& center, double radius, const Color& color) {
  canvas.push_transform(on_disc(center, radius, engine::PI / 4.0));
  draw_stroke(canvas, std::array{Vec2(0.0f, 11.0f), Vec2(0.0f, -7.0f)}, 2.6, color);
  canvas.draw_colored_polygon(
      std::array{Vec2(0.0f, -16.0f), Vec2(6.0f, -4.0f), Vec2(1.3f, -7.0f), Vec2(-1.3f, -7.0f), Vec2(-6.0f, -4.0f)},
      color, true);
  draw_ring(canvas, {0.0f, 13.0f}, 2.6, 1.7, color);
  canvas.pop_transform();
}

// Open, with the blades up. Drawn twice: first a little larger, as a dark outline.
void draw_scissors_glyph(Canvas& canvas, const Vec2& center, double radius, const Color& color) {
  constexpr Vec2 JOINT{0.0f, 0.5f};
  constexpr float HANDLE = 2.6f;
  canvas.push_transform(on_disc(center, radius, 0.0));
  for (const auto& [paint, joint_paint, grown] : {std::tuple(DARK, DARK, 1.5f), {color, C_TRIM, 0.0f}}) {
    const double stroke = 1.6 + grown;
    for (const float side : {-1.0f, 1.0f}) {
      const Vec2 tip(5.5f * side, -9.5f), way = engine::normalized(tip - JOINT);
      const Vec2 across = Vec2(-way.y, way.x) * (2.0f + grown), back = JOINT - way * grown;
      canvas.draw_colored_polygon(std::array{back + across, tip + way * grown, back - across}, paint, true);
      const Vec2 handle(-5.0f * side, 7.2f);
      draw_ring(canvas, handle, HANDLE, stroke, paint);
      draw_stroke(canvas, std::array{JOINT, handle - engine::normalized(handle - JOINT) * HANDLE}, stroke, paint);
    }
    draw_disc(canvas, JOINT, 1.2 + grown / 2.0, joint_paint);
  }
  canvas.pop_transform();
}

std::unique_ptr<engine::Control> make_touch_legend(const Kit& kit, const TouchLegendLook& look) {
  const double glyph = look.glyph_size;
  auto legend = std::make_unique<engine::Grid>(look.columns, Vec2(std::floor(0.6 * glyph), std::floor(0.3 * glyph)));
  const engine::TextStyleRef style =
      look.on_light ? kit.ink_text(look.text_size)
                    : kit.text(look.text_size, C_PARCH, Face::BODY, std::max(3, look.text_size / 9));
  for (const TouchLegendRow& row : TOUCH_LEGEND) {
    auto& line = legend->make<engine::Row>(std::floor(0.3 * glyph));
    auto& picture = line.make<TouchGlyph>(row.control);
    picture.set_min_size(Vec2(glyph));
    picture.set_lie(engine::Lie::FILL, engine::Lie::CENTER);
    auto& text = line.make<engine::Label>(row.text, style);
    if (look.width > 0.0) {
      text.set_wrap(engine::Wrap::WORDS);
      text.set_min_size({look.width - 1.3 * glyph, 0.0});
    }
  }
  return legend;
}

}  // namespace kav
