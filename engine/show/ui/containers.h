// Controls that place their children. A hidden child takes no room, and a `free_standing` one is left alone.
#pragma once

#include "engine/show/style_box.h"
#include "engine/show/ui/control.h"

namespace engine {

// Side by side, or below each other. What is left over goes to the children that expand.
class Box : public Control {
 public:
  enum class Along { ROW, COLUMN };
  Box(Along along, double gap = 0.0, std::string box_name = {});

  void set_gap(double px);    // may be negative
  void set_align(Lie along);  // of all children, when none expands

 protected:
  Vec2 content_size() const override;
  void arrange() override;

 private:
  const Along _along;
  double _gap;
  Lie _align = Lie::START;
};
struct Row : Box {
  explicit Row(double gap = 0.0, std::string box_name = {}) : Box(Along::ROW, gap, std::move(box_name)) {}
};
struct Column : Box {
  explicit Column(double gap = 0.0, std::string box_name = {}) : Box(Along::COLUMN, gap, std::move(box_name)) {}
};

// All children over each other, within the style's margins. Without a style, within `margins`.
class Panel : public Control {
 public:
  explicit Panel(StyleRef panel_style = nullptr, std::string panel_name = {});
  explicit Panel(const Sides& panel_margins, std::string panel_name = {});

  void set_style(StyleRef panel_style);
  const StyleRef& style() const { return _style; }
  void set_margins(const Sides& panel_margins);

 protected:
  Vec2 content_size() const override;
  void arrange() override;
  void draw(Canvas& canvas) override;

 private:
  StyleRef _style;
  Sides _margins;
};

class Grid final : public Control {
 public:
  explicit Grid(int columns, const Vec2& gaps = Vec2(0.0f), std::string grid_name = {});
  void set_columns(int columns);

 protected:
  Vec2 content_size() const override;
  void arrange() override;

 private:
  int _columns;
  Vec2 _gaps;
};

// In lines that break where the next child has no room.
class Flow final : public Control {
 public:
  explicit Flow(const Vec2& gaps = Vec2(0.0f), std::string flow_name = {});

 protected:
  Vec2 content_size() const override;
  void arrange() override;

 private:
  Vec2 _gaps;
};

// Shows a part of one child that is longer than itself. Wheel, drags (also those that begin on a button inside) and
// the focus move it.
class ScrollArea final : public Control {
 public:
  explicit ScrollArea(Box::Along along = Box::Along::COLUMN, std::string area_name = {});

  double value() const { return _value; }  // px that are scrolled out of view
  double most() const;                     // 0 when all of it fits
  void scroll_to(double value);
  void bring_into_view(const Control& descendant);
  double dead_zone = 12.0;  // px that a drag must cover before it scrolls
  Signal<> scrolled;

 protected:
  Vec2 content_size() const override;
  void arrange() override;
  bool input(const InputEvent& event) override;

 private:
  const Box::Along _along;
  double _value = 0.0;
  std::optional<Vec2> _pressed_at;
  bool _dragging = false;
};

}  // namespace engine
