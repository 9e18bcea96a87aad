// The operating system: what it tells about the machine, and what it has left undone.
#pragma once

#include <memory>
#include <string>

#include "engine/platform.h"

struct _SDL_Haptic;

namespace engine {

class SdlPlatform final : public Platform {
 public:
  SdlPlatform();

  bool copy(const std::string& text) override;
  std::optional<Screen> handheld_screen() const override;
  void vibrate(double ms, double strength) override;

 private:
  bool open_browser(const std::string& address) override;

  struct Close {
    void operator()(_SDL_Haptic* motor) const;
  };
  std::unique_ptr<_SDL_Haptic, Close> _motor;  // a phone's; none: it is something else
};

std::string system_name();  // Linux, Windows, Android
double memory_gb();         // 0 when it doesn't tell

// In a box of its own, for when the game can have no window. False where there is no screen either.
bool tell_on_screen(const std::string& message);

// Whoever starts a program may close its standard input and outputs. Then the next files that it opens, such as the
// window's connection, get their numbers, and the log goes there. This comes first in a program.
void open_standard_files();

}  // namespace engine
