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

#include "engine/show/material.h"
#include "engine/show/rect.h"

namespace engine {

class Font;
class StyleBox;

// A picture, or a part of one: a page of an atlas may be replaced or emptied while sprites go on to refer to it.
struct Sprite {
  TextureRef page;  // none draws nothing
  Rect area;        // pixels of the page

  explicit Sprite(TextureRef whole);
  Sprite(TextureRef of, const Rect& part) : page(std::move(of)), area(part) {}
  Vec2 size() const { return area.size; }
};
using SpriteRef = std::shared_ptr<const Sprite>;

// What the renderer is given: triangles in order, and which of them share a texture, a program and a clip.
struct CanvasList {
  struct Vertex {
    Vec2 pos{0.0f}, uv{0.0f};
    std::array<std::uint8_t, 4> color{255, 255, 255, 255};  // sRGB, not multiplied by its alpha
  };
  struct Batch {
    TextureRef texture;    // none: white
    MaterialRef material;  // a program of one's own with its values and blending; none: texture times colour
    Rect area;             // for such a program: what it covers, in canvas pixels
    std::optional<Rect> clip;
    std::size_t count = 0;  // of indices; batches follow one another
  };
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> indices;
  std::vector<Batch> batches;

  void clear();
  bool empty() const { return indices.empty(); }
  // Adds another's drawing, moved, tinted and clipped. Joins what can be one batch.
  void append(const CanvasList& other, const Transform2& by, const Color& tint, const std::optional<Rect>& clip);
};

class Canvas {
 public:
  CanvasList list;
  double fringe = 1.0;   // px, over which soft edges fade out
  double stretch = 1.0;  // device pixels to a canvas pixel: texts are drawn as fine as the screen shows them

  void clear();
  // For what is drawn from now on; it lies inside the transforms that are set already.
  void push_transform(const Transform2& transform);
  void pop_transform();
  void use(MaterialRef material, const Rect& area);  // a program for what follows; none: the usual one

  // --- shapes; `soft` edges fade out over the fringe
  void draw_line(const Vec2& from, const Vec2& to, const Color& color, double width = -1.0, bool soft = false);
  void draw_multiline(std::span<const Vec2> pairs, const Color& color, double width = -1.0, bool soft = false);
  void draw_polyline(std::span<const Vec2> points, const Color& color, double width = -1.0, bool soft = false);
  void draw_arc(const Vec2& center, double radius, double from, double to, int points, const Color& color,
                double width = -1.0, bool soft = false);
  void draw_circle(const Vec2& center, double radius, const Color& color, bool filled = true, double width = -1.0,
                   bool soft = false);
  void draw_rect(const Rect& rect, const Color& color, bool filled = true, double width = -1.0, bool soft = false);
  void draw_colored_polygon(std::span<const Vec2> points, const Color& color);
  // A colour for each point; three indices make a triangle.
  void draw_triangles(std::span<const Vec2> points, std::span<const Color> colors,
                      std::span<const std::uint32_t> indices);
  void draw_style_box(const StyleBox& style, const Rect& rect);

  // --- pictures
  void draw_texture_rect(const Sprite& sprite, const Rect& rect, const Color& tint = {});
  // Corners keep their size (times `scale`), edges stretch or repeat a whole number of times.
  void draw_nine_patch(const Sprite& sprite, const Rect& rect, const Sides& margins, const Color& tint = {},
                       bool with_center = true, bool tiled = false, double scale = 1.0);

  // --- texts, in one line from the left end of its baseline
  void draw_string(const Font& font, const Vec2& baseline, std::string_view text, int size, const Color& color = {});
  void draw_string_outline(const Font& font, const Vec2& baseline, std::string_view text, int size, int outline,
                           const Color& color = {});
};

// A rounded rectangle's edge, clockwise from the left end of its top left corner, with the normals that point out.
void append_rounded_contour(const Rect& rect, const std::array<double, 4>& radii, int segments,
                            std::vector<Vec2>& points, std::vector<Vec2>& normals);

}  // namespace engine
