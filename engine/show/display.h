// The window and what the player does with mouse, keys and pads.
#pragma once

#include <array>
#include <cstdint>
#include <numeric>
#include <optional>
#include <span>

#include "engine/show/rect.h"

namespace engine {

// Keys by their place on a US keyboard, numbered as USB does.
enum class Key : std::uint16_t {
  NONE = 0,
  A = 4,
  B,
  C,
  D,
  E,
  F,
  G,
  H,
  I,
  J,
  K,
  L,
  M,
  N,
  O,
  P,
  Q,
  R,
  S,
  T,
  U,
  V,
  W,
  X,
  Y,
  Z,
  DIGIT_1,
  DIGIT_9 = 38,
  DIGIT_0,
  ENTER,
  ESCAPE,
  BACKSPACE,
  TAB,
  SPACE,
  MINUS,
  EQUALS,
  F1 = 58,
  F12 = 69,
  HOME = 74,
  PAGE_UP,
  DELETE,
  END,
  PAGE_DOWN,
  RIGHT,
  LEFT,
  DOWN,
  UP,
};
enum class MouseButton : std::uint8_t { LEFT, MIDDLE, RIGHT };
enum class PadButton : std::uint8_t {
  SOUTH,
  EAST,
  WEST,
  NORTH,
  BACK,
  START,
  LEFT_SHOULDER,
  RIGHT_SHOULDER,
  UP,
  DOWN,
  LEFT,
  RIGHT,
  LEFT_STICK,
  RIGHT_STICK,
};
enum class PadAxis : std::uint8_t { LEFT_X, LEFT_Y, RIGHT_X, RIGHT_Y, LEFT_TRIGGER, RIGHT_TRIGGER };  // down is +

inline constexpr Vec2 NOWHERE(-1.0f);  // outside every window

struct InputEvent {
  enum class Kind : std::uint8_t {
    KEY,
    TEXT,  // a character written, by whatever keys it takes
    MOUSE_BUTTON,
    MOUSE_MOTION,
    WHEEL,
    PAD_BUTTON,
    PAD_AXIS,
    TOUCH,  // a finger comes down or leaves
    DRAG,
    RESIZED,
    BACK,  // a phone's own button, which some keyboards have, too
    CLOSE,
    FOCUS_LOST,
    FOCUS_GAINED,
    HIDDEN,  // a handheld shows something else, and may end the program without another word
    SHOWN,
  };
  Kind kind = Kind::KEY;
  Key key = Key::NONE;
  bool shift = false, control = false, alt = false, meta = false;
  char32_t character = 0;
  MouseButton mouse_button = MouseButton::LEFT;
  PadButton pad_button = PadButton::SOUTH;
  PadAxis pad_axis = PadAxis::LEFT_X;
  int pad = 0, finger = 0;  // which
  bool down = false, repeat = false;
  bool cancelled = false;   // a touch or a key that came up because the system took it away
  bool from_touch = false;  // a mouse event made of a touch: presses controls, but no action
  bool from_pad = false;    // a key event made of a gamepad's: the same to controls, unless one writes
  Vec2 pos{0.0f};           // pixels; NOWHERE while the mouse is captured
  Vec2 motion{0.0f};        // pixels, or wheel steps in y; of a captured mouse, as far on any screen
  float value = 0.0f;       // of an axis, −1 to 1
  bool rolled = false;      // an axis: its stick has left the middle along the other one, and hasn't been back

  bool modified() const { return shift || control || alt || meta; }
};

// What stands on the keys where a US keyboard has A to Z, as capitals.
using KeyLetters = std::array<char32_t, 26>;
inline constexpr KeyLetters US_LETTERS = [] {
  KeyLetters letters;
  std::iota(letters.begin(), letters.end(), U'A');
  return letters;
}();

enum class Cursor : std::uint8_t { NONE, ARROW, HAND };  // HAND: what it points at can be pressed

class Display {
 public:
  virtual ~Display() = default;

  virtual std::span<const InputEvent> poll() = 0;  // since the last call
  virtual void present() = 0;                      // shows the frame drawn
  virtual int rate() const = 0;                    // frames a second that the screen shows, as far as it is known
  virtual Vec2 size() const = 0;                   // pixels
  virtual bool is_hidden() const = 0;              // minimised: nobody sees what is drawn
  virtual void resize(int width, int height) = 0;  // and centres; only a window does
  virtual void capture_mouse(bool on) = 0;         // hidden, and only its motion counts
  virtual void show_cursor(Cursor cursor) = 0;     // the mouse's, while it isn't captured
  // Which field letters go to, in pixels; none: they are keys like others, of which no input method makes words. A
  // handheld draws its keyboard for that, and moves the picture so that the field stays above it.
  virtual void write_at(const std::optional<Rect>& field) = 0;
  virtual bool has_mouse() const = 0;
  virtual const KeyLetters& letters() const = 0;  // of the player's own keyboard
};

}  // namespace engine
