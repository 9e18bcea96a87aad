#include "game/menus/show/focus_log.h"

#include "engine/log.h"

namespace kav {
namespace {

constexpr int MOST_A_SECOND = 80;

}  // namespace

void FocusLog::hear(const engine::InputEvent& event) {
  using Kind = engine::InputEvent::Kind;
  if (!_menus.current_screen()) return;
  const std::string_view down = event.down ? "down" : "up";
  if (event.kind == Kind::KEY) {
    write("EV", _menus.ui.writing() ? fmt::format("key {}", down)
                                    : fmt::format("key {} {}", static_cast<int>(event.key), down));
  } else if (event.kind == Kind::PAD_BUTTON) {
    write("EV", fmt::format("pad {} {}", static_cast<int>(event.pad_button), down));
  } else if (event.kind == Kind::MOUSE_BUTTON || event.kind == Kind::TOUCH) {
    write("EV", fmt::format("{} {} at {:.0f},{:.0f}", event.kind == Kind::TOUCH ? "touch" : "mouse", down, event.pos.x,
                            event.pos.y));
  } else if (event.kind == Kind::FOCUS_LOST || event.kind == Kind::FOCUS_GAINED) {
    write("EV", event.kind == Kind::FOCUS_LOST ? "window left" : "window back");
  }
}

void FocusLog::frame() {
  ++_frame;
  std::string now = state();
  if (now == _state) return;
  _state = std::move(now);
  write("ST", _state);
}

std::string FocusLog::state() const {
  const auto screen = _menus.current_screen();
  if (!screen) return "scr=-";
  const engine::Control* const focus = _menus.ui.focused();
  return fmt::format("scr={} fo={} edit={:d} touch={:d}", word(*screen), focus ? focus->name : "-",
                     _menus.ui.writing() != nullptr, _menus.ui.touch);
}

// More than so many lines a second help nobody. How many there were is told with the next.
void FocusLog::write(std::string_view kind, std::string_view what) {
  const std::int64_t ms = _clock.millis(), second = ms / 1000;
  if (second != std::exchange(_second, second)) {
    const int dropped = std::exchange(_lines, 0) - MOST_A_SECOND;
    if (dropped > 0) {
      ++_lines;
      engine::log_error("[kbd] {}.000 f{} EV dropped n={}", second, _frame, dropped);
    }
  }
  if (++_lines <= MOST_A_SECOND) {
    engine::log_error("[kbd] {}.{:03} f{} {} {}", second, ms % 1000, _frame, kind, what);
  }
}

}  // namespace kav
