#include "engine/show/style_box.h"

#include "engine/fixed_list.h"

namespace engine {
namespace {

constexpr int MOST_DETAIL = 8;

using Radii = std::array<double, 4>;
using Outline = FixedList<Canvas::Edge, 4 * (MOST_DETAIL + 1)>;

// The ways out of a round top left corner in so many steps.
using Quarter = std::array<Vec2, MOST_DETAIL + 1>;
const std::array<Quarter, MOST_DETAIL + 1> QUARTERS = [] {
  std::array<Quarter, MOST_DETAIL + 1> quarters;
  for (std::size_t steps = 1; steps < quarters.size(); ++steps) {
    for (std::size_t i = 0; i <= steps; ++i) {
      const double angle = PI * (1.0 + 0.5 * static_cast<double>(i) / static_cast<double>(steps));
      quarters[steps][i] = {std::cos(angle), std::sin(angle)};
    }
  }
  return quarters;
}();

Radii less(const Radii& radii, double by) {
  Radii smaller;
  std::ranges::transform(radii, smaller.begin(), [&](double radius) { return std::max(radius - by, 0.0); });
  return smaller;
}

// Clockwise from the left end of the top left corner. A square corner also gets as many points: their normals turn.
Outline rounded(const Rect& rect, const Radii& radii, std::size_t segments) {
  constexpr std::array<Vec2, 4> INWARD{{{1.0f, 1.0f}, {-1.0f, 1.0f}, {-1.0f, -1.0f}, {1.0f, -1.0f}}};
  const Vec2 end = rect.end();
  const std::array<Vec2, 4> corners{rect.pos, {end.x, rect.pos.y}, end, {rect.pos.x, end.y}};
  Quarter normals = QUARTERS[segments];
  Outline outline;
  for (std::size_t corner = 0; corner < 4; ++corner) {
    const auto radius = static_cast<float>(radii[corner]);
    for (Vec2& normal : std::span(normals).first(segments + 1)) {
      outline.push_back({corners[corner] + (INWARD[corner] + normal) * radius, normal});
      normal = {-normal.y, normal.x};
    }
  }
  return outline;
}

// A frame between two outlines of as many points. Where both lie together it has no width: there only the fill's edge
// is seen.
void draw_ring(Canvas& canvas, const Outline& outside, const Outline& inside, const Color& color, const Color& fill,
               double edge) {
  const CanvasList::Paint frame(color), ground(fill);
  const int count = static_cast<int>(outside.size()), lanes = edge > 0.0 ? 4 : 2;
  const std::size_t points = outside.size() * static_cast<std::size_t>(lanes);
  Canvas::Shape shape = canvas.add_shape(points, 2 * (points - outside.size()));
  for (std::size_t i = 0; i < outside.size(); ++i) {
    const double width = distance(outside[i].pos, inside[i].pos);
    const CanvasList::Paint& paint = width > 0.0 ? frame : ground;
    shape.point(outside[i].pos, paint);
    shape.point(inside[i].pos, paint);
    if (lanes == 2) continue;
    shape.point(outside[i].pos + outside[i].normal * static_cast<float>(edge), paint.faded());
    shape.point(inside[i].pos - inside[i].normal * static_cast<float>(std::min(edge, width)), paint.faded());
  }
  for (int i = 0; i < count; ++i) {
    const int a = i * lanes, b = (i + 1) % count * lanes;
    shape.quad(a, b, b + 1, a + 1);
    if (lanes == 2) continue;
    shape.quad(a + 2, b + 2, b, a);
    shape.quad(a + 1, b + 1, b + 3, a + 3);
  }
}

}  // namespace

void FlatStyle::draw(Canvas& canvas, const Rect& rect) const {
  const Radii radii = [&] {
    Radii limited = radius;
    for (double& r : limited) r = clamp(r, 0.0, 0.5 * std::min(rect.size.x, rect.size.y));
    return limited;
  }();
  const double largest = *std::ranges::max_element(radii);
  const auto segments = static_cast<std::size_t>(
      clamp(static_cast<int>(std::ceil(largest / 2.0)), 1, clamp(corner_detail, 1, MOST_DETAIL)));
  const double edge = soft ? soft_size * canvas.fringe : 0.0;
  if (shadow_size > 0.0 && shadow_color.a > 0.0f) {
    Rect shadow = rect.grown(0.5 * shadow_size);
    shadow.pos += shadow_offset;
    canvas.draw_fan(shadow.center(), rounded(shadow, less(radii, -0.5 * shadow_size), segments), shadow_color,
                    shadow_size);
  }

  const Rect outer = rect.grown(-0.5 * edge);  // so that the soft edge lies across the true one
  const Radii outer_radii = less(radii, 0.5 * edge);
  const Outline outline = rounded(outer, outer_radii, segments);
  const bool filled = draw_center && fill.a > 0.0f, framed = border != Sides() && border_color.a > 0.0f;
  if (!framed) {
    if (filled) canvas.draw_fan(outer.center(), outline, fill, edge);
    return;
  }
  const Sides frame = canvas.whole_pixels(border);
  const Rect inner = rect.grown({-frame.left, -frame.top, -frame.right, -frame.bottom});
  if (!inner.has_area()) return canvas.draw_fan(outer.center(), outline, border_color, edge);

  const auto inner_radius = [&](std::size_t corner, float side, float other) {
    return std::max(radii[corner] - std::max(side, other), 0.0);
  };
  const Outline inside =
      rounded(inner,
              {inner_radius(0, frame.left, frame.top), inner_radius(1, frame.right, frame.top),
               inner_radius(2, frame.right, frame.bottom), inner_radius(3, frame.left, frame.bottom)},
              segments);
  if (filled) canvas.draw_fan(inner.center(), inside, fill, 0.0);
  draw_ring(canvas, outline, inside, border_color, filled ? fill : Color{0.0f, 0.0f, 0.0f, 0.0f}, edge);
}

void PictureStyle::draw(Canvas& canvas, const Rect& rect) const {
  if (sprite) canvas.draw_nine_patch(*sprite, rect, margins, tint, draw_center, tiled);
}

}  // namespace engine
