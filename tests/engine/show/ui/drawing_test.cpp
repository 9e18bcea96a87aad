#include <gtest/gtest.h>

#include "engine/show/ui/ui.h"

namespace engine {
namespace {

// A square of one red, so that the drawing tells what was drawn where.
class Square final : public Control {
 public:
  explicit Square(double red) : _red(red) {}
  int drawn = 0;

 protected:
  void draw(Canvas& canvas) override {
    ++drawn;
    canvas.draw_rect({Vec2(0.0f), size()}, {static_cast<float>(_red), 0.0f, 0.0f, 1.0f});
  }

 private:
  double _red;
};

class DrawingTest : public testing::Test {
 protected:
  Square& square(Control& parent, double red, const Rect& rect) {
    Square& made = parent.make<Square>(red);
    made.place(rect.pos, rect.size);
    return made;
  }
  struct Shown {
    double red = 0.0, alpha = 0.0;
    Rect rect;
  };
  std::vector<Shown> shown() {
    ui.frame(0.0);
    std::vector<Shown> squares;
    const auto& corners = ui.drawing().vertices;
    for (std::size_t i = 0; i < corners.size(); i += 4) {
      const auto share = [](std::uint16_t part) { return std::round(part * 100.0 / CanvasList::Paint::ONE) / 100.0; };
      squares.push_back({share(corners[i].paint.r),
                         share(corners[i].paint.a),
                         {corners[i].pos, corners[i + 2].pos - corners[i].pos}});
    }
    return squares;
  }
  std::string order() {
    std::string reds;
    for (const Shown& each : shown()) reds += std::to_string(std::lround(each.red * 10.0));
    return reds;
  }

  Ui ui;
  Control& root = ui.layer(10);
};

TEST_F(DrawingTest, ChildrenLieOverTheirParentInTheirOrder) {
  square(ui.layer(50), 0.9, {{0, 0}, {10, 10}});
  Square& parent = square(root, 0.1, {{0, 0}, {10, 10}});
  Square& first = square(parent, 0.2, {{0, 0}, {10, 10}});
  square(parent, 0.3, {{0, 0}, {10, 10}}).behind = true;
  square(parent, 0.4, {{0, 0}, {10, 10}});
  square(ui.layer(5), 0.5, {{0, 0}, {10, 10}});
  EXPECT_EQ(order(), "531249");
  first.move_to(-1);
  EXPECT_EQ(order(), "531429");
  first.set_visible(false);
  parent.make<Square>(0.6);  // without a size
  EXPECT_EQ(order(), "53149");
}

TEST_F(DrawingTest, OnlyARepaintDrawsAgain) {
  Square& a = square(root, 0.5, {{100, 100}, {10, 10}});
  shown();
  a.shift = {5.0f, 0.0f};
  a.scale = Vec2(2.0f);
  a.modulate.a = 0.5f;
  a.set_pos({200, 100});
  ui.set_window({1920, 1080});
  EXPECT_EQ(shown()[0].rect, (Rect{{200, 95}, {20, 20}}));
  EXPECT_EQ(a.drawn, 1);
  a.set_size({20, 10});
  shown();
  a.repaint();
  shown();
  EXPECT_EQ(a.drawn, 3);
  ui.set_window({960, 540});
  EXPECT_EQ(shown()[0].rect, (Rect{{97.5, 47.5}, {20, 10}}));
  EXPECT_EQ(a.drawn, 4);
}

TEST_F(DrawingTest, ColoursMultiplyDownTheTreeAndMayCancel) {
  Square& parent = square(root, 1.0, {{0, 0}, {10, 10}});
  Square& child = square(parent, 0.5, {{0, 0}, {10, 10}});
  parent.modulate.a = 0.5f;
  parent.self_modulate = {0.5f, 1.0f, 1.0f, 0.5f};
  child.modulate = {1.6f, 1.0f, 1.0f, 2.0f};
  const std::vector<Shown> squares = shown();
  EXPECT_EQ(squares[0].red, 0.5);
  EXPECT_EQ(squares[0].alpha, 0.25);
  EXPECT_EQ(squares[1].red, 0.8);
  EXPECT_EQ(squares[1].alpha, 1.0);
}

TEST_F(DrawingTest, WhatIsCutOffIsNotDrawnAndTheRestNeedsNoClip) {
  Control& window = root.make<Control>();
  window.place({100, 100}, {100, 100});
  window.clips = true;
  for (const double y : {-50.0, 10.0, 95.0, 103.0}) square(window, y < 0 ? 0.1 : y / 100.0, {{0, y}, {10, 10}});
  EXPECT_EQ(shown().size(), 2u);
  ASSERT_EQ(ui.drawing().batches.size(), 2u);
  EXPECT_FALSE(ui.drawing().batches[0].look.clip);
  EXPECT_EQ(ui.drawing().batches[1].look.clip, (Rect{{100, 100}, {100, 100}}));
  window.bleed = Sides::all(5.0f);
  EXPECT_EQ(shown().size(), 3u);
  window.set_pos({5000, 0});
  EXPECT_EQ(shown().size(), 0u);
}

}  // namespace
}  // namespace engine
