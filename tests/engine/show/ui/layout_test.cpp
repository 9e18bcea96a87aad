/*
 * Checks where controls end up, by building small trees under layer 0 of a Ui and comparing
 * rectangles with sums worked out by hand. Least sizes go up from the children, and the room that
 * is left comes down to them by anchors, weights or line breaks. Some expectations stand directly
 * after a change and so demand an answer within that call; others run ui.frame(0.0) first to let
 * the layout settle. The later tests turn to the canvas, whole window pixels and the resized
 * signal.
 */
#include <gtest/gtest.h>

#include "engine/show/ui/ui.h"

namespace engine {
namespace {

// As large as it is told to be.
std::unique_ptr<Control> block(double width, double height, double expand = 0.0) {
  // Being a plain Control with a least size and a weight, it brings no content of its own that
  // could blur the sums.
  auto made = std::make_unique<Control>();
  made->set_min_size({width, height});
  made->set_expand(expand, expand);
  return made;
}

// Like a text: the narrower, the higher.
class Wrapping final : public Control {
 public:
  explicit Wrapping(double area) : _area(area) {}
  void set_area(double area) {
    _area = area;
    // The height depends on the area as well as the width, so the parents have to be told; a test
    // below expects the panel to have grown when this call returns.
    rearrange();
  }

 protected:
  bool wraps() const override { return true; }
  // A width of 0 occurs before any room has been given out; the fixed 10 avoids dividing by it.
  double content_height(double width) const override { return width > 0.0 ? _area / width : 10.0; }

