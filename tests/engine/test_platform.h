// A machine that counts what it is asked for, and is what a test sets.
#pragma once

#include <vector>

#include "engine/platform.h"

namespace engine {

class TestPlatform final : public Platform {
 public:
  bool copy(const std::string& text) override {
    clipboard = text;
    return true;
  }
  double idle_s() const override { return idle; }
  std::optional<Screen> handheld_screen() const override { return screen; }
  void vibrate(double ms, double strength) override { vibrations.push_back({ms, strength}); }
  void show_keyboard(Keyboard shown) override { keyboard = shown; }
  double keyboard_height() const override { return keyboard == Keyboard::NONE ? 0.0 : 300.0; }

  std::vector<std::string> pages;  // opened
  std::string clipboard;
  double idle = 0.0;
  std::optional<Screen> screen;
  std::vector<std::array<double, 2>> vibrations;  // ms and strength
  Keyboard keyboard = Keyboard::NONE;

 private:
  bool open_browser(const std::string& address) override {
    pages.push_back(address);
    return true;
  }
};

}  // namespace engine
