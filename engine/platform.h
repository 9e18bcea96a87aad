// What the game asks of the machine beside window, picture, sound and network. The online side asks, too: nothing here
// needs a window.
//
// Only a handheld has a screen that hides something.
#pragma once

#include <array>
#include <optional>
#include <string>

namespace engine {

class Platform {
 public:
  virtual ~Platform() = default;

  // In the player's browser. Servers send such addresses, so only a plain one that begins with https:// is opened.
  // False when none was.
  bool open_page(const std::string& address);
  virtual bool copy(const std::string& text) = 0;  // to the clipboard. False where there is none

  struct Screen {
    double pixels_per_point = 0.0;   // a point is as large on every handheld
    std::array<double, 4> hidden{};  // left, top, right, bottom: pixels under a notch or a bar of the system's
  };
  virtual std::optional<Screen> handheld_screen() const { return std::nullopt; }
  // The handheld; `strength` is 0 to 1.
  virtual void vibrate([[maybe_unused]] double ms, [[maybe_unused]] double strength) {}

 private:
  virtual bool open_browser(const std::string& address) = 0;
};

}  // namespace engine
