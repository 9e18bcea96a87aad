#include "engine/show/canvas.h"

#include <numeric>

#include "engine/show/font.h"
#include "engine/show/style_box.h"

namespace engine {
namespace {

using Paint = CanvasList::Paint;
using Vertex = CanvasList::Vertex;

std::uint16_t part(float share) { return static_cast<std::uint16_t>(clamp(share * Paint::ONE + 0.5f, 0.0f, 65535.0f)); }

std::uint16_t product(std::uint16_t a, std::uint16_t b) {
  return static_cast<std::uint16_t>(std::min((std::uint32_t{a} * b + Paint::ONE / 2) / Paint::ONE, 65535u));
}

Paint product(const Paint& a, const Paint& b) {
  Paint both;
  both.r = product(a.r, b.r);
  both.g = product(a.g, b.g);
  both.b = product(a.b, b.b);
  both.a = product(a.a, b.a);
  return both;
}

float width_drawn(double width) { return static_cast<float>(std::max(width, 1.0)); }

Vec2 quarter_turn(const Vec2& v) { return {-v.y, v.x}; }

// Which way the sides of a band turn where it changes its direction, and how far that is for each px to the side.
struct Mitre {
  Vec2 way;
  float reach;
};
Mitre mitre_between(const Vec2& in, const Vec2& out) {
  constexpr double TURNS_BACK = 1e-4;
  const Vec2 normal = quarter_turn(out), sum = quarter_turn(in) + normal;
  const Vec2 way = length_squared(sum) < TURNS_BACK ? normal : normalized(sum);
  return {way, 1.0f / std::max(glm::dot(way, normal), 0.5f)};  // sharp corners are cut short
}

// Directions on a circle, each a step further than the one before.
class Directions {
 public:
  Directions(double from, double step)
      : _x(std::cos(from)), _y(std::sin(from)), _step_x(std::cos(step)), _step_y(std::sin(step)) {}
  Vec2 next() {
    const Vec2 now(_x, _y);
    const double x = _x * _step_x - _y * _step_y;
    _y = _x * _step_y + _y * _step_x;
    _x = x;
    return now;
  }

 private:
  double _x, _y, _step_x, _step_y;
};

constexpr int LEAST_AROUND = 8;  // corners of a circle

// Into so many straight parts an arc is cut that none lies farther from it than an eye can tell.
int parts_of(double radius, double angle, int most) {
  constexpr double OFF_PX = 0.2;
  return clamp(static_cast<int>(std::ceil(std::abs(angle) * std::sqrt(radius / (8.0 * OFF_PX)))), 1, most);
}

double area_of(std::span<const Vec2> points, std::span<const std::uint32_t> outline) {
  double sum = 0.0;
  const Vec2& first = points[outline[0]];
  for (std::size_t i = 2; i < outline.size(); ++i) {
    sum += cross(points[outline[i - 1]] - first, points[outline[i]] - first);
  }
  return sum / 2.0;
}

// Whether a corner can be cut off without touching the rest of the outline. `turn` is 1 when it runs clockwise.
bool is_ear(std::span<const Vec2> points, std::span<const std::uint32_t> outline, std::size_t corner, double turn) {
  const std::size_t count = outline.size(), before = (corner + count - 1) % count, after = (corner + 1) % count;
  const Vec2 &a = points[outline[before]], &b = points[outline[corner]], &c = points[outline[after]];
  if (turn * cross(b - a, c - b) <= 1e-7) return false;
  for (std::size_t i = 0; i < count; ++i) {
    if (i == before || i == corner || i == after) continue;
    const Vec2& p = points[outline[i]];
    if (p == a || p == b || p == c) continue;
    if (turn * cross(b - a, p - a) >= 0.0 && turn * cross(c - b, p - b) >= 0.0 && turn * cross(a - c, p - c) >= 0.0) {
      return false;
    }
  }
  return true;
}

void add_triangles(Canvas::Shape& shape, std::span<const std::uint32_t> corners) {
  for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
    shape.triangle(static_cast<int>(corners[i]), static_cast<int>(corners[i + 1]), static_cast<int>(corners[i + 2]));
  }
}

}  // namespace

