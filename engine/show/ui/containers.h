// Controls that place their children. A hidden child takes no room, and a free-standing one is left alone.
#pragma once

#include "engine/show/style_box.h"
#include "engine/show/ui/control.h"

namespace engine {

// One of its own kind says in content_size() what its children need together, and gives each its room in arrange().
class Container : public Control {
 protected:
  explicit Container(std::string container_name);
  void arrange() override = 0;
  const std::vector<Control*>& placed() const;                  // the children that take room
  static void put(Control& child, const Rect& room);            // as the child lies in it
  static double height_in(const Control& child, double width);  // its least, in a room so wide
  bool wraps() const override;                                  // one of its children does

  // What lies in a row: what each needs at least, and its share of the room that the others leave.
  struct Track {
    double least = 0.0, weight = 0.0, length = 0.0;
  };
  static void share_out(std::span<Track> tracks, double room);  // finds the lengths

 private:
  mutable std::vector<Control*> _placed;
};

// Side by side, or below each other.
class Box : public Container {
 public:
  enum class Along { ROW, COLUMN };
  explicit Box(Along along, double gap = 0.0, std::string box_name = {});

  void set_align(Lie along);  // of all children, when none expands

 protected:
  Vec2 content_size() const override;
  double content_height(double width) const override;
  void arrange() override;

 private:
  double gaps() const;
  const std::vector<Track>& tracks(const Vec2& room) const;

  const int _along;  // an index of Vec2
  double _gap;
  Lie _align = Lie::START;
  mutable std::vector<Track> _tracks;
};
struct Row : Box {
  explicit Row(double gap = 0.0, std::string box_name = {}) : Box(Along::ROW, gap, std::move(box_name)) {}
};
struct Column : Box {
  explicit Column(double gap = 0.0, std::string box_name = {}) : Box(Along::COLUMN, gap, std::move(box_name)) {}
};

// All children over each other, within the style's margins. Without a style, within `margins`.
class Panel : public Container {
 public:
  explicit Panel(StyleRef panel_style = nullptr, std::string panel_name = {});
  explicit Panel(const Sides& panel_margins, std::string panel_name = {});

  void set_style(StyleRef panel_style);
  const StyleRef& style() const { return _style; }
  void set_margins(const Sides& panel_margins);

 protected:
  Vec2 content_size() const override;
  double content_height(double width) const override;
  void arrange() override;
  void draw(Canvas& canvas) override;

 private:
  const Sides& inner() const { return _style ? _style->content : _margins; }

  StyleRef _style;
  Sides _margins;
};

class Grid final : public Container {
 public:
  explicit Grid(int columns, const Vec2& gaps = Vec2(0.0f), std::string grid_name = {});
  void set_columns(int columns);

 protected:
  Vec2 content_size() const override;
  double content_height(double width) const override { return lay(width, false); }
  void arrange() override { lay(size().x, true); }

 private:
  const std::vector<Track>& tracks(double width) const;
  double lay(double width, bool really) const;  // the height

  int _columns;
  Vec2 _gaps;
  mutable std::vector<Track> _tracks;
};

// In lines that break where the next child has no room. A line is as high as the highest in it.
class Flow final : public Container {
 public:
  explicit Flow(const Vec2& gaps = Vec2(0.0f), std::string flow_name = {});

 protected:
  Vec2 content_size() const override;
  bool wraps() const override { return true; }
  double content_height(double width) const override { return lay(width, false); }
  void arrange() override { lay(size().x, true); }

 private:
  double lay(double width, bool really) const;  // the height

  Vec2 _gaps;
};

// Shows a part of its children, which may be longer than itself; across they take its width. Wheel, drags (also those
// that begin on a button inside) and the focus move it. Where nothing inside can have the focus, the area takes it, and
// the arrow keys scroll.
class ScrollArea final : public Container {
 public:
  explicit ScrollArea(Box::Along along = Box::Along::COLUMN, std::string area_name = {});

  double value() const { return _value; }  // px that are scrolled out of view
  double most() const { return _most; }    // 0 when all of it fits
  void scroll_to(double value);
  void bring_into_view(const Control& below);
  double dead_zone = 12.0;  // px that a drag must cover before it scrolls
  double step = 100.0;      // px, of wheel and keys
  Signal<> scrolled;        // or there is more or less to scroll

 protected:
  Vec2 content_size() const override;
  bool wraps() const override { return false; }
  void arrange() override;
  bool input(const InputEvent& event) override;
  bool takes_drag(const Vec2& by) const override;
  void reveal(const Control& below) override { bring_into_view(below); }

 private:
  bool move(double by);

  const int _along;  // an index of Vec2
  double _value = 0.0, _most = 0.0;
};

}  // namespace engine
