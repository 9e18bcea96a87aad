/*
 * Places children in rows, columns, grids, flows, panels and scroll areas. Sizes travel up and
 * places travel down: a container first works out from its children's least sizes what it needs
 * itself, and later, when its own size is settled, divides that among them. Where heights depend
 * on widths, the widths are found first and the heights asked for with them. Lists of children and
 * tracks are scratch memory that each call fills anew, so a reference to one holds only until the
 * next call on the same container.
 */
#include "engine/show/ui/containers.h"

#include "engine/show/ui/ui.h"

namespace engine {

namespace {

// A child that doesn't fill gets its least size, and what is left is split by its lie: 40 px
// centered in 100 begin at 30. A child larger than its room keeps its size and hangs over, so 120
// px centered in 100 begin at -10.
Rect lying(const Control& child, const Rect& room, const Vec2& least) {
  const auto share_before = [](Lie lie) { return lie == Lie::CENTER ? 0.5f : lie == Lie::END ? 1.0f : 0.0f; };
  const Vec2 size(child.lie_x() == Lie::FILL ? std::max(room.size.x, least.x) : least.x,
                  child.lie_y() == Lie::FILL ? std::max(room.size.y, least.y) : least.y);
  return {room.pos + (room.size - size) * Vec2(share_before(child.lie_x()), share_before(child.lie_y())), size};
}

}  // namespace

// --- all of them

Container::Container(std::string container_name) : Control(std::move(container_name)) { _is_container = true; }

// A child that doesn't fill the width stays at its least width, whatever the room, so its height
// is asked for at that one.
double Container::height_in(const Control& child, double width) {
  return child.min_size(child.lie_x() == Lie::FILL ? width : 0.0).y;
}

void Container::put(Control& child, const Rect& room) {
  const Rect lies = lying(child, room, {child.min_size().x, height_in(child, room.size.x)});
  // Both ends are rounded to window pixels, and the size is what lies between them. Rounding the
  // size by itself would open gaps or overlaps: at a stretch of 1.5, an edge at 33 becomes 50 for
  // the child before it and for the one after it.
  const Vec2 from = glm::round(glm::dvec2(lies.pos) * child.stretch());
  const Vec2 to = glm::round(glm::dvec2(lies.end()) * child.stretch());
  child.set_rect({from, to - from});  // neighbours share their edge
}

const std::vector<Control*>& Container::placed() const {
  _placed.clear();
  for (const auto& child : children()) {
    if (child->takes_room()) _placed.push_back(child.get());
  }
  return _placed;
}

bool Container::wraps() const {
  // min_size() is called for what it leaves behind: it fills `_measured`, which may be empty until
  // then.
  return std::ranges::any_of(placed(), [](const Control* child) { return child->min_size(), child->_measured->wraps; });
}

// The first round takes every track with a weight as flexible. Each further round fixes those that
// need more than the share just found, which lowers it for the rest. With a room of 300, equal
// weights and least lengths of 200, 10 and 10, the share goes from 100 to 50, and the lengths are
// 200, 50 and 50. Too little room leaves every track at its least.
void Container::share_out(std::span<Track> tracks, double room) {
  // Whoever needs more than its share has what it needs, and the others share what is left: until that is all.
  for (double before = INF, share = 0.0;; before = share) {
    double left = room, weights = 0.0;
    for (const Track& track : tracks) {
      // The weight is tested first, because 0 times the infinite share of the first round is no
      // number.
      if (track.weight > 0.0 && track.least <= track.weight * before) {
        weights += track.weight;
      } else {
        left -= track.least;
      }
    }
    share = weights > 0.0 ? left / weights : 0.0;
    if (share < before) continue;
    for (Track& track : tracks) track.length = std::max(track.least, track.weight * share);
    return;
  }
}

// --- rows and columns

Box::Box(Along along, double gap, std::string box_name)
    : Container(std::move(box_name)), _along(along == Along::ROW ? 0 : 1), _gap(gap) {}

void Box::set_align(Lie along) {
  if (along == _align) return;
  _align = along;
  rearrange();
}

double Box::gaps() const { return _gap * std::max(static_cast<double>(placed().size()) - 1.0, 0.0); }

const std::vector<Container::Track>& Box::tracks(const Vec2& room) const {
  _tracks.clear();
  for (const Control* child : placed()) {
    const double least = _along == 0 ? child->min_size().x : height_in(*child, room.x);
    _tracks.push_back({.least = least, .weight = child->expand()[_along]});
  }
  // The gaps come off first, so lengths and gaps together fill the room when a child expands.
  share_out(_tracks, room[_along] - gaps());
  return _tracks;
}

Vec2 Box::content_size() const {
  Vec2 size(0.0f);
  for (const Control* child : placed()) {
    const Vec2 least = child->min_size();
    size[_along] += least[_along];
    size[1 - _along] = std::max(size[1 - _along], least[1 - _along]);
  }
  size[_along] += static_cast<float>(gaps());
  return size;
}

double Box::content_height(double width) const {
  // In a row, a child's height depends on the width it will get, so the widths are shared out
  // first. In a column, the least lengths are the heights already, and the room of 0 adds nothing
  // to them.
  const std::vector<Track>& lengths = tracks(Vec2(width, 0.0f));
  double height = _along == 0 ? 0.0 : gaps();
  for (std::size_t i = 0; const Control* child : placed()) {
    const Track& track = lengths[i++];
    height = _along == 0 ? std::max(height, height_in(*child, track.length)) : height + track.least;
  }
  return height;
}

void Box::arrange() {
  const std::vector<Track>& lengths = tracks(size());
  Rect room{Vec2(0.0f), size()};
  // Nothing is left once a child has taken the spare room, so the alignment shows only when none
  // expands. With 200 px, a gap of 10 and children of 50 and 60, 80 are left: CENTER begins at 40,
  // END at 80.
  double spare = size()[_along] - gaps();
  for (const Track& track : lengths) spare -= track.length;
  if (_align == Lie::CENTER) room.pos[_along] = static_cast<float>(spare / 2.0);
  if (_align == Lie::END) room.pos[_along] = static_cast<float>(spare);
  for (std::size_t i = 0; Control * child : placed()) {
    room.size[_along] = static_cast<float>(lengths[i++].length);
    put(*child, room);
    room.pos[_along] += room.size[_along] + static_cast<float>(_gap);
  }
}

// --- panels

Panel::Panel(StyleRef panel_style, std::string panel_name)
    : Container(std::move(panel_name)), _style(std::move(panel_style)) {}
Panel::Panel(const Sides& panel_margins, std::string panel_name)
    : Container(std::move(panel_name)), _margins(panel_margins) {}

void Panel::set_style(StyleRef panel_style) {
  if (panel_style == _style) return;
  _style = std::move(panel_style);
  repaint();
  rearrange();
}

void Panel::set_margins(const Sides& panel_margins) {
  if (panel_margins == _margins) return;
  _margins = panel_margins;
  rearrange();
}

Vec2 Panel::content_size() const {
  Vec2 size(0.0f);
  for (const Control* child : placed()) size = glm::max(size, child->min_size());
  return size + inner().sum();
}

double Panel::content_height(double width) const {
  double height = 0.0;
  // The children get the width without the margins, as in arrange(); otherwise wrapped text would
  // be measured too wide and come out too low.
  for (const Control* child : placed()) height = std::max(height, height_in(*child, width - inner().sum().x));
  return height + inner().sum().y;
}

void Panel::arrange() {
  for (Control* child : placed()) put(*child, {inner().start(), size() - inner().sum()});
}

void Panel::draw(Canvas& canvas) {
  if (_style) canvas.draw_style_box(*_style, {Vec2(0.0f), size()});
}

// --- grids

Grid::Grid(int columns, const Vec2& gaps, std::string grid_name)
    : Container(std::move(grid_name)), _columns(std::max(columns, 1)), _gaps(gaps) {}

void Grid::set_columns(int columns) {
  if (columns == _columns) return;
  // At least one column, since tracks() divides by their number to find a child's column.
  _columns = std::max(columns, 1);
  rearrange();
}

const std::vector<Container::Track>& Grid::tracks(double width) const {
  _tracks.assign(_columns, {});
  for (std::size_t i = 0; const Control* child : placed()) {
    // Children fill line after line, so child 4 of a grid with 3 columns lies in column 1. A
    // column takes the greatest need and the greatest weight among its children.
    Track& column = _tracks[i++ % _tracks.size()];
    column.least = std::max<double>(column.least, child->min_size().x);
    column.weight = std::max<double>(column.weight, child->expand().x);
  }
  share_out(_tracks, width - _gaps.x * (_columns - 1));
  return _tracks;
}

Vec2 Grid::content_size() const {
  double width = _gaps.x * (_columns - 1);
  // With no room to share, each column comes out at its least. lay() then shares out again with
  // their sum, so the height belongs to the narrowest grid.
  for (const Track& column : tracks(0.0)) width += column.least;
  return {width, lay(width, false)};
}

// Measures and places with the same steps, so the height that was asked for is the height that
// gets used. Children are moved only when `really` is set.
double Grid::lay(double width, bool really) const {
  const std::vector<Track>& columns = tracks(width);
  const std::vector<Control*>& cells = placed();
  Vec2 at(0.0f);
  for (std::size_t first = 0; first < cells.size(); first += columns.size()) {
    const std::size_t count = std::min(columns.size(), cells.size() - first);
    double height = 0.0;
    for (std::size_t i = 0; i < count; ++i) height = std::max(height, height_in(*cells[first + i], columns[i].length));
    at.x = 0.0f;
    for (std::size_t i = 0; i < count && really; ++i) {
      put(*cells[first + i], {at, Vec2(columns[i].length, height)});
      at.x += static_cast<float>(columns[i].length) + _gaps.x;
    }
    at.y += static_cast<float>(height) + _gaps.y;
  }
  // Takes off the gap after the last line; without any cells that would be negative, hence the 0.
  return std::max(at.y - _gaps.y, 0.0f);
}

// --- flows

Flow::Flow(const Vec2& gaps, std::string flow_name) : Container(std::move(flow_name)), _gaps(gaps) {}

Vec2 Flow::content_size() const {
  float width = 0.0f;
  for (const Control* child : placed()) width = std::max(width, child->min_size().x);
  // The height is left at 0 because wraps() is true: min_size() then asks content_height() for it,
  // at this width.
  return {width, 0.0f};
}

double Flow::lay(double width, bool really) const {
  const std::vector<Control*>& all = placed();
  double top = 0.0;
  for (auto first = all.begin(); first != all.end();) {
    auto last = first;
    double length = 0.0, height = 0.0;
    // The first child of a line is taken even if it is too wide, or the loop would never end.
    // `length` already holds the gap before the next child: at a width of 100 and a gap of 10,
    // children of 40, 40 and 20 break before the third, as 100 + 20 is too much.
    for (; last != all.end() && (last == first || length + (*last)->min_size().x <= width); ++last) {
      length += (*last)->min_size().x + _gaps.x;
      height = std::max<double>(height, (*last)->min_size().y);
    }
    // A second walk over the line, because its height is known only when all its children are.
    for (double left = 0.0; first != last; ++first) {
      const double across = (*first)->min_size().x;
      if (really) put(**first, {{left, top}, {across, height}});
      left += across + _gaps.x;
    }
    top += height + _gaps.y;
  }
  return std::max(top - _gaps.y, 0.0);
}

// --- scroll areas

namespace {

bool has_stop(const Control& below) {
  return std::ranges::any_of(below.children(), [](const auto& child) {
    return child->visible() && (child->focus_mode == Focus::ALL || has_stop(*child));
  });
}

}  // namespace

ScrollArea::ScrollArea(Box::Along along, std::string area_name)
    : Container(std::move(area_name)), _along(along == Box::Along::ROW ? 0 : 1) {
  clips = true;
  pointer = Pointer::PASS;
}

Vec2 ScrollArea::content_size() const {
  Vec2 size(0.0f);
  for (const Control* child : placed()) size = glm::max(size, child->min_size());
  // Along its own direction it asks for nothing, so it can be smaller than what it holds.
  size[_along] = 0.0f;
  return size;
}

void ScrollArea::arrange() {
  Rect room{Vec2(0.0f), size()};
  for (const Control* child : placed()) {
    const double length = _along == 0 ? child->min_size().x : height_in(*child, size().x);
    room.size[_along] = std::max(room.size[_along], static_cast<float>(length));
  }
  // The old value is clamped anew, since the content may have become shorter or the area longer.
  // With 500 px of content in 200, at most 300 are scrolled away.
  const double most = room.size[_along] - size()[_along], value = clamp(_value, 0.0, most);
  room.pos[_along] = static_cast<float>(-value);
  for (Control* child : placed()) put(*child, room);
  focus_mode = most > 0.0 && !has_stop(*this) ? Focus::ALL : Focus::NONE;
  if (most == _most && value == _value) return;
  _most = most;
  _value = value;
  // Put off, because this also runs in the middle of a layout, where a listener could change the
  // tree.
  if (ui()) ui()->defer(*this, [this] { scrolled.emit(); });
}

void ScrollArea::scroll_to(double value) {
  if (clamp(value, 0.0, _most) == _value) return;
  // Set before arrange(), which then finds the value unchanged and doesn't send the signal a
  // second time.
  _value = clamp(value, 0.0, _most);
  arrange();
  scrolled.emit();
}

bool ScrollArea::move(double by) {
  const double before = _value;
  scroll_to(_value + by);
  // False at either end, and input() hands that on as its answer.
  return _value != before;
}

void ScrollArea::bring_into_view(const Control& below) {
  const Rect shown = (on_canvas().inverse() * below.on_canvas()).around({Vec2(0.0f), below.size()});
  const double before = shown.pos[_along], after = shown.end()[_along] - size()[_along];
  // What is longer than the area is shown from its start: in a view of 100, a control from 30 to
  // 150 lacks 50 at the end, but moves by 30 only.
  if (before < 0.0 || after > 0.0) move(before < 0.0 ? before : std::min(after, before));
}

bool ScrollArea::takes_drag(const Vec2& by) const {
  // A drag must also go more along than across: in a column, (5, 14) scrolls with the usual dead
  // zone, and (20, 14) doesn't.
  return _most > 0.0 && std::abs(by[_along]) > dead_zone && std::abs(by[_along]) > std::abs(by[1 - _along]);
}

bool ScrollArea::input(const InputEvent& event) {
  switch (event.kind) {
    case InputEvent::Kind::WHEEL:
      return move(-event.motion.y * step);
    case InputEvent::Kind::MOUSE_MOTION:
      return move(-event.motion[_along]);
    case InputEvent::Kind::KEY:
      if (!event.down) return false;
      if (event.key == (_along == 0 ? Key::LEFT : Key::UP)) return move(-step);
      if (event.key == (_along == 0 ? Key::RIGHT : Key::DOWN)) return move(step);
      return false;
    default:
      return false;
  }
}

}  // namespace engine
