/*
 * Keeps a tree of controls in which parents own their children, and works out where each one lies,
 * whether it shows and what the pointer hits. A change drops the cached least size; if the new one
 * differs, the news climbs through the containers to the first whose size stays the same. Marks
 * left on the way up lead the next layout down to just the parts that need it. Free controls are
 * placed at once by their anchors, the others by their container. Places are rounded to window
 * pixels but stored in units of the interface.
 */
#include "engine/show/ui/control.h"

#include "engine/show/ui/ui.h"

namespace engine {

namespace {

const Theme PLAIN;

}  // namespace

Control::Control(std::string control_name) : name(std::move(control_name)) {}

Control::~Control() { *_alive = false; }

// --- the tree

void Control::insert(std::unique_ptr<Control> child, int index) {
  Control& added = *child;
  added._parent = this;
  // A negative index appends, and one past the end does the same.
  const auto at = index < 0 ? _children.end() : _children.begin() + std::min<std::ptrdiff_t>(index, _children.size());
  _children.insert(at, std::move(child));
  if (_ui) added.renew(_ui);
  // renew() marks only the new subtree; this tells the controls above, or the layout wouldn't get
  // down to it.
  added.ask_for_layout();
  added.find_place();
}

void Control::renew(Ui* tree) {
  _ui = tree;
  // Sizes depend on the stretch and the theme, which both may come from the tree, so nothing
  // measured before holds.
  _measured.reset();
  _needs_layout = _child_needs_layout = _needs_paint = true;
  for (const auto& child : _children) child->renew(tree);
}

std::unique_ptr<Control> Control::take() {
  if (!_parent) return nullptr;
  // Comes first, while the control still hangs in the tree. index() and in_container() need the
  // parent too, so that link is cut only after them.
  if (_ui) _ui->lose(*this);
  auto& siblings = _parent->_children;
  const auto at = siblings.begin() + index();
  std::unique_ptr<Control> taken = std::move(*at);
  siblings.erase(at);
  if (in_container()) _parent->rearrange();
  _parent = nullptr;
  renew(nullptr);
  return taken;
}

// In a tree, the control is only marked dead and handed over, so it still exists when this
// returns. Outside one, a child is destroyed right here, and the caller must not touch it again.
void Control::free() {
  Ui* const tree = _ui;
  std::unique_ptr<Control> freed = take();
  die();
  if (tree && freed) tree->_freed.push_back(std::move(freed));
}

void Control::die() {
  *_alive = false;
  for (const auto& child : _children) child->die();
}

void Control::clear() {
  while (!_children.empty()) _children.back()->free();
}

void Control::move_to(int index) {
  if (!_parent) return;
  auto& siblings = _parent->_children;
  const auto from = siblings.begin() + this->index();
  const auto to =
      index < 0 ? siblings.end() - 1 : siblings.begin() + std::min<std::ptrdiff_t>(index, siblings.size() - 1);
  // Rotating shifts those between by one place and keeps their order: of A B C D, moving A to 2
  // gives B C A D.
  if (from < to) std::rotate(from, from + 1, to + 1);
  if (to < from) std::rotate(to, from, from + 1);
  if (in_container()) _parent->rearrange();
}

int Control::index() const {
  if (!_parent) return -1;
  const auto& siblings = _parent->_children;
  const auto same = [this](const auto& sibling) { return sibling.get() == this; };
  return static_cast<int>(std::find_if(siblings.begin(), siblings.end(), same) - siblings.begin());
}

// A control holds itself, too.
bool Control::holds(const Control& other) const {
  const Control* above = &other;
  while (above && above != this) above = above->_parent;
  return above != nullptr;
}

// --- its place

void Control::set_anchors(const Sides& shares, const Sides& offsets) {
  if (shares == _anchors && offsets == _offsets) return;
  _anchors = shares;
  _offsets = offsets;
  if (!in_container()) find_place();
}

void Control::fill_parent(const Sides& margins) {
  // Offsets count from the anchors towards the right and the bottom, so the far margins turn
  // negative.
  set_anchors({0.0f, 0.0f, 1.0f, 1.0f}, {margins.left, margins.top, -margins.right, -margins.bottom});
}

void Control::place(const Vec2& pos, const Vec2& size) { place_at(Vec2(0.0f), pos, size); }

void Control::place_at(const Vec2& share, const Vec2& pos, const Vec2& size) {
  set_anchors({share.x, share.y, share.x, share.y}, {pos.x, pos.y, pos.x + size.x, pos.y + size.y});
}

void Control::set_pos(const Vec2& pos) {
  // By whole pixels, as it is placed: what the rounding leaves must not add up.
  const Vec2 by = Vec2(glm::round(glm::dvec2(pos) * stretch()) / stretch()) - _rect.pos;
  set_offsets({_offsets.left + by.x, _offsets.top + by.y, _offsets.right + by.x, _offsets.bottom + by.y});
}

void Control::set_size(const Vec2& size) {
  const Vec2 room = _parent ? _parent->size() : Vec2(0.0f);
  // Takes off what the anchors span by themselves: across a whole parent of 200, with a left
  // offset of 10, a width of 50 gives a right offset of -140, so the control reaches from 10 to
  // 60.
  set_offsets({_offsets.left, _offsets.top, _offsets.left + size.x - (_anchors.right - _anchors.left) * room.x,
               _offsets.top + size.y - (_anchors.bottom - _anchors.top) * room.y});
}

void Control::set_grow(const Vec2& directions) {
  if (directions == _grow) return;
  _grow = directions;
  find_place();
}

void Control::set_lie(Lie across, Lie down) {
  if (across == _lie_x && down == _lie_y) return;
  _lie_x = across;
  _lie_y = down;
  if (in_container()) find_place();
}

void Control::set_expand(double across, double down) {
  const Vec2 expand(across, down);
  if (expand == _expand) return;
  _expand = expand;
  if (in_container()) find_place();
}

void Control::set_free_standing(bool on) {
  if (on == _free_standing) return;
  _free_standing = on;
  if (_parent) _parent->rearrange();
  find_place();
}

void Control::set_min_size(const Vec2& size) {
  if (size == _min_size) return;
  _min_size = size;
  rearrange();
}

Vec2 Control::min_size(double width) const {
  // Rounds up to whole window pixels, or content could lose a part of one. The 0.01 keeps noise
  // from costing a pixel: at a stretch of 1.5, 10 stays 10, and 11 becomes 17 / 1.5.
  const auto whole = [this](double px) { return std::ceil(px * stretch() - 0.01) / stretch(); };
  const auto height_at = [&](double wide) { return whole(std::max<double>(_min_size.y, content_height(wide))); };
  if (!_measured) {
    const Vec2 least = glm::max(_min_size, content_size());
    _measured = Measured{.size = {whole(least.x), whole(least.y)}, .wraps = wraps()};
    if (_measured->wraps) _measured->size.y = height_at(_measured->size.x);
  }
  if (!_measured->wraps || width <= _measured->size.x) return _measured->size;
  // Only the last width is remembered, so asking for two widths in turn measures each time.
  if (_measured->width != width) {
    _measured->height = height_at(width);
    _measured->width = width;
  }
  return {_measured->size.x, _measured->height};
}

// Whether the sizes that somebody has asked for are others now.
bool Control::measures_anew() {
  // Without a measured size nobody has built on one, so there is nobody to tell.
  if (!_measured) return false;
  const Measured old = *std::exchange(_measured, std::nullopt);
  return min_size() != old.size || (old.width >= 0.0 && min_size(old.width).y != old.height);
}

void Control::rearrange() {
  ask_for_layout();
  // In a container, find_place() calls the parent's rearrange(), which does the same one level up.
  // It ends where a size comes out as before.
  if (measures_anew()) find_place();
}

void Control::ask_for_layout() {
  _needs_layout = true;
  // Stops at the first control that is marked already, as those above it were marked along with
  // it.
  for (Control* above = _parent; above && !above->_child_needs_layout; above = above->_parent) {
    above->_child_needs_layout = true;
  }
}

// By its anchors, at once; or with the next layout, when a container does it.
void Control::find_place() {
  if (in_container()) return _parent->rearrange();
  const Vec2 room = _parent ? _parent->size() : Vec2(0.0f);
  const Vec2 from = Vec2(_anchors.left, _anchors.top) * room + Vec2(_offsets.left, _offsets.top);
  const Vec2 to = Vec2(_anchors.right, _anchors.bottom) * room + Vec2(_offsets.right, _offsets.bottom);
  const Vec2 size = glm::max(to - from, min_size(to.x - from.x));
  // `_grow` says where the surplus goes when the least size exceeds the place. If 60 are needed in
  // 40, 1 keeps the start, 0 moves it back by 10, and -1 by 20.
  const Vec2 start = from - (size - (to - from)) * (Vec2(1.0f) - _grow) * 0.5f;
  set_rect({glm::round(glm::dvec2(start) * stretch()), glm::round(glm::dvec2(size) * stretch())});
}

double Control::stretch() const { return _ui ? _ui->stretch() : 1.0; }

void Control::set_rect(const Rect& window_pixels) {
  const Rect rect{glm::dvec2(window_pixels.pos) / stretch(), glm::dvec2(window_pixels.size) / stretch()};
  const bool same_size = rect.size == _rect.size;
  _rect = rect;
  // A mere move ends here: children lie relative to their parent, so theirs stay right.
  if (same_size) return;
  ask_for_layout();
  repaint();
  if (_ui && resized.listeners() > 0) _ui->_resized.push_back(*this);
}

void Control::layout() {
  if (std::exchange(_needs_layout, false)) {
    for (const auto& child : _children) {
      if (child->_visible && !child->in_container()) child->find_place();
    }
    arrange();
  }
  // Read only now, because placing the children above may have marked them, and this control with
  // them.
  if (!std::exchange(_child_needs_layout, false)) return;
  for (const auto& child : _children) {
    if (child->_visible && (child->_needs_layout || child->_child_needs_layout)) child->layout();
  }
}

Transform2 Control::in_parent() const {
  const Transform2 moved = Transform2::moved(_rect.pos + shift);
  if (turn == 0.0 && scale == Vec2(1.0f)) return moved;
  // Turns and scales about the pivot, a share of the size. The product works from right to left:
  // pivot to the origin, scale, turn, back, then to its place.
  const Vec2 about = pivot * _rect.size;
  return moved * Transform2::moved(about) * Transform2::turned(turn) * Transform2::scaled(scale) *
         Transform2::moved(-about);
}

Transform2 Control::on_canvas() const { return _parent ? _parent->on_canvas() * in_parent() : in_parent(); }

Rect Control::canvas_rect() const { return on_canvas().around({Vec2(0.0f), _rect.size}); }

// --- its looks

bool Control::shown() const {
  const Control* hidden = this;
  while (hidden && hidden->_visible) hidden = hidden->_parent;
  return _ui && !hidden;
}

void Control::set_visible(bool on) {
  if (on == _visible) return;
  _visible = on;
  // layout() passes over hidden children and leaves their marks standing, so the controls above
  // must hear of it again when one is shown.
  ask_for_layout();
  if (on || in_container()) find_place();
  if (!_ui) return;
  if (!on) _ui->lose(*this);
  if (_parent && !_parent->shown()) return;
  // Collected before the first signal, because a listener may free controls or change what is
  // shown. Hence each is checked again before its turn.
  std::vector<Handle<>> listeners;
  gather_listeners(listeners);
  for (const Handle<>& listener : listeners) {
    if (listener && listener->shown() == on) listener->visibility_changed.emit(on);
  }
}

// For a change of its visibility, which is that of all below it that aren't hidden themselves.
void Control::gather_listeners(std::vector<Handle<>>& listeners) {
  if (visibility_changed.listeners() > 0) listeners.push_back(*this);
  for (const auto& child : _children) {
    if (child->_visible) child->gather_listeners(listeners);
  }
}

// --- the player

Control* Control::at(const Vec2& point_of_parent) const {
  if (!_visible || !_interactive) return nullptr;
  const Vec2 point = in_parent().inverse() * point_of_parent;
  const Rect box{Vec2(0.0f), _rect.size};
  const auto child_at = [&](bool lying_behind) -> Control* {
    if (clips && !box.grown(bleed).contains(point)) return nullptr;
    // From the last child to the first, as later ones lie on top. The control itself comes after
    // its children, and those with `behind` set come after it.
    for (auto child = _children.rbegin(); child != _children.rend(); ++child) {
      if ((*child)->behind != lying_behind) continue;
      if (Control* hit = (*child)->at(point)) return hit;
    }
    return nullptr;
  };
  if (Control* hit = child_at(false)) return hit;
  if (pointer != Pointer::IGNORE && box.contains(point)) return const_cast<Control*>(this);
  return child_at(true);
}

Control* Control::around() const {
  if (pointer == Pointer::STOP) return nullptr;
  Control* above = _parent;
  while (above && above->pointer == Pointer::IGNORE) above = above->_parent;
  return above;
}

void Control::set_interactive(bool on) {
  _interactive = on;
  if (_ui && !on) _ui->lose(*this);
}

void Control::grab_focus() {
  if (_ui && !_ui->by_finger()) _ui->set_focus(this);
}

bool Control::has_focus() const { return _ui && _ui->focused() == this; }

bool Control::shows_focus() const { return has_focus() && _ui->hand() != Ui::Hand::POINTER; }

bool Control::hovered() const { return _ui && _ui->_hovered.get() == this; }

// --- whole subtrees

void Control::set_theme(std::shared_ptr<const Theme> theme) {
  _theme = std::move(theme);
  // Drops the sizes of the whole subtree, since a theme can change them all. rearrange() would
  // then find no old size to compare and leave the place as it is, so find_place() is called
  // directly.
  renew(_ui);
  ask_for_layout();
  find_place();
}

const Theme& Control::theme() const {
  const Control* themed = this;
  while (themed && !themed->_theme) themed = themed->_parent;
  if (themed) return *themed->_theme;
  return _ui && _ui->_theme ? *_ui->_theme : PLAIN;
}

}  // namespace engine