 private:
  double _area;
};

class LayoutTest : public testing::Test {
 protected:
  Ui ui;
  Control& root = ui.layer(0);
};

TEST_F(LayoutTest, AnchorsFindAPlaceAtOnceAndFollowTheirParent) {
  struct Case {
    const char* what;
    Sides anchors, offsets;
    Vec2 grow, least;
    Rect expected;
  };
  // Anchors are fractions of the parent's 400 by 200, and offsets are added to them: an anchor of
  // 1 with offsets -100 and -50 gives 300 and 150. Where the least size is larger than the offsets
  // allow, `grow` names the direction: with -1 the right edge stays at 390, so a width of 40
  // begins at 350; with 0 the middle stays at 200, so it begins at 180.
  const Case cases[] = {
      {"from the corner", {}, {10, 20, 110, 60}, {1, 1}, {}, {{10, 20}, {100, 40}}},
      {"all of it, less margins", {0, 0, 1, 1}, {5, 5, -5, -5}, {1, 1}, {}, {{5, 5}, {390, 190}}},
      {"bottom right", {1, 1, 1, 1}, {-100, -50, 0, 0}, {1, 1}, {}, {{300, 150}, {100, 50}}},
      {"grows right and down", {}, {10, 10, 20, 20}, {1, 1}, {40, 30}, {{10, 10}, {40, 30}}},
      {"grows left and up", {1, 1, 1, 1}, {-10, -10, -10, -10}, {-1, -1}, {40, 30}, {{350, 160}, {40, 30}}},
      {"grows both ways", {0.5, 0.5, 0.5, 0.5}, {}, {0, 0}, {40, 30}, {{180, 85}, {40, 30}}},
  };
  Control& parent = root.make<Control>();
  parent.place({100, 100}, {400, 200});
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    Control& child = parent.make<Control>();
    child.set_min_size(c.least);
    child.set_grow(c.grow);
    child.set_anchors(c.anchors, c.offsets);
    // Compared without a frame, and relative to the parent: its own position of 100, 100 does not
    // appear in the result.
    EXPECT_EQ(child.rect(), c.expected);
  }
  Control& filling = parent.make<Control>();
  filling.fill_parent();
  parent.set_size({600, 300});
  ui.frame(0.0);
  EXPECT_EQ(filling.size(), Vec2(600, 300));
}

TEST_F(LayoutTest, RowsShareWhatIsLeftByWeight) {
  struct Case {
    const char* what;
    std::vector<std::pair<double, double>> least_and_weight;
    Lie align;
    std::vector<Vec2> expected;  // start and width
  };
  // The row is 400 wide with gaps of 10. By weight, 390 is shared 1 to 2 as 130 and 260, the least
  // sizes being no head start. With three children 380 is left, and a third of it is less than the
  // 300 that the first needs; it gets its 300 and the others share the remaining 80. Without room
  // the children keep their least sizes and run over the end.
  const Case cases[] = {
      {"nobody expands", {{50, 0}, {70, 0}}, Lie::START, {{0, 50}, {60, 70}}},
      {"in the middle", {{50, 0}, {70, 0}}, Lie::CENTER, {{135, 50}, {195, 70}}},
      {"at the end", {{50, 0}, {70, 0}}, Lie::END, {{270, 50}, {330, 70}}},
      {"one takes it all", {{50, 0}, {70, 1}}, Lie::START, {{0, 50}, {60, 340}}},
      {"by weight, whatever they hold", {{10, 1}, {100, 2}}, Lie::START, {{0, 130}, {140, 260}}},
      {"who needs more than its share", {{300, 1}, {10, 1}, {10, 1}}, Lie::START, {{0, 300}, {310, 40}, {360, 40}}},
      {"no room", {{300, 0}, {200, 1}}, Lie::START, {{0, 300}, {310, 200}}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    Row& row = root.make<Row>(10.0);
    row.place({0, 0}, {400, 50});
    row.set_align(c.align);
    for (const auto& [least, weight] : c.least_and_weight) row.add(block(least, 20, weight));
    // Neither a hidden nor a free-standing child may take room, a gap or a share. With a least
    // width of 1000 and a weight of 1, either would upset the expected numbers if it were counted.
    row.add(block(1000, 1000, 1)).set_visible(false);
    row.add(block(1000, 1000, 1)).set_free_standing(true);
    ui.frame(0.0);
    for (std::size_t i = 0; i < c.expected.size(); ++i) {
      const Rect& rect = row.children()[i]->rect();
      EXPECT_EQ(Vec2(rect.pos.x, rect.size.x), c.expected[i]) << i;
    }
  }
}

TEST_F(LayoutTest, APanelFitsItsContentInTheCallThatChangesIt) {
  Panel& panel = root.make<Panel>(Sides{10, 5, 10, 5});
  panel.place({30, 40});
  Column& column = panel.make<Column>(6.0);
  Control& first = column.add(block(100, 20));
  column.add(block(80, 30));
  // Width is the widest child plus the sides, 100 + 20; height is 20 + 6 + 30 + 10. No frame runs
  // in this test, so the sizes must be right as soon as a call returns.
  EXPECT_EQ(panel.size(), Vec2(120, 66));
  first.set_min_size({200, 20});
  EXPECT_EQ(panel.size(), Vec2(220, 66));
  first.set_visible(false);
  // The hidden child takes its gap with it: 30 + 10 is the height, without the 6.
  EXPECT_EQ(panel.size(), Vec2(100, 40));
  column.clear();
  EXPECT_EQ(panel.size(), Vec2(20, 10));
}

TEST_F(LayoutTest, WhatWrapsIsAsHighAsItsWidthMakesIt) {
  Panel& panel = root.make<Panel>(Sides::all(10));
  panel.place({0, 0}, {220, 0});
  Column& column = panel.make<Column>();
  Row& row = column.make<Row>();
  row.add(block(100, 10));
  Wrapping& text = row.add(std::make_unique<Wrapping>(5000.0));
  text.set_expand(1.0, 0.0);
  column.add(block(10, 7));
  ui.frame(0.0);
  // Of 220, the sides take 20 and the block 100, which leaves the text 100 wide and 5000 / 100 =
  // 50 high. The panel is then 20 + 50 + 7 high.
  EXPECT_EQ(text.rect(), (Rect{{100, 0}, {100, 50}}));
  EXPECT_EQ(panel.size(), Vec2(220, 77));
  text.set_area(8000.0);
  EXPECT_EQ(panel.size(), Vec2(220, 107));
  panel.set_size({420, 0});
  ui.frame(0.0);
  EXPECT_EQ(panel.size().y, 20 + std::ceil(8000.0f / 300) + 7);
  Wrapping& alone = root.make<Wrapping>(8000.0);
  alone.set_min_size({400, 0});
  alone.place({0, 0}, {100, 0});
  // The least width wins over the 100 asked for, and the height follows from the width really
  // given: 8000 / 400.
  EXPECT_EQ(alone.size(), Vec2(400, 20));
  text.set_min_size({400, 0});  // more than there is room for
  ui.frame(0.0);
  // 100 + 400 + 20 is wider than the 420 set before, so the panel widens; the text is now 20 high,
  // which makes 20 + 20 + 7.
  EXPECT_EQ(panel.size(), Vec2(520, 47));
}

TEST_F(LayoutTest, ChildrenLieInTheirRoomAsTheySay) {
  Panel& panel = root.make<Panel>();
  panel.place({0, 0}, {100, 60});
  Control& child = panel.add(block(20, 10));
  const std::pair<Lie, Vec2> cases[] = {
      {Lie::FILL, {0, 100}}, {Lie::START, {0, 20}}, {Lie::CENTER, {40, 20}}, {Lie::END, {80, 20}}};
  for (const auto& [lie, expected] : cases) {
    child.set_lie(lie, Lie::CENTER);
    ui.frame(0.0);
    EXPECT_EQ(Vec2(child.pos().x, child.size().x), expected) << static_cast<int>(lie);
    EXPECT_EQ(child.pos().y, 25.0f);
  }
}

TEST_F(LayoutTest, GridsAndFlowsBreakIntoLines) {
  Grid& grid = root.make<Grid>(2, Vec2(10, 5));
  grid.place({0, 0}, {200, 0});
  grid.add(block(30, 20));
  grid.add(block(20, 30, 1));
  Control& third = grid.add(block(50, 10));
  ui.frame(0.0);
  // A column is as wide as its widest cell, here 50 because of the third block. The second column
  // expands into 200 - 50 - 10 = 140, and the next line begins below the higher cell, at 30 + 5.
  EXPECT_EQ(grid.children()[1]->rect(), (Rect{{60, 0}, {140, 30}}));
  EXPECT_EQ(third.rect(), (Rect{{0, 35}, {50, 10}}));
  EXPECT_EQ(grid.size().y, 45.0f);
  grid.set_columns(3);
  ui.frame(0.0);
  // With three columns the third block stands in the last one, pushed to 200 - 50 by the expanding
  // middle.
  EXPECT_EQ(third.pos(), Vec2(150, 0));

  Panel& panel = root.make<Panel>();
  panel.place({0, 0}, {100, 0});
  Flow& flow = panel.make<Flow>(Vec2(10, 4));
  for (int i = 0; i < 3; ++i) flow.add(block(40, 20));
  ui.frame(0.0);
  EXPECT_EQ(flow.children()[1]->pos(), Vec2(50, 0));
  // Two blocks and a gap need 90 of the 100; a third would need 140, so it starts a new line at 20
  // + 4.
  EXPECT_EQ(flow.children()[2]->pos(), Vec2(0, 24));
  EXPECT_EQ(panel.size().y, 44.0f);
}

TEST_F(LayoutTest, TheCanvasGrowsInOneDirectionOnly) {
  // The canvas has the window's proportions and is at least 1920 by 1080. 1024 by 768 is scaled by
  // 1920 / 1024 = 1.875, so its height becomes 1440. A window of size 0 leaves the last canvas
  // standing, which is why that case comes after another.
  const std::pair<Vec2, Vec2> cases[] = {
      {{1280, 720}, {1920, 1080}}, {{2400, 1080}, {2400, 1080}}, {{1024, 768}, {1920, 1440}}, {{0, 0}, {1920, 1440}}};
  for (const auto& [window, canvas] : cases) {
    ui.set_window(window);
    ui.frame(0.0);
    EXPECT_EQ(ui.size(), canvas) << window.x;
    EXPECT_EQ(root.size(), canvas);
  }
}

TEST_F(LayoutTest, EdgesLieOnWholePixelsOfTheWindow) {
  // One window pixel is 1.5 canvas units here, so edges have to be multiples of 1.5. Three equal
  // shares of 401 less two gaps would not be.
  ui.set_window({1280, 720});
  Row& row = root.make<Row>(5.0);
  row.place({10.1, 20}, {401, 30});
  for (int i = 0; i < 3; ++i) row.add(block(31, 10, 1));
  ui.frame(0.0);
  for (const auto& child : row.children()) {
    const Rect rect = child->canvas_rect();
    for (const float edge : {rect.pos.x, rect.end().x, rect.pos.y, rect.end().y}) {
      EXPECT_NEAR(edge / 1.5f, std::round(edge / 1.5f), 1e-3);
    }
  }
  // 20.7 / 1.5 = 13.8 goes to pixel 14, which is 21. Saying it repeatedly must not make the row
  // creep.
  for (int i = 0; i < 9; ++i) row.set_pos({20.7, 20});
  EXPECT_EQ(row.pos().x, 21.0f);
  Panel& panel = root.make<Panel>();
  panel.add(block(31, 10));
  EXPECT_EQ(panel.min_size(), Vec2(31.5, 10.5));
}

TEST_F(LayoutTest, SizesAreToldOnceAndMayChangeSomethingElse) {
  Row& row = root.make<Row>();
  row.place({0, 0}, {400, 20});
  Control& name = row.add(block(10, 10, 1));
  Control& follower = root.make<Control>();
  int told = 0;
  name.resized.connect([&] {
    ++told;
    // Resizes another tree while the row is being laid out; the follower's own child must still
    // get its 400. The second frame changes nothing, so it must not tell again.
    follower.set_size(name.size());
  });
  follower.make<Control>().fill_parent();
  ui.frame(0.0);
  ui.frame(0.0);
  EXPECT_EQ(told, 1);
  EXPECT_EQ(follower.children()[0]->size().x, 400.0f);
}

}  // namespace
}  // namespace engine
