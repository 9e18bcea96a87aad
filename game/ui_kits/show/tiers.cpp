/*
 * Draws the marks of a level from shared pieces: glow, face, dots, glint and the dashed empty
 * slot. Every mark is laid out from its height or rectangle, and paints from back to front, so the
 * order of calls within a mark matters. Sizes come from the same functions that the drawing uses,
 * which lets the two controls at the end reserve the room they fill. Those controls keep only
 * their level, look and words and leave the painting to the free functions.
 */
#include "game/ui_kits/show/tiers.h"

#include "engine/fixed_list.h"
#include "game/ui_kits/show/kit_controls.h"
#include "game/ui_kits/show/shapes.h"

namespace kav {
namespace {

using engine::Canvas, engine::clamp, engine::Color, engine::faded, engine::FlatStyle, engine::Rect, engine::Vec2,
    engine::with_alpha;

constexpr double OPAQUE_ENOUGH = 0.999;  // a mark that glows
// Both are compared with a clamped level, so the glow belongs to the two highest levels and the
// glint, with the bright rim, to the highest alone.
constexpr int GLOWS_FROM = 3, GLINTS_FROM = 4;
constexpr double PULSE_S = 1.4;

double shorter_side(const Rect& rect) { return std::min(rect.size.x, rect.size.y); }
Rect centered(const Vec2& center, const Vec2& size) { return {center - size * 0.5f, size}; }
Color rim_color(int level) { return level >= GLINTS_FROM ? level_style(level).core : ink(0.95); }

void draw_glow(Canvas& canvas, const Rect& rect, int level, double radius) {
  FlatStyle glow;
  glow.fill = with_alpha(level_color(level), 0.22);
  glow.set_radius(radius);
  glow.soft_size = 2.0;
  canvas.draw_style_box(glow, rect);
}

// Two thin diamonds across each other.
void draw_glint(Canvas& canvas, const Vec2& at, double size, double alpha) {
  const auto far = static_cast<float>(size), near = 0.22f * far;
  const Color color{1.0f, 1.0f, 0.92f, static_cast<float>(0.95 * alpha)};
  for (const Vec2& tip : {Vec2(near, far), Vec2(far, near)}) {
    canvas.draw_colored_polygon(
        std::array{at - Vec2(0.0f, tip.y), at + Vec2(tip.x, 0.0f), at + Vec2(0.0f, tip.y), at - Vec2(tip.x, 0.0f)},
        color);
  }
}

// Dots without a rim, as large as fits.
void draw_plain_dots(Canvas& canvas, const Vec2& center, double width, double most, int count, const Color& color) {
  // The row is count diameters and count - 1 gaps of 0.3 diameters. Four dots in 49 px get 49 /
  // 4.9 = 10 each at most, and a step of 13.
  const double diameter = std::min(most, width / (count + 0.3 * (count - 1))), step = 1.3 * diameter;
  for (int i = 0; i < count; ++i) {
    // Offsets are symmetric about the centre: -1.5, -0.5, 0.5 and 1.5 steps for four dots.
    draw_disc(canvas, center + Vec2((i - (count - 1) / 2.0) * step, 0.0), diameter / 2.0, color);
  }
}

// The face that chips and pills share: the level's colour with a sheen above and a darker band below. Answers with
// what lies within its border.
struct FaceShape {
  double radius, border_px, sheen, band_px;  // sheen: share of the height
};
// The box goes first, then sheen and band inside its border, so that they never cover the rim. The
// callers place icon and dots by the rectangle that is returned or by the same band height.
Rect draw_face(Canvas& canvas, const Rect& rect, int level, double alpha, const FaceShape& face) {
  draw_box(canvas, rect, faded(level_color(level), alpha), face.radius, faded(rim_color(level), alpha), face.border_px);
  const Rect inner = rect.grown(-face.border_px);
  // Less by the border, so that the inner corners run parallel to the outer ones.
  const double radius = std::max(2.0, face.radius - face.border_px);

  FlatStyle half;
  half.fill = {1.0f, 1.0f, 1.0f, static_cast<float>(0.18 * alpha)};
  // The first two radii are those of the upper corners; the band below uses the last two.
  half.radius = {radius, radius, 0.0, 0.0};
  canvas.draw_style_box(half, {inner.pos, {inner.size.x, inner.size.y * static_cast<float>(face.sheen)}});

  const auto band = static_cast<float>(face.band_px);
  half.fill = faded(level >= GLINTS_FROM ? level_style(level).core : engine::darkened(level_color(level), 0.32), alpha);
  half.radius = {0.0, 0.0, radius, radius};
  canvas.draw_style_box(half, {{inner.pos.x, inner.end().y - band}, {inner.size.x, band}});
  return inner;
}

// Where an icon lies on a chip that has a band of this height below.
Rect icon_place(const Rect& chip, double band_px) {
  // The tighter of width and free height decides. A chip of 60 by 60 with a band of 16.2 has 43.8
  // free, so the side is 39.42 and not 50.4. With a band the icon sits one pixel below the middle
  // of that space.
  const double side = std::min(0.84 * chip.size.x, 0.9 * (chip.size.y - band_px));
  const double above = (chip.size.y - band_px - side) / 2.0 + (band_px > 0.0 ? 1.0 : 0.0);
  return {chip.pos + Vec2((chip.size.x - side) / 2.0, above), Vec2(side)};
}

}  // namespace

Color level_text_color(int level) {
  // One share for each level from 0 to 4, which is why the index is clamped.
  constexpr std::array<double, 5> LIGHTER{0.06, 0.28, 0.12, 0.38, 0.06};
  return engine::lightened(level_color(level), LIGHTER[static_cast<std::size_t>(clamp_style(level))]);
}

// --- dots

double dot_gap(double diameter) { return std::max(1.0, 0.45 * diameter); }

void draw_level_dots(Canvas& canvas, const Vec2& center, double diameter, int count, double alpha, const Color& fill) {
  const int dots = clamp(count, 0, 4);
  // The rim straddles the dot's edge: a diameter of 10 gives a dark disc of 12 under a coloured
  // one of 8. Steps are 14.5, so the dark discs stay 2.5 apart.
  const double step = diameter + dot_gap(diameter), rim = std::max(1.0, 0.2 * diameter);
  for (int i = 0; i < dots; ++i) {
    const Vec2 at = center + Vec2((i - (dots - 1) / 2.0) * step, 0.0);
    draw_disc(canvas, at, (diameter + rim) / 2.0, ink(0.95 * alpha));
    draw_disc(canvas, at, (diameter - rim) / 2.0, faded(fill, alpha));
  }
}

// --- marks

static double badge_dot(double height, int dots) { return std::max(3.0, (dots < 4 ? 0.27 : 0.2) * height); }

Vec2 tier_badge_size(double height, int level) {
  const int dots = level_dots(clamp_level(level));
  const double dot = badge_dot(height, dots);
  // Never narrower than 1.1 heights. Four dots at a height of 26 need 20.8 for themselves, 7.02
  // for the gaps and 13 for the margins, 40.82 in all.
  return {std::max(1.1 * height, dots * dot + (dots - 1) * dot_gap(dot) + 0.5 * height), height};
}

void draw_tier_badge(Canvas& canvas, const Vec2& center, double height, int level, double alpha) {
  level = clamp_level(level);
  const Rect plate = centered(center, tier_badge_size(height, level));
  // Two layers that overlap near the plate, so the glow is denser there and thins outward. They
  // don't take alpha, hence the test for a mark that is opaque.
  if (level >= GLOWS_FROM && alpha >= OPAQUE_ENOUGH) {
    draw_glow(canvas, plate.grown(0.34 * height), level, height);
    draw_glow(canvas, plate.grown(0.16 * height), level, 0.8 * height);
  }
  // Whole pixels keep the border even: at a height of 26 it is 3 for the highest level and 2 for
  // the others.
  const double border = std::max(1.0, std::round((level >= GLINTS_FROM ? 0.13 : 0.08) * height));
  draw_box(canvas, plate, faded(level_color(level), alpha), std::max(2.0, 0.3 * height), faded(rim_color(level), alpha),
           border);
  // Starts just inside the border, at 3.08 for a height of 26.
  const double sheen = std::max(1.0, 0.08 * height) + 1.0;
  canvas.draw_rect(
      {plate.pos + Vec2(0.22 * height, sheen), {plate.size.x - 0.44 * height, std::max(1.0, 0.12 * height)}},
      {1.0f, 1.0f, 1.0f, static_cast<float>(0.3 * alpha)});
  const int dots = level_dots(level);
  draw_level_dots(canvas, center + Vec2(0.0, 0.04 * height), badge_dot(height, dots), dots, alpha);
  if (level >= GLINTS_FROM) {
    draw_glint(canvas, {plate.end().x - 0.12 * height, plate.pos.y + 0.1 * height}, 0.26 * height, alpha);
  }
}

void draw_level_chip(Canvas& canvas, const Rect& rect, int level, const engine::SpriteRef& icon, double alpha,
                     bool with_dots) {
  level = clamp_style(level);
  // Radius and band grow with the chip, but the band keeps at least 6 px for its dots.
  const double radius = 0.2 * shorter_side(rect), band = std::max(6.0, 0.27 * rect.size.y);
  // An empty slot has no face and no band, so its icon is centred in the whole chip, greyed and at
  // about a third of the alpha.
  if (level == 0) {
    draw_empty_slot(canvas, rect, radius, alpha);
    draw_icon(canvas, icon, icon_place(rect, 0.0), {0.62f, 0.6f, 0.56f, static_cast<float>(0.35 * alpha)});
    return;
  }
  if (level >= GLOWS_FROM && alpha >= OPAQUE_ENOUGH) {
    draw_glow(canvas, rect.grown(0.1 * rect.size.y), level, 0.3 * rect.size.y);
  }
  const double border = level >= GLINTS_FROM ? 3.0 : 2.0;
  const Rect inner = draw_face(canvas, rect, level, alpha, {radius, border, 0.42, band});
  draw_icon(canvas, icon, icon_place(rect, band), {1.0f, 1.0f, 1.0f, static_cast<float>(alpha)});
  if (with_dots) {
    const int dots = level_dots(level);
    // Four dots are coloured, because the band of the highest level is bright; fewer are cream on
    // a darkened band.
    draw_plain_dots(canvas, {inner.center().x, inner.end().y - band / 2.0}, inner.size.x - 2.0,
                    (dots < 4 ? 0.62 : 0.6) * band, dots, faded(dots < 4 ? C_CREAM : level_color(4), alpha));
  }
  if (level >= GLINTS_FROM) {
    draw_glint(canvas, {rect.end().x - 0.16 * rect.size.x, rect.pos.y + 0.15 * rect.size.y}, 0.13 * rect.size.y, alpha);
  }
}

void draw_level_pill(Canvas& canvas, const Rect& rect, int level, double alpha) {
  level = clamp_style(level);
  const double radius = 0.32 * shorter_side(rect);
  if (level == 0) return draw_empty_slot(canvas, rect, radius, alpha);
  // A narrow pill keeps the thin border at every level. The band's limits only make sense from an
  // inner height of 7, so a pill needs 11 px, or 13 with the wide border. At 20 px with the thin
  // one, inner is 16 and the band 6.72.
  const double border = level >= GLINTS_FROM && rect.size.x >= 20.0f ? 3.0 : 2.0, inner = rect.size.y - 2.0 * border;
  draw_face(canvas, rect, level, alpha, {radius, border, 0.4, clamp(0.42 * inner, 4.0, inner - 3.0)});
}

void draw_tier_pulse(Canvas& canvas, const Vec2& center, double radius, double k, int level, double spread) {
  // The second ring sets out at k = 0.28 and both arrive at 1. At k = 0.64 it is halfway: 2.5 px
  // wide, with an alpha of 0.9 * 0.25 = 0.225.
  for (const double start : {0.0, 0.28}) {
    const double t = clamp((k - start) / (1.0 - start), 0.0, 1.0), left = 1.0 - t;
    // Nothing is drawn at either end, so a resting k of 1 leaves no ring.
    if (t <= 0.0 || t >= 1.0) continue;
    draw_ring(canvas, center, radius + spread * t, std::max(2.0, 5.0 * left),
              with_alpha(level_color(level), 0.9 * left * left));
  }
}

// --- the empty slot

namespace {

using Path = engine::FixedList<Vec2, 32>;

// Four quarter circles, closed.
Path rounded_path(const Rect& rect, double radius) {
  constexpr int STEPS = 6;
  const auto r = static_cast<float>(radius);
  const Rect inner = rect.grown(-radius);
  // Clockwise from the upper right, to match `pointing`: corner 0 sweeps from up to right, corner
  // 1 from right to down. The straight sides need no points of their own, as they join the end of
  // one arc to the start of the next. The radius may be at most half the shorter side, or the
  // centres would cross.
  const std::array centers{Vec2(inner.end().x, inner.pos.y), inner.end(), Vec2(inner.pos.x, inner.end().y), inner.pos};
  Path path;
  for (std::size_t corner = 0; corner < centers.size(); ++corner) {
    for (int step = 0; step <= STEPS; ++step) {
      path.push_back(centers[corner] +
                     pointing((static_cast<double>(corner) + step / double(STEPS)) * engine::PI / 2.0) * r);
    }
  }
  path.push_back(path[0]);
  return path;
}

// As many dashes as fit evenly; each bends with the path.
void draw_dashes(Canvas& canvas, const Path& path, double dash, double width, const Color& color) {
  constexpr double GAP = 0.7;  // of a dash
  double length = 0.0;
  for (std::size_t i = 1; i < path.size(); ++i) length += engine::distance(path[i - 1], path[i]);
  // Stretches dash and gap so that whole pairs fill the path and no seam shows. For a length of
  // 200 and a dash of 10, 200 / 17 rounds to 12 pairs of 16.67, each a dash of 9.8 and a gap of
  // 6.86. At least one pair keeps the divisor from being zero.
  const double pair = length / std::max(1.0, std::round(length / (dash * (1.0 + GAP))));

  Path line{path[0]};
  bool drawing = true;
  double left = pair / (1.0 + GAP);  // of this dash or gap
  for (std::size_t i = 1; i < path.size(); ++i) {
    const Vec2 from = path[i - 1], way = path[i] - from;
    const double whole = engine::distance(path[i - 1], path[i]);
    double gone = 0.0;
    // Cuts the segment wherever a dash or gap ends. The body flips `drawing` before the loop's
    // last clause runs, so `left` becomes the length of the piece that begins. A segment without
    // length never enters, which also keeps the division by `whole` from meeting zero.
    for (; whole - gone > left; left = drawing ? pair / (1.0 + GAP) : pair * GAP / (1.0 + GAP)) {
      gone += left;
      const Vec2 at = from + way * static_cast<float>(gone / whole);
      line.push_back(at);
      if (drawing) draw_stroke(canvas, line, width, color);
      // Restarted after gaps too, so that the next dash begins exactly where the gap ends.
      line = {at};
      drawing = !drawing;
    }
    // What remains of the piece carries over to the next segment; a dash takes the corner point
    // along and so bends round it. The path ends with a gap, so no dash is left to draw after the
    // loop.
    left -= whole - gone;
    if (drawing) line.push_back(path[i]);
  }
}

}  // namespace

void draw_empty_slot(Canvas& canvas, const Rect& rect, double radius, double alpha) {
  const double side = shorter_side(rect);
  // The path's radius is held to half the shorter side, as rounded_path requires. A slot with a
  // side of 60 has dashes of 7 by 2.5, both at their upper limits; one of 30 has 4.8 by 1.5.
  draw_box(canvas, rect, {0.0f, 0.0f, 0.0f, static_cast<float>(0.22 * alpha)}, std::max(2.0, radius));
  draw_dashes(canvas, rounded_path(rect, std::min(radius, side / 2.0)), clamp(0.16 * side, 3.0, 7.0),
              clamp(0.05 * side, 1.5, 2.5), with_alpha(level_color(0), 0.95 * alpha));
}

// --- controls

TierBadge::TierBadge(std::string badge_name) : Control(std::move(badge_name)) {
  set_lie(engine::Lie::FILL, engine::Lie::CENTER);
  // Hidden until a level above 0 is set. This matches the initial level, for which set_level(0)
  // returns early at the default height.
  set_visible(false);
}

void TierBadge::set_level(int level, double height) {
  level = clamp_style(level);
  if (level == _level && height == _height) return;
  _level = level;
  _height = height;
  // The size reserved is that of the badge at rest; a pulse draws beyond it without moving the
  // neighbours.
  set_min_size(level > 0 ? tier_badge_size(height, level) : Vec2(0.0f));
  set_visible(level > 0);
  repaint();
}

void TierBadge::pulse(engine::Tweens& tweens) { run_pulse(tweens, *this, PULSE_S, _pulse); }

void TierBadge::draw(Canvas& canvas) {
  const Vec2 center = size() * 0.5f;
  draw_tier_pulse(canvas, center, 0.6 * _height, _pulse, _level, 1.1 * _height);
  // The badge starts at 1.45 times its height and is back to normal after a third of the pulse. At
  // a resting `_pulse` of 1 the factor is exactly 1.
  draw_tier_badge(canvas, center, _height * (1.0 + 0.45 * std::max(0.0, 1.0 - 3.0 * _pulse)), _level);
}

TierLegend::TierLegend(const Kit& kit, const Look& look, std::string legend_name)
    : Control(std::move(legend_name)), _kit(kit) {
  set_lie(engine::Lie::FILL, engine::Lie::CENTER);
  set_look(look);
}

// The words are built once here, as both content_size and draw need them. Their widths may have
// changed, so the layout is redone as well as the picture.
void TierLegend::set_look(const Look& look) {
  constexpr std::array<std::string_view, 4> HUES{"grey", "blue", "purple", "gold"};
  _look = look;
  for (int level = 1; level <= 4; ++level) {
    const auto i = static_cast<std::size_t>(level - 1);
    _words[i] = look.words == Words::HUES ? fmt::format("{} {}", HUES[i], level)
                                          : fmt::format("{} {}", level_name(level), level_label(level));
  }
  rearrange();
  repaint();
}

static constexpr std::string_view BETWEEN = "·";

Vec2 TierLegend::content_size() const {
  const engine::Font& font = _kit.font();
  // Has to add up the same pieces as draw: three points with their separations, four words and, if
  // shown, four badges with their gaps. The 4 px at the end are the 2 px that draw leaves on the
  // left and as much on the right.
  double width = 3.0 * (_look.separation + font.width(BETWEEN, _look.text_size));
  for (int level = 1; level <= 4; ++level) {
    width += font.width(_words[static_cast<std::size_t>(level - 1)], _look.text_size);
    if (_look.badge_height > 0.0) width += tier_badge_size(_look.badge_height, level).x + _look.gap;
  }
  return {std::ceil(width) + 4.0, std::max(_look.badge_height + 8.0, 1.3 * _look.text_size)};
}

void TierLegend::draw(Canvas& canvas) {
  const engine::Font& font = _kit.font();
  double x = 2.0;
  const float middle = size().y / 2.0f;
  // draw_centered wants the middle of the text, so each word is placed half its width onward, and
  // x then moves past it.
  const auto write = [&](std::string_view text, const Color& color) {
    const double width = font.width(text, _look.text_size);
    draw_centered(canvas, _kit, {x + width / 2.0, middle}, text, {.size = _look.text_size, .color = color});
    x += width;
  };
  for (int level = 1; level <= 4; ++level) {
    if (_look.badge_height > 0.0) {
      const double width = tier_badge_size(_look.badge_height, level).x;
      draw_tier_badge(canvas, {x + width / 2.0, middle}, _look.badge_height, level);
      x += width + _look.gap;
    }
    write(_words[static_cast<std::size_t>(level - 1)], level_text_color(level));
    // No point follows the last level, which is why content_size counts three.
    if (level == 4) break;
    x += _look.separation / 2.0;
    write(BETWEEN, C_ROPE);
    x += _look.separation / 2.0;
  }
}

}  // namespace kav
