#include "engine/show/canvas.h"

#include <gtest/gtest.h>

#include "engine/show/style_box.h"

namespace engine {
namespace {

constexpr Color RED{1.0f, 0.0f, 0.0f, 1.0f};

double area_of(const CanvasList& list) {
  double sum = 0.0;
  for (std::size_t i = 0; i < list.indices.size(); i += 3) {
    const auto at = [&](std::size_t corner) { return list.vertices[list.indices[i + corner]].pos; };
    sum += std::abs(cross(at(1) - at(0), at(2) - at(0))) / 2.0;
  }
  return sum;
}

Rect around(const CanvasList& list) {
  Rect all{list.vertices.at(0).pos};
  for (const auto& vertex : list.vertices) all = all.with({vertex.pos});
  return all;
}

TextureRef picture(int width, int height) { return std::make_shared<Texture>(Image(width, height)); }

// Points and triangles of everything that a drawing makes.
struct Count {
  std::size_t points, triangles;
  bool operator==(const Count&) const = default;
  friend void PrintTo(const Count& count, std::ostream* out) { *out << count.points << ", " << count.triangles; }
};

TEST(Canvas, ShapesHaveTheirNumbersOfPoints) {
  const auto drawn = [](auto&& draw) {
    Canvas canvas;
    draw(canvas);
    return Count{canvas.list.vertices.size(), canvas.list.indices.size() / 3};
  };
  const Vec2 o(0.0f);
  struct Case {
    const char* name;
    std::function<void(Canvas&)> draw;
    Count expected;
  };
  const std::vector<Vec2> bend{{0, 0}, {10, 0}, {10, 10}}, square{{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0.005f, 0}};
  const Case cases[] = {
      {"small disc", [&](Canvas& c) { c.draw_circle(o, 2.0, RED); }, {9, 8}},
      {"disc", [&](Canvas& c) { c.draw_circle(o, 10.0, RED); }, {17, 16}},
      {"large soft disc", [&](Canvas& c) { c.draw_circle(o, 100.0, RED, true, -1.0, true); }, {97, 144}},
      {"ring", [&](Canvas& c) { c.draw_circle(o, 5.0, RED, false); }, {24, 24}},
      {"full arc", [&](Canvas& c) { c.draw_arc(o, 2.0, 0.0, TAU, RED); }, {16, 16}},
      {"half arc", [&](Canvas& c) { c.draw_arc(o, 9.0, 0.0, PI, RED); }, {18, 16}},
      {"soft half arc", [&](Canvas& c) { c.draw_arc(o, 9.0, 0.0, PI, RED, 2.0, true); }, {44, 60}},
      {"line",
       [&](Canvas& c) {
         c.draw_line(o, {9, 0}, RED);
       },
       {4, 2}},
      {"line that isn't one",
       [&](Canvas& c) {
         c.draw_line(o, {0.0009f, 0}, RED);
       },
       {0, 0}},
      {"pairs and a lone point", [&](Canvas& c) { c.draw_multiline(bend, RED); }, {4, 2}},
      {"open bend", [&](Canvas& c) { c.draw_polyline(bend, RED); }, {6, 4}},
      {"closed by its ends", [&](Canvas& c) { c.draw_polyline(square, RED); }, {8, 8}},
      {"one point", [&](Canvas& c) { c.draw_polyline(std::span(bend).first(1), RED); }, {0, 0}},
      {"filled box is never soft",
       [&](Canvas& c) {
         c.draw_rect({o, {9, 9}}, RED, true, -1.0, true);
       },
       {4, 2}},
      {"box",
       [&](Canvas& c) {
         c.draw_rect({o, {9, 9}}, RED, false);
       },
       {8, 8}},
      {"no picture",
       [&](Canvas& c) {
         c.draw_texture_rect(Sprite(nullptr), {o, {9, 9}});
       },
       {0, 0}},
      {"emptied picture",
       [&](Canvas& c) {
         c.draw_texture_rect(Sprite(picture(0, 0), {o, {4, 4}}), {o, {9, 9}});
       },
       {0, 0}},
  };
  for (const Case& one : cases) EXPECT_EQ(drawn(one.draw), one.expected) << one.name;
}

TEST(Canvas, LinesAreAsWideAsAskedAndOneAtLeast) {
  for (const auto& [width, drawn] : {std::pair{-1.0, 1.0f}, {0.3, 1.0f}, {6.0, 6.0f}}) {
    Canvas canvas;
    canvas.draw_line({10, 10}, {30, 10}, RED, width);
    EXPECT_EQ(around(canvas.list), (Rect{{10, 10 - drawn / 2}, {20, drawn}}));
  }
  Canvas soft;
  soft.fringe = 2.0;
  soft.draw_line({10, 10}, {30, 10}, RED, 6.0, true);
  EXPECT_EQ(around(soft.list), (Rect{{8, 5}, {24, 10}})) << "it fades out over its sides and its ends";
  EXPECT_EQ(area_of(soft.list), 240.0);
}

TEST(Canvas, CornersOfLinesAreMitredButDontSpike) {
  Canvas frame;
  frame.draw_rect({{0, 0}, {20, 20}}, RED, false, 4.0);
  EXPECT_NEAR(around(frame.list).pos.x, -2.0, 1e-5);
  EXPECT_NEAR(area_of(frame.list), 24 * 24 - 16 * 16, 1e-3);

  for (const Vec2& end : {Vec2(0.0f, 0.0f), Vec2(0.0f, 0.5f), Vec2(0.0f, 3.0f)}) {  // back to where it began, or nearly
    Canvas hairpin;
    hairpin.draw_polyline(std::array{Vec2(-1.0f, 0.0f), Vec2(20.0f, 0.0f), end}, RED, 6.0);
    for (const auto& vertex : hairpin.list.vertices) EXPECT_LE(distance(vertex.pos, {20, 0}), 21.3);
    for (int i : {2, 3}) EXPECT_LE(distance(hairpin.list.vertices[i].pos, {20, 0}), 6.001);
  }
}

TEST(Canvas, PolygonsAreFilledWhateverTheirShape) {
  const std::vector<Vec2> star{{0, 0}, {10, 4}, {20, 0}, {16, 10}, {20, 20}, {10, 16}, {0, 20}, {4, 10}};
  std::vector<Vec2> reversed(star.rbegin(), star.rend());
  const std::vector<Vec2> with_point_on_edge{{0, 0}, {5, 0}, {10, 0}, {10, 10}, {0, 10}};
  const std::vector<Vec2> bow{{0, 0}, {10, 10}, {10, 0}, {0, 10}}, flat{{0, 0}, {5, 0}, {9, 0}};
  for (const auto& [outline, area] :
       {std::pair{star, 240.0}, {reversed, 240.0}, {with_point_on_edge, 100.0}, {bow, 0.0}, {flat, 0.0}}) {
    Canvas canvas;
    canvas.draw_colored_polygon(outline, RED);
    EXPECT_NEAR(area_of(canvas.list), area, 1e-3);
  }
  for (int degrees = 0; degrees < 360; ++degrees) {  // of an arrow with four points in a line, but for rounding
    const Vec2 way(std::cos(radians(degrees)), std::sin(radians(degrees))), across(-way.y, way.x);
    std::vector<Vec2> arrow;
    for (const Vec2& point : {Vec2(33, 0), {4, 22}, {4, 7}, {-23, 7}, {-23, -7}, {4, -7}, {4, -22}}) {
      arrow.push_back(Vec2(16) + way * point.x + across * point.y);
    }
    Canvas canvas;
    canvas.draw_colored_polygon(arrow, RED);
    EXPECT_NEAR(area_of(canvas.list), 29 * 22 + 27 * 14, 0.1) << degrees;
  }
  const std::vector<Vec2> square{{0, 0}, {10, 0}, {10, 10}, {0, 10}};
  for (const auto& outline : {square, {square.rbegin(), square.rend()}}) {
    Canvas soft;
    soft.fringe = 2.0;
    soft.draw_colored_polygon(outline, RED, true);
    EXPECT_NEAR(area_of(soft.list), 14 * 14, 1e-3) << "it fades out around it";
  }
}

TEST(Canvas, TransformsLieInsideOneAnother) {
  Canvas canvas;
  canvas.push_transform(Transform2::moved({100, 0}));
  canvas.push_transform(Transform2::scaled({2, 2}));
  canvas.draw_rect({{1, 1}, {3, 3}}, RED);
  EXPECT_EQ(around(canvas.list), (Rect{{102, 2}, {6, 6}}));
  canvas.pop_transform();
  canvas.pop_transform();
  canvas.clear();
  canvas.draw_rect({{1, 1}, {3, 3}}, RED);
  EXPECT_EQ(around(canvas.list), (Rect{{1, 1}, {3, 3}}));
}

TEST(Canvas, ManyPicturesShareADrawCall) {
  Canvas canvas;
  std::vector<TextureRef> pictures;
  for (std::size_t i = 0; i < CanvasList::PICTURES + 1; ++i) pictures.push_back(picture(4, 4));
  const auto draw = [&](std::size_t number) { canvas.draw_texture_rect(Sprite(pictures[number]), {{0, 0}, {4, 4}}); };
  for (std::size_t i = 0; i < CanvasList::PICTURES; ++i) {
    draw(i);
    canvas.draw_rect({{0, 0}, {4, 4}}, RED);
  }
  draw(0);
  ASSERT_EQ(canvas.list.batches.size(), 1u);
  EXPECT_EQ(canvas.list.vertices.back().picture, 0);
  draw(CanvasList::PICTURES);
  EXPECT_EQ(canvas.list.batches.size(), 2u);

  const auto glow = std::make_shared<Material>();
  glow->blend = Blend::ADD;
  canvas.use(glow);
  draw(0);
  canvas.use(nullptr);
  draw(0);
  EXPECT_EQ(canvas.list.batches.size(), 4u);
}

TEST(Canvas, JoiningMovesTintsAndClips) {
  Canvas canvas;
  const TextureRef a = picture(4, 4), b = picture(4, 4);
  canvas.draw_texture_rect(Sprite(a), {{0, 0}, {4, 4}}, {1.0f, 0.5f, 1.0f, 1.0f});
  CanvasList all;
  Canvas first;
  first.draw_texture_rect(Sprite(b), {{0, 0}, {4, 4}});
  all.append(first.list, {}, {}, std::nullopt);
  all.append(canvas.list, Transform2::moved({10, 20}), {1.5f, 0.5f, 0.5f, 0.5f}, std::nullopt);
  ASSERT_EQ(all.batches.size(), 1u);
  EXPECT_EQ(all.batches[0].vertices, 8u);
  EXPECT_EQ(all.batches[0].indices, 12u);
  EXPECT_EQ(all.indices.back(), 7u);
  EXPECT_EQ(all.vertices[4].pos, Vec2(10, 20));
  EXPECT_EQ(all.vertices[4].paint, CanvasList::Paint({1.5f, 0.25f, 0.5f, 0.5f}));
  EXPECT_EQ(all.batches[0].pictures[all.vertices[4].picture], a);

  const Rect clip{{10, 10}, {20, 20}};
  all.append(canvas.list, {}, {}, clip);
  ASSERT_EQ(all.batches.size(), 2u);
  CanvasList outer;
  outer.append(all, Transform2::scaled({2, 2}), {}, Rect{{0, 0}, {30, 100}});
  EXPECT_EQ(outer.batches[1].look.clip, (Rect{{20, 20}, {10, 40}}));
  EXPECT_EQ(outer.indices.back(), outer.vertices.size() - 1);

  outer.clear();
  outer.append(all, {}, {1.0f, 1.0f, 1.0f, 0.0f}, std::nullopt);
  outer.append(all, {}, {}, Rect{{5, 5}, {0, 9}});
  EXPECT_TRUE(outer.empty()) << "what can't be seen";
}

TEST(Canvas, NinePatchesKeepTheirCorners) {
  const Sprite sprite(picture(100, 100), {{10, 10}, {30, 30}});
  const auto widths = [&](const Rect& rect, bool tiled, double scale) {
    Canvas canvas;
    canvas.draw_nine_patch(sprite, rect, Sides::all(10.0f), {}, true, tiled, scale);
    std::vector<float> all;
    for (std::size_t i = 0; i < canvas.list.vertices.size() && canvas.list.vertices[i].pos.y == rect.pos.y; i += 4) {
      all.push_back(canvas.list.vertices[i + 1].pos.x - canvas.list.vertices[i].pos.x);
    }
    return all;
  };
  EXPECT_EQ(widths({{0, 0}, {55, 50}}, false, 1.0), (std::vector{10.0f, 35.0f, 10.0f}));
  EXPECT_EQ(widths({{0, 0}, {50, 50}}, true, 1.0), (std::vector{10.0f, 10.0f, 10.0f, 10.0f, 10.0f}));
  EXPECT_EQ(widths({{0, 0}, {56, 50}}, true, 1.0), (std::vector{10.0f, 9.0f, 9.0f, 9.0f, 9.0f, 10.0f}));
  EXPECT_EQ(widths({{0, 0}, {50, 50}}, false, 2.0), (std::vector{20.0f, 10.0f, 20.0f}));
  EXPECT_EQ(widths({{0, 0}, {10, 50}}, false, 1.0), (std::vector{5.0f, 5.0f})) << "too narrow for both";

  Canvas hollow;
  hollow.draw_nine_patch(sprite, {{0, 0}, {50, 50}}, Sides::all(10.0f), {}, false);
  EXPECT_EQ(area_of(hollow.list), 2500.0 - 900.0);
  EXPECT_EQ(hollow.list.vertices[0].uv, Vec2(0.1f));
  EXPECT_EQ(hollow.list.vertices.end()[-2].uv, Vec2(0.4f));
}

TEST(FlatStyle, FillsAndFramesWhatItCovers) {
  FlatStyle style;
  style.fill = RED;
  style.soft = false;
  const auto drawn = [&](const Rect& rect = {{0, 0}, {40, 20}}) {
    Canvas canvas;
    canvas.draw_style_box(style, rect);
    return canvas.list;
  };
  EXPECT_NEAR(area_of(drawn()), 800.0, 1e-3);
  EXPECT_EQ(drawn().vertices.size(), 9u);
  style.set_radius(100.0);  // a pill; half the shorter side is 10
  EXPECT_EQ(drawn().vertices.size(), 1u + 4u * 6u);
  EXPECT_NEAR(area_of(drawn()), 400.0 + PI * 100.0, 6.0);

  style.set_radius(0.0);
  style.border = Sides::all(2.0f);
  style.border_color = {0.0f, 0.0f, 0.0f, 1.0f};
  EXPECT_NEAR(area_of(drawn()), 800.0, 1e-3) << "frame and face don't overlap";
  style.draw_center = false;
  EXPECT_NEAR(area_of(drawn()), 800.0 - 36.0 * 16.0, 1e-3);
  style.border = Sides::all(10.0f);
  EXPECT_EQ(drawn().vertices.size(), 9u) << "all frame";
  EXPECT_EQ(drawn().vertices[0].paint, CanvasList::Paint(style.border_color));

  style.border = {};
  style.draw_center = true;
  style.soft = true;
  EXPECT_EQ(around(drawn()), (Rect{{-0.5f, -0.5f}, {41, 21}})) << "its soft edge lies across the true one";
  style.expand = {0.0f, -10.0f, 0.0f, -10.0f};
  EXPECT_TRUE(drawn().empty());
}

TEST(FlatStyle, RoundCornersKeepTheirMiddleAsTheBoxGrows) {
  FlatStyle style;
  style.set_radius(10.0);
  style.shadow_size = 8.0;
  Canvas canvas;
  canvas.draw_style_box(style, {{-10, -10}, {20, 20}});
  const auto distances = [&](std::size_t first) {  // of an outline's points from the middle; they follow a fan's own
    return std::pair(distance(canvas.list.vertices[first + 1].pos, {0, 0}),
                     distance(canvas.list.vertices[first + 4].pos, {0, 0}));
  };
  const std::size_t fan = canvas.list.vertices.size() / 2;
  for (const auto& [first, radius] : {std::pair{std::size_t{0}, 14.0}, {fan, 9.5}}) {
    EXPECT_NEAR(distances(first).first, radius, 1e-4);
    EXPECT_NEAR(distances(first).second, radius, 1e-4);
  }
}

TEST(FlatStyle, ShadowsFadeOverTheirSize) {
  FlatStyle style;
  style.fill.a = 0.0f;
  style.shadow_size = 8.0;
  style.shadow_offset = {0.0f, 3.0f};
  Canvas canvas;
  canvas.draw_style_box(style, {{0, 0}, {40, 20}});
  const Rect reach = around(canvas.list);
  EXPECT_NEAR(reach.pos.x, -12.0, 1e-3);
  EXPECT_NEAR(reach.pos.y, -9.0, 1e-3);
  EXPECT_EQ(canvas.list.vertices.back().paint.a, 0);
}

}  // namespace
}  // namespace engine