Sprite::Sprite(TextureRef whole) : page(std::move(whole)) {
  if (page) area.size = {page->width(), page->height()};
}

// --- lists

Paint::Paint(const Color& color) : r(part(color.r)), g(part(color.g)), b(part(color.b)), a(part(color.a)) {}

Paint Paint::faded() const {
  Paint faded = *this;
  faded.a = 0;
  return faded;
}

void CanvasList::clear() {
  vertices.clear();
  indices.clear();
  batches.clear();
}

CanvasList::Batch& CanvasList::batch_for(const Look& look, std::span<const TextureRef> shown,
                                         std::span<std::uint8_t> numbers) {
  const auto number_in = [](const Batch& batch, const TextureRef& picture) {
    return static_cast<std::size_t>(std::ranges::find(batch.pictures, picture) - batch.pictures.begin());
  };
  const auto has_room = [&](const Batch& batch) {
    std::size_t count = batch.pictures.size();
    for (const TextureRef& picture : shown) count += number_in(batch, picture) == batch.pictures.size();
    return count <= PICTURES;
  };
  if (batches.empty() || batches.back().look != look || !has_room(batches.back())) batches.emplace_back().look = look;
  Batch& batch = batches.back();
  for (std::size_t i = 0; i < shown.size(); ++i) {
    const std::size_t number = number_in(batch, shown[i]);
    if (number == batch.pictures.size()) batch.pictures.push_back(shown[i]);
    numbers[i] = static_cast<std::uint8_t>(number);
  }
  return batch;
}

void CanvasList::append(const CanvasList& other, const Transform2& by, const Color& tint,
                        const std::optional<Rect>& clip) {
  if (tint.a <= 0.0f || (clip && !clip->has_area())) return;
  const Paint paint(tint);
  const bool tinted = paint != Paint();
  const bool upright = by.x.y == 0.0f && by.y.x == 0.0f && by.x.x == by.y.y;
  const bool true_to_size = upright && std::abs(by.x.x * stretch - other.stretch) < 1e-4 * other.stretch;
  const Vertex* from = other.vertices.data();
  const std::uint32_t* index_from = other.indices.data();
  std::uint32_t first_from = 0;

  for (const Batch& theirs : other.batches) {
    Look look = theirs.look;
    if (look.clip) look.clip = by.around(*look.clip);
    if (clip) look.clip = look.clip ? look.clip->common(*clip) : *clip;
    if (look.material) look.placed = by * look.placed;
    std::array<std::uint8_t, PICTURES + 1> numbers{};
    numbers[PICTURES] = PICTURES;
    Batch& ours = batch_for(look, theirs.pictures, numbers);
    ours.vertices += theirs.vertices;
    ours.indices += theirs.indices;

    const auto first = static_cast<std::uint32_t>(vertices.size());
    vertices.insert(vertices.end(), from, from + theirs.vertices);
    from += theirs.vertices;
    const std::span added = std::span(vertices).subspan(first);
    for (Vertex& vertex : added) vertex.pos = by * vertex.pos;
    for (Vertex& vertex : added) vertex.picture = numbers[vertex.picture];
    if (tinted) {
      for (Vertex& vertex : added) vertex.paint = product(vertex.paint, paint);
    }
    if (!true_to_size) {
      for (Vertex& vertex : added) vertex.snaps = false;
    }
    const std::uint32_t shift = first - first_from;
    const std::size_t start = indices.size();
    indices.resize(start + theirs.indices);
    for (std::size_t i = 0; i < theirs.indices; ++i) indices[start + i] = index_from[i] + shift;
    index_from += theirs.indices;
    first_from += static_cast<std::uint32_t>(theirs.vertices);
  }
}

// --- what shapes are made of

void Canvas::clear() {
  list.clear();
  _look = {};
  _transform = {};
  _outer_transforms.clear();
}

void Canvas::push_transform(const Transform2& transform) {
  _outer_transforms.push_back(_transform);
  _transform = _transform * transform;
}

void Canvas::pop_transform() {
  _transform = _outer_transforms.back();
  _outer_transforms.pop_back();
}

