#include "engine/show/ui/widgets.h"

#include "engine/show/ui/ui.h"
#include "engine/text.h"

namespace engine {

namespace {

const TextStyle NO_STYLE;

constexpr double KEY_STEPS = 20.0;  // of a key, over a slider's whole length

float before(Align align) { return align == Align::CENTER ? 0.5f : align == Align::END ? 1.0f : 0.0f; }

}  // namespace

// --- labels

Label::Label(std::string_view text, TextStyleRef style, std::string label_name)
    : Control(std::move(label_name)), _text(text), _style(std::move(style)) {}

void Label::change() {
  _layout.reset();
  repaint();
  rearrange();
}

void Label::set_text(std::string_view text) {
  if (text == _text) return;
  _text = text;
  change();
}

void Label::set_style(TextStyleRef style) {
  if (style == _style) return;
  _style = std::move(style);
  change();
}

const TextStyle& Label::style() const {
  if (_style) return *_style;
  return theme().text ? *theme().text : NO_STYLE;
}

void Label::set_align(Align across, Align down) {
  if (across == _across && down == _down) return;
  _across = across;
  _down = down;
  repaint();
}

void Label::set_wrap(Wrap wrap, int max_lines) {
  if (wrap == _wrap && max_lines == _max_lines) return;
  _wrap = wrap;
  _max_lines = max_lines;
  change();
}

void Label::set_overrun(Overrun overrun) {
  if (overrun == _overrun) return;
  _overrun = overrun;
  change();
}

void Label::set_capitals(bool on) {
  if (on == _capitals) return;
  _capitals = on;
  change();
}

const TextLayout& Label::laid_out(double width) const {
  const double room = _wrap == Wrap::NONE && _overrun == Overrun::NONE ? INF : width;
  if (_layout && room == _layout_width) return *_layout;
  _layout_width = room;
  _layout.emplace();
  if (const TextStyle& set = style(); set.font) {
    *_layout = layout_text(_capitals ? raised(_text) : _text, *set.font, set.size, room, _wrap, _max_lines, _overrun);
  }
  return *_layout;
}

Vec2 Label::content_size() const {
  _layout.reset();  // its style may have changed
  const Vec2 size = glm::ceil(laid_out(INF).size);
  return {_wrap == Wrap::NONE && _overrun == Overrun::NONE ? size.x : 0.0f, size.y};
}

double Label::content_height(double width) const { return std::ceil(laid_out(width > 0.0 ? width : INF).size.y); }

Rect Label::text_rect() const {
  const Vec2 text = layout().size;
  return {(size() - text) * Vec2(before(_across), before(_down)), text};
}

void Label::draw(Canvas& canvas) {
  const TextStyle& set = style();
  if (!set.font) return;
  const TextLayout& text = laid_out(size().x);
  const double height = set.font->height(set.size);
  double baseline = (size().y - height * static_cast<double>(text.lines.size())) * before(_down);
  baseline += set.font->ascent(set.size);
  for (const TextLayout::Line& line : text.lines) {
    canvas.draw_text(set, Vec2((size().x - line.width) * before(_across), baseline), line.text);
    baseline += height;
  }
}

// --- pictures

Picture::Picture(SpriteRef sprite, Stretch stretch, std::string picture_name)
    : Control(std::move(picture_name)), _sprite(std::move(sprite)), _stretch(stretch) {}

void Picture::set_sprite(SpriteRef sprite) {
  if (sprite == _sprite) return;
  _sprite = std::move(sprite);
  repaint();
}

void Picture::set_tint(const Color& tint) {
  if (tint == _tint) return;
  _tint = tint;
  repaint();
}

void Picture::draw(Canvas& canvas) {
  if (!_sprite || !_sprite->area.has_area()) return;
  Sprite part = *_sprite;
  Rect box{Vec2(0.0f), size()};
  const Vec2 factors = box.size / part.size();
  if (_stretch == Stretch::KEEP_ASPECT) {
    const Vec2 shown = part.size() * std::min(factors.x, factors.y);
    box = {(box.size - shown) * 0.5f, shown};
  } else if (_stretch == Stretch::COVER) {
    const Vec2 shown = box.size / std::max(factors.x, factors.y);
    part.area = {part.area.center() - shown * 0.5f, shown};
  }
  canvas.draw_texture_rect(part, box, _tint);
}

// --- buttons

Button::Button(std::string_view text, std::string button_name) : Container(std::move(button_name)), _text(text) {
  pointer = Pointer::PASS;
  focus_mode = Focus::ALL;
}

const Button::Look& Button::look() const { return _look ? *_look : theme().button; }

void Button::set_text(std::string_view text) {
  if (text == _text) return;
  _text = text;
  repaint();
  rearrange();
}

void Button::set_look(std::shared_ptr<const Look> look) {
  _look = std::move(look);
  repaint();
  rearrange();
}

void Button::set_disabled(bool on) {
  _disabled = on;
  update();
}

Button::State Button::state() const {
  if (_disabled) return State::DISABLED;
  if (_down || (_held && (hovered() || _held_by_key))) return State::PRESSED;
  return hovered() && !_held && !ui()->touch ? State::HOVER : State::NORMAL;
}

// Tells and shows its state, if that is another.
void Button::update() {
  const State now = state();
  if (now == std::exchange(_state, now)) return;
  repaint();
  state_changed.emit(now);
}

void Button::noticed() {
  if (!has_focus()) _held &= !_held_by_key;
  repaint();
  update();
}

void Button::set_toggle(bool on, std::shared_ptr<Group> group) {
  _toggle = on;
  _group = std::move(group);
  if (_group) _group->push_back(*this);
}

void Button::set_down(bool on) {
  if (on && _group) {
    for (const Handle<Button>& other : *_group) {
      if (other && other.get() != this) other->set_down(false);
    }
  }
  if (on == std::exchange(_down, on)) return;
  repaint();
  update();
}

void Button::press() {
  if (_disabled) return;
  const Handle<Button> self(*this);
  const bool was_down = _down;
  if (_toggle) set_down(!_down || _group);
  if (ui()) ui()->used.emit(*this);
  pressed.emit();
  if (self && _down != was_down) toggled.emit(_down);
}

bool Button::input(const InputEvent& event) {
  const bool by_key = event.kind == InputEvent::Kind::KEY && (event.key == Key::ENTER || event.key == Key::SPACE);
  const bool by_mouse = event.kind == InputEvent::Kind::MOUSE_BUTTON && event.mouse_button == MouseButton::LEFT;
  if (!by_key && !by_mouse) return false;
  if (event.repeat || _disabled) return true;
  const bool acts = _held && !event.down && !event.cancelled && (by_key || hovered());
  _held = event.down;
  _held_by_key = by_key;
  update();
  if (acts) press();
  return true;
}

bool Button::has_words() const { return !_text.empty() && look().text && look().text->font; }

Vec2 Button::content_size() const {
  const Look& set = look();
  Vec2 size(0.0f);
  if (has_words()) {
    const TextStyle& text = *set.text;
    size = {std::ceil(text.font->width(_text, text.size)), std::ceil(text.font->height(text.size))};
  }
  if (set.boxes[0]) size += set.boxes[0]->content.sum();
  for (const Control* child : placed()) size = glm::max(size, child->min_size());
  return size;
}

double Button::content_height(double width) const {
  double height = content_size().y;
  for (const Control* child : placed()) height = std::max(height, height_in(*child, width));
  return height;
}

void Button::arrange() {
  for (Control* child : placed()) put(*child, {Vec2(0.0f), size()});
}

void Button::draw(Canvas& canvas) {
  const Look& set = look();
  const std::size_t now = static_cast<std::size_t>(state());
  Rect box{Vec2(0.0f), size()};
  if (shows_focus() && set.focus) canvas.draw_style_box(*set.focus, box);
  if (const StyleRef& style = set.boxes[now]) {
    canvas.draw_style_box(*style, box);
    box = {style->content.start(), size() - style->content.sum()};
  }
  if (!has_words()) return;
  TextStyle style = *set.text;
  style.color = set.colors[now];
  const double baseline = style.font->ascent(style.size) - style.font->height(style.size) / 2.0;
  canvas.draw_text(style, box.center() + Vec2(-style.font->width(_text, style.size) / 2.0, baseline), _text);
}

// --- sliders

Slider::Slider(double least, double most, double step, std::string slider_name)
    : Control(std::move(slider_name)), _least(least), _most(most), _step(step), _value(least) {
  pointer = Pointer::PASS;
  focus_mode = Focus::ALL;
}

const Slider::Look& Slider::look() const { return _look ? *_look : theme().slider; }

void Slider::set_look(std::shared_ptr<const Look> look) {
  _look = std::move(look);
  repaint();
  rearrange();
}

void Slider::set_disabled(bool on) {
  _disabled = on;
  repaint();
}

double Slider::share() const { return clamp(inverse_lerp(_least, _most, _value), 0.0, 1.0); }

void Slider::set_value(double value, bool silent) {
  if (_step > 0.0) value = _least + std::round((value - _least) / _step) * _step;
  value = clamp(value, _least, _most);
  if (value == _value) return;
  _value = value;
  repaint();
  if (!silent) changed.emit(_value);
}

double Slider::knob_width() const {
  const SpriteRef& grabber = look().grabber;
  return look().knob > 0.0 ? look().knob : grabber ? grabber->size().x : 0.0;
}

double Slider::knob_center() const { return knob_width() / 2.0 + share() * (size().x - knob_width()); }

Rect Slider::grip() const { return {{knob_center() - knob_width() / 2.0, 0.0}, {knob_width(), size().y}}; }

bool Slider::input(const InputEvent& event) {
  if (_disabled) return event.kind == InputEvent::Kind::MOUSE_BUTTON;
  const double one_key = std::max(_step, (_most - _least) / KEY_STEPS);
  switch (event.kind) {
    case InputEvent::Kind::MOUSE_BUTTON:
      if (event.mouse_button != MouseButton::LEFT) return false;
      if (!event.down) return true;
      _off_center = ui()->touch ? event.pos.x - knob_center() : 0.0;
      [[fallthrough]];
    case InputEvent::Kind::MOUSE_MOTION: {
      const double along = event.pos.x - _off_center - knob_width() / 2.0;
      set_value(lerp(_least, _most, along / std::max(size().x - knob_width(), 1.0)));
      return true;
    }
    case InputEvent::Kind::KEY:
      if (event.key != Key::LEFT && event.key != Key::RIGHT) return false;
      if (event.down) set_value(_value + (event.key == Key::LEFT ? -one_key : one_key));
      return true;
    default:
      return false;
  }
}

Vec2 Slider::content_size() const {
  const SpriteRef& grabber = look().grabber;
  return grabber ? grabber->size() * static_cast<float>(knob_width() / grabber->size().x) : Vec2(0.0f);
}

void Slider::draw(Canvas& canvas) {
  const Look& set = look();
  const auto draw_bar = [&](const StyleRef& style, double length) {
    if (!style) return;
    const float height = style->content.sum().y;
    canvas.draw_style_box(*style, {Vec2(0.0f, (size().y - height) * 0.5f), Vec2(length, height)});
  };
  draw_bar(set.track, size().x);
  draw_bar(set.filled, knob_center());
  const SpriteRef& knob = _disabled && set.grabber_disabled ? set.grabber_disabled : set.grabber;
  if (!knob) return;
  const Vec2 knob_size = content_size();
  canvas.draw_texture_rect(*knob, {Vec2(knob_center(), size().y / 2.0) - knob_size * 0.5f, knob_size});
}

}  // namespace engine
