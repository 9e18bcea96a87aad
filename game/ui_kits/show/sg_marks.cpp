/*
 * Builds and paints small status marks out of circles, fans, style boxes, sprites and labels.
 * Constructors turn points into pixels and make the children; what has no child of its own is
 * painted later, either by an overridden draw() or by a painter that carries its measures with it.
 * Marks that can change keep their last value, and their setters either repaint or pass the change
 * on to the children. Proportions are mostly shares of the mark's size, so one set of numbers
 * serves small and large marks.
 */
#include "game/ui_kits/show/sg_marks.h"

#include "engine/show/color.h"
#include "engine/text.h"
#include "game/rules/kav_config.h"

namespace kav {

using engine::Canvas;
using engine::Color;
using engine::Lie;
using engine::Rect;
using engine::Sides;
using engine::Vec2;
using engine::with_alpha;

namespace {

// An ellipse that is full up to a share of its radius and gone at its edge.
void draw_radial(Canvas& canvas, const Rect& box, const Color& color, double full_until) {
  constexpr int POINTS = 40;
  const engine::CanvasList::Paint full(color);
  // The centre plus an inner and an outer ring of 40 points each. Every step round takes one
  // triangle to the inner ring and a quad of two triangles beyond it, hence three per step.
  Canvas::Shape shape = canvas.add_shape(1 + 2 * POINTS, 3 * POINTS);
  shape.point(box.center(), full);
  for (int i = 0; i < POINTS; ++i) {
    const Vec2 out = Vec2(std::cos(engine::TAU * i / POINTS), std::sin(engine::TAU * i / POINTS)) * box.size * 0.5f;
    shape.point(box.center() + out * static_cast<float>(full_until), full);
    shape.point(box.center() + out, full.faded());
  }
  for (int i = 0; i < POINTS; ++i) {
    // The remainder closes the ring: at i = 39, a is 79 and b is 1 again.
    const int a = 1 + 2 * i, b = 1 + 2 * ((i + 1) % POINTS);
    shape.triangle(0, a, b);
    shape.quad(a, a + 1, b + 1, b);
  }
}

}  // namespace

// --- portholes

namespace {

constexpr double RING = 0.08;  // of the size

// Steps are tried from the largest down, so their order matters. A medal reaches a large type
// sooner: at 45 pt it gets TITLE, an initial only HEAD.
TextRole role_for(double size_pt, bool medal) {
  if (medal) {
    return size_pt >= 52.0   ? TextRole::BTN_XL
           : size_pt >= 42.0 ? TextRole::TITLE
           : size_pt >= 31.0 ? TextRole::HEAD
           : size_pt >= 27.0 ? TextRole::SUB
                             : TextRole::TAG;
  }
  return size_pt >= 50.0   ? TextRole::TITLE
         : size_pt >= 40.0 ? TextRole::HEAD
         : size_pt >= 27.0 ? TextRole::SUB
                           : TextRole::TAG;
}

std::string initial_of(std::string_view captain) {
  // Decoded before it is cut, so that a first letter of several bytes stays whole. A blank name
  // gives an empty string.
  const std::u32string characters = engine::decode_utf8(engine::trimmed(captain));
  return engine::raised(engine::encode_utf8(characters.substr(0, 1)));
}

}  // namespace

SgPorthole::SgPorthole(SG& sg, double size_pt, const PortholeLook& look, std::string porthole_name)
    : Control(std::move(porthole_name)), _medal(look.medal) {
  // A win takes its colours from WIN_LEVEL, while look.level still decides whether there is a
  // plate and how many dots it gets. The number is clamped because it serves as an index into the
  // colour tables.
  const auto level = static_cast<std::size_t>(look.win ? SG::WIN_LEVEL : clamp_style(look.level));
  const float size = sg.whole(size_pt);
  _ring = look.cream ? SG::CREAM : level > 0 ? SG::LV[level] : SG::RING;
  set_min_size(Vec2(size));
  set_lie(Lie::CENTER, Lie::CENTER);

  if (look.glow || look.level > 0) {
    _glow = &make<Control>("Glow");
    _glow->behind = true;
    // Negative sides reach beyond the window. At 100 px the glow is 152 wide, and its full part
    // ends at 0.62 * 76 = 47 px from the centre, just inside the rim at 50, so what shows around
    // the window is the fading part.
    _glow->fill_parent(Sides::all(std::round(-0.26f * size)));
    _glow->painter = [color = look.level > 0 ? SG::LV_GLOW[level] : with_alpha(_ring, 0.55)](Control& glow,
                                                                                             Canvas& canvas) {
      draw_radial(canvas, {Vec2(0.0f), glow.size()}, color, 0.62);
    };
  }
  if (!look.image.empty()) {
    const bool glyph = look.image.starts_with("g_");
    auto& image = make<SgSprite>(sg, look.image, 1.0, glyph ? SG::LAB : Color{});
    // At 100 px a glyph is 46 wide and starts at 27. Any other image is 72 wide and starts at 14,
    // then moves up by 2.
    const float side = std::round(size * (glyph ? 0.46f : 0.72f));
    image.set_min_size(Vec2(0.0f));
    image.place(glm::round(Vec2((size - side) / 2.0f, (size - side) / 2.0f - (glyph ? 0.0f : 0.02f * size))),
                Vec2(side));
  } else {
    _label = &make<SgLabel>(sg, "", role_for(size_pt, look.medal), look.win ? SG::LV_TEXT[level] : SG::WHITE,
                            TextLook{.as_typed = true, .align = engine::Align::CENTER});
    _label->fill_parent();
    // Goes through the setter so that a first text is cut to its initial just as later ones are.
    // With an image there is no label, and set_text() does nothing.
    set_text(look.text);
  }
  if (look.level <= 0) return;
  auto plate = std::make_shared<engine::FlatStyle>(sg.flat(SG::NAVY, 0.13 * size_pt, SG::LV[level], Sides::all(1.0f)));
  plate->content = {0.1f * size, 0.0f, 0.1f * size, 0.0f};
  auto& dots = make<engine::Panel>(plate, "Plate");
  dots.make<SgDots>(sg, look.level);
  dots.set_min_size({0.0f, std::round(0.25f * size)});
  dots.set_grow({0.0f, 1.0f});
  // The top lies at 0.77 of the size and the plate is 0.25 high, so it covers the lower ring and
  // ends 0.02 below the window.
  dots.place_at({0.5f, 0.0f}, {0.0f, std::round(size * (1.0 - RING + 0.1 - 0.25))}, Vec2(0.0f));
}

void SgPorthole::set_text(std::string_view text) {
  if (_label) _label->set_text(_medal ? std::string(text) : initial_of(text));
}

void SgPorthole::draw(Canvas& canvas) {
  const float size = this->size().x;
  const Vec2 center(size / 2.0f);
  const double ring = std::max(1.0, std::round(RING * size));
  // The ring is what the smaller, darker disc leaves of this one. At 40 px that is round(3.2) = 3
  // px, and never less than 1.
  canvas.draw_circle(center, size / 2.0, _ring, true, -1.0, true);
  canvas.draw_circle(center, size / 2.0 - ring, engine::rgb(0x062436), true, -1.0, true);
  // A sheen above the middle. With 0.0 it has no full core and fades from its centre outwards.
  draw_radial(canvas, {Vec2(0.13f, 0.085f) * size, Vec2(0.74f, 0.6f) * size}, with_alpha(engine::rgb(0x78becc), 0.4),
              0.0);
}

// --- badges

namespace {

// Emblems that are drawn as glyphs while the badge is locked; of the others the atlas has a silhouette.
constexpr std::array<std::string_view, 8> DRAWN{"trophy", "crown", "podium",    "anchor",
                                                "flag",   "star",  "hourglass", "helm"};
constexpr double BIG_BADGE = 80.0, LEAST_WITH_BAR = 30.0;  // pt

}  // namespace

SgBadge::SgBadge(SG& sg, double size_pt, const BadgeLook& look, std::string badge_name)
    : Control(std::move(badge_name)), _sg(sg), _size(size_pt) {
  set_min_size(Vec2(sg.whole(size_pt)));
  set_lie(Lie::CENTER, Lie::CENTER);
  const float size = sg.whole(size_pt);
  _tag = &make<SgTag>(sg, "New", TagLook{.turn = 9.0});
  _tag->set_grow({-1.0f, 1.0f});
  _tag->place({1.24f * size, std::round(-0.14f * size)});
  // Has to come last, because set_look() shows or hides the tag made above.
  set_look(look);
}

void SgBadge::set_look(const BadgeLook& look) {
  _look = look;
  // Clamped because draw() uses the tier both in a sprite's name and as an index into LV_TEXT.
  _look.tier = clamp_level(look.tier);
  _tag->set_visible(look.is_new && _size < BIG_BADGE);
  repaint();
}

void SgBadge::draw(Canvas& canvas) {
  const float size = this->size().x;
  const auto draw_sprite = [&](std::string_view name, double left, double top, double side, const Color& tint = {}) {
    const Rect box{glm::round(Vec2(left, top) * size), Vec2(std::round(side * size))};
    canvas.draw_texture_rect(*_sg.sprites.get(name, box.size.x * canvas.list.stretch), box, tint);
  };
  // The words follow the order of BadgeState, so a new state needs its word at the same place.
  // Tier 2 in progress gives "frame_t2_prog". At 100 px the frame runs from -18 to 118, beyond the
  // control's own box.
  constexpr engine::Words<BadgeState> STATES{"off", "prog", "on"};
  draw_sprite(fmt::format("frame_t{}_{}", _look.tier, STATES[_look.state]), -0.18, -0.18, 1.36);

  const bool locked = _look.state == BadgeState::OFF;
  // A locked emblem is a tinted glyph if listed in DRAWN, else its "sil_" sprite. In progress or
  // won, it shows under its plain name. Without an emblem only the frame is drawn.
  if (locked && std::ranges::count(DRAWN, _look.emblem) > 0) {
    draw_sprite(fmt::format("g_{}", _look.emblem), 0.24, 0.22, 0.52, engine::rgb(0xa3c6d4));
  } else if (!_look.emblem.empty()) {
    draw_sprite((locked ? "sil_" : "") + _look.emblem, 0.13, _look.tier == 2 ? 0.12 : 0.1, 0.74);
  }

  if (_look.state != BadgeState::PROGRESS || _size < LEAST_WITH_BAR) return;
  const float height = _sg.whole(_size >= BIG_BADGE ? 10.0 : 8.0), edge = _sg.border(1.5);
  const Rect bar{glm::round(Vec2(0.06f * size, 1.12f * size - height)), {std::round(0.88f * size), height}};
  canvas.draw_style_box(_sg.flat(engine::rgb(0x0a2e42), 4.0, SG::NAVY, Sides::all(1.5f)), bar);
  Rect filled = bar.grown(-edge);
  // Only the inside of the border is scaled, from its left edge. The clamp keeps a progress beyond
  // 1 from running over the border.
  filled.size.x *= static_cast<float>(engine::clamp(_look.progress, 0.0, 1.0));
  canvas.draw_style_box(_sg.flat(SG::LV_TEXT[static_cast<std::size_t>(_look.tier)], 3.0), filled);
}

// --- bars

SgMeter::SgMeter(SG& sg, double value, const Color& color, std::string meter_name)
    : Control(std::move(meter_name)), _sg(sg), _value(engine::clamp(value, 0.0, 1.0)), _color(color) {
  set_min_size({sg.px(24.0), sg.whole(6.0)});
  set_expand(1.0, 0.0);
  set_lie(Lie::FILL, Lie::CENTER);
}

void SgMeter::set_value(double value) {
  value = engine::clamp(value, 0.0, 1.0);
  // Stores the new value and compares the old one in a single step. As clamping comes first, 1.5
  // after 1.0 counts as no change and paints nothing.
  if (value == std::exchange(_value, value)) return;
  repaint();
}

void SgMeter::draw(Canvas& canvas) {
  canvas.draw_style_box(_sg.flat(with_alpha(SG::WHITE, 0.18), 3.0), {Vec2(0.0f), size()});
  canvas.draw_style_box(_sg.flat(_color, 3.0), {Vec2(0.0f), size() * Vec2(_value, 1.0)});
}

SgKdBar::SgKdBar(SG& sg, double sunk, double lost) : Control("SgKdBar"), _sg(sg), _sunk(sunk), _lost(lost) {
  set_min_size({sg.px(40.0), sg.whole(8.0)});
  set_expand(1.0, 0.0);
  set_lie(Lie::FILL, Lie::CENTER);
}

void SgKdBar::draw(Canvas& canvas) {
  const bool empty = _sunk <= 0.0 && _lost <= 0.0;
  // The tiny minimum avoids 0 / 0: with nothing on either side both parts get half the width, in
  // grey. At 102 px with a gap of 2, 3 sunk and 1 lost give round(100 * 3 / 4) = 75, so the second
  // part runs from 77 to 102.
  const double sunk = std::max(_sunk, 0.001), lost = std::max(_lost, 0.001), gap = _sg.whole(2.0);
  const double left = std::round((size().x - gap) * sunk / (sunk + lost)), round = _sg.whole(4.0);
  const auto draw_part = [&](double from, double to, const Color& color, std::array<double, 4> corners) {
    engine::FlatStyle part = _sg.flat(empty ? with_alpha(SG::WHITE, 0.18) : color, 0.0);
    part.radius = corners;
    canvas.draw_style_box(part, {{from, 0.0}, {to - from, size().y}});
  };
  draw_part(0.0, left, SG::FOAM, {round, 0.0, 0.0, round});
  draw_part(left + gap, size().x, SG::DANGER, {0.0, round, round, 0.0});
}

// --- moves

SgMoveMark::SgMoveMark(SG& sg, int places) : Box(Along::ROW, sg.whole(1.0), "SgMove") {
  _arrow = &make<SgSprite>(sg, "g_arrow_up", 9.0, SG::UP);
  _number = &make<SgLabel>(sg, "", TextRole::TAG, SG::UP);
  // Holds the width even when both children are hidden at 0, so that rows with and without a move
  // line up.
  set_min_size({sg.px(28.0), 0.0f});
  set_lie(Lie::FILL, Lie::CENTER);
  set(places);
}

void SgMoveMark::set(int places) {
  _places = places;
  const Color& color = places > 0 ? SG::UP : SG::DOWN;
  _arrow->set(places > 0 ? "g_arrow_up" : "g_arrow_down", color);
  _number->set_color(color);
  // Widened before abs(), since the least int has no positive counterpart in an int.
  _number->set_text(fmt_int(std::abs(std::int64_t{places})));
  _arrow->set_visible(places != 0);
  _number->set_visible(places != 0);
}

// --- on the edges of cards

SgTick::SgTick(SG& sg) : Control("SgTick") {
  const float size = sg.whole(30.0), out = sg.whole(8.0);
  set_free_standing(true);
  // At sizes of 30 and 8 px the disc starts 22 px left of the card's right edge, and so stands out
  // by 8 there and at the top.
  place_at({1.0f, 0.0f}, {out - size, -out}, Vec2(size));
  painter = [rim = std::max(1, sg.whole(2.0))](Control& tick, Canvas& canvas) {
    const double radius = tick.size().x / 2.0;
    canvas.draw_circle(Vec2(radius), radius, SG::OUTLINE, true, -1.0, true);
    canvas.draw_circle(Vec2(radius), radius - rim, SG::CREAM, true, -1.0, true);
  };
  make<SgGlyph>(sg, "check", 16.0, SG::INK).fill_parent(Sides::all(sg.whole(7.0)));
}

SgPointer::SgPointer(SG& sg, bool left) : Control("SgPointer") {
  // Half the diagonal of an 11 pt square that stands on its corner, about 7.8 pt. The centre lies
  // 4.5 pt outside the card's edge.
  const double half = sg.whole(11.0 * std::numbers::sqrt2) / 2.0, out = sg.whole(4.5);
  set_free_standing(true);
  place_at({left ? 0.0f : 1.0f, 0.5f}, {(left ? -out : out) - half, -half}, Vec2(2.0 * half));
  // The reach runs along the diagonal, so a rim of 1.5 px across the sides takes 1.5 * sqrt(2),
  // about 2.1, off it.
  painter = [half, rim = std::max(1.0, sg.px(1.5)) * std::numbers::sqrt2](Control&, Canvas& canvas) {
    const auto draw_diamond = [&](double reach, const Color& color) {
      const Vec2 center(half);
      std::array<Canvas::Edge, 4> corners;
      for (std::size_t i = 0; i < 4; ++i) {
        const Vec2 out_of = std::array<Vec2, 4>{{{1, 0}, {0, 1}, {-1, 0}, {0, -1}}}[i];
        corners[i] = {center + out_of * static_cast<float>(reach), out_of};
      }
      canvas.draw_fan(center, corners, color, canvas.fringe);
    };
    draw_diamond(half, SG::OUTLINE);
    draw_diamond(half - rim, SG::CREAM);
  };
}

// --- places for more

namespace {

// Every other stretch of a closed line.
void draw_dashes(Canvas& canvas, std::span<const Vec2> outline, const Color& color, double width, double dash) {
  // Needs at least one point, and a dash above 0 or the walk would not advance. What is left of a
  // stretch carries over corners: with dashes of 4 on sides of 6, the first gap runs from 4 to 8,
  // round the corner.
  std::vector<Vec2> drawn{outline.front()};
  double left = dash;
  bool down = true;
  for (std::size_t i = 1; i < outline.size(); ++i) {
    Vec2 at = outline[i - 1];
    for (double way = engine::distance(at, outline[i]); way > 0.0; way = engine::distance(at, outline[i])) {
      const double step = std::min(way, left);
      // A last step lands on the corner itself instead of a computed point, so the distance
      // becomes exactly 0 and the inner loop ends.
      at = step < way ? at + (outline[i] - at) * static_cast<float>(step / way) : outline[i];
      left -= step;
      drawn.push_back(at);
      if (left > 0.001) continue;
      if (down) canvas.draw_polyline(drawn, color, width, true);
      drawn = {at};
      left = dash;
      down = !down;
    }
  }
  if (down) canvas.draw_polyline(drawn, color, width, true);
}

}  // namespace

SgAddSlot::SgAddSlot(SG& sg, bool round) : Control("SgAddSlot") {
  set_min_size(round ? Vec2(sg.whole(34.0)) : Vec2(sg.whole(56.0), sg.whole(48.0)));
  set_lie(Lie::CENTER, Lie::CENTER);
  painter = [line = std::max(1, sg.whole(1.5)), dash = sg.px(4.0)](Control& slot, Canvas& canvas) {
    const Vec2 size = slot.size();
    const double half = std::min(size.x, size.y) / 2.0, radius = half - line / 2.0;
    engine::FlatStyle ground;
    ground.fill = with_alpha(SG::WELL, 0.26);
    ground.set_radius(half);
    canvas.draw_style_box(ground, {Vec2(0.0f), size});
    std::vector<Vec2> outline;
    constexpr int STEPS = 14;
    // Fifteen points go down the right half circle and fifteen up the left. At i = 15 the angle of
    // i = 14 is used again around the other centre, which makes the straight lower side; repeating
    // the first point closes the upper one. In a round slot the two centres coincide and those
    // sides have no length.
    for (int i = 0; i <= 2 * STEPS + 1; ++i) {
      const bool right = i <= STEPS;
      const double turn = engine::PI * (right ? i : i - 1) / STEPS - engine::PI / 2.0;
      outline.push_back(Vec2(right ? size.x - half : half, half) +
                        Vec2(std::cos(turn), std::sin(turn)) * static_cast<float>(radius));
    }
    outline.push_back(outline.front());
    // A whole number of dashes, so that they meet.
    double length = 0.0;
    for (std::size_t i = 1; i < outline.size(); ++i) length += engine::distance(outline[i - 1], outline[i]);
    // A length of 98 with dashes of 4 gives round(12.25) = 12 pairs, so each dash is stretched to
    // about 4.08.
    const double pairs = std::max(4.0, std::round(length / (2.0 * dash)));
    draw_dashes(canvas, outline, with_alpha(SG::WHITE, 0.5), line, length / pairs / 2.0);
  };
  make<SgGlyph>(sg, "plus", 15.0).place_at(Vec2(0.5f), Vec2(-0.5f * sg.whole(15.0)), Vec2(sg.whole(15.0)));
}

}  // namespace kav