void Canvas::use(MaterialRef material, const Rect& area) {
  _look = {};
  if (!material) return;
  _look.material = std::move(material);
  _look.placed = _transform * Transform2::moved(area.pos);
  _look.size = area.size;
}

Canvas::Shape Canvas::add_shape(std::size_t points, std::size_t triangles, const TextureRef& picture) {
  Shape shape;
  shape._transform = &_transform;
  CanvasList::Batch& batch =
      picture ? list.batch_for(_look, {&picture, 1}, {&shape._picture, 1}) : list.batch_for(_look, {}, {});
  batch.vertices += points;
  batch.indices += 3 * triangles;
  shape._first = static_cast<std::uint32_t>(list.vertices.size());
  list.vertices.resize(list.vertices.size() + points);
  list.indices.resize(list.indices.size() + 3 * triangles);
  shape._next_point = list.vertices.data() + shape._first;
  shape._next_index = list.indices.data() + list.indices.size() - 3 * triangles;
  return shape;
}

// Places along a line, each with a point on both its sides. An open soft band also fades out beyond its ends.
template <class At>
void Canvas::draw_band(int places, bool closed, const Color& color, double width_of_edge, const At& at) {
  if (places < 2) return;
  const auto edge = static_cast<float>(width_of_edge);
  const bool soft = edge > 0.0f, capped = soft && !closed;
  const int segments = closed ? places : places - 1, lanes = soft ? 4 : 2;
  Shape shape = add_shape(static_cast<std::size_t>(places * lanes + (capped ? 8 : 0)),
                          static_cast<std::size_t>(segments * (lanes - 1) * 2 + (capped ? 12 : 0)));
  const Paint paint(color), faded = paint.faded();

  Rim ends[2][2];  // the first two places and the last two
  for (int i = 0; i < places; ++i) {
    const Rim rim = at(i);
    if (i < 2) ends[0][i] = rim;
    if (i >= places - 2) ends[1][places - 1 - i] = rim;
    if (soft) shape.point(rim.outer + rim.normal * edge, faded);
    shape.point(rim.outer, paint);
    shape.point(rim.inner, paint);
    if (soft) shape.point(rim.inner - rim.normal * edge, faded);
  }
  for (int i = 0; i < segments; ++i) {
    const int a = i * lanes, b = (i + 1) % places * lanes;
    for (int lane = 0; lane + 1 < lanes; ++lane) shape.quad(a + lane, b + lane, b + lane + 1, a + lane + 1);
  }
  if (!capped) return;
  for (int end = 0; end < 2; ++end) {
    const auto& [last, neighbour] = ends[end];
    const Vec2 out = normalized((last.outer + last.inner) - (neighbour.outer + neighbour.inner)) * edge;
    const int a = end == 0 ? 0 : (places - 1) * lanes, b = places * lanes + 4 * end;
    shape.point(last.outer + last.normal * edge + out, faded);
    shape.point(last.outer + out, faded);
    shape.point(last.inner + out, faded);
    shape.point(last.inner - last.normal * edge + out, faded);
    shape.quad(a + 1, a + 2, b + 2, b + 1);
    shape.quad(a, a + 1, b + 1, b);
    shape.quad(a + 2, a + 3, b + 3, b + 2);
  }
}

// --- shapes

void Canvas::draw_arc(const Vec2& center, double radius, double from, double to, const Color& color, double width,
                      bool soft) {
  constexpr int MOST = 96;
  const bool full = std::abs(to - from) >= TAU - 0.0001;
  const int parts = parts_of(radius, to - from, MOST), count = full ? std::max(parts, LEAST_AROUND) : parts + 1;
  const float half = width_drawn(width) / 2.0f, middle = static_cast<float>(radius);
  const float outer = middle + half, inner = std::max(middle - half, 0.0f);
  Directions directions(from, (to - from) / (full ? count : count - 1));
  draw_band(count, full, color, soft ? fringe : 0.0, [&](int) {
    const Vec2 direction = directions.next();
    return Rim{center + direction * outer, center + direction * inner, direction};
  });
}

