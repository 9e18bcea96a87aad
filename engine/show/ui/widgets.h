// The controls that games are made of: texts, pictures, buttons, sliders, fields.
//
// Their styles come from the theme unless one is set. A `set_` function that changes nothing costs nothing.
#pragma once

#include "engine/show/font.h"
#include "engine/show/ui/containers.h"

namespace engine {

enum class Align : std::uint8_t { START, CENTER, END };

// A text in one style.
class Label : public Control {
 public:
  explicit Label(std::string_view text = {}, TextStyleRef style = nullptr, std::string label_name = {});

  void set_text(std::string_view text);
  const std::string& text() const { return _text; }
  void set_style(TextStyleRef style);
  const TextStyle& style() const;  // its own or the theme's
  void set_align(Align across, Align down = Align::CENTER);
  // One that wraps takes the width it is given; one that trims has no least width of its own.
  void set_wrap(Wrap wrap, int max_lines = 0);
  void set_overrun(Overrun overrun);
  void set_capitals(bool on);                                      // shown in capitals; the text stays
  const TextLayout& layout() const { return laid_out(size().x); }  // as it is drawn
  Rect text_rect() const;                                          // where, in its own pixels

 protected:
  Vec2 content_size() const override;
  bool wraps() const override { return _wrap != Wrap::NONE; }
  double content_height(double width) const override;
  void draw(Canvas& canvas) override;

 private:
  void change();
  const TextLayout& laid_out(double width) const;

  std::string _text;
  TextStyleRef _style;
  Align _across = Align::START, _down = Align::CENTER;
  Wrap _wrap = Wrap::NONE;
  int _max_lines = 0;
  Overrun _overrun = Overrun::NONE;
  bool _capitals = false;
  mutable std::optional<TextLayout> _layout;
  mutable double _layout_width = 0.0;
};

enum class Stretch : std::uint8_t { FILL, KEEP_ASPECT, COVER };

// Its own size doesn't count: give it a least size.
class Picture : public Control {
 public:
  explicit Picture(SpriteRef sprite = nullptr, Stretch stretch = Stretch::KEEP_ASPECT, std::string picture_name = {});

  void set_sprite(SpriteRef sprite);
  const SpriteRef& sprite() const { return _sprite; }
  void set_tint(const Color& tint);

 protected:
  void draw(Canvas& canvas) override;

 private:
  SpriteRef _sprite;
  Stretch _stretch;
  Color _tint;
};

// Anything that can be pressed: with pointer, accept key, pad. Its children may be anything: each fills it, as in a
// Panel without margins, and counts for its least size. `text` is for plain ones.
class Button : public Container {
 public:
  enum class State : std::uint8_t { NORMAL, HOVER, PRESSED, DISABLED };
  struct Look {
    ByKind<State, StyleRef> boxes;
    StyleRef focus;  // drawn over the box while it has the focus
    TextStyleRef text;
    ByKind<State, Color> colors;  // of the text
  };

  explicit Button(std::string_view text = {}, std::string button_name = {});

  void set_text(std::string_view text);
  const std::string& text() const { return _text; }
  void set_look(std::shared_ptr<const Look> look);  // none: the theme's
  void set_disabled(bool on);
  bool disabled() const { return _disabled; }
  State state() const;

  // A toggle stays down until it is pressed again. In a group it stays down until another one is pressed.
  using Group = std::vector<Handle<Button>>;
  void set_toggle(bool on, std::shared_ptr<Group> group = nullptr);
  void set_down(bool on);  // without a signal; releases the others of its group
  bool down() const { return _down; }

  void press();  // from code, as the player would
  Rect grip() const override { return {Vec2(0.0f), size()}; }
  Signal<> pressed;
  Signal<bool> toggled;
  Signal<State> state_changed;

 protected:
  Vec2 content_size() const override;
  double content_height(double width) const override;
  void arrange() override;
  void draw(Canvas& canvas) override;
  bool input(const InputEvent& event) override;
  void noticed() override;
  const Look& look() const;

 private:
  bool has_words() const;
  void update();

