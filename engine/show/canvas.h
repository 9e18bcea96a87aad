// Drawing in two dimensions.
//
// A Canvas turns shapes, pictures and texts into triangles, in the order in which they are drawn. What it holds is a
// plain list: a control keeps its own until its look changes, and a frame is all of them joined.
//
// Lengths are canvas pixels, angles radians, clockwise from the right. A width below 1 draws 1 pixel wide. What can't
// be drawn (a line of one point, a polygon that crosses itself, a texture that is none) draws nothing.
#pragma once

#include <span>
#include <vector>

#include "engine/fixed_list.h"
#include "engine/show/material.h"
#include "engine/show/rect.h"

namespace engine {

class Font;
class StyleBox;
struct TextStyle;

// A picture, or a part of one: a page of an atlas may be replaced or emptied while sprites go on to refer to it.
struct Sprite {
  TextureRef page;  // none draws nothing
  Rect area;        // pixels of the page

  explicit Sprite(TextureRef whole);
  Sprite(TextureRef of, const Rect& part) : page(std::move(of)), area(part) {}
  Vec2 size() const { return area.size; }
};
using SpriteRef = std::shared_ptr<const Sprite>;

// What the renderer is given, in pixels of the window: triangles in order, and which of them share a draw call.
struct CanvasList {
  static constexpr std::size_t PICTURES = 8;  // of one draw call

  struct Paint {  // sRGB, not multiplied by its alpha; factors up to 4 lighten
    static constexpr int ONE = 16384;
    std::uint16_t r = ONE, g = ONE, b = ONE, a = ONE;

    Paint() = default;
    explicit Paint(const Color& color);
    Paint faded() const;  // to nothing
    bool operator==(const Paint&) const = default;
  };
  struct Vertex {
    Vec2 pos{0.0f}, uv{0.0f};
    Paint paint;
    std::uint8_t picture = PICTURES;  // of its batch; PICTURES: white
    bool snaps = false;               // to whole pixels of the window, as letters must to be crisp
    std::uint16_t unused = 0;
  };
  // How triangles are drawn. Without a material: by the usual program.
  struct Look {
    MaterialRef material;
    Transform2 placed;  // for the material's program: from the painted thing's own pixels to the list's…
    Vec2 size{0.0f};    // …and how large that is
    std::optional<Rect> clip;
    bool operator==(const Look&) const = default;
  };
  struct Batch {
    Look look;
    FixedList<TextureRef, PICTURES> pictures;
    std::size_t vertices = 0, indices = 0;  // so many; batches follow one another
  };
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> indices;
  std::vector<Batch> batches;
  double stretch = 1.0;  // window pixels to one of the list's: letters are drawn as fine as the window shows them

  void clear();
  bool empty() const { return indices.empty(); }
  // Adds another's drawing, moved, tinted and clipped. Joins what can be one draw call.
  void append(const CanvasList& other, const Transform2& by, const Color& tint, const std::optional<Rect>& clip);

  // The batch for what is drawn next, and the numbers of its pictures there.
  Batch& batch_for(const Look& look, std::span<const TextureRef> shown, std::span<std::uint8_t> numbers);
};

class Canvas {
 public:
  CanvasList list;
  double fringe = 1.0;  // px, over which soft edges fade out

  void clear();
  // For what is drawn from now on; it lies inside the transforms that are set already.
  void push_transform(const Transform2& transform);
  void pop_transform();
  // A program for what follows, and what it paints; none: the usual one. Its values may change while the drawing is
  // kept. How to write one stands in kav/shaders/canvas.glsl.
  void use(MaterialRef material, const Rect& area = {});

  // --- shapes; `soft` edges fade out over the fringe
  void draw_line(const Vec2& from, const Vec2& to, const Color& color, double width = -1.0, bool soft = false);
  void draw_multiline(std::span<const Vec2> pairs, const Color& color, double width = -1.0, bool soft = false);
  void draw_polyline(std::span<const Vec2> points, const Color& color, double width = -1.0, bool soft = false);
  void draw_arc(const Vec2& center, double radius, double from, double to, const Color& color, double width = -1.0,
                bool soft = false);
  void draw_circle(const Vec2& center, double radius, const Color& color, bool filled = true, double width = -1.0,
                   bool soft = false);
  void draw_rect(const Rect& rect, const Color& color, bool filled = true, double width = -1.0, bool soft = false);
  void draw_colored_polygon(std::span<const Vec2> points, const Color& color, bool soft = false);
  void draw_style_box(const StyleBox& style, const Rect& rect);
  Sides whole_pixels(const Sides& widths) const;  // of the window, so that all sides of a frame look alike

  // --- pictures
  void draw_texture_rect(const Sprite& sprite, const Rect& rect, const Color& tint = {});
  // Corners keep their size (times `scale`), edges stretch or repeat a whole number of times.
  void draw_nine_patch(const Sprite& sprite, const Rect& rect, const Sides& margins, const Color& tint = {},
                       bool with_center = true, bool tiled = false, double scale = 1.0);

  // --- texts, in one line from the left end of its baseline
  void draw_string(const Font& font, const Vec2& baseline, std::string_view text, int size, const Color& color = {});
  void draw_string_outline(const Font& font, const Vec2& baseline, std::string_view text, int size, int outline,
                           const Color& color = {});
  void draw_text(const TextStyle& style, const Vec2& baseline, std::string_view text);  // shadow, outline, letters

  // --- what all of them are made of
  // A shape's points and triangles, of which exactly as many are to be filled in as were asked for.
  class Shape {
   public:
    void point(const Vec2& pos, const CanvasList::Paint& paint, const Vec2& uv = Vec2(0.0f), bool snaps = false);
    void triangle(int a, int b, int c);  // by the order of its points
    void quad(int a, int b, int c, int d);

   private:
    friend class Canvas;
    const Transform2* _transform = nullptr;
    CanvasList::Vertex* _next_point = nullptr;
    std::uint32_t* _next_index = nullptr;
    std::uint32_t _first = 0;
    std::uint8_t _picture = CanvasList::PICTURES;
  };
  Shape add_shape(std::size_t points, std::size_t triangles, const TextureRef& picture = nullptr);

  // Fills an outline that every ray from the centre crosses once. `width_of_edge` px outside it fade out.
  struct Edge {
    Vec2 pos, normal;
  };
  void draw_fan(const Vec2& center, std::span<const Edge> outline, const Color& color, double width_of_edge);

 private:
  struct Rim {  // a place along a band
    Vec2 outer, inner, normal;
  };
  template <class At>
  void draw_band(int places, bool closed, const Color& color, double width_of_edge, const At& at);

  CanvasList::Look _look;
  Transform2 _transform;
  std::vector<Transform2> _outer_transforms;
  std::vector<std::uint32_t> _outline, _triangles;  // of a polygon, while it is cut
};

inline void Canvas::Shape::point(const Vec2& pos, const CanvasList::Paint& paint, const Vec2& uv, bool snaps) {
  _next_point->pos = *_transform * pos;
  _next_point->uv = uv;
  _next_point->snaps = snaps;
  _next_point->paint = paint;
  _next_point->picture = _picture;
  ++_next_point;
}

inline void Canvas::Shape::triangle(int a, int b, int c) {
  *_next_index++ = _first + static_cast<std::uint32_t>(a);
  *_next_index++ = _first + static_cast<std::uint32_t>(b);
  *_next_index++ = _first + static_cast<std::uint32_t>(c);
}

inline void Canvas::Shape::quad(int a, int b, int c, int d) {
  triangle(a, b, c);
  triangle(a, c, d);
}

}  // namespace engine