void Canvas::draw_circle(const Vec2& center, double radius, const Color& color, bool filled, double width, bool soft) {
  constexpr int MOST = 48;
  if (!filled) return draw_arc(center, radius, 0.0, TAU, color, width, soft);
  const int count = std::max(parts_of(radius, TAU, MOST), LEAST_AROUND);
  std::array<Edge, MOST> outline;
  Directions directions(0.0, TAU / count);
  for (Edge& edge : std::span(outline).first(static_cast<std::size_t>(count))) {
    edge.normal = directions.next();
    edge.pos = center + edge.normal * static_cast<float>(radius);
  }
  draw_fan(center, std::span(outline).first(static_cast<std::size_t>(count)), color, soft ? fringe : 0.0);
}

void Canvas::draw_fan(const Vec2& center, std::span<const Edge> outline, const Color& color, double width_of_edge) {
  const int count = static_cast<int>(outline.size());
  if (count < 3) return;
  const bool soft = width_of_edge > 0.0;
  const Paint paint(color), faded = paint.faded();
  Shape shape = add_shape(outline.size() * (soft ? 2 : 1) + 1, outline.size() * (soft ? 3 : 1));
  shape.point(center, paint);
  for (const Edge& edge : outline) shape.point(edge.pos, paint);
  for (int i = 1; i <= count; ++i) shape.triangle(0, i, i % count + 1);
  if (!soft) return;
  for (const Edge& edge : outline) shape.point(edge.pos + edge.normal * static_cast<float>(width_of_edge), faded);
  for (int i = 1; i <= count; ++i) shape.quad(i, i % count + 1, i % count + 1 + count, i + count);
}

void Canvas::draw_line(const Vec2& from, const Vec2& to, const Color& color, double width, bool soft) {
  draw_polyline(std::array{from, to}, color, width, soft);
}

void Canvas::draw_multiline(std::span<const Vec2> pairs, const Color& color, double width, bool soft) {
  for (; pairs.size() >= 2; pairs = pairs.subspan(2)) draw_polyline(pairs.first(2), color, width, soft);
}

void Canvas::draw_polyline(std::span<const Vec2> points, const Color& color, double width, bool soft) {
  constexpr double SAME_PLACE = 1e-6, SAME_ENDS = 1e-4;  // px²
  if (points.size() < 2 || (points.size() == 2 && length_squared(points[1] - points[0]) < SAME_PLACE)) return;
  const bool closed = points.size() > 2 && length_squared(points.back() - points.front()) < SAME_ENDS;
  if (closed) points = points.first(points.size() - 1);
  const int count = static_cast<int>(points.size());
  const float half = width_drawn(width) / 2.0f;
  const auto way = [&](int from, int to) {
    if (!closed) from = std::max(from, 0), to = std::min(to, count - 1);
    return normalized(points[static_cast<std::size_t>(to % count)] -
                      points[static_cast<std::size_t>((from + count) % count)]);
  };
  draw_band(count, closed, color, soft ? fringe : 0.0, [&](int i) {
    Vec2 in = way(i - 1, i), out = way(i, i + 1);
    if (in == Vec2(0.0f)) in = out;
    if (out == Vec2(0.0f)) out = in;
    const Mitre mitre = mitre_between(in, out);
    const Vec2 &place = points[static_cast<std::size_t>(i)], reach = mitre.way * (half * mitre.reach);
    return Rim{place + reach, place - reach, mitre.way};
  });
}

void Canvas::draw_rect(const Rect& rect, const Color& color, bool filled, double width, bool soft) {
  const Vec2 end = rect.end();
  const std::array<Vec2, 5> corners{rect.pos, {end.x, rect.pos.y}, end, {rect.pos.x, end.y}, rect.pos};
  if (!filled) return draw_polyline(corners, color, width, soft);
  Shape shape = add_shape(4, 2);
  const Paint paint(color);
  for (int i = 0; i < 4; ++i) shape.point(corners[static_cast<std::size_t>(i)], paint);
  shape.quad(0, 1, 2, 3);
}