  std::string _text;
  std::shared_ptr<const Look> _look;
  bool _disabled = false, _toggle = false, _down = false;
  bool _held = false, _held_by_key = false;
  State _state = State::NORMAL;  // as it was told last
  std::shared_ptr<Group> _group;
};

class Slider : public Control {
 public:
  struct Look {
    StyleRef track, filled;  // as high as their content margins
    SpriteRef grabber, grabber_disabled;
    double knob = 0.0;  // px, the grabber's width; 0: its picture's
  };
  Slider(double least, double most, double step, std::string slider_name = {});

  void set_value(double value, bool silent = false);
  double value() const { return _value; }
  double share() const;  // 0 to 1
  void set_look(std::shared_ptr<const Look> look);
  void set_disabled(bool on);
  bool disabled() const { return _disabled; }
  Rect grip() const override;  // its knob: a finger beside that scrolls

  Signal<double> changed;

 protected:
  Vec2 content_size() const override;
  void draw(Canvas& canvas) override;
  bool input(const InputEvent& event) override;
  bool takes_drag(const Vec2&) const override { return true; }

 private:
  const Look& look() const;
  double knob_width() const;
  double knob_center() const;

  const double _least, _most, _step;
  double _value;
  double _off_center = 0.0;  // px, of the finger that holds the knob
  std::shared_ptr<const Look> _look;
  bool _disabled = false;
};

// One line that the player can write. It is being edited from the press that opens it until Enter, Escape or a press
// elsewhere. If it has the focus, Enter opens it, too, and so does the first character. Then all that stands there is
// selected: whoever wants to keep it moves the caret.
//
// With a gamepad, up and down turn one character into another, left and right go from place to place. That takes long,
// so he begins at the end of what stands there.
class TextField : public Control {
 public:
  struct Look {
    StyleRef box, focus_box;
    TextStyleRef text;
    Color placeholder, caret, selection;
  };
  explicit TextField(std::string_view placeholder = {}, std::string field_name = {});

  void set_text(std::string_view text);
  const std::string& text() const { return _text; }
  void set_look(std::shared_ptr<const Look> look);
  void set_max_length(int characters) { _max_length = characters; }  // of what the player writes; 0: no limit
  bool editing() const { return _editing; }
  void edit(bool on);
  void select(int from, int to);  // characters; the caret stands at `to`
  int caret() const { return _caret; }
  Rect grip() const override { return {Vec2(0.0f), size()}; }

  Signal<const std::string&> changed;    // by the player only; a listener may set another text
  Signal<const std::string&> submitted;  // Enter

 protected:
  Vec2 content_size() const override;
  void draw(Canvas& canvas) override;
  bool input(const InputEvent& event) override;
  bool takes_drag(const Vec2&) const override { return true; }
  void noticed() override;
  void pressed_elsewhere() override { edit(false); }

 private:
  const Look& look() const;
  const StyleRef& box() const;
  std::vector<double> edges() const;  // how wide the text is before each character and, at last, all of it
  int shown_end(const std::vector<double>& edges) const;
  // Of the caret before a character, from the left end of what is shown.
  double place_of(int character, const std::vector<double>& edges) const;
  bool runs_leftward() const;
  int character_at(double x) const;
  bool press_key(const InputEvent& event);
  void dial(Key key);
  void erase(int to);                          // from the caret, unless something is selected
  void write(std::u32string_view characters);  // in place of the selection
  void show_caret();
  void arrange() override { show_caret(); }  // it may have another size
  void undo_correction();

  std::u32string _characters;
  std::string _text, _placeholder;  // _text is the same as _characters
  std::shared_ptr<const Look> _look;
  int _max_length = 0;
  int _caret = 0, _anchor = 0;  // the selection lies between the two
  int _first = 0;               // character shown, where the text is longer than the field
  bool _editing = false;

  // What a screen's keyboard has put in place of a word, all within one frame.
  struct Correction {
    double at = -INF;
    std::optional<std::string> before;  // the whole text; none: the player himself had selected something
    bool ends_in_word = false;
  } _correction;
};

// What controls look like unless they are told otherwise. Filled in place when the scale changes.
struct Theme {
  TextStyleRef text;
  Button::Look button;
  Slider::Look slider;
  TextField::Look field;
};

}  // namespace engine