void Canvas::draw_colored_polygon(std::span<const Vec2> points, const Color& color, bool soft) {
  if (points.size() < 3) return;
  constexpr double NOTHING = 1e-3;  // as a share of its area
  _triangles.clear();
  _outline.resize(points.size());
  std::iota(_outline.begin(), _outline.end(), 0u);
  const double area = area_of(points, _outline), turn = area < 0.0 ? -1.0 : 1.0;
  for (std::size_t corner = 0, misses = 0; _outline.size() >= 3; ++corner) {
    corner %= _outline.size();
    if (is_ear(points, _outline, corner, turn)) {
      const std::size_t last = _outline.size() - 1;
      for (const std::size_t at : {corner == 0 ? last : corner - 1, corner, corner == last ? 0 : corner + 1}) {
        _triangles.push_back(_outline[at]);
      }
      _outline.erase(_outline.begin() + static_cast<std::ptrdiff_t>(corner));
      misses = 0;
    } else if (++misses > _outline.size()) {
      if (std::abs(area_of(points, _outline)) >= NOTHING * std::abs(area)) return;  // it crosses itself
      break;                                                                        // points in a line are left over
    }
  }
  const std::size_t count = points.size();
  const Paint paint(color), faded = paint.faded();
  Shape shape = add_shape(count * (soft ? 2 : 1), _triangles.size() / 3 + (soft ? 2 * count : 0));
  for (const Vec2& point : points) shape.point(point, paint);
  add_triangles(shape, _triangles);
  if (!soft) return;
  for (std::size_t i = 0; i < count; ++i) {
    const Mitre mitre = mitre_between(normalized(points[i] - points[(i + count - 1) % count]),
                                      normalized(points[(i + 1) % count] - points[i]));
    shape.point(points[i] - mitre.way * (mitre.reach * static_cast<float>(turn * fringe)), faded);
  }
  for (int i = 0, last = static_cast<int>(count) - 1; i <= last; ++i) {
    const int next = i == last ? 0 : i + 1;
    shape.quad(i, next, next + last + 1, i + last + 1);
  }
}

void Canvas::draw_style_box(const StyleBox& style, const Rect& rect) {
  const Rect drawn = rect.grown(whole_pixels(style.expand));
  if (drawn.has_area()) style.draw(*this, drawn);
}

Sides Canvas::whole_pixels(const Sides& widths) const {
  const auto whole = [this](double width) {
    const double pixels = std::round(width * list.stretch);
    return static_cast<float>((width > 0.0 ? std::max(pixels, 1.0) : pixels) / list.stretch);
  };
  return {whole(widths.left), whole(widths.top), whole(widths.right), whole(widths.bottom)};
}

// --- pictures

void Canvas::draw_texture_rect(const Sprite& sprite, const Rect& rect, const Color& tint) {
  draw_nine_patch(sprite, rect, {}, tint);
}

namespace {

// Four points and two triangles that show a part of a picture.
void add_patch(Canvas::Shape& shape, int first, const Rect& rect, const Rect& uv, const Paint& paint,
               bool snaps = false) {
  const Vec2 end = rect.end(), uv_end = uv.end();
  shape.point(rect.pos, paint, uv.pos, snaps);
  shape.point({end.x, rect.pos.y}, paint, {uv_end.x, uv.pos.y}, snaps);
  shape.point(end, paint, uv_end, snaps);
  shape.point({rect.pos.x, end.y}, paint, {uv.pos.x, uv_end.y}, snaps);
  shape.quad(first, first + 1, first + 2, first + 3);
}

// How a nine-patch cuts its length or its height: two ends and a middle that may repeat.
struct Cuts {
  std::array<float, 4> at, of_picture;
  int repeats = 1;

  Cuts(float from, float length, float picture_from, float picture_length, float first, float last, bool tiled,
       float scale) {
    const float ends = (first + last) * scale, fit = ends > length ? scale * length / ends : scale;
    at = {from, from + first * fit, from + length - last * fit, from + length};
    of_picture = {picture_from, picture_from + first, picture_from + picture_length - last,
                  picture_from + picture_length};
    const float middle = (picture_length - first - last) * scale;
    if (tiled && middle > 0.0f) repeats = std::max(1, static_cast<int>(std::lround((at[2] - at[1]) / middle)));
  }
  int pieces() const { return repeats + 2; }
  // Where a piece begins and ends, in the drawing and in the picture.
  std::array<float, 4> piece(int number) const {
    if (number == 0) return {at[0], at[1], of_picture[0], of_picture[1]};
    if (number > repeats) return {at[2], at[3], of_picture[2], of_picture[3]};
    const float step = (at[2] - at[1]) / static_cast<float>(repeats),
                from = at[1] + step * static_cast<float>(number - 1);
    return {from, from + step, of_picture[1], of_picture[2]};
  }
};

}  // namespace

void Canvas::draw_nine_patch(const Sprite& sprite, const Rect& rect, const Sides& margins, const Color& tint,
                             bool with_center, bool tiled, double scale) {
  if (!sprite.page || sprite.page->width() == 0 || !sprite.area.has_area()) return;
  const Paint paint(tint);
  const auto factor = static_cast<float>(scale);
  const Rect& area = sprite.area;
  const Vec2 page(sprite.page->width(), sprite.page->height());
  const Cuts across(rect.pos.x, rect.size.x, area.pos.x, area.size.x, margins.left, margins.right, tiled, factor);
  const Cuts down(rect.pos.y, rect.size.y, area.pos.y, area.size.y, margins.top, margins.bottom, tiled, factor);
  for (int row = 0; row < down.pieces(); ++row) {
    const auto [top, bottom, from_top, from_bottom] = down.piece(row);
    if (top == bottom) continue;
    for (int column = 0; column < across.pieces(); ++column) {
      const auto [left, right, from_left, from_right] = across.piece(column);
      const bool inside = row > 0 && row <= down.repeats && column > 0 && column <= across.repeats;
      if (left == right || (inside && !with_center)) continue;
      Shape patch = add_shape(4, 2, sprite.page);
      add_patch(patch, 0, {{left, top}, {right - left, bottom - top}},
                {Vec2(from_left, from_top) / page, Vec2(from_right - from_left, from_bottom - from_top) / page}, paint);
    }
  }
}

void Canvas::draw_string(const Font& font, const Vec2& baseline, std::string_view text, int size, const Color& color) {
  draw_string_outline(font, baseline, text, size, 0, color);
}

void Canvas::draw_string_outline(const Font& font, const Vec2& baseline, std::string_view text, int size, int outline,
                                 const Color& color) {
  if (color.a <= 0.0f) return;
  // Letters for every size that a transform may run through would fill page after page, so there are four for each
  // doubling.
  const double enlarged = std::exp2(std::round(4.0 * std::log2(std::max(glm::length(_transform.x), 0.01f))) / 4.0);
  const double scale = list.stretch * enlarged;
  const auto pixel = static_cast<float>(1.0 / scale);
  const bool snaps = _transform.x == Vec2(enlarged, 0.0f) && _transform.y == Vec2(0.0f, enlarged);
  const Paint paint(color);
  for (std::span<const Font::Letter> letters = font.letters(text, size, outline, scale); !letters.empty();) {
    const TextureRef& page = *letters.front().page;
    const auto end = std::ranges::find_if(letters, [&](const Font::Letter& letter) { return *letter.page != page; });
    const auto count = static_cast<std::size_t>(end - letters.begin());
    const Vec2 to_share = 1.0f / Vec2(page->width(), page->height());
    Shape shape = add_shape(4 * count, 2 * count, page);
    for (std::size_t i = 0; i < count; ++i) {
      const auto& [_, area, pos] = letters[i];
      add_patch(shape, static_cast<int>(4 * i), {baseline + pos * pixel, area.size * pixel},
                {area.pos * to_share, area.size * to_share}, paint, snaps);
    }
    letters = letters.subspan(count);
  }
}

void Canvas::draw_text(const TextStyle& style, const Vec2& baseline, std::string_view text) {
  const Font& font = *style.font;
  if (style.shadow_color.a > 0.0f) {
    draw_string_outline(font, baseline + style.shadow_offset, text, style.size, style.shadow_size, style.shadow_color);
  }
  if (style.outline > 0) draw_string_outline(font, baseline, text, style.size, style.outline, style.outline_color);
  draw_string(font, baseline, text, style.size, style.color);
}

}  // namespace engine
